/*
 * Shows the audio or image of a message, first as a button and, once usePrivateChatMedia has an
 * address, as a player or a picture. Pressing the button calls media.open; from then on url alone
 * decides which of the two is rendered. A file that fails to load reports to media.invalidate, and
 * the player can also ask for a new address through media.renew. Listening positions lie outside
 * the components, so they outlast an unmounted message.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { useMediaSource } from '#core/hooks/useMediaSource.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import { BusyIcon, ImageIcon, PlayIcon } from '#ui/icons.ts';
import { protectedImageAttributes } from '#ui/surfaces/protectedImageAttributes.ts';
import { ChatImageViewer } from './ChatImageViewer.tsx';
import { type PrivateAsset, usePrivateChatMedia } from './usePrivateChatMedia.ts';

const kinds = {
  audio: { label: 'Ascolta audio', Icon: PlayIcon },
  image: { label: 'Apri immagine', Icon: ImageIcon },
};

/** How far each voice message was heard. A hidden page gives up its whole list of messages. */
const places = new Map<string, RefObject<number>>();
/**
 * Gives the same object for the same asset every time, starting at 0. A player mounted later
 * therefore finds the position its predecessor left in it; a new object would start from the
 * beginning.
 */
function placeOf(assetId: string): RefObject<number> {
  const place = places.get(assetId) ?? { current: 0 };
  places.set(assetId, place);
  return place;
}

/** A file of a message. Its address is asked for only when somebody wants it. */
export function PrivateChatAttachment(asset: PrivateAsset) {
  const player = useRef<HTMLAudioElement>(null);
  const frame = useRef<HTMLDivElement>(null);
  const [isViewing, setViewing] = useState(false);
  // The function tells the hook whether the file is in use at the moment it is called. It reads
  // the audio element itself, because playing and pausing cause no render here.
  const media = usePrivateChatMedia(asset, () => {
    const audio = player.current;
    // A recording paused at 12 seconds counts as in use, as somebody may go on with it. One at 0
    // that was never started does not, nor does one that has ended.
    const isPlaying = audio !== null && !audio.ended && (!audio.paused || audio.currentTime > 0);
    return isPlaying || isViewing;
  });
  const { url, busy } = media;
  // Set during render, so React renders again before anything is shown. Without it the viewer
  // would open by itself as soon as the next address arrived.
  if (!url && isViewing) setViewing(false);
  // The button that had the focus has made way for the file, or the file for the button.
  useOnChange(url === null, () => {
    // The focus falls back to the body when the focused element is removed. If it is anywhere
    // else, somebody has moved on and it must not be pulled back.
    if (!url || document.activeElement !== document.body) return;
    frame.current?.querySelector<HTMLElement>('button, audio')?.focus({ preventScroll: true });
  });

  const { label, Icon } = kinds[asset.mediaType];
  // The busy sign takes the icon's place while the address is on its way; the label changes with
  // it.
  const Sign = busy ? BusyIcon : Icon;
  return (
    <>
      <div ref={frame} data-kind={asset.mediaType} className="ql-chat-media">
        {url && asset.mediaType === 'audio' && (
          <ChatAudio
            {...{ url, player }}
            assetId={asset.assetId}
            renew={media.renew}
            onError={media.invalidate}
          />
        )}
        {url && asset.mediaType === 'image' && (
          <PrivateChatImage {...{ url, isViewing, setViewing }} onError={media.invalidate} />
        )}
        {!url && (
          <Pressable
            data-message-preview-trigger
            busy={busy}
            disabled={!asset.ready}
            className="ql-chat-media-button"
            onClick={media.open}
          >
            <Sign className={cx(busy && 'animate-spin')} />
            {busy ? 'Apertura allegato…' : label}
          </Pressable>
        )}
      </div>
      {media.error && (
        <p role="alert" className="text-xs">
          Allegato non disponibile. Riprova per verificare l’accesso.
        </p>
      )}
    </>
  );
}

interface ShownFile {
  url: string;
  onError(): void;
}

interface ChatAudioProps extends ShownFile {
  assetId: string;
  player: RefObject<HTMLAudioElement | null>;
  renew(): Promise<void>;
}

function ChatAudio({ assetId, url, player, renew, onError }: ChatAudioProps) {
  // Looked up once per mount, so the player keeps one position object through all renders and
  // renewed addresses.
  const [placeRef] = useState(() => placeOf(assetId));
  const { source, hasFailed } = useMediaSource(url, renew, placeRef);
  // Until the first play nothing is preloaded; afterwards metadata is, which lets a changed
  // address load.
  const [hasPlayed, setPlayed] = useState(false);
  // Acts only on the change to failed; a change back to working does nothing.
  useOnChange(hasFailed, () => hasFailed && onError());
  // Where the device wants another press first, the player's own button is there.
  useEffect(() => void player.current?.play().catch(() => {}), [player]);
  return (
    // oxlint-disable-next-line jsx-a11y/media-has-caption
    <audio
      ref={player}
      {...source}
      controls
      controlsList="nodownload"
      // A renewed address has to load by itself, or the playback would not go on.
      preload={hasPlayed ? 'metadata' : 'none'}
      aria-label="Audio ricevuto in chat"
      className="size-full"
      onPlay={() => setPlayed(true)}
    />
  );
}

interface ChatImageProps extends ShownFile {
  /** On the whole screen. */
  isViewing: boolean;
  /**
   * The state belongs to the parent, which needs it to tell whether the file is in use and to
   * close the viewer when the address goes.
   */
  setViewing(isViewing: boolean): void;
}

/**
 * The picture in the message and the viewer use the same address and the same onError, so a
 * failure in either one invalidates it for both.
 */
function PrivateChatImage({ url, onError, isViewing, setViewing }: ChatImageProps) {
  // Blurs the picture until its first load. It is not reset when the address changes, so a renewed
  // one does not blur a picture already seen.
  const [isLoaded, setLoaded] = useState(false);
  return (
    <>
      <button
        type="button"
        data-message-preview-trigger
        aria-label="Apri immagine a schermo intero"
        className="block size-full -outline-offset-2"
        onClick={() => setViewing(true)}
      >
        <img
          {...protectedImageAttributes}
          src={url}
          alt="Immagine condivisa in chat"
          loading="lazy"
          decoding="async"
          className={cx(
            'size-full object-cover transition duration-200',
            !isLoaded && 'opacity-80 blur-scrim',
          )}
          onLoad={() => setLoaded(true)}
          onError={onError}
        />
      </button>
      {isViewing && (
        <ChatImageViewer src={url} onClose={() => setViewing(false)} onError={onError} />
      )}
    </>
  );
}
