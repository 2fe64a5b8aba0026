import { type RefObject, useLayoutEffect } from 'react';

function fit(field: HTMLElement): void {
  const around = field.parentElement!;
  // A page at its end would lose its place while the field is small.
  around.style.minHeight = `${around.offsetHeight}px`;
  field.style.height = '';
  const missing = field.scrollHeight - field.clientHeight;
  if (missing > 0) field.style.height = `${field.offsetHeight + missing}px`;
  around.style.minHeight = '';
}

/**
 * Lets a field grow with its text where `field-sizing: content` means nothing, as in Safari before 26.2.
 * The ref may also be that of the form around the field.
 */
export function useFitToText(box: RefObject<HTMLElement | null>, text: unknown): void {
  useLayoutEffect(() => {
    const field = box.current?.querySelector('textarea') ?? box.current;
    if (field && !globalThis.CSS?.supports('field-sizing', 'content')) fit(field);
    // oxlint-disable-next-line react/exhaustive-effect-dependencies
  }, [box, text]);
}
