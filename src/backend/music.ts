import {
  createSpotifyActivityService,
  createSpotifyLiveService,
  createSpotifyOAuthService,
} from '#features/music/stub.controller.ts';
import { createSpotifyReturnJournal } from '#features/music/return/returnJournal.controller.ts';
import type { BackendClient } from './client.records.ts';
import { createSpotifyOAuthFacade, createSpotifySettingsFacade } from './facades/actions.ts';
import { refreshingActivity } from './facades/music.ts';
import { lazyAdapter as lazy } from './lazyAdapter.ts';
import type { ApplicationServices, FeatureOptions } from './services.records.ts';

type MusicServices = Pick<
  ApplicationServices,
  Extract<keyof ApplicationServices, `spotify${string}`>
>;

const music = () => import('#features/music/stub.adapter.ts');

const closed: MusicServices = {
  spotifyActivityService: null,
  spotifyJournal: null,
  spotifyLiveService: null,
  spotifyOAuthService: null,
  spotifyReturn: null,
  spotifySettingsService: null,
};

/** The link with a music service: the account, what is shown of it, and what plays now. */
export function createMusicServices(client: BackendClient, options: FeatureOptions): MusicServices {
  if (!options.spotifyOAuthEnabled) return closed;
  const account = lazy(music, (m) => m.createSpotifyAccountAdapter(client));
  const settings = lazy(music, (m) => m.createSpotifySettingsAdapter(client));
  const oauthService = createSpotifyOAuthService(createSpotifyOAuthFacade(account));
  const settingsService = createSpotifySettingsFacade(settings);
  const activityService = options.spotifyActivityEnabled
    ? createSpotifyActivityService(lazy(music, (m) => m.createSpotifyActivityAdapter(client)))
    : null;
  const liveParts = { oauthService, settingsService, activityService, enabled: true };
  return {
    spotifyActivityService: activityService,
    spotifyJournal: createSpotifyReturnJournal(options.spotifyStorage ?? pageStorage()),
    spotifyLiveService:
      options.spotifyServerPlaybackEnabled && activityService
        ? createSpotifyLiveService(liveParts)
        : null,
    spotifyOAuthService: refreshingActivity(oauthService, 'disconnect', activityService),
    spotifyReturn: options.spotifyReturn ?? null,
    spotifySettingsService: refreshingActivity(settingsService, 'setVisibility', activityService),
  };
}

/** A browser that refuses storage throws on the mere question. */
function pageStorage(): Storage | null {
  try {
    return sessionStorage;
  } catch {
    return null;
  }
}
