/*
 * Runs the real controller and drafts store against a mocked service call, acting as a worker. The
 * cases cover which drafts survive to a second visit, how a lost reply is settled by reading
 * again, and that a refused or contradicted save is not reported as saved. A later visit is played
 * by handing the first visit's drafts store to a new controller.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import {
  everyKey,
  radarConsentVersion,
  radarMatchingKeys,
  type RadarPreference,
  type RadarPreferences,
  radarSignalKeys,
} from '#features/network/consent/radarConsent.records.ts';
import { createSettingsDrafts } from '#features/settings/page/settingsDrafts.controller.ts';
import { createRadarPreferencesController } from './radarPreferences.controller.ts';

const acting = { context_type: 'worker', context_id: 'w1', expected_account_id: 'a1' } as const;
/**
 * Location alone starts as granted, which leaves one matching permission to withdraw and the
 * others to widen.
 */
const matching = { ...everyKey(radarMatchingKeys, false), location: true };
const preference: RadarPreference = {
  ...acting,
  participation: 'paused',
  identity_mode: null,
  allow_anonymous_signals: false,
  matching_permissions: matching,
  signal_permissions: everyKey(radarSignalKeys, true),
  consent_version: radarConsentVersion,
  configured: true,
  consented_at: '2026-01-01T00:00:00Z',
  withdrawn_at: null,
};
const stored: RadarPreferences = {
  ok: true,
  can_manage: true,
  preference_revision: 'a'.repeat(64),
  preference,
  consent_history: [],
};

/**
 * Waits for the first read, because edit and save do nothing before the state is ready. The mock
 * answers with the same preferences on each call unless a test queues another reply.
 */
async function visit(drafts = createSettingsDrafts(), read = stored) {
  const manageRadarPreferences = vi.fn(async () => read);
  const service = { manageRadarPreferences };
  const consent = createRadarPreferencesController({ service, acting, drafts });
  await consent.refresh();
  return { consent, drafts, manageRadarPreferences };
}

const narrower = { matching_permissions: { ...matching, location: false } };

// Each row holds the edit, what changed in the store between the visits, and the expected message;
// null means that the draft came back. Going from 'paused' to 'off' is restored because neither
// counts as a grant.
it.each<[Partial<RadarPreference>, Partial<RadarPreferences>, string | null]>([
  [narrower, {}, null],
  [{ participation: 'off' }, {}, null],
  [narrower, { preference_revision: 'b'.repeat(64) }, 'draft_changed'],
  [{ matching_permissions: { ...matching, education: true } }, {}, 'consent_required'],
  [{ participation: 'active' }, {}, 'consent_required'],
  [{ allow_anonymous_signals: true }, {}, 'consent_required'],
])(
  'restores only a narrower draft over unchanged preferences (%#)',
  async (edit, since, message) => {
    const { consent, drafts } = await visit();
    consent.edit(edit);
    consent.dispose();
    const later = await visit(drafts, { ...stored, ...since });
    const draft = message ? preference : { ...preference, ...edit };
    expect(later.consent.getSnapshot()).toMatchObject({ draft, message });
  },
);

it('finds a save whose reply was lost among the stored preferences', async () => {
  const { consent, manageRadarPreferences } = await visit();
  consent.edit(narrower);
  // The queue follows the call order: the update is rejected first, then the read made to find out
  // returns the narrowed preferences.
  manageRadarPreferences.mockRejectedValueOnce(createBackendError(503));
  const saved = { ...stored, preference: { ...preference, ...narrower } };
  manageRadarPreferences.mockResolvedValueOnce(saved);
  await consent.save();
  expect(consent.getSnapshot()).toMatchObject({ message: 'saved', draft: saved.preference });
});

it.each([
  [409, { phase: 'ready', message: 'conflict', draft: preference }],
  [403, { phase: 'ready', message: 'denied', draft: preference }],
  [503, { phase: 'error', data: null }],
  // The reply still grants what was taken away.
  [200, { phase: 'error', data: null }],
])('does not call a save that ends with %i saved', async (status, state) => {
  const { consent, manageRadarPreferences } = await visit();
  consent.edit(narrower);
  // For 200 nothing is queued, so the default answer still has location granted and contradicts
  // the draft.
  if (status !== 200) manageRadarPreferences.mockRejectedValueOnce(createBackendError(status));
  await consent.save();
  expect(consent.getSnapshot()).toMatchObject(state);
  // After 409 and 403 the controller has already read the preferences again, so only the error
  // cases have a doubt to carry into the next refresh.
  if (state.phase !== 'error') return;
  // What was taken away is back on screen: it must not be taken for saved.
  await consent.refresh();
  expect(consent.getSnapshot()).toMatchObject({ message: 'unconfirmed', draft: preference });
});
