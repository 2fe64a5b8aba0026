import { useEffect, useRef } from 'react';
import { cx } from '#ui/cx.ts';
import { CloseIcon, CropIcon, ImageIcon } from '#ui/icons.ts';
import type { ComposerImage } from '../drafts/postDraft.records.ts';
import type { Composer } from './useComposer.ts';

interface ComposerImagesProps {
  composer: Composer;
  onReframe(image: ComposerImage): void;
  onRemove(position: number): void;
}

const control =
  'ql-press ql-reach ql-glass flex h-8 min-w-8 items-center justify-center gap-1 rounded-full text-xs font-semibold text-text';

export function ComposerImages({ composer, onReframe, onRemove }: ComposerImagesProps) {
  const { images, isLocked, isHalted } = composer;
  const strip = useRef<HTMLUListElement>(null);
  const shown = useRef(images.length);
  useEffect(() => {
    const list = strip.current;
    if (images.length > shown.current)
      list?.scrollTo?.({ left: list.scrollWidth, behavior: 'smooth' });
    shown.current = images.length;
  }, [images.length]);
  if (images.length === 0) return null;

  return (
    <ul ref={strip} className="ql-scroller -mx-3.5 flex gap-2 px-3.5">
      {images.map((image, position) => {
        const address = image.previewUrl || image.url;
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
            {image.file && (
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
