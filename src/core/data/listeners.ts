export interface Listeners<Event> {
  /** Adds a listener; the returned function removes it. */
  subscribe(listener: (event: Event) => void): () => void;
  /** Calls them in order, at once. One that throws does not stop the others. */
  tell(event: Event): void;
  clear(): void;
}

/** `name` says in the log whose listener failed. */
export function createListeners<Event>(name: string): Listeners<Event> {
  const listeners = new Set<(event: Event) => void>();
  return Object.freeze({
    subscribe(listener: (event: Event) => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    tell(event: Event) {
      for (const listener of [...listeners]) {
        try {
          listener(event);
        } catch (error) {
          console.error(`${name} listener error:`, error);
        }
      }
    },
    clear: () => listeners.clear(),
  });
}
