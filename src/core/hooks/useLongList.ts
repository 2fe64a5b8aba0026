import {
  hashKey,
  type InfiniteData,
  type QueryKey,
  useInfiniteQuery,
  type UseInfiniteQueryOptions,
  useQueryClient,
} from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { type ErrorTest, isConflict, isRefusedRead } from '../data/refusals.ts';

interface LongListOptions<Page, Cursor, Key extends QueryKey>
  extends UseInfiniteQueryOptions<Page, Error, InfiniteData<Page, Cursor>, Key, Cursor> {
  /** Whether the rows may stay on screen after this failure; by default unless refused. */
  isPassing?: ErrorTest;
  /** Whenever this changes the list is read again, and stays meanwhile. */
  readFor?: string;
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
  const query = useInfiniteQuery({ retry: false, ...options });
  const { data, isError, error, hasNextPage, isFetchNextPageError } = query;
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

  async function readOn(): Promise<void> {
    setNext({ key, status: 'loading' });
    // Asked for during a re-read, the page would be forgotten, or the re-read.
    const { queryKey } = options;
    await Promise.allSettled([client.getQueryCache().find({ queryKey, exact: true })?.promise]);
    const { error: failure } = await query.fetchNextPage({ cancelRefetch: false });
    // The list may be another one by now, or no longer for this person: its beginning will tell.
    if (failure && (isConflict(failure) || !isPassing(failure))) await refetch();
    setNext({ key, status: failure ? 'failed' : 'idle' });
  }

  const busy = status === 'loading';
  const hasFailed = isError && !busy && !isFetchNextPageError;
  const pages = data && (!hasFailed || isPassing(error)) ? data.pages : null;
  return {
    query,
    /** Null until they were read, and when they may no longer be seen. */
    pages,
    /** The list could not be read. A further page that did not come says so at its button. */
    hasFailed,
    /** For `LoadMore`; null where the list ends. */
    more:
      pages && hasNextPage
        ? { busy, failed: status === 'failed', onLoad: () => void readOn() }
        : null,
  };
}

export type LongList = ReturnType<typeof useLongList>;
