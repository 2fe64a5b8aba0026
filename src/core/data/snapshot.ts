import { createListeners } from './listeners.ts';

export interface Snapshot<T> {
  /** Adds a listener; the returned function removes it. */
  subscribe(listener: () => void): () => void;
  /** The same object until the next `publish`, as React's external stores require. */
  getSnapshot(): T;
  /** Freezes and hands out a new state. A listener that throws does not stop the others. */
  publish(next: T): void;
  /** Publishes the current record with some members replaced. */
  patch(change: Partial<T>): void;
  clear(): void;
}

export function createSnapshot<T extends object>(initial: T): Snapshot<T> {
  let current = Object.freeze(initial);
  const { subscribe, tell, clear } = createListeners<void>('snapshot');
  const publish = (next: T) => {
    if (next === current) return;
    current = Object.freeze(next);
    tell();
  };
  return Object.freeze({
    subscribe,
    getSnapshot: () => current,
    publish,
    patch: (change: Partial<T>) => publish({ ...current, ...change }),
    clear,
  });
}
