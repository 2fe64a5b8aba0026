/*
 * Passes the session, the contexts and the visibility of the page to the live music binding as one
 * proof of whose page it is. It keeps no state itself, so the proof is as fresh as the latest
 * render.
 */
import type { Services } from '#backend/services.records.ts';
import type { AuthState } from '#core/identity/auth.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { useSpotifyLiveBinding } from '#features/music/live/useSpotifyLiveBinding.ts';

/** Follows what the signed-in worker listens to, for as long as the page can prove whose it is. */
export function useMusicLink(
  services: Pick<Services, 'spotifyLiveService' | 'spotifyOAuthService'>,
  auth: AuthState,
  contexts: UserContextValue,
  foreground: boolean,
): void {
  // Visibility is read again beside `foreground`, which may lag behind the document. A missing
  // sessionContinuity counts as not interactive.
  useSpotifyLiveBinding({
    liveService: services.spotifyLiveService,
    oauthService: services.spotifyOAuthService,
    proof: {
      accountId: auth.user?.id ?? null,
      generation: auth.authGeneration,
      authenticated: auth.isAuthenticated,
      checking: auth.isLoadingAuth || auth.isResumingSession || contexts.loading,
      recovery: auth.isRecoveringPassword,
      oauthPending: auth.isOAuthPending,
      error: Boolean(contexts.error),
      scope: contexts.activeContext,
      foreground: foreground && isDocumentVisible(),
      interactive: auth.sessionContinuity?.isInteractive(auth.authGeneration) === true,
    },
  });
}
