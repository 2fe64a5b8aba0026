/*
 * Checks music from the validation of replies up to a rendered card. The services are mocks that
 * answer with receipts built by the helpers below, and time is moved by hand, so that renewals and
 * expiries happen when a test says so. The live tests begin with a first read that succeeded and
 * then change what the next one will find.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import { validateSpotifyAuthorActivityReceipt } from './adapter/activityReplies.records.ts';
import {
  validateSpotifyOAuthReceipt,
  validateSpotifySettingsReceipt,
} from './adapter/linkReplies.records.ts';
import { HomeSpotifyCard } from './cards/HomeSpotifyCard.tsx';
import { createSpotifyLiveService } from './live/liveService.controller.ts';
import { createAuthorActivityReader } from './shared/authorActivity.controller.ts';

const context = { context_type: 'worker', context_id: 'w1' } as const;
const acting = { ...context, expected_account_id: 'a1' };
/**
 * Two different versions of the same shape: a test that swaps one for the other changes nothing
 * but the identity of the thing.
 */
const [version, next] = ['a'.repeat(64), 'b'.repeat(64)];
/**
 * Times are counted in milliseconds from the moment at which the fake clock starts, so `at(0)` is
 * the beginning of each test.
 */
const at = (ms: number) => new Date(Date.UTC(2026, 0, 1) + ms).toISOString();
const versions = { ownership_version: version, session_version: version };
/**
 * A connected link at revision 3 that has to be renewed after 180 days, far beyond what any test
 * here waits. The argument overrides fields of the connection only.
 */
const status = (link: object = {}) => ({
  ok: true,
  function_version: 'supabase-spotify-oauth-v1',
  ...context,
  ...versions,
  can_manage_connection: true,
  connection: {
    status: 'connected',
    revision: 3,
    connection_version: version,
    authorized_at: at(0),
    reauthorize_after: at(15_552_000_000),
    pending_attempt: null,
    ...link,
  },
});
/**
 * Shares its ownership version with `status`, since the live service reads nothing when the two
 * differ.
 */
const consent = (revision = 1) => ({
  ok: true,
  function_version: 'supabase-spotify-settings-v1',
  ...context,
  settings: {
    ...context,
    public_enabled: true,
    revision,
    can_manage_presentation: true,
    ownership_version: version,
  },
});

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse(at(0)) });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => void vi.useRealTimers());

describe('replies', () => {
  const asRead = { ...context, expected_ownership_version: version };

  it.each([
    ['the next version', { connection_version: next }, true],
    ['the same version', {}, false],
    ['a skipped revision', { connection_version: next, revision: 4 }, false],
    ['another lifetime', { connection_version: next, reauthorize_after: at(1) }, false],
  ])('to a cancellation with %s', (_name, link, passes) => {
    // The command expects revision 2, so the reply passes with revision 3 and a new connection
    // version. Revision 4 skips one, an unchanged version shows no cancellation, and a link that
    // ends 1 ms after its authorisation has another lifetime.
    const command = { ...asRead, expected_revision: 2, expected_connection_version: version };
    const check = () => validateSpotifyOAuthReceipt(status(link), { ...command, action: 'cancel' });
    if (passes) check();
    else expect(check).toThrow('Servizio temporaneamente non disponibile');
  });

  it('to a consent must raise the first revision, and may keep a later one', () => {
    // From revision 0 only 1 is tried and passes, while 0 fails. From revision 4 both 4 and 5
    // pass, but 6 is one step too far.
    const answer = (expected_revision: number, revision: number) => () =>
      validateSpotifySettingsReceipt(consent(revision), {
        ...asRead,
        action: 'set_visibility',
        public_enabled: true,
        expected_revision,
      });
    for (const check of [answer(0, 1), answer(4, 4), answer(4, 5)]) check();
    for (const check of [answer(0, 0), answer(4, 6)]) expect(check).toThrow('non disponibile');
  });

  it('about authors name only those asked for, and lead only to the player', () => {
    // Asks for one author, `w1`, and lets each case override parts of the single author in the
    // reply.
    const answer = (author: object) => () =>
      validateSpotifyAuthorActivityReceipt(
        {
          ok: true,
          function_version: 'supabase-spotify-activity-v1',
          ...context,
          server_time: at(0),
          authors: [{ ...context, activity: null, ...author }],
        },
        { ...context, targets: [context] },
      );
    const track_id = 'a'.repeat(22);
    // The path carries the right track id, so the host is what sets this link apart.
    const spotify_url = `https://elsewhere.example/track/${track_id}`;
    const times = { observed_at: at(0), expires_at: at(60_000) };
    const activity = { track_id, name: 'Luci', artist: 'Marea', spotify_url, ...times };
    // An author without activity is a valid answer; it shows that the two failures below come from
    // what they override.
    answer({})();
    expect(answer({ context_id: 'w2' })).toThrow('Spotify temporaneamente');
    expect(answer({ activity })).toThrow('Spotify temporaneamente');
  });
});

describe('live listening', () => {
  async function listen() {
    const getStatus = vi.fn().mockResolvedValue(status());
    // The versions are those of `status`, because a playback under other versions is not accepted.
    // It has a track, so the short renewal pause applies.
    const getOwnerPlayback = vi.fn().mockResolvedValue({
      ...versions,
      connection_version: version,
      status: 'playing',
      observed_at: at(0),
      track: { id: 'a'.repeat(22), name: 'Luci' },
    });
    const service = createSpotifyLiveService({
      oauthService: { getStatus },
      settingsService: { getSettings: vi.fn().mockResolvedValue(consent()) },
      activityService: { getOwnerPlayback, subscribeAccess: () => () => {} },
    });
    // The first read has finished here, with a renewal and an expiry timer set for what follows.
    expect(await service.activate(acting, 'key')).toBe(true);
    return { service, getStatus, getOwnerPlayback };
  }

  it('goes on over a link that was renewed elsewhere, and after an attempt that was given up', async () => {
    const { service, getStatus, getOwnerPlayback } = await listen();
    const playback = await getOwnerPlayback();
    getStatus.mockResolvedValue(status({ connection_version: next }));
    // Link and playback change together; with only one of them changed, the read would fail on the
    // comparison of versions.
    getOwnerPlayback.mockResolvedValue({ ...playback, connection_version: next });
    await vi.advanceTimersByTimeAsync(10_000);
    expect(service.getSnapshot().phase).toBe('ready');

    // Any object counts as an attempt under way. The read then throws, which is passing, and the
    // service asks again after the longer pause.
    getStatus.mockResolvedValueOnce(status({ pending_attempt: {} }));
    await vi.advanceTimersByTimeAsync(10_000);
    expect(service.getSnapshot().phase).toBe('unavailable');
    // The mock answered with the attempt only once, so this read finds the plain link again.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(service.getSnapshot().phase).toBe('ready');
  });

  it('comes back by itself after a lost request', async () => {
    const { service, getStatus } = await listen();
    getStatus.mockRejectedValueOnce(createBackendError());
    await vi.advanceTimersByTimeAsync(10_000);
    // A failed read drops the last state at once, though its minute is not over.
    expect(service.getSnapshot()).toMatchObject({ phase: 'unavailable', presentation: null });
    await vi.advanceTimersByTimeAsync(20_000);
    expect(service.getSnapshot().phase).toBe('ready');
  });

  it('tells a missing link apart, also while it is read again', async () => {
    const { service, getStatus } = await listen();
    getStatus.mockResolvedValue(status({ status: 'disconnected' }));
    await vi.advanceTimersByTimeAsync(10_000);
    expect(service.getSnapshot()).toMatchObject({ isUnlinked: true, phase: 'unavailable' });
    // Not awaited yet: `realign` publishes 'checking' before its first answer arrives, and the
    // missing link must still be told then.
    const reading = service.realign();
    expect(service.getSnapshot()).toMatchObject({ isUnlinked: true, phase: 'checking' });
    getStatus.mockResolvedValue(status());
    await reading;
    // The read above began before the link was back, so its result is left open; this one surely
    // starts afterwards.
    await service.realign();
    expect(service.getSnapshot()).toMatchObject({ isUnlinked: false, phase: 'ready' });
  });

  it.each([
    ['unavailable', () => Promise.reject(createBackendError(403))],
    ['reauthorization_required', async () => status({ status: 'reauthorization_required' })],
  ])('stops asking when refused: %s', async (phase, reply) => {
    const { service, getStatus } = await listen();
    getStatus.mockImplementation(reply);
    // Two minutes would leave room for several renewals, so the count below shows that none was
    // planned.
    await vi.advanceTimersByTimeAsync(120_000);
    expect(service.getSnapshot().phase).toBe(phase);
    // One call from the first activation and one from the renewal that was refused.
    expect(getStatus).toHaveBeenCalledTimes(2);
  });

  it('keeps the last state in the background, unconfirmed and for a minute', async () => {
    const { service, getStatus } = await listen();
    service.suspend();
    // The state was read at 0 and lives for a minute. At 59 s it is still there; at 61 s the
    // expiry timer, which the suspension leaves running, has cleared it.
    await vi.advanceTimersByTimeAsync(59_000);
    expect(service.getSnapshot()).toMatchObject({ isConfirmed: false, presentation: {} });
    await vi.advanceTimersByTimeAsync(2000);
    expect(service.getSnapshot().presentation).toBeNull();
    // Suspending cancelled the renewal, so the first read remains the only one.
    expect(getStatus).toHaveBeenCalledOnce();
  });
});

it('asks about 45 authors in two calls, and shows none without the hint channel', async () => {
  // Gives each target asked for an activity that lasts until 90 s, while the test moves the clock
  // by 3 s. Where an activity disappears, it is therefore not by expiry.
  const getAuthorActivity = vi.fn().mockImplementation(async ({ targets }) => ({
    server_time: at(0),
    authors: targets.map((one: object) => ({ ...one, activity: { expires_at: at(90_000) } })),
  }));
  const joined = Promise.withResolvers<void>();
  // The subscription is a function that also carries the promise `ready`; the test resolves it
  // itself, to hold the channel open or closed.
  const subscribeHints = vi
    .fn()
    .mockReturnValue(Object.assign(() => {}, { ready: joined.promise }));
  const service = { getAuthorActivity, subscribe: () => () => {} };
  const reader = createAuthorActivityReader({ service, subscribeHints, acting });
  reader.recover();
  for (let n = 0; n < 45; n += 1) reader.want(`w${n}`);
  await vi.advanceTimersByTimeAsync(1000);
  // A second has passed and 45 authors are wanted, but the channel has not been joined.
  expect(getAuthorActivity).not.toHaveBeenCalled();
  joined.resolve();
  await vi.advanceTimersByTimeAsync(1000);
  expect(getAuthorActivity.mock.calls.map(([{ targets }]) => targets.length)).toEqual([30, 15]);

  const [onHint, { onClose, onBack }] = subscribeHints.mock.calls[0]!;
  onHint({ domain: 'spotify_activity_refresh' });
  // The first kind of hint leaves the shown activity in place, while the second takes it away
  // until it has been read again.
  expect(reader.activityOf('w44')).not.toBeNull();
  onHint({ domain: 'spotify_activity' });
  expect(reader.activityOf('w44')).toBeNull();
  await vi.advanceTimersByTimeAsync(1000);
  expect(reader.activityOf('w44')).not.toBeNull();
  onClose(createBackendError());
  expect(reader.activityOf('w44')).toBeNull();
  reader.want('w45');
  // After a close with an error, wanting another author does not join again; that waits for
  // `onBack`.
  expect(subscribeHints).toHaveBeenCalledOnce();
  onBack();
  expect(subscribeHints).toHaveBeenCalledTimes(2);
  // Left by the client itself, it is joined by the next card.
  subscribeHints.mock.calls[1]![1].onClose();
  reader.want('w46');
  expect(subscribeHints).toHaveBeenCalledTimes(3);
});

it('offers the share card where there is no live service', async () => {
  // `findByText` polls with timers, which would stand still under the fake clock.
  vi.useRealTimers();
  const publishCurrentActivity = vi.fn().mockResolvedValue({ status: 'unavailable' });
  const runtime = {
    acting,
    accountId: 'a1',
    actingKey: 'key',
    scope: { ...emptyActiveContext(), ...context, isReady: true, role: 'owner' as const },
    service: { publishCurrentActivity } as never,
    spotifyLiveService: null,
    foreground: true,
    isCurrent: () => true,
    canKeepPresentation: () => true,
  };
  render(<HomeSpotifyCard runtime={runtime} />, { wrapper: MemoryRouter });
  fireEvent.click(screen.getByRole('button', { name: 'Aggiorna brano condiviso' }));
  await screen.findByText('Nessun brano pubblico in riproduzione da condividere.');
  // The command must go out under the identity of the runtime, not one the card puts together.
  expect(publishCurrentActivity.mock.calls[0]![0]).toEqual(acting);
});
