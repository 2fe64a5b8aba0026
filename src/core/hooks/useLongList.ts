import {
  hashKey,
  type InfiniteData,
  type Query,
  type QueryKey,
  useInfiniteQuery,
  type UseInfiniteQueryOptions,
  useQueryClient,
} from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { type ErrorTest, isConflict, isRefusedRead } from '../data/refusals.ts';
import { useFailedRead } from './useFailedRead.ts';

interface LongListOptions<Page, Cursor, Key extends QueryKey>
  extends UseInfiniteQueryOptions<Page, Error, InfiniteData<Page, Cursor>, Key, Cursor> {
  /** Whether the rows may stay on screen after this failure; by default unless refused. */
  isPassing?: ErrorTest;
  /** Whenever this changes the list is read again, and stays meanwhile. */
  readFor?: string;
}

const isOnScreen = (list: Pick<Query, 'getObserversCount'>) => list.getObserversCount() > 0;

/** Asks for the next page until it is there, has failed, or nobody looks at the list any more. */
async function growByOne<Page, Cursor>(
  list: Query<InfiniteData<Page, Cursor>>,
  ask: () => Promise<{ hasNextPage: boolean }>,
): Promise<void> {
  const length = () => list.state.data?.pages.length;
  for (;;) {
    // Asked for during a re-read, the page would be forgotten, or the re-read.
    await Promise.allSettled([list.promise]);
    if (!isOnScreen(list)) return;
    const before = length();
    const { hasNextPage } = await ask();
    // A re-read or a changed row has stopped the page: it is asked for again.
    if (list.state.error || !hasNextPage || length() !== before) return;
  }
}

/**
 * A list in the query cache that grows at its end. Its rows stay through re-reads and outages, also
 * when a further page does not come.
 */
export function useLongList<Page, Cursor, Key extends QueryKey>({
  isPassing = (error) => !isRefusedRead(error),
  readFor,
  ...options
}: LongListOptions<Page, Cursor, Key>) {
  const client = useQueryClient();
  // Offline it fails at once, which is said, and is read when the network comes back.
  const query = useInfiniteQuery({ retry: false, networkMode: 'always', ...options });
  const { data, error, hasNextPage, isFetchNextPageError } = query;
  const read = useFailedRead(query);
  const { refetch } = query;
  const isEnabled = options.enabled !== false;
  const lastReadFor = useRef(readFor);
  useEffect(() => {
    if (!isEnabled || lastReadFor.current === readFor) return;
    lastReadFor.current = readFor;
    void refetch();
  }, [isEnabled, readFor, refetch]);

  const key = hashKey(options.queryKey);
  const [next, setNext] = useState<{ key: string; status: 'idle' | 'loading' | 'failed' }>();
  // The query itself forgets a page that failed at the next re-read, which anybody's like can start.
  const status = next?.key === key ? next.status : 'idle';
  // Not null at first: that is the error of a list which is being asked for again.
  const [nextError, setNextError] = useState<Error | null>();
  if (isFetchNextPageError && error !== nextError) setNextError(error);

  async function readOn(): Promise<void> {
    const list = client.getQueryCache().get<InfiniteData<Page, Cursor>>(key);
    if (!list) return;
    const press = { key, status: 'loading' } as const;
    setNext(press);
    await growByOne(list, () => query.fetchNextPage({ cancelRefetch: false }));
    const { error: failure } = list.state;
    // The list may be another one by now, or no longer for this person: its beginning will tell.
    const isDoubtful = failure && (isConflict(failure) || !isPassing(failure));
    if (isDoubtful && isOnScreen(list)) await refetch();
    setNext((last) => (last === press ? { key, status: failure ? 'failed' : 'idle' } : last));
  }

  const hasFailed = read.hasFailed && error !== nextError;
  const isRefused = hasFailed && error !== null && !isPassing(error);
  useEffect(() => {
    // Another try begins at the first page: one after it may be all that is refused.
    if (isRefused) client.getQueryCache().get(key)?.setState({ data: undefined });
  }, [client, key, isRefused]);

  const pages = data && !isRefused ? data.pages : null;
  return {
    query,
    /** Null until they were read, and when they may no longer be seen. */
    pages,
    /** The list could not be read. A further page that did not come says so at its button. */
    hasFailed,
    /** For the button that reads it again. */
    busy: read.busy,
    /** Nothing has come or failed yet: the place for a placeholder. */
    isAwaited: !pages && !hasFailed,
    /** For `LoadMore`; null where the list ends. */
    more:
      pages && hasNextPage
        ? { busy: status === 'loading', failed: status === 'failed', onLoad: () => void readOn() }
        : null,
  };
}

export type LongList = ReturnType<typeof useLongList>;
