/*
 * Checks the facades against adapters that merely echo their calls, so each expectation shows
 * which operation was reached and with which arguments. The first group covers operations split by
 * action, the second what is required or optional when a facade is built, and the third the side
 * effects around commands that fail. The echo adapters take their operation names from the
 * capability manifest, so they follow it when it changes.
 */
import { describe, expect, it, vi } from 'vitest';
import type { NetworkChangeEvent } from '#features/network/connections/connection.records.ts';
import { type CapabilityName, capabilityManifest } from '../manifest.ts';
import * as actions from './actions.ts';
import { createReelServiceFacade } from './ephemeral.ts';
import { refreshingActivity } from './music.ts';
import { createNetworkServiceFacade } from './network.ts';
import { createPostServiceFacade } from './posts.ts';
import { createAccountFacade } from './session.ts';

type Members = Record<string, (...args: unknown[]) => unknown>;

/** An adapter whose every operation answers with its own name and what it was given. */
function echo(...capabilities: CapabilityName[]) {
  // One adapter can serve several capabilities at once, because their operation names are
  // flattened into a single list.
  const names: string[] = capabilities.flatMap((name) => [...capabilityManifest[name].operations]);
  return Object.fromEntries(
    names.map((name) => [name, (...args: unknown[]) => [name, ...args]]),
  ) as never;
}

/**
 * The command brings an `action` of its own on purpose: a facade that let it win would send
 * 'close' for every row below. The limit shows that other members pass through untouched.
 */
const command = { context_id: 'w', action: 'close', limit: 20 };
/**
 * What the adapter should receive: the same command with only its action replaced, so
 * `acting('list')` keeps the context and the limit of 20.
 */
const acting = (action: string) => ({ ...command, action });
const jobs = actions.createOwnedJobsFacade(echo('jobs.owned_inventory'));
const agenda = actions.createAgendaServiceFacade(
  echo('agenda.persistence', 'agenda.realtime', 'agenda.google_calendar'),
);
const digest = actions.createDigestFacade(echo('decision_support.digest'));
const match = actions.createMatchFacade(echo('jobs.instant_matches'));
const music = actions.createSpotifyOAuthFacade(echo('spotify.oauth_account'));
const shown = actions.createSpotifySettingsFacade(echo('spotify.settings'));
const tax = actions.createTaxProfileFacade(echo('tax.profile'));

describe('one operation as several', () => {
  // Each row holds the facade's operation, the facade, and the echo expected back. A row ending in
  // 'options' proves that the second argument is passed on; a row without it proves that the
  // argument is dropped. `matchAction` expects the bare command, whose own action has to survive
  // there.
  it.each<[string, object, unknown[]]>([
    ['listOwned', jobs, ['manage', acting('list')]],
    ['getOwned', jobs, ['manage', acting('get')]],
    ['close', jobs, ['manage', acting('close')]],
    ['confirmActive', jobs, ['manage', acting('confirm_active')]],
    ['checkGoogleCalendar', agenda, ['syncGoogleCalendar', acting('check')]],
    ['syncGoogleCalendar', agenda, ['syncGoogleCalendar', acting('sync')]],
    ['importGoogleCalendar', agenda, ['syncGoogleCalendar', acting('import')]],
    ['exportGoogleCalendar', agenda, ['syncGoogleCalendar', acting('export')]],
    ['getAgenda', agenda, ['getAgenda', command, 'options']],
    ['getDigest', digest, ['manageUserDigest', acting('get')]],
    ['generateDigest', digest, ['manageUserDigest', acting('generate')]],
    ['markDigestOpened', digest, ['manageUserDigest', acting('mark_opened')]],
    ['instantMatches', match, ['instantMatches', acting('list')]],
    ['matchAction', match, ['instantMatches', command, 'options']],
    ['getStatus', music, ['manageSpotifyAccount', acting('status')]],
    ['beginAuthorization', music, ['manageSpotifyAccount', acting('begin')]],
    ['cancelAuthorization', music, ['manageSpotifyAccount', acting('cancel')]],
    ['disconnect', music, ['manageSpotifyAccount', acting('disconnect')]],
    ['getSettings', shown, ['manageSpotifySettings', acting('get')]],
    ['setVisibility', shown, ['manageSpotifySettings', acting('set_visibility')]],
    ['get', tax, ['manage', acting('get'), 'options']],
    ['save', tax, ['manage', acting('save'), 'options']],
    ['remove', tax, ['manage', acting('delete'), 'options']],
  ])('%s', (name, facade, expected) => {
    expect((facade as Members)[name]!(command, 'options')).toEqual(expected);
  });

  it('asks for a public job with five members only', () => {
    const asked = { context_type: 'worker', context_id: 'w', expected_account_id: 'me' };
    const job = { ...asked, opportunity_scope: 'all', job_id: 'j' };
    const { findPublic } = actions.createDiscoveryFacade(echo('jobs.discovery'));
    // The cursor and the limit are left behind, while all five listed members arrive with their
    // values.
    expect(findPublic({ ...job, cursor: 'c', limit: 20 })).toEqual(['explore', job]);
  });
});

describe('what a facade needs', () => {
  const groups = ['post.text_core', 'post.feed_collections', 'post.likes'] as const;
  const others = [
    'post.comments_text',
    'post.moderation',
    'post.reposts',
    'post.polls',
    'post.comment_reactions',
  ] as const;
  // Includes the activity operations, so their absence from a service below can only come from the
  // switch, not from the adapter.
  const posts: Members = echo(...groups, ...others, 'post.activity_events');

  it('names the first operation that is missing', () => {
    // The error has to carry the boundary and the operation as properties too, not just inside its
    // message.
    const fault = (operation: string, boundary: string) =>
      expect.objectContaining({
        message: `SERVICE_BOUNDARY_CONTRACT_MISMATCH:${boundary}.${operation}`,
        code: 'SERVICE_BOUNDARY_CONTRACT_MISMATCH',
        boundary,
        operation,
      });
    const { getLikes: _getLikes, ...noLikes } = posts;
    expect(() => createPostServiceFacade(noLikes)).toThrow(fault('getLikes', 'post.likes'));
    // Both `create` and `getLikes` are missing now. The core group is checked before the likes, so
    // `create` is the one named.
    const { create: _create, ...neither } = noLikes;
    expect(() => createPostServiceFacade(neither)).toThrow(fault('create', 'post.text_core'));
    // Without any adapter there is no operation to name, so the error stops at the first boundary.
    // It also has to come before the facade looks for `removeSavedPost`, since `in` on null would
    // throw a TypeError.
    expect(() => createPostServiceFacade(null as never)).toThrow(
      'SERVICE_BOUNDARY_MISSING:post.text_core',
    );
  });

  it('shows what an adapter may lack only where it is there', () => {
    expect(createPostServiceFacade(posts)).not.toHaveProperty('removeSavedPost');
    expect(createPostServiceFacade(posts)).not.toHaveProperty('isPostActivityReady');
    // The manifest-built echo has no `removeSavedPost`, so it is added by hand for the case where
    // the adapter offers it.
    const whole = { ...posts, removeSavedPost: () => 'removed' };
    const service = createPostServiceFacade(whole, { activityEvents: true });
    expect(service).toHaveProperty('isPostActivityReady');
    expect(service.removeSavedPost()).toBe('removed');

    const account = echo('auth.account');
    expect(createAccountFacade(account)).not.toHaveProperty('legacyAccountReceiptReady');
    // Claiming the receipt is ready makes the matching link operation compulsory, and the echo
    // does not have it.
    expect(() =>
      createAccountFacade({ ...(account as object), legacyAccountReceiptReady: true }),
    ).toThrow('auth.account.getLegacyAccountLink');
  });

  it('offers a new cover for Reels only with the operation for it', () => {
    const reels: object = echo('reels.core');
    const replaceThumbnail = () => {};
    // The operation is there but switched off, which shows that the flag decides and not the
    // presence of the function.
    const off = { ...reels, thumbnailReplacementEnabled: false, replaceThumbnail };
    expect(createReelServiceFacade(off)).not.toHaveProperty('replaceThumbnail');
    const on = { ...off, thumbnailReplacementEnabled: true };
    expect(createReelServiceFacade(on)).toMatchObject({ thumbnailReplacementEnabled: true });
    // The later `undefined` replaces the function from `on` while the flag stays true, so building
    // the service has to fail.
    expect(() => createReelServiceFacade({ ...on, replaceThumbnail: undefined })).toThrow(
      'REEL_THUMBNAIL_REPLACEMENT_REQUIRED',
    );
  });
});

describe('commands that others hear of', () => {
  // The given command comes after the echoed operations and therefore replaces the echo of the
  // same name; `updateContextBlock` keeps its echo.
  const network = (manageNetworkCommand: () => unknown): object =>
    createNetworkServiceFacade({
      ...(echo(
        'network.inventory',
        'network.command_lifecycle',
        'network.blocks',
        'network.radar_follow',
        'network.radar_visibility',
        'network.radar',
        'network.public_search',
      ) as object),
      manageNetworkCommand,
    } as never);

  it('tells the beginning and the end, also of a command that fails', async () => {
    const service = network(() => Promise.reject(new Error('refused'))) as Members;
    // Keeps the console quiet while a listener throws on purpose.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Subscribed first, so that the second listener hears its events only if this fault stops
    // neither the telling nor the command.
    service.subscribeChanges!(() => {
      throw new Error('a listener’s own fault');
    });
    const heard: NetworkChangeEvent[] = [];
    const leave = service.subscribeChanges!((event: NetworkChangeEvent) => heard.push(event));
    const scope = { context_type: 'worker', context_id: 'w', expected_account_id: 'me' };
    const sent = { ...scope, action: 'request' };
    await expect(service.manageNetworkCommand!(sent)).rejects.toThrow('refused');
    // The action 'request' was sent but must not appear here: listeners learn whom a command
    // concerns and its phase, not what it asked.
    const events = [
      { ...scope, phase: 'pending' },
      { ...scope, phase: 'settled' },
    ];
    expect(heard).toEqual(events);
    (leave as () => void)();
    // This command is announced as well, so the unchanged list of two events proves that leaving
    // worked.
    await service.updateContextBlock!(sent);
    expect(heard).toEqual(events);
  });

  it('reads the shown music again even when the unlinking failed', async () => {
    const activity = { invalidate: vi.fn() };
    const service = { disconnect: () => Promise.reject(new Error('lost')), getStatus: () => 'on' };
    const wrapped: Members = refreshingActivity(service, 'disconnect', activity);
    // The failure still reaches the caller; the refresh does not swallow it.
    await expect(wrapped.disconnect!(command)).rejects.toThrow('lost');
    // The reader is told once, with the first argument of the failed call.
    expect(activity.invalidate).toHaveBeenCalledExactlyOnceWith(command);
    // The operation that was not named is left alone and still answers directly, without a
    // promise.
    expect(wrapped.getStatus!()).toBe('on');
  });
});
