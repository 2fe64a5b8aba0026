/*
 * Picks one of two Home cards for a worker's Spotify: live playback when useSpotifyLivePresence
 * reports isOwn, otherwise the track shared for that worker. The live card derives its view from
 * the presence through spotifyLiveViewModel and swaps in recovery texts when there is nothing to
 * keep on show. The share card takes its activity and status from useSharedSpotifyActivity. Both
 * draw through MusicCardFrame and hand runtime.isCurrent to their track links.
 */
import { spotifySettingsPath } from '#core/routing/paths.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { RetryIcon, SettingsIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import {
  liveRefreshFailure,
  spotifyLiveViewModel,
  type SpotifyPresence,
  spotifyRecoveryLabels,
} from '../live/presence.records.ts';
import type { SpotifyRuntime } from '../live/runtime.controller.ts';
import { useSpotifyLivePresence } from '../live/useSpotifyLivePresence.ts';
import { SharedTrackLink, TrackLink } from '../shared/TrackLinks.tsx';
import {
  sharedTrackStatusLabels,
  useSharedSpotifyActivity,
} from '../shared/useSharedSpotifyActivity.ts';
import { MusicCardFrame } from './MusicCardFrame.tsx';

const settingsLabel = 'Gestisci collegamento e privacy Spotify';

/** A worker's music at the top of Home. */
export function HomeSpotifyCard({ runtime }: { runtime: SpotifyRuntime }) {
  const live = useSpotifyLivePresence(runtime, true);
  // Comes after the hook because React needs the same hooks in the same order at every render. It
  // also keeps other contexts away from ShareCard, which asserts that context_id is set.
  if (runtime.scope.context_type !== 'worker') return null;
  return live.isOwn ? (
    <HomeSpotifyLiveCard live={live} isCurrent={runtime.isCurrent} />
  ) : (
    <ShareCard runtime={runtime} />
  );
}

function HomeSpotifyLiveCard({ live, isCurrent }: { live: SpotifyPresence; isCurrent(): boolean }) {
  const { available, recoveryPhase: phase } = live;
  // Not available, yet with something to keep: a last state exists, or nothing is selected. The
  // card then keeps its usual look but is inert, so its link and buttons can't be used. With
  // available false, presentationState null and selected true this is false, and the recovery
  // texts take over.
  const isRetained = !available && (live.presentationState !== null || !live.selected);
  const { track, url, artwork, status, label, tone } = spotifyLiveViewModel(live);
  const recovery = available || isRetained ? null : spotifyRecoveryLabels(phase);
  const announced = recovery?.label ?? `${label} · ascolto personale`;

  // The visible text of a card without a track. Screen readers skip it and hear the announced text
  // from the polite live region instead, so the two have to agree.
  function emptyText(): string {
    if (!recovery) return status === 'syncing' ? label : 'In attesa';
    if (phase === 'checking') return recovery.label;
    // Any phase other than checking and reauthorization_required ends in the generic text.
    return phase === 'reauthorization_required' ? recovery.settings : 'Non disponibile';
  }

  return (
    <>
      <MusicCardFrame
        aria-label="Ascolto Spotify"
        inert={isRetained}
        artwork={artwork}
        tone={track ? tone : undefined}
        isPaused={status === 'paused'}
        isPlaying={status === 'live'}
        title={
          track && url ? (
            <TrackLink href={url} isCurrent={isCurrent}>
              {track.name}
            </TrackLink>
          ) : (
            'Spotify'
          )
        }
        actions={
          <>
            <IconButton
              icon={RetryIcon}
              label={available ? 'Aggiorna ascolto Spotify' : 'Riprova ascolto Spotify'}
              disabled={!live.canRecover && !live.pending}
              busy={live.pending || (recovery !== null && phase === 'checking')}
              onClick={live.realign}
            />
            <IconButton
              icon={SettingsIcon}
              label={recovery?.settings ?? settingsLabel}
              to={spotifySettingsPath}
            />
          </>
        }
      >
        {track && <span className="truncate">{track.artistName}</span>}
        <span className="sr-only" aria-live="polite">
          {announced}
        </span>
        {track ? (
          <StatusPill aria-hidden tone={tone}>
            {label}
          </StatusPill>
        ) : (
          <span aria-hidden className="truncate">
            {emptyText()}
          </span>
        )}
      </MusicCardFrame>
      {live.failed && available && (
        <output className="mt-1 block text-xs text-danger">{liveRefreshFailure}</output>
      )}
    </>
  );
}

function ShareCard({ runtime }: { runtime: SpotifyRuntime }) {
  const share = useSharedSpotifyActivity(runtime, runtime.scope.context_id!, true);
  const { activity, status } = share;
  const isInvitation = !activity;
  // Without an activity, title and status compete for the room on a phone, and this picks the one
  // that is seen. Idle shows the invitation and hides the status; pending or error does the
  // reverse. The hidden one stays readable for screen readers through sr-only.
  const isAsked = status !== 'idle';
  return (
    <MusicCardFrame
      aria-label="Spotify"
      isOneText={isInvitation}
      title={
        activity ? (
          <SharedTrackLink activity={activity} isCurrent={runtime.isCurrent} />
        ) : (
          <span className={cx('line-clamp-2 whitespace-normal', isAsked && 'max-sm:sr-only')}>
            Condividi il brano che stai ascoltando
          </span>
        )
      }
      actions={
        <>
          {share.canRefresh && (
            <IconButton
              icon={RetryIcon}
              label="Aggiorna brano condiviso"
              busy={status === 'pending'}
              onClick={share.refresh}
            />
          )}
          <IconButton icon={SettingsIcon} label={settingsLabel} to={spotifySettingsPath} />
        </>
      }
    >
      <output
        className={cx(
          'leading-3.5',
          isInvitation && !isAsked && 'max-sm:sr-only',
          status === 'error' && 'text-danger',
        )}
      >
        {sharedTrackStatusLabels[status]}
      </output>
    </MusicCardFrame>
  );
}
