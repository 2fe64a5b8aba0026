import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { onWindowEvent } from '#core/page/windowEvents.ts';

interface Controller<T> {
  subscribe(listener: () => void): () => void;
  getSnapshot(): T;
  dispose(): void;
  /** Reads again, quietly, what somebody with another role may see or do otherwise. */
  followRights?(): void;
}

/**
 * Creates a controller for a screen and disposes of it when the screen goes or `key` changes.
 * React may mount, unmount and mount again in a row; disposal therefore waits one microtask and
 * is dropped when the same controller is taken up again.
 */
export function useController<T, C extends Controller<T>>(create: () => C, key: string): [T, C] {
  const [held, setHeld] = useState(() => ({ key, controller: create() }));
  let current = held;
  if (held.key !== key) {
    current = { key, controller: create() };
    setHeld(current);
  }
  const { controller } = current;
  const live = useRef<C | null>(null);
  useEffect(() => {
    live.current = controller;
    return () => {
      live.current = null;
      queueMicrotask(() => {
        if (live.current !== controller) controller.dispose();
      });
    };
  }, [controller]);
  useEffect(
    () => onWindowEvent('vesk:rights-changed', () => controller.followRights?.()),
    [controller],
  );
  const snapshot = useSyncExternalStore(controller.subscribe, controller.getSnapshot);
  return [snapshot, controller];
}
