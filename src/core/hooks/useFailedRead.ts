import type { UseQueryResult } from '@tanstack/react-query';
import { useLate } from './useLate.ts';

type Read = Pick<UseQueryResult, 'isError' | 'isPending' | 'isFetching' | 'errorUpdateCount'>;

/** A press on "Riprova" gives up a call that hangs for longer. */
const patienceMs = 3000;

/**
 * Whether something has never come. The query forgets its failure as soon as it asks again: where one
 * call hangs, the page would jump at every try.
 */
export function useFailedRead({ isError, isPending, isFetching, errorUpdateCount }: Read) {
  const isLate = useLate(isFetching, patienceMs);
  return {
    hasFailed: isError || (isPending && errorUpdateCount > 0),
    busy: isFetching && !isLate,
  };
}
