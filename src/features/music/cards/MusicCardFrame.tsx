import type { ComponentProps, ReactNode } from 'react';
import type { Tone } from '#core/display/tone.ts';
import { restUnseen } from '#core/page/onScreen.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { RetryIcon, SettingsIcon } from '#ui/icons.ts';
import { SpotifyMark } from '../shared/SpotifyMark.tsx';

export function Cover({ artwork, isPaused }: { artwork?: string | null; isPaused?: boolean }) {
  return artwork ? (
    <img
      src={artwork}
      alt=""
      referrerPolicy="no-referrer"
      className={cx('size-11 shrink-0 rounded-sm object-cover', isPaused && 'saturate-50')}
    />
  ) : (
    <span className="flex size-11 shrink-0 items-center justify-center rounded-sm bg-green-tint text-green-ink">
      <SpotifyMark className="size-6" />
    </span>
  );
}

interface FrameProps extends Omit<ComponentProps<'section'>, 'title'> {
  title: ReactNode;
  tone?: Tone;
  artwork?: string | null;
  isPaused?: boolean;
  /** Draws the turning ring. */
  isPlaying?: boolean;
  actions: ReactNode;
  /** On a phone only one of the two texts is seen, which may take both lines. */
  isOneText?: boolean;
}

/**
 * Every music card of Home, live or saved, has this height: the posts below it never move. So its
 * texts have the room of two lines, however large the letters are.
 */
export function MusicCardFrame(props: FrameProps) {
  const { title, tone, artwork, isPaused, isPlaying, actions, isOneText, children, ...section } =
    props;
  return (
    <section {...section} data-tone={tone} className="ql-music-frame ql-music-card">
      {artwork && (
        <img src={artwork} alt="" referrerPolicy="no-referrer" className="ql-music-glow" />
      )}
      {isPlaying && (
        <span ref={restUnseen} className="ql-music-ring">
          <span className="ql-loop" />
        </span>
      )}
      <Cover {...{ artwork, isPaused }} />
      <div className="min-w-0 grow">
        <div className="truncate font-semibold">{title}</div>
        {/* As high as the pill that comes with a track. */}
        <div
          className={cx(
            'flex items-center gap-2 text-xs text-muted',
            isOneText ? 'sm:min-h-6' : 'min-h-6',
          )}
        >
          {children}
        </div>
      </div>
      <div className="flex shrink-0 text-muted">{actions}</div>
    </section>
  );
}

export function CachedMusicCard() {
  return (
    <MusicCardFrame
      aria-label="Spotify salvato"
      title="Spotify"
      actions={
        <>
          <IconButton disabled icon={RetryIcon} label="Aggiorna Spotify" />
          <IconButton disabled icon={SettingsIcon} label="Impostazioni Spotify" />
        </>
      }
    >
      <span className="truncate">In attesa di aggiornamento</span>
    </MusicCardFrame>
  );
}
