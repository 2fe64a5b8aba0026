import { type ComponentProps, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { ImageFailedIcon } from '#ui/icons.ts';

interface PictureProps extends Omit<ComponentProps<'img'>, 'src'> {
  src: string | null | undefined;
  alt: string;
  /** Width to height of the box, kept while nothing has arrived yet. */
  ratio?: number;
  /** Shows the whole picture instead of filling the box with it. */
  whole?: boolean;
  emptyText?: string;
}

/** A picture that never moves the page: its box stands first, and stays when the picture fails. */
export function Picture(props: PictureProps) {
  const { src, ratio = 4 / 3, whole, emptyText, className, ...native } = props;
  const [settled, setSettled] = useState<{ src: string; failed: boolean } | null>(null);
  const current = settled?.src === src ? settled : null;
  return (
    <span
      className={cx('relative block overflow-hidden bg-sunken', className)}
      style={{ aspectRatio: ratio }}
    >
      {src && !current?.failed ? (
        <img
          decoding="async"
          draggable={false}
          {...native}
          key={src}
          src={src}
          alt={props.alt}
          data-ready={current !== null}
          onLoad={() => setSettled({ src, failed: false })}
          onError={() => setSettled({ src, failed: true })}
          className={cx('ql-picture size-full', whole ? 'object-contain' : 'object-cover')}
        />
      ) : (
        <span className="flex size-full flex-col items-center justify-center gap-2 p-3 text-center text-xs text-muted">
          <ImageFailedIcon />
          {emptyText ?? 'Immagine non disponibile'}
        </span>
      )}
    </span>
  );
}
