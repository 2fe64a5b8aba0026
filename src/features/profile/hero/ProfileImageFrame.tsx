/*
 * Takes a picture from `waiting` to `shown`, by way of `fading` where a fade can be seen, or to
 * `error`, and writes that state on the `img` as data attributes. A layout effect looks at the
 * mounted element: one already complete is revealed without a fade, another waits for its `load`
 * event. Since the frame is keyed by `src`, a new address starts over with a new element.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { isMotionWelcome } from '#core/page/motion.ts';
import { cx } from '#ui/cx.ts';
import { protectedImageAttributes } from '#ui/surfaces/protectedImageAttributes.ts';

interface ProfileImageFrameProps {
  src: string;
  alt: string;
  className?: string;
  /** Fetched before other pictures. */
  cover?: boolean;
}

/** A cover or a large avatar: unseen until it is decoded, faded in if it arrives late. */
export const ProfileImageFrame = (props: ProfileImageFrameProps) => (
  <Frame key={props.src} {...props} />
);

function Frame({ src, alt, className, cover }: ProfileImageFrameProps) {
  const image = useRef<HTMLImageElement>(null);
  const [state, setState] = useState<'waiting' | 'fading' | 'shown' | 'error'>('waiting');
  const isLocal = /^(?:blob|data):/i.test(src);

  // Runs before the browser paints. For a local picture that is already complete, `reveal` sets
  // the state before its first `await`, so it is there from the first paint.
  useLayoutEffect(() => {
    const element = image.current!;
    const mounted = new AbortController();
    const { signal } = mounted;
    async function reveal(mayFade: boolean): Promise<void> {
      // `complete` is also true of a picture that failed to load; its natural width of 0 tells the
      // two apart.
      if (element.naturalWidth === 0) return setState('error');
      if (isLocal) return setState('shown');
      // A failed decoding is no failed picture.
      await element.decode().catch(() => {});
      // The frame may have been unmounted during the decoding. The same signal also removes both
      // listeners.
      if (signal.aborted) return;
      // An element that is not laid out, as under `display: none`, has no client rects and would
      // run no transition.
      const isWatched = mayFade && isMotionWelcome() && element.getClientRects().length > 0;
      // A transition needs a computed style to start from, or its end is never told.
      const canFade = isWatched && getComputedStyle(element).opacity === '0';
      setState(canFade ? 'fading' : 'shown');
    }
    if (element.complete) void reveal(false);
    else {
      element.addEventListener('load', () => void reveal(true), { signal });
      element.addEventListener('error', () => setState('error'), { signal });
    }
    return () => mounted.abort();
  }, [isLocal]);

  // Leaves every state but `fading` alone, so that the end of another transition cannot reveal a
  // picture that still waits.
  const settle = () => setState((now) => (now === 'fading' ? 'shown' : now));
  return (
    <img
      {...protectedImageAttributes}
      ref={image}
      src={src}
      alt={alt}
      decoding={isLocal ? 'sync' : 'async'}
      fetchPriority={cover ? 'high' : undefined}
      data-profile-image-frame=""
      data-state={state}
      data-identity-media-ready={state === 'shown'}
      data-presentation-media-error={state === 'error'}
      onTransitionEnd={settle}
      onTransitionCancel={settle}
      className={cx('ql-profile-image', className)}
    />
  );
}
