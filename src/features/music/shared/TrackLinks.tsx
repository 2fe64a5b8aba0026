import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { watchOnScreen } from '#core/page/onScreen.ts';
import { cx } from '#ui/cx.ts';
import type { SpotifySharedActivity } from '../adapter/activityReplies.records.ts';
import { SpotifyMark } from './SpotifyMark.tsx';
import { type TrackAuthor, useAuthorSpotifyActivity } from './useAuthorSpotifyActivity.ts';

interface TrackLinkProps extends ComponentProps<'a'> {
  isCurrent(): boolean;
}

/** Opens beside the application; the card around it never hears of the press. */
export function TrackLink({ isCurrent, href, children, ...props }: TrackLinkProps) {
  return (
    <a
      data-interactive
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      {...props}
      onClick={(event) => {
        event.stopPropagation();
        if (!isCurrent()) event.preventDefault();
      }}
    >
      {children}
    </a>
  );
}

export function SharedTrackLink({
  activity: { name, artist, spotify_url },
  className,
  children,
  ...props
}: TrackLinkProps & { activity: SpotifySharedActivity }) {
  return (
    <TrackLink
      href={spotify_url}
      aria-label={`Apri su Spotify: ${name}, ${artist}`}
      className={cx('flex h-5 max-w-full items-center gap-1.5 font-semibold', className)}
      {...props}
    >
      {children}
      <span className="truncate">
        {name} - {artist}
      </span>
    </TrackLink>
  );
}

interface PostLinkProps {
  author: TrackAuthor;
  /** Otherwise a track that is known already stays, and cannot be pressed. */
  enabled: boolean;
  isCurrent(): boolean;
  className?: string;
}

/** Lies over the space below the author's name, so that no post moves when it comes or goes. */
export function PostAuthorSpotifyLink({ author, enabled, isCurrent, className }: PostLinkProps) {
  const activity = useAuthorSpotifyActivity(author, enabled);
  if (!activity) return null;
  return (
    <div className="relative" inert={!enabled}>
      <SharedTrackLink
        {...{ activity, isCurrent }}
        className={cx('absolute left-0 text-xs text-green-ink', className)}
      >
        <SpotifyMark className="size-3.5" />
        <SpotifyPlayingBars />
      </SharedTrackLink>
    </div>
  );
}

function SpotifyPlayingBars() {
  const bars = useRef<HTMLSpanElement>(null);
  const [isSeen, setSeen] = useState(false);
  useEffect(
    () =>
      watchOnScreen(bars.current!, (sight) => setSeen(sight.isIntersecting), { threshold: 0.1 }),
    [],
  );
  return (
    <span
      ref={bars}
      aria-hidden
      className="ql-music-bars"
      data-motion={isSeen ? 'running' : 'paused'}
    >
      <span className="ql-loop" />
      <span className="ql-loop" />
      <span className="ql-loop" />
    </span>
  );
}
