import type { ImgHTMLAttributes } from 'react';

/** For pictures that a long press or a drag must not hand to the phone. */
export const protectedImageAttributes: ImgHTMLAttributes<HTMLImageElement> = Object.freeze({
  draggable: false,
  onContextMenu: (event: { preventDefault(): void }) => event.preventDefault(),
  style: Object.freeze({
    WebkitTouchCallout: 'none',
    WebkitUserSelect: 'none',
    userSelect: 'none',
  } as const),
});
