/*
 * Lays the draft's images out as a strip that scrolls sideways, each with its preview, upload
 * state and buttons. Images come from the composer and progress from the caller, and the two are
 * matched by position, so both must keep the same order. Nothing is changed here: reframing and
 * removal are passed up. When an image is added, an effect brings the end of the strip into view.
 */
import { useEffect, useRef } from 'react';
import { cx } from '#ui/cx.ts';
import { CloseIcon, CropIcon, ImageIcon } from '#ui/icons.ts';
import type { ComposerImage } from '../drafts/postDraft.records.ts';
import type { Composer } from './useComposer.ts';

interface ComposerImagesProps {
  composer: Composer;
  /** Of uploads, by position; -1 for one that failed. */
  progress: Record<number, number>;
  /**
   * Reframing hands over the image itself, while removal hands over its position in the images as
   * rendered.
   */
  onReframe(image: ComposerImage): void;
  onRemove(position: number): void;
}

const control =
  'ql-press ql-reach ql-glass flex h-8 min-w-8 items-center justify-center gap-1 rounded-full text-xs font-semibold text-text';

export function ComposerImages({ composer, progress, onReframe, onRemove }: ComposerImagesProps) {
  const { images, isLocked, isHalted, props } = composer;
  const strip = useRef<HTMLUListElement>(null);
  // Starts at the present count, so a draft that opens with images does not scroll on mount.
  const shown = useRef(images.length);
  useEffect(() => {
    const list = strip.current;
    // Only growth scrolls: going from 2 images to 3 moves to the right end, going from 3 to 2
    // leaves the strip where it is. The optional call covers environments whose elements have no
    // scrollTo.
    if (images.length > shown.current)
      list?.scrollTo?.({ left: list.scrollWidth, behavior: 'smooth' });
    // Updated after shrinking too; otherwise going from 3 to 2 and back to 3 would not count as
    // growth.
    shown.current = images.length;
  }, [images.length]);
  // This return has to stay below the hooks, which must run in the same order even when there are
  // no images.
  if (images.length === 0) return null;

  return (
    <ul ref={strip} className="ql-scroller -mx-3.5 flex gap-2 px-3.5">
      {images.map((image, position) => {
        // An empty previewUrl also falls through to url; if both are empty, the icon stands in for
        // the picture.
        const address = image.previewUrl || image.url;
        // A position without an entry counts as 0 and draws no bar. 40 draws a bar over 40% of the
        // width, 100 draws none, and -1 covers the image with the failure notice.
        const percent = progress[position] ?? 0;
        return (
          <li
            key={image.id ?? position}
            className="relative grid aspect-4/3 w-40 shrink-0 place-items-center overflow-hidden rounded-md bg-sunken text-muted"
          >
            {address ? (
              <img
                src={address}
                alt="Anteprima immagine del post"
                decoding="async"
                className="absolute inset-0 size-full object-contain"
              />
            ) : (
              <ImageIcon />
            )}
            {percent > 0 && percent < 100 && (
              <span
                className="absolute bottom-0 left-0 h-1 bg-accent"
                style={{ width: `${percent}%` }}
              />
            )}
            {percent === -1 && (
              <span className="absolute inset-0 grid place-items-center bg-red-tint text-red-ink">
                Retry
              </span>
            )}
            {props.postWorkflow && image.file && (
              <span className="absolute bottom-1.5 left-1.5">
                <button
                  type="button"
                  aria-label={`Scegli inquadratura immagine ${position + 1}`}
                  disabled={isHalted}
                  className={cx(control, 'px-2.5')}
                  onClick={() => onReframe(image)}
                >
                  <CropIcon className="size-3.5" />
                  Inquadra
                </button>
              </span>
            )}
            <span className="absolute top-1.5 right-1.5">
              <button
                type="button"
                aria-label={`Rimuovi immagine ${position + 1}`}
                disabled={isLocked}
                className={control}
                onClick={() => onRemove(position)}
              >
                <CloseIcon className="size-4" />
              </button>
            </span>
          </li>
        );
      })}
    </ul>
  );
}
