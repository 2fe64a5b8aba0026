import { useQueryClient } from '@tanstack/react-query';
import { useId, useState } from 'react';
import { rowsOf } from '#core/data/pagedQuery.ts';
import { isPassing } from '#core/data/refusals.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import type { PageCursor } from './pages.records.ts';
import { createProfilePostStream, keepConfirmedFlags } from './stream.controller.ts';
import type { VisitorPosts } from './visitorPosts.adapter.ts';

interface Reading {
  /** Changes with every read of the profile: the posts are read again, and stay meanwhile. */
  resourceKey: string;
  /** Nothing is read in the background. */
  foreground: boolean;
}

/** The posts of a profile for one visitor, for as long as the section lives. */
export function useProfilePosts(
  { readPosts }: Pick<VisitorPosts, 'readPosts'>,
  { resourceKey, foreground }: Reading,
) {
  const client = useQueryClient();
  const queryKey = ['profile-posts', useId()];
  const [stream] = useState(() => createProfilePostStream(client, queryKey));
  const { pages, ...list } = useLongList({
    queryKey,
    queryFn: ({ pageParam: cursor }) => readPosts(cursor),
    initialPageParam: null as PageCursor | null,
    getNextPageParam: ({ has_more, next_cursor }) => (has_more ? next_cursor : null),
    isPassing,
    structuralSharing: keepConfirmedFlags,
    enabled: foreground,
    readFor: resourceKey,
    gcTime: 0,
  });
  return { ...list, stream, items: pages && rowsOf(pages) };
}
