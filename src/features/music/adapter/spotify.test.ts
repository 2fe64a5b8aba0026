/*
 * Pins down what the Spotify requests send, which values in replies are accepted, and which
 * authorization address a person may be led to. The tables run requests and rules directly,
 * without a client or network. Settings are passed in where a rule depends on them, so results do
 * not hang on the build's environment.
 */
import { describe, expect, it } from 'vitest';
import { asCompany, asWorker as me, outcomeOf, version } from '#backend/operation.fixtures.ts';
import { readReply } from '#core/data/exact.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import {
  manageSpotifyAccount,
  manageSpotifySettings,
  spotifyActivityRequests,
} from './spotifyRequests.records.ts';
import {
  activityTimestamp,
  activityVersion,
  artworkAddress,
  spotifyActivityError,
  trackText,
  validateSpotifyAuthorizeUrl,
} from './spotifyValues.records.ts';

const context = { context_type: 'worker', context_id: 'w1' };
/**
 * What a change must repeat from the last reading. Revision 0 is used on purpose: it is a valid
 * count and must not be taken for a missing one.
 */
const link = {
  expected_revision: 0,
  expected_connection_version: version,
  expected_ownership_version: version,
};
const target = { context_type: 'worker', context_id: 'w2' };
const { getOwnerPlayback, publishCurrentActivity, getAuthorActivity } = spotifyActivityRequests;

describe('commands', () => {
  // Each row has a request, a command and either what is sent, keyed by the function's name, or
  // the status and code of the refusal. The refused rows cover a member that the action does not
  // take, a wrong return mode, a malformed id, an account id with a trailing space, missing
  // members, a company as listener, and repeated or empty targets.
  it.each([
    [
      manageSpotifyAccount,
      { ...me, action: 'status' },
      { 'spotify-account': { action: 'status', ...context } },
    ],
    [
      manageSpotifyAccount,
      { ...me, action: 'cancel', ...link, attempt_id: idOf(1) },
      { 'spotify-account': { action: 'cancel', ...context, ...link, attempt_id: idOf(1) } },
    ],
    [
      manageSpotifyAccount,
      { ...me, action: 'status', expected_revision: 0 },
      '400 INVALID_SPOTIFY_OAUTH_COMMAND',
    ],
    [
      manageSpotifyAccount,
      { ...me, action: 'begin', ...link, return_mode: 'app' },
      '400 INVALID_SPOTIFY_OAUTH_COMMAND',
    ],
    [
      manageSpotifyAccount,
      { ...me, action: 'cancel', ...link, attempt_id: 'A'.repeat(36) },
      '400 INVALID_SPOTIFY_OAUTH_COMMAND',
    ],
    [
      manageSpotifyAccount,
      { ...me, action: 'status', expected_account_id: 'a1 ' },
      '400 INVALID_SPOTIFY_OAUTH_COMMAND',
    ],
    [
      manageSpotifySettings,
      {
        ...asCompany,
        action: 'set_visibility',
        public_enabled: true,
        expected_revision: 0,
        expected_ownership_version: version,
      },
      {
        manage_spotify_settings: {
          action: 'set_visibility',
          context_type: 'company',
          context_id: 'c1',
          public_enabled: true,
          expected_revision: 0,
          expected_ownership_version: version,
        },
      },
    ],
    [
      manageSpotifySettings,
      { ...me, action: 'set_visibility' },
      '400 INVALID_SPOTIFY_SETTINGS_COMMAND',
    ],
    [getOwnerPlayback, me, { 'spotify-activity': { action: 'read_owner', ...context } }],
    [publishCurrentActivity, me, { 'spotify-activity': context }],
    [publishCurrentActivity, asCompany, '400 INVALID_SPOTIFY_ACTIVITY_COMMAND'],
    [
      getAuthorActivity,
      { ...asCompany, targets: [target] },
      {
        get_spotify_author_activity: {
          context_type: 'company',
          context_id: 'c1',
          targets: [target],
        },
      },
    ],
    [
      getAuthorActivity,
      { ...me, targets: [target, target] },
      '400 INVALID_SPOTIFY_ACTIVITY_COMMAND',
    ],
    [getAuthorActivity, { ...me, targets: [] }, '400 INVALID_SPOTIFY_ACTIVITY_COMMAND'],
  ])('%# %j', (request, command, outcome) => {
    expect(outcomeOf(request, command)).toEqual(outcome);
  });
});

describe('values of replies', () => {
  const artwork = artworkAddress({ SPOTIFY_IMAGE_ORIGIN: 'https://images.test' });
  // Lengths sit one past the limit: 301 characters for a name, 201 for an image id. The value
  // `2026-03-05Tea` begins as the pattern wants, so it shows that `dateTime` is needed besides the
  // pattern.
  it.each([
    [trackText, 'Volare', true],
    [trackText, 'Vo\nlare', false],
    [trackText, ' Volare', false],
    [trackText, 'a'.repeat(301), false],
    [activityTimestamp, '2026-03-05T10:00:00+01:00', true],
    [activityTimestamp, '2026-03-05', false],
    [activityTimestamp, '2026-03-05Tea', false],
    [artwork, 'https://images.test/image/ab12', true],
    [artwork, 'https://images.test/image/ab12?size=1', false],
    [artwork, 'https://elsewhere.test/image/ab12', false],
    [artwork, `https://images.test/image/${'a'.repeat(201)}`, false],
  ])('%# %j: %s', (rule, value, fits) => {
    expect(rule(value)).toBe(fits);
  });

  it('count a time without a zone as UTC, and carry the version that was agreed, if any', () => {
    // `readReply` is used here because the rule alone answers yes or no, while the added `Z` shows
    // in the value that is read.
    expect(readReply(activityTimestamp, '2026-03-05T10:00:00')).toBe('2026-03-05T10:00:00Z');
    // With no agreed version any text that is not empty passes; once one is agreed, only that one
    // does.
    expect(activityVersion({})('whatever')).toBe(true);
    const agreed = activityVersion({ SPOTIFY_ACTIVITY_VERSION: 'v2' });
    expect([agreed('v2'), agreed('v1')]).toEqual([true, false]);
  });

  it('fail with a sentence of their own', () => {
    expect(spotifyActivityError()).toMatchObject({
      message: 'Spotify temporaneamente non disponibile',
      status: 503,
      code: 'INVALID_SPOTIFY_ACTIVITY_RECEIPT',
    });
  });
});

describe('the page on which the link is allowed', () => {
  const settings = {
    SPOTIFY_ACCOUNTS_ORIGIN: 'https://accounts.test',
    SPOTIFY_CLIENT_ID: 'c'.repeat(32),
    SUPABASE_URL: 'https://project.test',
  };
  // The rights stand in another order than in `spotifyScopes`, so accepting this page proves that
  // they are sorted before the comparison.
  const query = {
    client_id: settings.SPOTIFY_CLIENT_ID,
    response_type: 'code',
    redirect_uri: 'https://project.test/functions/v1/spotify-oauth-callback',
    scope:
      'user-top-read user-read-playback-state user-read-currently-playing user-read-recently-played',
    state: 's'.repeat(43),
    show_dialog: 'true',
  };
  // Builds a valid address with single parameters or the origin replaced, so that each refused row
  // differs from the accepted page in one respect.
  const page = (change: object = {}, origin = 'https://accounts.test') =>
    `${origin}/authorize?${new URLSearchParams({ ...query, ...change })}`;

  it('is taken as it is, whatever the order of the rights', () => {
    expect(validateSpotifyAuthorizeUrl(page(), settings)).toBe(page());
  });

  // Some rows need a check of their own. A repeated `state` would vanish in `Object.fromEntries`,
  // so the count of parameters, 7 instead of 6, gives it away. A name in front of the host is not
  // part of `origin`, so `isSecureAddress` has to refuse it. Host and port are both caught by
  // comparing the whole origin.
  it.each([
    ['more rights', page({ scope: `${query.scope} streaming` })],
    ['an answer sent elsewhere', page({ redirect_uri: 'https://elsewhere.test' })],
    ['another application', page({ client_id: 'd'.repeat(32) })],
    ['a parameter more', page({ prompt: 'none' })],
    ['a repeated parameter', `${page()}&state=${query.state}`],
    ['no question', page({ show_dialog: 'false' })],
    ['another host', page({}, 'https://accounts.test.evil')],
    ['another port', page({}, 'https://accounts.test:8443')],
    ['a name in front', page({}, 'https://me@accounts.test')],
    ['a fragment', `${page()}#x`],
  ])('is refused with %s', (_what, address) => {
    const error = { status: 503, code: 'INVALID_SPOTIFY_OAUTH_RECEIPT' };
    // The call is wrapped in a function so that `expect` can catch the error. Status and code are
    // compared, and the message is left open.
    expect(() => validateSpotifyAuthorizeUrl(address, settings)).toThrow(
      expect.objectContaining(error),
    );
  });
});
