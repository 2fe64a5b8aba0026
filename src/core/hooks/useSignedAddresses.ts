import { type QueryKey, type QueryState, useQuery } from '@tanstack/react-query';
import { isRefusedMedia } from '#core/data/refusals.ts';

interface Options<T> {
  /** Names the files and who asks: everybody with the same key shares one request. */
  queryKey: QueryKey;
  sign(assertCurrent: () => void): Promise<T>;
  /** Somewhat less than the addresses last. */
  renewMs: number;
  /** What can be shown before the first answer, such as copies on the device. */
  peek?(): T | undefined;
  /** False for an answer that needs no renewal, such as copies on the device. */
  expires?(addresses: T): boolean;
}

/**
 * Addresses of private files, renewed before they expire. The old ones stay until new ones are
 * there, also through an outage; after a refusal they go. For audio and video see `useMediaSource`.
 */
export function useSignedAddresses<T>(options: Options<T>) {
  const { queryKey, sign, renewMs, peek, expires = () => true } = options;
  const needsRenewal = ({ data, error }: QueryState<T>) =>
    error ? !isRefusedMedia(error) : data === undefined || expires(data);
  const { data, error, refetch } = useQuery<T>({
    queryKey,
    queryFn: ({ signal }) => sign(() => signal.throwIfAborted()),
    initialData: peek,
    initialDataUpdatedAt: 0,
    staleTime: renewMs,
    gcTime: renewMs,
    // Device copies can be shown without a connection.
    networkMode: 'always',
    refetchOnMount: true,
    refetchOnReconnect: true,
    refetchInterval: ({ state }) => needsRenewal(state) && renewMs,
    // The interval renews nothing while the page is hidden.
    refetchOnWindowFocus: ({ state }) => needsRenewal(state),
  });
  const addresses = isRefusedMedia(error) ? undefined : data;
  const status: 'loading' | 'ready' | 'error' =
    addresses !== undefined ? 'ready' : error ? 'error' : 'loading';
  return { addresses, status, renew: () => refetch({ cancelRefetch: false }) };
}
