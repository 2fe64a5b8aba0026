import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';

/** Draws at once, in a tree beside that of the application; returns its end. */
export function drawWithReact(content: ReactNode, place: Element): () => void {
  const root = createRoot(place);
  flushSync(() => root.render(content));
  // React refuses to end one tree while it draws another.
  return () => queueMicrotask(() => root.unmount());
}
