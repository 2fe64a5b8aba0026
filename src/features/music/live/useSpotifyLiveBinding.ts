import type { ActiveContext } from '#core/identity/scope.ts';

/** Everything that decides whether a person's music may be followed live. */
export interface SpotifyLiveProof {
  accountId: string | null;
  generation: number;
  authenticated: boolean;
  /** The session or the contexts are still being read. */
  checking: boolean;
  recovery: boolean;
  oauthPending: boolean;
  error: boolean;
  scope: ActiveContext;
  foreground: boolean;
  interactive: boolean;
}
export interface SpotifyLiveBinding {
  ready: boolean;
  retry(): Promise<boolean>;
}

const unlinked: SpotifyLiveBinding = { ready: false, retry: async () => false };

/** No live link yet: nothing is followed. */
export function useSpotifyLiveBinding(_binding: {
  liveService: unknown;
  oauthService: unknown;
  proof: SpotifyLiveProof;
}): SpotifyLiveBinding {
  return unlinked;
}
