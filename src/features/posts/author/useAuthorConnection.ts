import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { authorConnectionQuery, forgetAuthors } from './authorConnection.adapter.ts';
import { followAuthors } from './authorRefresh.controller.ts';
import { useFollowedAuthors } from './useFollowedAuthors.ts';

/** How whoever acts stands towards an author; read while the card is on screen. */
export function useAuthorConnection(
  runtime: EphemeralRuntime,
  target: ProfileTarget,
  enabled: boolean,
) {
  const client = useQueryClient();
  const query = authorConnectionQuery(runtime, target);
  const { data = null, isError, refetch } = useQuery({ ...query, enabled });
  const [last, setLast] = useState(data);
  if (data && data !== last) setLast(data);
  return {
    connection: data,
    /** What was known last, for the look while it is read again. */
    last,
    hasFailed: isError,
    retry: () => void refetch(),
    invalidate: () => forgetAuthors(client, query.queryKey),
  };
}

/** Keeps what is known of authors right, once for all cards that show them. */
export function useAuthorShortcutRefresh(runtime: EphemeralRuntime): void {
  const client = useQueryClient();
  useFollowedAuthors(runtime, () => followAuthors(client, runtime));
}
