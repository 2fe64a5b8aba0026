import { useLayoutEffect, useReducer } from 'react';

interface KeyedStore<K, S> {
  subscribe(listener: () => void): () => void;
  snapshot(key: K): S;
}

/** Follows a store that answers per key and may build its answer anew at every question. */
export function useStoreSnapshot<K, S>(store: KeyedStore<K, S>, key: K): S {
  const [, renderAgain] = useReducer((turn: number) => turn + 1, 0);
  useLayoutEffect(() => {
    const unsubscribe = store.subscribe(renderAgain);
    // The store may have changed between the render and the subscription.
    renderAgain();
    return unsubscribe;
  }, [store]);
  return store.snapshot(key);
}
