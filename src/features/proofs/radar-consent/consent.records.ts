/*
 * Holds the pure rules of a Radar consent: how an edited draft becomes the command that saves it,
 * and whether a draft grants more than what is stored. One comparison serves two ends: run in both
 * directions it confirms a save, run in one it decides whether a draft may be kept and later
 * restored. A kept draft carries a basis made from the revision and the right to manage, so it
 * returns only over preferences that have not moved since. The labels and messages are keyed by
 * the same names that the rules work with.
 */
import type { Operations } from '#backend/call.records.ts';
import {
  type radarConsentCalls,
  radarMatchingKeys,
  type RadarPreference,
  type RadarPreferences,
  type RadarPreferencesCommand,
  radarSignalKeys,
} from '#features/network/consent/radarConsent.records.ts';
import { refuseChoice } from '../workflow/workflow.records.ts';

export type RadarConsentService = Operations<typeof radarConsentCalls>;

/**
 * Typed by the key list itself, so a matching key added there without a label here fails to
 * compile.
 */
export const radarMatchingPermissions: Record<(typeof radarMatchingKeys)[number], string> = {
  identity: 'Identità',
  categories: 'Settori',
  technical_skills: 'Competenze',
  availability: 'Disponibilità',
  location: 'Località',
  portfolio: 'Portfolio',
  certifications: 'Certificazioni',
  work_experiences: 'Esperienze',
  education: 'Formazione',
  languages: 'Lingue',
  career_goals: 'Obiettivi',
  work_preferences: 'Preferenze di lavoro',
  compensation: 'Compenso',
};

export const radarSignalPermissions: Record<(typeof radarSignalKeys)[number], string> = {
  soft_interest: 'Interesse riservato',
  project_proposal: 'Proposte di progetto',
  hiring_intent: 'Interesse diretto',
};

export const radarConsentMessages = {
  consent_required:
    'Le nuove scelte di consenso vanno confermate qui: selezionale nuovamente prima di salvare.',
  draft_changed:
    'La bozza non è stata ripristinata: preferenze o autorizzazioni sono cambiate. Ricontrolla i valori aggiornati.',
  saved: 'Preferenze Radar salvate.',
  conflict:
    'Le preferenze sono cambiate. Sono stati caricati i valori aggiornati: ricontrollali prima di salvare.',
  denied: 'La modifica non è consentita. Le autorizzazioni sono state verificate nuovamente.',
  identity_required:
    'Per attivare il Radar, consenti esplicitamente l’uso dell’identità professionale.',
  invalid: 'Controlla le preferenze prima di salvare.',
  unconfirmed:
    'L’ultimo salvataggio non era confermato. Qui vedi le preferenze registrate: ricontrollale.',
};
export type RadarConsentMessage = keyof typeof radarConsentMessages;

export type Participation = RadarPreference['participation'];
export type RadarParticipation = Pick<RadarPreference, 'participation' | 'matching_permissions'>;

/**
 * Copies the listed keys alone, so other properties on the flags object do not travel with a
 * command. With keys ['identity'] and flags { identity: true, other: true } the result is {
 * identity: true }.
 */
const only = <Key extends string>(keys: readonly Key[], flags: Record<Key, boolean>) =>
  Object.fromEntries(keys.map((key) => [key, flags[key]])) as Record<Key, boolean>;

/**
 * Only 'active' depends on the identity permission. A draft that is paused or off passes with
 * identity false, so the permission can be withdrawn by leaving 'active' in the same edit.
 */
export const lacksIdentity = ({ participation, matching_permissions }: RadarParticipation) =>
  participation === 'active' && !matching_permissions.identity;

export const identityNeeded = 'Consenti l’uso dell’identità per attivare il Radar.';

/** A worker's participation and data. The signals that they accept stay as they are. */
export function buildParticipationUpdate(
  read: Pick<RadarPreferences, 'preference_revision'>,
  chosen: RadarParticipation,
) {
  if (lacksIdentity(chosen)) refuseChoice('RADAR_IDENTITY_REQUIRED', identityNeeded);
  return {
    action: 'update' as const,
    expected_preference_revision: read.preference_revision,
    participation: chosen.participation,
    matching_permissions: only(radarMatchingKeys, chosen.matching_permissions),
  };
}

export function buildRadarPreferencesUpdate(
  read: RadarPreferences,
  draft: RadarPreference,
): RadarPreferencesCommand {
  // The context comes from what was read, not from the draft, so an edit cannot point the command
  // at another profile.
  const { context_type, context_id } = read.preference;
  const { participation, identity_mode, allow_anonymous_signals } = draft;
  if (context_type === 'worker') {
    return {
      ...buildParticipationUpdate(read, draft),
      context_type,
      context_id,
      allow_anonymous_signals,
      signal_permissions: only(radarSignalKeys, draft.signal_permissions),
    };
  }
  // A worker's identity_mode may be null because it is not part of that command. Other contexts
  // send it, so here it must be set.
  if (!identity_mode) refuseChoice('INVALID_SETTINGS_RADAR_RECEIPT');
  return {
    action: 'update',
    expected_preference_revision: read.preference_revision,
    context_type,
    context_id,
    participation,
    identity_mode,
  };
}

/**
 * Positions matter: isDraftWithinConsent compares two of these lists index by index. Participation
 * counts as a grant only when 'active', so 'paused' and 'off' look the same here.
 */
const grantsOf = (one: RadarPreference): boolean[] => [
  one.participation === 'active',
  one.allow_anonymous_signals,
  ...radarMatchingKeys.map((key) => one.matching_permissions[key]),
  ...radarSignalKeys.map((key) => one.signal_permissions[key]),
];

/** Whether the draft grants nothing beyond what is stored. */
export function isDraftWithinConsent(stored: RadarPreference, draft: RadarPreference): boolean {
  // With location stored as true and education as false, a draft that turns location off passes
  // and one that turns education on fails. The identity mode has no narrower value, so it must be
  // equal.
  const granted = grantsOf(stored);
  return (
    draft.identity_mode === stored.identity_mode &&
    grantsOf(draft).every((isWanted, index) => !isWanted || granted[index])
  );
}

/**
 * Two checks in opposite directions leave room only for equal flags. Participation is compared by
 * itself because the flags cannot tell 'paused' from 'off'.
 */
export const confirmsDraft = (
  { can_manage, preference }: RadarPreferences,
  sent: RadarPreference,
) =>
  can_manage &&
  preference.configured &&
  preference.participation === sent.participation &&
  isDraftWithinConsent(preference, sent) &&
  isDraftWithinConsent(sent, preference);

/** A wider consent is never kept for a later visit: only that one had been chosen. */
export type StoredRadarDraft =
  { basis: string; values: RadarPreference } | { consentRequired: true };

const radarDraftBasis = (read: RadarPreferences) =>
  JSON.stringify([read.preference_revision, read.can_manage]);

/**
 * A wider draft leaves only a marker without its values, so the next visit can explain itself but
 * has nothing to restore.
 */
export const draftToStore = (read: RadarPreferences, values: RadarPreference): StoredRadarDraft =>
  isDraftWithinConsent(read.preference, values)
    ? { basis: radarDraftBasis(read), values }
    : { consentRequired: true };

/** The draft of an earlier visit, or why it does not come back. */
export function restoreDraft(
  read: RadarPreferences,
  stored: StoredRadarDraft,
): RadarPreference | RadarConsentMessage {
  if ('consentRequired' in stored) return 'consent_required';
  // The right to manage is tested beside the basis, since a basis written without that right would
  // match a read that lacks it too. The values are measured again against the fresh read.
  const stillHolds =
    stored.basis === radarDraftBasis(read) &&
    read.can_manage &&
    isDraftWithinConsent(read.preference, stored.values);
  return stillHolds ? stored.values : 'draft_changed';
}
