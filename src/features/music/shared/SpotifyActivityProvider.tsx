import { type ReactNode, useEffect } from 'react';
import { useForParts } from '#core/hooks/useForParts.ts';
import { firstPage } from '#core/page/firstPage.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import type { SpotifyRuntime } from '../live/runtime.controller.ts';
import {
  type AuthorActivitySources,
  createAuthorActivityReader,
} from './authorActivity.controller.ts';
import { AuthorActivityContext } from './useAuthorSpotifyActivity.ts';

interface ProviderProps {
  runtime: SpotifyRuntime | null;
  postService: { subscribePostActivityEvents?: AuthorActivitySources['subscribeHints'] };
  children: ReactNode;
}

/** Gives the cards below it one reader of shared tracks; another viewer gets another. */
export function SpotifyActivityProvider({ runtime, postService, children }: ProviderProps) {
  const subscribeHints = postService.subscribePostActivityEvents;
  const reader = useForParts([runtime?.service, runtime?.actingKey, subscribeHints], () => {
    if (!runtime) return null;
    const { service } = runtime;
    return createAuthorActivityReader({ service, subscribeHints, acting: runtime.acting });
  });
  useEffect(() => reader?.start(), [reader]);

  const foreground = runtime?.foreground;
  useEffect(() => {
    if (!reader || !foreground) return;
    let isSeen = true;
    // Music never delays the first page.
    const recover = () => void firstPage.then(() => isSeen && reader.recover());
    recover();
    const stop = onComeback(recover);
    return () => {
      isSeen = false;
      stop();
      reader.pause();
    };
  }, [reader, foreground]);

  return <AuthorActivityContext value={reader}>{children}</AuthorActivityContext>;
}
