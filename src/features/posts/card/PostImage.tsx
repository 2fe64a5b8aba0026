import { type CSSProperties, useState } from 'react';
import type { ShownMedia } from '../media/postMedia.adapter.ts';

/** Width to height of the pictures seen so far: their box has its shape before they are there. */
const ratios = new Map<string, number>();

/**
 * The box of a picture. One of unknown shape is drawn whole in a box of 4 to 3, which changes only
 * while nobody can see it, as the page below would jump.
 */
export function usePictureBox(id: string) {
  const [ratio, setRatio] = useState(() => ratios.get(id) ?? 4 / 3);
  return {
    style: { aspectRatio: ratio } satisfies CSSProperties,
    fit: (next: string) => setRatio((now) => ratios.get(next) ?? now),
    onSize(picture: HTMLElement) {
      if (picture.getBoundingClientRect().top > innerHeight) setRatio(ratios.get(id)!);
    },
  };
}

interface PostImageProps {
  item: ShownMedia;
  /** Out of sight until somebody pages to it. */
  lazy?: boolean;
  onSize?: (picture: HTMLElement) => void;
}

export function PostImage({ item, lazy, onSize }: PostImageProps) {
  const [settled, setSettled] = useState<{ id: string; url: string; failed: boolean } | null>(null);
  const isShown = settled?.id === item.id && !settled.failed;
  // A new address for a picture that is already there would only load it again.
  const { id, url } = isShown ? settled : item;
  const failed = settled?.url === url && settled.failed;
  return (
    <>
      <img
        key={url}
        src={url}
        alt=""
        decoding="async"
        loading={lazy ? 'lazy' : undefined}
        draggable={false}
        className="ql-post-image"
        data-post-image-id={id}
        data-ready={isShown || (item.local_image === true && !failed)}
        data-presentation-media-error={failed}
        onLoad={({ currentTarget: picture }) => {
          ratios.set(id, picture.naturalWidth / picture.naturalHeight);
          setSettled({ id, url, failed: false });
          onSize?.(picture);
        }}
        onError={() => setSettled({ id, url, failed: true })}
      />
      {failed && (
        <span className="absolute inset-0 grid place-items-center text-xs text-muted">
          Immagine non disponibile
        </span>
      )}
    </>
  );
}
