import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { startPage } from '#storage/presentation/startPage.ts';
import { type HomeFeedQuery, homeFeedOptions } from '../feed/useHomeFeedQuery.ts';

/** Whatever keeps the reply from becoming posts, Home is drawn by then. */
const patienceMs = 500;

/** Only the first Home of a page finds a reply that was asked for ahead of the application. */
let isStartOver = false;

/**
 * Whether the posts are about to be there, as their reply has come while the code was loading. Home waits
 * for them: drawn without them first, all of it would be drawn and laid out a second time, which takes a
 * slow phone longer than the posts do.
 */
export function useFirstPosts(query: HomeFeedQuery): boolean {
  const client = useQueryClient();
  const [isAwaited, setAwaited] = useState(() => {
    const start = startPage();
    return !isStartOver && query.scope !== null && start?.isHome === true && start.isAnswered;
  });
  const read = useEffectEvent(() => client.prefetchInfiniteQuery(homeFeedOptions(query)));
  useEffect(() => {
    isStartOver = true;
    if (!isAwaited) return;
    const end = () => setAwaited(false);
    const timer = setTimeout(end, patienceMs);
    void read().then(end);
    return () => clearTimeout(timer);
  }, [isAwaited]);
  return isAwaited;
}
