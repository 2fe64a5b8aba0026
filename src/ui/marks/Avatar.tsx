import { type ComponentProps, useState } from 'react';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { cx } from '#ui/cx.ts';
import { CompanyIcon, PersonIcon } from '#ui/icons.ts';
import { initials } from './initials.ts';
import { portraitFit } from './portraitFit.ts';
import { protectedImageAttributes } from '#ui/surfaces/protectedImageAttributes.ts';

export interface AvatarProps extends Omit<ComponentProps<'span'>, 'children'> {
  name: string | null | undefined;
  image?: string | null;
  /** Why a picture that is known to exist cannot be shown: it is on its way, or did not come. */
  awaited?: 'pending' | 'error' | null;
  /** Width in pixels: 28 in a message, 40 in a post, 54 in a list of chats. */
  size?: number;
  /** A company's logo is shown whole, a portrait fills the circle. */
  type?: string | null;
  initialsLimit?: 1 | 2;
  online?: boolean;
  /** In the head of a profile the online dot sits at the lower left. */
  dot?: 'right' | 'left';
  /** What a screen reader says; without it the avatar only decorates a name beside it. */
  label?: string;
  /** A long press does nothing of the phone's own. */
  protectNativeActions?: boolean;
}

const isHere = (image: string) => /^(?:blob|data):/i.test(image);

/** Whether this picture can be seen, or failed to load; forgotten when another takes its place. */
function useArrival(image: string | null | undefined) {
  const [settled, setSettled] = useState<{ image: string; failed: boolean } | null>(null);
  const current = settled?.image === image ? settled : null;
  const failed = current?.failed === true;
  useNetworkBack(failed, () => setSettled(null));

  const settle = (failed: boolean) => image && setSettled({ image, failed });
  const arrive = async (element: HTMLImageElement) => {
    // A failed decoding is no failed picture.
    if (image && !isHere(image)) await element.decode?.().catch(() => {});
    settle(false);
  };
  return { arrived: current?.failed === false, failed, fail: () => settle(true), arrive };
}

/** Initials in a circle until the picture is there; the circle never changes its size. */
export function Avatar({
  name,
  image,
  awaited = null,
  size = 40,
  type,
  initialsLimit,
  online,
  dot = 'right',
  label,
  protectNativeActions,
  className,
  style,
  ...native
}: AvatarProps) {
  const { arrived, failed, fail, arrive } = useArrival(image);
  const letters = initials(name, initialsLimit);
  const Icon = type === 'company' ? CompanyIcon : PersonIcon;
  return (
    <span
      {...native}
      className={cx('relative inline-block shrink-0', className)}
      style={{ ...style, width: size, height: size }}
    >
      <span
        role={label ? 'img' : undefined}
        aria-label={label || undefined}
        data-identity-media-ready={image ? arrived : awaited === null}
        data-presentation-media-error={failed || (!image && awaited === 'error')}
        className="ql-avatar size-full"
        style={{ fontSize: Math.round(size * 0.36) }}
      >
        <span
          aria-hidden
          data-ready={!arrived}
          className="ql-picture flex size-full items-center justify-center"
        >
          {letters || <Icon className="size-[42%]" />}
        </span>
        {image && !failed && (
          <img
            key={image}
            ref={(element) => {
              if (element?.complete && element.naturalWidth > 0 && !arrived) void arrive(element);
            }}
            src={image}
            alt=""
            decoding={isHere(image) ? 'sync' : 'async'}
            draggable={false}
            {...(protectNativeActions && protectedImageAttributes)}
            data-ready={arrived}
            // What is on the device is there at once: to fade in would look like loading.
            className={cx(
              'absolute inset-0 size-full',
              portraitFit(type),
              !isHere(image) && 'ql-picture',
            )}
            onLoad={({ currentTarget }) => void arrive(currentTarget)}
            onError={fail}
          />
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
