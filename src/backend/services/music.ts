import { createSpotifyReturnJournal } from '#features/music/return/returnJournal.controller.ts';
import { createSpotifySettingsFacade } from '../facades/actions.ts';
import { refreshingActivity } from '../facades/music.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { unbuiltService } from '../unbuilt.ts';
import type { Wiring } from './wiring.ts';

const adapters = () => import('#features/music/stub.adapter.ts');

/** The link with a music service: the account, what is shown of it, and what plays now. */
export function musicServices({ client, options }: Wiring) {
  const isOn = options.spotifyOAuthEnabled === true;
  const settings = createSpotifySettingsFacade(
    lazy(adapters, (m) => m.createSpotifySettingsAdapter(client)),
  );
  const activityService = unbuiltService();
  return {
    spotifyActivityService: activityService,
    // The gate reads the journal before anything else of the music is loaded.
    spotifyJournal: isOn
      ? createSpotifyReturnJournal(options.spotifyStorage ?? pageStorage())
      : null,
    spotifyLiveService: unbuiltService(),
    spotifyOAuthService: unbuiltService(),
    spotifyReturn: (isOn && options.spotifyReturn) || null,
    spotifySettingsService: isOn
      ? refreshingActivity(settings, 'setVisibility', activityService)
      : null,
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
