import { type CSSProperties, useState } from 'react';
import { pictureShapes } from '../media/pictureShapes.records.ts';
import type { ShownMedia } from '../media/postMedia.adapter.ts';

/**
 * The box of a picture. One of unknown shape is drawn whole in a box of 4 to 3, which changes only
 * while nobody can see it, as the page below would jump.
 */
export function usePictureBox(id: string) {
  const [ratio, setRatio] = useState(() => pictureShapes.get(id) ?? 4 / 3);
  return {
    style: { aspectRatio: ratio } satisfies CSSProperties,
    fit: (next: string) => setRatio((now) => pictureShapes.get(next) ?? now),
    /** Tells whether the box now has the shape of its picture. */
    onSize(picture: HTMLElement): boolean {
      const wanted = pictureShapes.get(id)!;
      const isUnseen = picture.getBoundingClientRect().top > innerHeight;
      if (isUnseen) setRatio(wanted);
      return isUnseen || Math.abs(wanted / ratio - 1) < 0.02;
    },
  };
}

interface PostImageProps {
  item: ShownMedia;
  /** Out of sight until somebody pages to it. */
  lazy?: boolean;
  onSize?: (picture: HTMLElement) => boolean;
}

interface Settled {
  id: string;
  url: string;
  failed: boolean;
  /** The box has another shape. */
  isFramed?: boolean;
}

export function PostImage({ item, lazy, onSize }: PostImageProps) {
  const [settled, setSettled] = useState<Settled | null>(null);
  const isShown = settled?.id === item.id && !settled.failed;
  // A new address for a picture that is already there would only load it again.
  const { id, url } = isShown ? settled : item;
  const failed = settled?.url === url && settled.failed;
  return (
    <>
      {isShown && settled.isFramed && (
        <span
          className="ql-post-image-surround"
          style={{ backgroundImage: `url(${JSON.stringify(url)})` }}
        />
      )}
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
          pictureShapes.set(id, picture.naturalWidth / picture.naturalHeight);
          setSettled({ id, url, failed: false, isFramed: onSize?.(picture) === false });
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
