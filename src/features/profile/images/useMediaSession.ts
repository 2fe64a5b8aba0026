import { useEffect } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import {
  createProfileMediaSession,
  type MediaSessionOptions,
  type ProfileMediaSession,
} from './mediaSession.controller.ts';

/** Sessions whose editor is not on screen. */
const parked = new Map<string, ProfileMediaSession>();

function disposeUnneeded(): void {
  for (const [key, session] of parked) {
    if (session.isOpen() && Object.keys(keptForms.get(key) ?? {}).length > 0) continue;
    parked.delete(key);
    session.dispose();
  }
}
keptForms.subscribe(disposeUnneeded);

/**
 * One media session for each key. It ends with its component, unless the kept form of the same key
 * has unsaved changes: those may hold the local addresses of its files.
 */
export function useMediaSession(key: string, options: MediaSessionOptions): ProfileMediaSession {
  const session = useForParts([key], () => parked.get(key) ?? createProfileMediaSession(options));
  useEffect(() => {
    parked.delete(key);
    return () => {
      parked.set(key, session);
      // React may mount the component again right away.
      queueMicrotask(disposeUnneeded);
    };
  }, [key, session]);
  return session;
}
