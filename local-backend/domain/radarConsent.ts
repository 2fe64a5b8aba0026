/*
 * Reads the stored consent row of a context and fills it up to a complete preference, so that
 * callers need not handle a missing row or a missing key. Beside it go the plain revision and a
 * digest of it.
 */
import {
  everyKey,
  radarConsentVersion,
  radarMatchingKeys,
  type RadarPreference,
  radarSignalKeys,
} from '#features/network/consent/radarConsent.records.ts';
import type { Database } from '../core/database.ts';
import { digestOf } from '../core/signing.ts';
import type { Party } from './contexts.ts';

interface Stored
  extends Pick<
    RadarPreference,
    'participation' | 'identity_mode' | 'consented_at' | 'withdrawn_at'
  > {
  allow_anonymous_signals: number;
  /**
   * Both permission columns hold JSON that may name only some of the keys.
   */
  matching_permissions: string;
  signal_permissions: string;
  revision: number;
}

/** What a context has agreed to on the Talent Radar; nothing, until it has said so itself. */
export function radarConsentOf(db: Database, { type, id }: Party) {
  const stored = db.get<Stored>('SELECT * FROM radar_consent WHERE id = ?', id);
  // Defaults are spread first, so a stored key wins. One that was not stored counts as false for
  // matching but as true for signals.
  const preference: RadarPreference = {
    context_type: type,
    context_id: id,
    participation: stored?.participation ?? 'off',
    identity_mode: type === 'company' ? (stored?.identity_mode ?? 'visible') : null,
    allow_anonymous_signals: stored?.allow_anonymous_signals === 1,
    matching_permissions: {
      ...everyKey(radarMatchingKeys, false),
      ...JSON.parse(stored?.matching_permissions ?? '{}'),
    },
    signal_permissions: {
      ...everyKey(radarSignalKeys, true),
      ...JSON.parse(stored?.signal_permissions ?? '{}'),
    },
    consent_version: radarConsentVersion,
    configured: stored !== undefined,
    consented_at: stored?.consented_at ?? null,
    withdrawn_at: stored?.withdrawn_at ?? null,
  };
  const revision = stored?.revision ?? 0;
  // The id is part of the digest, so two contexts at revision 0 do not share one.
  const preference_revision = digestOf(`${id} ${revision}`);
  return { preference, preference_revision, revision };
}
