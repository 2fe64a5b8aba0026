/*
 * Describes what a view needs to know about live listening and turns it into labels, tones and
 * links. The state gives a status, the status gives the label, and a refresh under way may cover
 * it. Recovery texts are chosen from the phase alone, apart from any state.
 */
import type { Tone } from '#core/display/tone.ts';
import { trackPage } from '../adapter/spotifyValues.records.ts';
import { type RecoveryPhase, type SpotifyLiveState, trackUriPrefix } from './live.records.ts';

export interface SpotifyPresence {
  /** The live link applies here, whenever the page is seen. Not where nothing was ever linked. */
  isOwn: boolean;
  /** It applies now. */
  selected: boolean;
  /** The state is confirmed. */
  available: boolean;
  /** The last state that may be shown, confirmed or not. */
  presentationState: SpotifyLiveState | null;
  recoveryPhase: RecoveryPhase;
  /** Whether asking again could help. */
  canRecover: boolean;
  pending: boolean;
  failed: boolean;
  realign(): Promise<boolean>;
}

const statuses = {
  standby: { label: 'In attesa di ascolto', tone: 'grey' },
  live: { label: 'In ascolto', tone: 'green' },
  paused: { label: 'In pausa', tone: 'amber' },
  closed: { label: 'Ascolto non disponibile', tone: 'orange' },
  syncing: { label: 'Aggiornamento', tone: 'sky' },
} satisfies Record<string, { label: string; tone: Tone }>;

/**
 * No state and a state without a track differ: the first is 'closed', the second 'standby'. Only
 * with a track does the pause count.
 */
function statusOf(state: SpotifyLiveState | null): keyof typeof statuses {
  if (!state) return 'closed';
  if (!state.track) return 'standby';
  return state.isPaused ? 'paused' : 'live';
}

export function spotifyLiveViewModel(presence: SpotifyPresence) {
  const { available, pending, presentationState: state } = presence;
  const track = state?.track ?? null;
  // 'syncing' replaces the status only while the state is confirmed. Pending over an unconfirmed
  // paused track still reads 'paused', and without a state 'closed'.
  const status = pending && available ? 'syncing' : statusOf(state);
  // Without a track the artwork and the link are null. An observation time that is missing or 0
  // gives null too, not a date in 1970.
  return {
    ...statuses[status],
    status,
    track,
    artwork: track?.artworkUrl ?? null,
    url: track && trackPage(track.uri.slice(trackUriPrefix.length)),
    observedAt: state?.observedAtMs ? new Date(state.observedAtMs).toISOString() : null,
  };
}

export const liveRefreshFailure = 'Aggiornamento non completato. Riprova tra poco.';

export function spotifyRecoveryLabels(phase: RecoveryPhase) {
  const message = 'Apri le impostazioni Spotify per controllare il collegamento.';
  const settings = 'Impostazioni Spotify';
  if (phase === 'reauthorization_required') {
    return { label: 'Collegamento da rinnovare', message, settings: 'Ricollega Spotify' };
  }
  // Each phase other than the two tested gets the last text, 'ready' included.
  return phase === 'checking'
    ? { label: 'Verifica Spotify…', message: 'Attendi la verifica del collegamento.', settings }
    : { label: 'Spotify non disponibile', message, settings };
}
