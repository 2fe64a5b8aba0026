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
  const listeners = new Set<() => void>();
  const publish = (next: T) => {
    if (next === current) return;
    current = Object.freeze(next);
    for (const listener of [...listeners]) {
      try {
        listener();
      } catch (error) {
        console.error('snapshot listener error:', error);
      }
    }
  };
  return Object.freeze({
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    getSnapshot: () => current,
    publish,
    patch: (change: Partial<T>) => publish({ ...current, ...change }),
    clear: () => listeners.clear(),
  });
}
