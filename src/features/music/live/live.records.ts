export interface SpotifyLiveTrack {
  readonly uri: string;
  readonly name: string;
  readonly artistName: string;
  readonly albumName: string;
  readonly durationMs: number;
  readonly artworkUrl: string | null;
}

/** What somebody listens to right now, as it was last read. */
export interface SpotifyLiveState {
  readonly connectionStatus: 'connected' | 'disconnected';
  readonly track: SpotifyLiveTrack | null;
  readonly isPaused: boolean;
  readonly playbackPositionMs: number;
  readonly playbackSpeed: 0 | 1;
  readonly observedAtMs: number;
  /** By this device's clock. */
  readonly positionObservedAtMs: number;
  readonly presentationRetained: false;
  readonly error: null;
}

export const emptySpotifyLiveState: SpotifyLiveState = Object.freeze({
  connectionStatus: 'disconnected',
  track: null,
  isPaused: true,
  playbackPositionMs: 0,
  playbackSpeed: 0,
  observedAtMs: 0,
  positionObservedAtMs: 0,
  presentationRetained: false,
  error: null,
});

/** Until the next read; longer while there is nothing to play. */
export const spotifyLiveRenewalMs = 10_000;
export const spotifyUnavailableRenewalMs = 20_000;

/** `interrupted`: the read is of no use any more, which says nothing about the link. */
export const spotifyLiveUnavailable = (interrupted = false) =>
  Object.assign(new Error('Spotify unavailable'), {
    code: 'SPOTIFY_LIVE_UNAVAILABLE',
    interrupted,
  });

/** Where in the track the music is by now. */
export function estimateSpotifyPosition(
  { track, isPaused, playbackPositionMs, positionObservedAtMs }: SpotifyLiveState,
  at = Date.now(),
): number {
  const played = isPaused ? 0 : Math.max(0, at - positionObservedAtMs);
  return Math.min(playbackPositionMs + played, track?.durationMs ?? 0);
}
