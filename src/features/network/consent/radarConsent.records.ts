/*
 * Describes which Radar consent replies are accepted and the call that reads or updates them. The
 * call itself checks just the context and the participation; a reader then passes the reply
 * through settingsPreferences or participationOf for the members it needs. The types are derived
 * from the same rules that check the data, so a changed rule changes the type with it. The key
 * lists feed both the permission rules and the test of a company's preference.
 */
import { call } from '#backend/call.records.ts';
import { context, passed } from '#backend/commandParts.records.ts';
import { rpc } from '#backend/operation.records.ts';
import {
  also,
  type Checked,
  checkReply,
  contextIdText,
  contextType,
  flag,
  hash,
  having,
  nullable,
  oneOf,
  optional,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { isSameContext, type ProfileTarget } from '#core/routing/paths.ts';

/* The consent to be found on the Talent Radar. Whom a context follows is in `../follows/`. */

const refusal = 'INVALID_SETTINGS_RADAR_RECEIPT';
/**
 * Preferences and history events must both name exactly this version; a reply with another one is
 * refused by the settings.
 */
export const radarConsentVersion = 'quillorant-radar-consent-v1';

/** The profile data that the Radar may use for matching. */
export const radarMatchingKeys = [
  'identity',
  'categories',
  'technical_skills',
  'availability',
  'location',
  'portfolio',
  'certifications',
  'work_experiences',
  'education',
  'languages',
  'career_goals',
  'work_preferences',
  'compensation',
] as const;
export const radarSignalKeys = ['soft_interest', 'project_proposal', 'hiring_intent'] as const;

/**
 * With a rule as the value this makes one rule per key, so a key added to a list is at once
 * expected in replies. The cast restores the key names, which Object.fromEntries widens to plain
 * strings.
 */
export const everyKey = <Key extends string, T>(keys: readonly Key[], value: T) =>
  Object.fromEntries(keys.map((key) => [key, value])) as Record<Key, T>;

const participation = oneOf('off', 'paused', 'active');
const identityMode = oneOf('visible', 'limited', 'anonymous');
const matchingPermissions = having(everyKey(radarMatchingKeys, flag));
const signalPermissions = having(everyKey(radarSignalKeys, flag));
/**
 * The date stays a string; it only has to be one that Date.parse understands, so 'soon' is
 * refused.
 */
const dateTime: Rule<string> = also(text(1, 100), (value) => !Number.isNaN(Date.parse(value)));

const preferenceMembers = having({
  context_type: contextType,
  context_id: contextIdText,
  participation,
  /** How a company is shown; null for a worker. */
  identity_mode: nullable(identityMode),
  allow_anonymous_signals: flag,
  matching_permissions: matchingPermissions,
  signal_permissions: signalPermissions,
  consent_version: oneOf(radarConsentVersion),
  /** It was saved at least once. */
  configured: flag,
  consented_at: nullable(dateTime),
  withdrawn_at: nullable(dateTime),
});
export type RadarPreference = Checked<typeof preferenceMembers>;

/**
 * Whoever is active or paused must have saved, have consented and not have withdrawn. With 'off',
 * saved preferences may carry either date, but unsaved ones none: off, not configured and with a
 * consent date is refused.
 */
function hasSoundDates({ participation, configured, consented_at, withdrawn_at }: RadarPreference) {
  if (participation !== 'off') return configured && consented_at !== null && withdrawn_at === null;
  return configured || (consented_at === null && withdrawn_at === null);
}

/**
 * A worker has no identity mode and needs the identity permission only while active; paused
 * without it is accepted.
 */
function fitsItsKind(preference: RadarPreference): boolean {
  const { identity_mode, matching_permissions: matching, signal_permissions: signals } = preference;
  if (preference.context_type === 'worker') {
    return identity_mode === null && (preference.participation !== 'active' || matching.identity);
  }
  // For a company the permissions are fixed: no anonymous signals, no matching data, all signals
  // on. A single matching flag that is true refuses the reply.
  return (
    identity_mode !== null &&
    !preference.allow_anonymous_signals &&
    radarMatchingKeys.every((key) => !matching[key]) &&
    radarSignalKeys.every((key) => signals[key])
  );
}

const consentEvent = having({
  event_type: oneOf('activated', 'paused', 'withdrawn', 'permissions_updated'),
  previous_participation: participation,
  next_participation: participation,
  consent_version: oneOf(radarConsentVersion),
  occurred_at: dateTime,
});
export type RadarConsentEvent = Checked<typeof consentEvent>;

/**
 * Members that are sound one by one are not enough: a preference whose dates or permissions
 * contradict its participation or kind refuses the whole reply.
 */
export const radarPreferences = having({
  ok: oneOf(true),
  can_manage: flag,
  preference_revision: hash,
  preference: also(preferenceMembers, (one) => hasSoundDates(one) && fitsItsKind(one)),
  consent_history: wholeList(consentEvent, 20),
});
export type RadarPreferences = Checked<typeof radarPreferences>;

/** All that the settings show and save. */
export const settingsPreferences = (reply: unknown) => checkReply(radarPreferences, reply, refusal);

/** All that a worker needs to choose their participation. */
const radarParticipation = having({
  can_manage: oneOf(true),
  preference_revision: hash,
  preference: having({
    context_type: oneOf('worker'),
    participation,
    matching_permissions: matchingPermissions,
  }),
});
export type RadarParticipationRead = Checked<typeof radarParticipation>;
/**
 * Accepts only a worker's reply with the right to manage. Dates, signals and history are not
 * looked at here, so a caller who needs them has to use settingsPreferences.
 */
export const participationOf = (reply: unknown) => checkReply(radarParticipation, reply, refusal);

/** What every reader needs. The settings and the worker's evidence check the rest themselves. */
const participationReply = having({
  ok: oneOf(true),
  preference: having({ context_type: contextType, context_id: contextIdText, participation }),
});

/** What an update may name. Whatever it leaves out stays as it is. */
export const radarPreferenceChange = {
  expected_preference_revision: optional(hash),
  participation: optional(participation),
  identity_mode: optional(identityMode),
  allow_anonymous_signals: optional(flag),
  matching_permissions: optional(matchingPermissions),
  signal_permissions: optional(signalPermissions),
};
type Change = typeof radarPreferenceChange;
export type RadarPreferencesCommand = ProfileTarget & { action: 'get' | 'update' } & {
  [Name in keyof Change]?: Checked<Change[Name]>;
};

/**
 * The names passed on come from radarPreferenceChange, so a member added there is sent as well.
 * The reply must be for the context that was asked about and, if a participation was sent, show
 * that one: 'paused' answered with 'active' is refused. Without one the reply is compared with
 * itself and passes.
 */
export const radarConsentCalls = {
  manageRadarPreferences: call<RadarPreferencesCommand>(
    rpc('manage_radar_preferences', 'INVALID_CONTEXT', [
      ...context('INVALID_CONTEXT'),
      passed('action', ...Object.keys(radarPreferenceChange)),
    ]),
  )
    .replies(participationReply, refusal)
    .where(
      ({ preference }, sent) =>
        isSameContext(preference, sent) &&
        preference.participation === (sent.participation ?? preference.participation),
    ),
};
