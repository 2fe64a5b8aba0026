/*
 * Draws the Spotify section of a profile from one of two sources: the owner's live playback, or
 * the track shared for workerId. liveView and sharedView turn either source into the same
 * SectionView, so the body of the section needs no knowledge of where its texts came from. The
 * header's refresh button does need it, and goes back to the two hooks for its label, state and
 * action. Every command that leads to the settings uses spotifySettingsPath.
 */
import { useNavigate } from 'react-router';
import { formatDate } from '#core/display/format.ts';
import type { Tone } from '#core/display/tone.ts';
import { spotifySettingsPath } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { ExternalIcon, MoreIcon, RetryIcon, SettingsIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Menu, MenuItem } from '#ui/overlays/Menu.tsx';
import {
  liveRefreshFailure,
  spotifyLiveViewModel,
  type SpotifyPresence,
  spotifyRecoveryLabels,
} from '../live/presence.records.ts';
import type { SpotifyRuntime } from '../live/runtime.controller.ts';
import { useSpotifyLivePresence } from '../live/useSpotifyLivePresence.ts';
import { SpotifyMark } from '../shared/SpotifyMark.tsx';
import { TrackLink } from '../shared/TrackLinks.tsx';
import {
  sharedTrackStatusLabels,
  useSharedSpotifyActivity,
} from '../shared/useSharedSpotifyActivity.ts';
import { Cover } from './MusicCardFrame.tsx';

interface SectionProps {
  runtime: SpotifyRuntime;
  /**
   * Selects the shared track. The live side takes its person from the runtime instead.
   */
  workerId: string;
  /** False also for the owner who looks at the profile as a visitor. */
  isOwner?: boolean;
}

/**
 * What both sources are reduced to. Without a track, emptyText takes its place and observedAt is
 * not shown.
 */
interface SectionView {
  subtitle: string;
  badge?: string;
  tone?: Tone;
  track?: { name: string; artist: string; url: string; artwork?: string | null } | null;
  observedAt?: string | null;
  emptyText: string;
  /** Set when only the settings can help. */
  settings?: string;
  status: string;
}

/**
 * Goes by presentationState and not by available, so a last state that is no longer confirmed is
 * still drawn with its track.
 */
function liveView(live: SpotifyPresence): SectionView {
  const subtitle = 'Ascolto personale';
  // Whoever comes back to the page finds the last track, not a shorter section that grows again.
  if (!live.presentationState) {
    const { label, message: emptyText, settings } = spotifyRecoveryLabels(live.recoveryPhase);
    // Status repeats the badge on purpose: the section compares the two and, when they are equal,
    // leaves the output to screen readers, so the label is seen once.
    return { subtitle, badge: label, tone: 'sky', emptyText, settings, status: label };
  }
  const { track, url, artwork, observedAt, label, tone } = spotifyLiveViewModel(live);
  // A state without a track still gives a badge and a status; just the track box turns into
  // emptyText. The failure text replaces the usual status but leaves the track in place.
  return {
    subtitle,
    badge: label,
    tone,
    track: track && { name: track.name, artist: track.artistName, url: url!, artwork },
    observedAt,
    emptyText: 'In attesa di un brano da Spotify.',
    status: live.failed
      ? liveRefreshFailure
      : 'Ascolto personale. La condivisione pubblica resta separata.',
  };
}

/**
 * Any other status finds no entry, so the section gets no tone. Red also colours the status text
 * as an error.
 */
const shareTones: Record<string, Tone> = { pending: 'sky', error: 'red' };

/**
 * The activity is spread as it is, with its spotify_url repeated as url because the section reads
 * that name. No badge is set, so the status text is always visible here.
 */
const sharedView = (share: ReturnType<typeof useSharedSpotifyActivity>): SectionView => ({
  subtitle: 'Brano condiviso',
  tone: shareTones[share.status],
  track: share.activity && { ...share.activity, url: share.activity.spotify_url },
  observedAt: share.activity?.observed_at,
  emptyText:
    'Nessun brano condiviso disponibile. Verifica collegamento e consenso nelle impostazioni.',
  status: sharedTrackStatusLabels[share.status],
});

/** The owner sees what plays now; a visitor only a shared track, and only while there is one. */
export default function ProfileSpotifySection({
  runtime,
  workerId,
  isOwner = false,
}: SectionProps) {
  const live = useSpotifyLivePresence(runtime, isOwner);
  // Both hooks are called at each render, as React requires. The last argument is the opposite of
  // isOwn, so the shared side is asked for exactly when the live side is not used.
  const share = useSharedSpotifyActivity(runtime, workerId, !live.isOwn);
  const view = live.isOwn ? liveView(live) : sharedView(share);
  const { track, tone } = view;
  // An owner without a track still gets the section, since its refresh and settings commands are
  // the way to obtain one. A visitor could do nothing with it.
  if (!isOwner && !track) return null;

  // In the refresh button, label, disabled and onClick all switch on live.isOwn and must change
  // together, or the button would describe one source and refresh the other. While a live refresh
  // is pending it is not disabled, even if canRecover is false; busy shows the wait instead.
  return (
    <section
      aria-label="Spotify nel profilo"
      data-tone={tone}
      className="ql-music-frame flex flex-col gap-3 p-4"
    >
      <header className="flex items-center gap-3">
        <SpotifyMark className="size-8 text-green-ink" />
        <div className="min-w-0 grow">
          <h2 className="text-base font-semibold">Spotify</h2>
          <p className="text-xs text-muted">{view.subtitle}</p>
        </div>
        {isOwner && (
          <div className="-mr-2 flex text-muted">
            <IconButton
              icon={RetryIcon}
              label={live.isOwn ? 'Aggiorna ascolto Spotify' : 'Aggiorna brano condiviso'}
              disabled={live.isOwn ? !live.canRecover && !live.pending : !share.canRefresh}
              busy={live.pending || share.status === 'pending'}
              onClick={live.isOwn ? live.realign : share.refresh}
            />
            <OptionsMenu url={track?.url} isLive={live.available} />
          </div>
        )}
      </header>
      {track ? (
        <TrackLink
          href={track.url}
          isCurrent={runtime.isCurrent}
          className="ql-press flex items-center gap-3 rounded-md bg-sunken p-2.5"
        >
          <Cover artwork={track.artwork} />
          <span className="min-w-0 grow">
            <span className="block truncate font-semibold">{track.name}</span>{' '}
            <span className="block truncate text-xs text-muted">{track.artist}</span>
          </span>
          <ExternalIcon className="mr-1 size-4 shrink-0 text-muted" />
        </TrackLink>
      ) : (
        <p className="text-muted">{view.emptyText}</p>
      )}
      <div className="flex flex-wrap items-center justify-between gap-2 text-xs text-muted">
        {view.badge && <StatusPill tone={tone}>{view.badge}</StatusPill>}
        {track && <span>Ultimo aggiornamento: {formatDate(view.observedAt, 'dateTime')}</span>}
        {view.settings && (
          <Button variant="outline" size="sm" to={spotifySettingsPath}>
            {view.settings}
          </Button>
        )}
        <output
          className={cx(
            view.status === view.badge ? 'sr-only' : 'w-full',
            tone === 'red' && 'text-danger',
          )}
        >
          {view.status}
        </output>
      </div>
    </section>
  );
}

/**
 * Without a url, so without a track, the link to Spotify is left out and the settings remain.
 * isLive comes from available, not from isOwn: an owner whose last track is merely kept reads the
 * text about manual updates.
 */
function OptionsMenu({ url, isLive }: { url?: string; isLive: boolean }) {
  const navigate = useNavigate();
  return (
    <Menu trigger={<IconButton icon={MoreIcon} label="Altre opzioni Spotify" />} className="w-72">
      {url && (
        <MenuItem icon={ExternalIcon} onSelect={() => window.open(url, '_blank', 'noreferrer')}>
          Apri Spotify
        </MenuItem>
      )}
      <MenuItem icon={SettingsIcon} onSelect={() => void navigate(spotifySettingsPath)}>
        Gestisci privacy e collegamento
      </MenuItem>
      <p className="px-3 py-2 text-xs text-muted">
        {isLive
          ? 'Ascolto personale. La visibilità agli altri si gestisce nelle impostazioni.'
          : 'Aggiornamento manuale. Puoi scollegare Spotify dalle impostazioni.'}
      </p>
    </Menu>
  );
}
