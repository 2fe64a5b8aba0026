import { useEffect, useSyncExternalStore } from 'react';
import { createListeners } from '#core/data/listeners.ts';

export interface LazyStore<S> {
  /** Fetches the code and makes the store, once. After a failure the next call tries again. */
  load(): Promise<S>;
  /** Null while nobody has needed it; it then holds nothing that could want clearing. */
  peek(): S | null;
  /** Tells when it has been made. */
  subscribe(listener: () => void): () => void;
}

/** State that lives as long as the page and answers at once, but whose code must not delay the start. */
export function lazyStore<M, S>(fetchCode: () => Promise<M>, make: (module: M) => S): LazyStore<S> {
  const listeners = createListeners<void>('lazy store');
  let store: S | null = null;
  let loading: Promise<S> | null = null;
  async function begin(): Promise<S> {
    try {
      store = make(await fetchCode());
    } catch (error) {
      loading = null;
      throw error;
    }
    listeners.tell();
    return store;
  }
  return Object.freeze({
    load: () => (loading ??= begin()),
    peek: () => store,
    subscribe: listeners.subscribe,
  });
}

const absent = { subscribe: () => () => {}, peek: () => null };

/** Null until the store is there. Without `isNeeded` it only waits for somebody else to load it. */
export function useLazyStore<S>(lazy: LazyStore<S> | null, isNeeded = true): S | null {
  const { subscribe, peek } = lazy ?? absent;
  useEffect(() => {
    if (isNeeded) lazy?.load().catch((error) => console.warn('store not loaded:', error));
  }, [lazy, isNeeded]);
  return useSyncExternalStore(subscribe, peek);
}
