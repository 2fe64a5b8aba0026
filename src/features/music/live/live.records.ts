import type { ActiveContext } from '#core/identity/scope.ts';
import type { SpotifyOwnerPlayback } from '../adapter/activityReplies.records.ts';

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

export const trackUriPrefix = 'spotify:track:';

export function liveStateOf(playback: SpotifyOwnerPlayback, now: number): SpotifyLiveState {
  const { track } = playback;
  const isPlaying = playback.status === 'playing';
  return Object.freeze({
    ...emptySpotifyLiveState,
    connectionStatus: 'connected',
    track: track && {
      uri: trackUriPrefix + track.id,
      name: track.name,
      artistName: track.artist,
      albumName: track.album ?? '',
      durationMs: track.duration_ms,
      artworkUrl: track.artwork_url,
    },
    isPaused: !isPlaying,
    playbackPositionMs: track?.progress_ms ?? 0,
    playbackSpeed: isPlaying ? 1 : 0,
    observedAtMs: Date.parse(playback.observed_at),
    positionObservedAtMs: now,
  });
}

export type RecoveryPhase = 'ready' | 'checking' | 'reauthorization_required' | 'unavailable';

/** All that the live service tells its listeners. */
export interface SpotifyLiveSnapshot {
  /** Whose music it is; null while nobody's is followed. */
  actingKey: string | null;
  /** The last state, until it expires: also while it is not confirmed, as in the background. */
  presentation: SpotifyLiveState | null;
  isConfirmed: boolean;
  phase: RecoveryPhase;
  /** There is no link whose music could be followed. */
  isUnlinked: boolean;
}

export const idleLiveSnapshot: SpotifyLiveSnapshot = Object.freeze({
  actingKey: null,
  presentation: null,
  isConfirmed: false,
  phase: 'unavailable',
  isUnlinked: false,
});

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

/** Names one sign-in in one context, alike for the gate and for the cards. */
export function spotifyActingKey(
  proof: Pick<SpotifyLiveProof, 'accountId' | 'generation' | 'scope'>,
): string {
  const { accountId, generation, scope } = proof;
  return JSON.stringify([accountId, generation, scope.context_type, scope.context_id]);
}

export const isWorkerOwner = ({ isReady, context_type, role }: ActiveContext) =>
  isReady && context_type === 'worker' && role === 'owner';

export const isSpotifyLiveEligible = (proof: SpotifyLiveProof) =>
  !(proof.checking || proof.recovery || proof.oauthPending || proof.error) &&
  proof.foreground &&
  proof.interactive &&
  proof.authenticated &&
  proof.accountId !== null &&
  isWorkerOwner(proof.scope);
