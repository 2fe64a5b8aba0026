/*
 * Reads and changes what a context has agreed to for the Radar. An update merges the sent fields
 * into the stored choices, checks the result, saves it and adds an entry to the consent history,
 * in that order. Both actions end with a fresh read, so the reply to an update shows what was
 * stored. Workers and companies share the record, but each kind may set only its own fields.
 */
import { isDeepStrictEqual } from 'node:util';
import { type Checked, exact, oneOf } from '#core/data/exact.ts';
import {
  type RadarConsentEvent,
  radarConsentVersion,
  radarMatchingKeys,
  radarPreferenceChange,
  radarPreferences,
  radarSignalKeys,
} from '#features/network/consent/radarConsent.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { actingMembers, mayAct, type Party } from '../../domain/contexts.ts';
import { announceWatching } from '../../domain/follows.ts';
import { announceConsentChange } from '../../domain/radar/talents.ts';
import { radarConsentOf } from '../../domain/radarConsent.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('get', 'update'),
  ...radarPreferenceChange,
});

const events = { active: 'activated', paused: 'paused', off: 'withdrawn' } as const;

/**
 * The newest twenty changes, latest first; rowid gives the order, so two changes with the same
 * time still come out in sequence.
 */
const history = `SELECT event_type, previous_participation, next_participation, consent_version,
    occurred_at
  FROM radar_consent_event WHERE context_id = ? ORDER BY rowid DESC LIMIT 20`;

/**
 * Copies the named keys and drops the rest, so that stored and sent flags hold the same set of
 * keys when they are compared.
 */
const only = <Key extends string>(keys: readonly Key[], flags: Record<Key, boolean>) =>
  Object.fromEntries(keys.map((key) => [key, flags[key]]));

function update({ db, now, hint }: Tools, party: Party, sent: Checked<typeof command>): void {
  const { preference: before, preference_revision, revision } = radarConsentOf(db, party);
  // Left out, the expected revision falls back to the current one and the check passes. A client
  // that wants protection from a change made elsewhere has to send what it read.
  const { expected_preference_revision: expected = preference_revision } = sent;
  if (expected !== preference_revision) refuse(409, 'preferences_changed');
  // The identity mode belongs to companies, the permissions and anonymous signals to workers. One
  // field of the other kind refuses the whole update, even when it is sent as false.
  const ofOtherKind =
    party.type === 'worker'
      ? sent.identity_mode
      : (sent.matching_permissions ?? sent.signal_permissions ?? sent.allow_anonymous_signals);
  if (ofOtherKind !== undefined) refuse(400, 'invalid_payload');

  const choicesOf = (from: typeof before) => ({
    participation: from.participation,
    identity_mode: from.identity_mode,
    allow_anonymous_signals: from.allow_anonymous_signals,
    matching_permissions: only(radarMatchingKeys, from.matching_permissions),
    signal_permissions: only(radarSignalKeys, from.signal_permissions),
  });
  // Sent fields win over the stored ones, and choicesOf drops the rest of the command, such as the
  // action. A permission group is replaced as a whole and not merged key by key.
  const next = choicesOf({ ...before, ...sent });
  const [was, is] = [before.participation, next.participation];
  // Looks at the merged result, so it also refuses to withdraw the identity permission while
  // participation stays active.
  if (party.type === 'worker' && is === 'active' && !next.matching_permissions.identity) {
    refuse(400, 'identity_required');
  }
  // The same choices again leave no trace in the history. A context that has not configured
  // anything yet is saved even if it picks the defaults, as that too is a choice.
  if (before.configured && isDeepStrictEqual(next, choicesOf(before))) return;

  db.run('INSERT OR IGNORE INTO radar_consent (id) VALUES (?)', party.id);
  // Only crossing 'off' moves the dates: off to active sets consented_at and clears withdrawn_at,
  // paused to off sets withdrawn_at and keeps the consent date, active to paused touches neither.
  db.update('radar_consent', party.id, {
    ...next,
    revision: revision + 1,
    ...(was === 'off' && is !== 'off' && { consented_at: now, withdrawn_at: null }),
    ...(was !== 'off' && is === 'off' && { withdrawn_at: now }),
  });
  // The event is named after the participation reached: off to active is 'activated', active to
  // off 'withdrawn'. If it stays the same, some other choice changed, and the entry is
  // 'permissions_updated'.
  db.insert('radar_consent_event', {
    context_id: party.id,
    event_type: was === is ? 'permissions_updated' : events[is],
    previous_participation: was,
    next_participation: is,
    consent_version: radarConsentVersion,
    occurred_at: now,
  });
  hint(notifications, party.id);
  announceConsentChange({ db, hint }, party);
  if (next.identity_mode !== before.identity_mode) announceWatching({ db, hint }, party.id);
}

export default defineProcedure({
  name: 'manage_radar_preferences',
  actor: 'context',
  // Reading is open to members of any role; can_manage in the reply tells them whether they may
  // also change something.
  anyRole: ({ action }) => action === 'get',
  accepts: command,
  check: radarPreferences,
  handler(call) {
    const { db, context, payload } = call;
    if (payload.action === 'update') update(call, context, payload);
    const { preference, preference_revision } = radarConsentOf(db, context);
    return {
      ok: true as const,
      can_manage: mayAct(context),
      preference,
      preference_revision,
      consent_history: db.all<RadarConsentEvent>(history, context.id),
    };
  },
});
