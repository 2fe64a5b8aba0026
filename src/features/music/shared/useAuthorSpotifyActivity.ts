import { createContext, use, useEffect, useSyncExternalStore } from 'react';
import type { AuthorActivityReader } from './authorActivity.controller.ts';

export const AuthorActivityContext = createContext<AuthorActivityReader | null>(null);

export interface TrackAuthor {
  context_type?: string | null;
  context_id?: string | null;
}

const silence = () => () => {};

/** The track that an author shares. Only while `enabled` is the backend asked for it. */
export function useAuthorSpotifyActivity(author: TrackAuthor, enabled: boolean) {
  const reader = use(AuthorActivityContext);
  const id = author.context_type === 'worker' ? author.context_id : null;
  useEffect(() => (id && enabled ? reader?.want(id) : undefined), [reader, id, enabled]);
  return useSyncExternalStore(reader?.subscribe ?? silence, () =>
    id && reader ? reader.activityOf(id) : null,
  );
}
