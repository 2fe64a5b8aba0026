import { type RefObject, useEffect, useRef } from 'react';

/**
 * Scrolls an outcome into the viewport when it appears and whenever its text changes. On a phone the
 * button that was pressed is often a screen away, and a failure that nobody sees looks like success.
 */
export function useInSight<T extends HTMLElement>(enabled = true): RefObject<T | null> {
  const ref = useRef<T>(null);
  const shownText = useRef<string>(null);
  useEffect(() => {
    const text = ref.current?.textContent ?? null;
    if (text === shownText.current) return;
    shownText.current = text;
    if (enabled) ref.current?.scrollIntoView?.({ block: 'nearest' });
  });
  return ref;
}
