/*
 * Draws the Reel as a small card that opens the full preview, and a status line to go with it.
 * Both read the same preparation state: a running stage takes precedence and shows its text, then
 * a ready video counts, and with neither they invite or inform. Title, price and author come from
 * the form's fields and the author's card, so edits show at once. Playback follows isPlaying,
 * which the owner controls.
 */
import { useEffect, useRef } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { BusyIcon, PlayIcon, SuccessIcon, VideoIcon } from '#ui/icons.ts';
import { type ReelAuthor, type ReelFields, reelPrice } from './reelForm.records.ts';
import type { PreparationState } from './reelPreparation.controller.ts';
import { preparationTexts, videoFactsLine } from './reelVideo.records.ts';

interface ReelPreviewCardProps extends PreparationState {
  author: ReelAuthor;
  fields: ReelFields;
  /** False while something covers the card. */
  isPlaying: boolean;
  /**
   * Reached by a click on the card, which is disabled until there is a video and no stage is
   * running.
   */
  onOpen(): void;
}

/** The Reel as it will stand in Home. */
export function ReelPreviewCard(props: ReelPreviewCardProps) {
  const { video, stage, author, fields } = props;
  // Null when the price text is empty, zero or not a number; the price badge is then left out.
  // With '25' and an hourly price it is '25€/h'.
  const price = reelPrice(fields).price_label;
  return (
    <button
      type="button"
      aria-label="Apri anteprima Flash Reel"
      disabled={!video || stage !== null}
      className="dark relative mx-auto aspect-9/16 w-44 overflow-hidden rounded-xl bg-raised text-left text-white shadow-pop"
      onClick={props.onOpen}
    >
      {video && <Loop src={video.previewUrl} isPlaying={props.isPlaying} />}
      <span className="ql-ephemeral-shade" />
      <span className="absolute inset-0 flex flex-col items-center justify-center gap-2 px-4 text-center text-xs text-balance">
        <Sign {...props} />
      </span>
      {price && (
        <span className="absolute top-3 left-3 rounded-full bg-black/55 px-2.5 py-1 text-xs font-semibold">
          {price}
        </span>
      )}
      <span className="absolute inset-x-3 bottom-3 flex flex-col gap-2">
        <span className="line-clamp-2 font-bold wrap-anywhere">
          {fields.title.trim() || 'Titolo Reel'}
        </span>
        <span className="flex items-center gap-2">
          <AvatarImage identity={author} src={author.avatar_url} name={author.name} size={28} />
          <span className="min-w-0">
            <span className="block truncate text-xs font-semibold">{author.name}</span>
            <span className="block truncate text-2xs opacity-85">{author.location}</span>
          </span>
        </span>
      </span>
    </button>
  );
}

const badge = 'grid size-12 place-items-center rounded-full';

function Sign({ stage, video }: PreparationState) {
  // Tested before the video, because the state may hold an earlier video while a newer file is
  // being prepared. The play sign would then promise a preview that the disabled button does not
  // open.
  if (stage) {
    return (
      <>
        <BusyIcon className="size-7 animate-spin" />
        <span className="font-semibold">Elaborazione</span>
        {preparationTexts[stage]}
      </>
    );
  }
  if (video) {
    return (
      <span className={`${badge} bg-black/40`}>
        <PlayIcon className="fill-current" />
      </span>
    );
  }
  return (
    <>
      <span className={`${badge} bg-white/15`}>
        <VideoIcon />
      </span>
      Registra o carica un video
    </>
  );
}

function Loop({ src, isPlaying }: { src: string; isPlaying: boolean }) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    // The element has no autoPlay, so this effect is what starts it. A browser may refuse play(),
    // or pause() may interrupt it; the rejection is swallowed because the card stays usable
    // without motion.
    if (isPlaying) video.current!.play().catch(() => {});
    else video.current!.pause();
  }, [isPlaying]);
  const look = 'absolute inset-0 size-full object-cover';
  return <video ref={video} src={src} muted loop playsInline className={look} />;
}

export function ReelStatusLine({ stage, video }: PreparationState) {
  // Shown when no stage is running. Before the first video the line tells what the camera aims
  // for, afterwards what the video really is.
  const facts = video ? videoFactsLine(video) : 'Registrazione 2K • fallback 1080p • Max 15s';
  return (
    <p role="status" className="flex items-center justify-center gap-1.5 text-xs text-muted">
      {stage ? preparationTexts[stage] : facts}
      {video && <SuccessIcon className="size-4 text-green-ink" />}
    </p>
  );
}
