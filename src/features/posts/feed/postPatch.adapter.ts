import type { QueryClient } from '@tanstack/react-query';
import { changeAllRows } from '#core/data/pagedQuery.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { type FeedData, findPostLists } from './feedQueries.adapter.ts';

/**
 * Changes one post wherever lists of the scope show it, without reading any of them again; null
 * takes it out. To undo a change, patch its members back: other posts, and other changes to this
 * one, stay.
 */
export function patchPost(
  queryClient: QueryClient,
  scope: PostScope,
  postId: string,
  change: Partial<PostRecord> | null,
): void {
  const patch = (post: PostRecord): PostRecord[] => {
    if (post.id === postId) return change ? [{ ...post, ...change }] : [];
    const original = post.original_post;
    if (original?.id !== postId) return [post];
    return [{ ...post, original_post: change && { ...original, ...change } }];
  };
  for (const query of findPostLists(queryClient, scope)) {
    const apply = () => {
      const held = query.state.data as FeedData | undefined;
      const data = held && changeAllRows(held, patch);
      if (data !== held) query.setState({ data });
    };
    apply();
    // Pages that were asked for before the change know nothing of it.
    if (query.state.fetchStatus !== 'idle') query.promise?.then(apply, apply);
  }
}
