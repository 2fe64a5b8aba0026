/*
 * Wires the Spotify account link, its settings, the activity shown and live playback. The switches
 * build on each other: OAuth opens the journal, account and settings; activity needs OAuth too;
 * live playback needs activity and its own switch. With spotifyOAuthEnabled alone, activity and
 * live are null.
 */
import { lazyStore } from '#core/page/lazyStore.ts';
import {
  createSpotifyActivityService,
  createSpotifyOAuthService,
  type SpotifySettingsService,
} from '#features/music/adapter/services.adapter.ts';
import { createSpotifyReturnJournal } from '#features/music/return/returnJournal.controller.ts';
import { createSpotifyOAuthFacade, createSpotifySettingsFacade } from '../facades/actions.ts';
import { refreshingActivity } from '../facades/music.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import type { Wiring } from './wiring.ts';

const adapters = () => import('#features/music/adapter/spotify.adapter.ts');

/** The link with a music service: the account, what is shown of it, and what plays now. */
export function musicServices({ client, options }: Wiring) {
  const isOn = options.spotifyOAuthEnabled === true;
  // Built even when the link is off, which costs no fetch, as the adapter is lazy; the returned
  // object then shows null instead.
  const oauthService = createSpotifyOAuthService(
    createSpotifyOAuthFacade(lazy(adapters, (m) => m.createSpotifyAccountAdapter(client))),
  );
  const settingsService: SpotifySettingsService = createSpotifySettingsFacade(
    lazy(adapters, (m) => m.createSpotifySettingsAdapter(client)),
  );
  const activityService =
    isOn && options.spotifyActivityEnabled
      ? createSpotifyActivityService(lazy(adapters, (m) => m.createSpotifyActivityAdapter(client)))
      : null;
  // The account and settings are handed out wrapped, with the activity service tied to
  // `disconnect` and `setVisibility`; that service is null when activity is off. The live service
  // gets the unwrapped ones.
  return {
    spotifyActivityService: activityService,
    // The gate reads the journal before anything else of the music is loaded.
    spotifyJournal: isOn
      ? createSpotifyReturnJournal(options.spotifyStorage ?? pageStorage())
      : null,
    spotifyLiveService:
      activityService && options.spotifyServerPlaybackEnabled
        ? lazyStore(
            () => import('#features/music/live/liveService.controller.ts'),
            (m) => m.createSpotifyLiveService({ oauthService, settingsService, activityService }),
          )
        : null,
    spotifyOAuthService: isOn
      ? refreshingActivity(oauthService, 'disconnect', activityService)
      : null,
    spotifyReturn: (isOn && options.spotifyReturn) || null,
    spotifySettingsService: isOn
      ? refreshingActivity(settingsService, 'setVisibility', activityService)
      : null,
  };
}

/** A browser that refuses storage throws on the mere question. */
function pageStorage(): Storage | null {
  // The read of sessionStorage itself can throw, so it must stand inside the try. The journal then
  // gets null as its storage.
  try {
    return sessionStorage;
  } catch {
    return null;
  }
}
