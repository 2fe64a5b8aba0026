import { useSyncExternalStore } from 'react';

const changes = ['online', 'offline'];

function watch(onChange: () => void): () => void {
  for (const change of changes) window.addEventListener(change, onChange);
  return () => {
    for (const change of changes) window.removeEventListener(change, onChange);
  };
}

/** Renders again when the network goes or returns, unlike a bare `navigator.onLine`. */
export const useOnline = () => useSyncExternalStore(watch, () => navigator.onLine);
