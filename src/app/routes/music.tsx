/*
 * Two render functions with which other route modules place Spotify parts in their pages. Both
 * render nothing when something they depend on is missing: the settings panel needs three page
 * services, the profile section needs a runtime from `spotifyRuntime`.
 */
import { type ReactNode, Suspense } from 'react';
import { spotifyRuntime } from '#app/shell/spotifyRuntime.ts';
import type { Shell } from '#app/shell/useShell.ts';
import { lazyView } from '#ui/lazyView.tsx';

/* Music has no screen of its own: these stand in those of other features. */

const SpotifySettingsPanel = lazyView(
  () => import('#features/music/link/SpotifySettingsPanel.tsx'),
);
const ProfileSpotifySection = lazyView(
  () => import('#features/music/cards/ProfileSpotifySection.tsx'),
);

export function renderMusicSettings(shell: Shell): ReactNode {
  const { spotifyOAuthService, spotifySettingsService, spotifyJournal, spotifyReturn } =
    shell.pageServices;
  // The panel needs all three. `spotifyReturn` is not part of the test and is handed on as it is.
  if (!spotifyOAuthService || !spotifySettingsService || !spotifyJournal) return null;
  return (
    <SpotifySettingsPanel
      acting={shell.runtime.acting}
      actingKey={shell.actingKey}
      foreground={shell.isReady && shell.publicForeground}
      oauthService={spotifyOAuthService}
      settingsService={spotifySettingsService}
      journal={spotifyJournal}
      spotifyReturn={spotifyReturn}
      runtime={spotifyRuntime(shell)}
    />
  );
}

export function renderProfileMusic(
  shell: Shell,
  { active, ...profile }: { workerId: string; isOwner: boolean; active: boolean },
): ReactNode {
  // `active` goes into the runtime, while the rest of the profile goes to the section as props.
  // The runtime is also the condition: if there is none, nothing is rendered. The boundary without
  // a fallback keeps the wait for the code inside this section, so the page around it stays
  // visible.
  const runtime = spotifyRuntime(shell, active);
  return (
    runtime && (
      <Suspense>
        <ProfileSpotifySection runtime={runtime} {...profile} />
      </Suspense>
    )
  );
}
