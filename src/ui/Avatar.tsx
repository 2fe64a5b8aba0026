import { type ComponentProps, useState } from 'react';
import { cx } from './cx.ts';

export interface AvatarProps extends Omit<ComponentProps<'span'>, 'children'> {
  name: string | null | undefined;
  image?: string | null;
  /** Width in pixels: 28 in a message, 40 in a post, 54 in a list of chats. */
  size?: number;
  online?: boolean;
  /** In the head of a profile the online dot sits at the lower left. */
  dot?: 'right' | 'left';
}

/** The first letters of the first two words. */
export function initials(name: string | null | undefined): string {
  const words = (name ?? '').trim().split(/\s+/u).slice(0, 2);
  return words.map((word) => (Array.from(word)[0] ?? '').toUpperCase()).join('');
}

export function Avatar({ name, image, size = 40, online, dot, ...props }: AvatarProps) {
  const [failed, setFailed] = useState<string | null>(null);
  const shown = image && image !== failed;
  return (
    <span
      {...props}
      className={cx('relative inline-block shrink-0', props.className)}
      style={{ ...props.style, width: size, height: size }}
    >
      <span
        className="flex size-full items-center justify-center overflow-hidden rounded-full bg-sunken font-semibold text-muted"
        style={{ fontSize: Math.round(size * 0.36) }}
      >
        {shown ? (
          <img
            src={image}
            alt=""
            decoding="async"
            draggable={false}
            className="size-full object-cover"
            onError={() => setFailed(image)}
          />
        ) : (
          <span aria-hidden>{initials(name)}</span>
        )}
      </span>
      {online && (
        <span
          className={cx(
            'ql-online absolute bottom-0 rounded-full',
            dot === 'left' ? 'left-0' : 'right-0',
          )}
        >
          <span className="sr-only">Online</span>
        </span>
      )}
    </span>
  );
}
