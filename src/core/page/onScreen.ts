import { objectKey } from '#core/data/keyedRuns.ts';

type Sight = Pick<IntersectionObserverEntry, 'isIntersecting' | 'boundingClientRect'>;
type Listener = (sight: Sight) => void;

export interface OnScreenOptions {
  /** How far beyond the screen's edges an element counts as seen, as in style sheets. */
  margin?: string;
  /** How much of the element must be seen, from 0 to 1. */
  threshold?: number;
}

const shared = new Map<
  string,
  { observer: IntersectionObserver; listeners: Map<Element, Set<Listener>> }
>();

/**
 * Tells when an element comes on screen and when it leaves, until the returned function is called.
 * Whoever asks with the same options shares one observer, so that long lists stay cheap.
 */
export function watchOnScreen(
  element: Element,
  listener: Listener,
  { margin = '0px', threshold = 0 }: OnScreenOptions = {},
): () => void {
  // A margin only reaches beyond the edges of the element that scrolls.
  const root = element.closest('#quillorant-content');
  const key = JSON.stringify([objectKey(root), margin, threshold]);
  let held = shared.get(key);
  if (!held) {
    const listeners = new Map<Element, Set<Listener>>();
    const observer = new IntersectionObserver(
      (entries) => {
        for (const entry of entries) {
          for (const listen of [...(listeners.get(entry.target) ?? [])]) listen(entry);
        }
      },
      { root, rootMargin: margin, threshold },
    );
    held = { observer, listeners };
    shared.set(key, held);
  }
  const { observer, listeners } = held;
  const mine = listeners.get(element) ?? new Set();
  mine.add(listener);
  listeners.set(element, mine);
  // Observed anew, it reports at once, which is what a second listener waits for.
  observer.unobserve(element);
  observer.observe(element);

  return () => {
    mine.delete(listener);
    if (mine.size) return;
    observer.unobserve(element);
    listeners.delete(element);
    if (listeners.size) return;
    observer.disconnect();
    shared.delete(key);
  };
}

/**
 * For the `ref` of what turns without end: says when nobody sees it, and it rests. The browser would
 * work it out anew in every frame, also in those of a scroll or a press far from it.
 */
export const restUnseen = (element: Element | null) =>
  element
    ? watchOnScreen(element, ({ isIntersecting }) => {
        element.toggleAttribute('data-unseen', !isIntersecting);
      })
    : undefined;
