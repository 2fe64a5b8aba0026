/*
 * Stubs `IntersectionObserver` with a class that records its targets and callback. `show` and
 * `hide` then hand one entry to each connected observer that watches the element, synchronously.
 */
import { vi } from 'vitest';

/** Takes the place of the browser's view: elements come and go as the test says. */
export function fakeScreen() {
  const observers = new Set<{ targets: Set<Element>; tell: IntersectionObserverCallback }>();
  const made = { count: 0 };
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      targets = new Set<Element>();
      tell: IntersectionObserverCallback;
      constructor(tell: IntersectionObserverCallback) {
        // Counts constructions and never goes down, so a test can tell a shared observer from a
        // new one.
        made.count += 1;
        this.tell = tell;
        observers.add(this);
      }
      observe(element: Element) {
        // Unlike the browser's own, this observer reports nothing when an element is first
        // observed.
        this.targets.add(element);
      }
      unobserve(element: Element) {
        this.targets.delete(element);
      }
      disconnect() {
        observers.delete(this);
      }
    },
  );
  function see(element: Element, isIntersecting: boolean, height = 300) {
    const entry = { target: element, isIntersecting, boundingClientRect: { height } };
    for (const { targets, tell } of observers) {
      if (targets.has(element)) tell([entry as IntersectionObserverEntry], {} as never);
    }
  }
  return {
    made,
    show: (element: Element) => see(element, true),
    hide: (element: Element, height?: number) => see(element, false, height),
  };
}
