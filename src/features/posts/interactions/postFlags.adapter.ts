import type { QueryClient } from '@tanstack/react-query';
import {
  actingAs,
  type PostScope,
  scopedQueryKey,
  type Acting,
} from '#core/identity/actingScope.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostIdPage, PostService } from '../adapter/postService.records.ts';
import { type FeedData, findPostLists, postDetailQueryKey } from '../feed/feedQueries.adapter.ts';
import { patchPost } from '../feed/postPatch.adapter.ts';

export type PostCommand = Acting & { post_id: string };
export type PostChange = Partial<Pick<PostRecord, 'is_liked' | 'is_saved' | 'likes_count'>>;

/** What a person switches on and off at a post, for themselves. */
export interface PostFlag {
  member: 'is_liked' | 'is_saved';
  /** The post as it will be if the backend agrees. */
  expect(on: boolean, post: PostChange): PostChange;
  /** Names the wanted state, so it may be sent twice. Gives the post as it is now. */
  send(service: PostService, command: PostCommand, on: boolean): Promise<PostChange>;
  /** The list of all such posts, for posts that do not say it themselves. */
  root: string;
  readList(service: PostService, actor: Acting): Promise<PostIdPage>;
}

export const likes: PostFlag = {
  member: 'is_liked',
  expect(is_liked, { likes_count }) {
    return { is_liked, likes_count: Math.max(0, (likes_count ?? 0) + (is_liked ? 1 : -1)) };
  },
  async send(service, command, liked) {
    const reply = await service.togglePostLike({ ...command, liked });
    const count = reply.likes_count ?? undefined;
    return { is_liked: reply.liked, ...(count !== undefined && { likes_count: count }) };
  },
  root: 'liked-posts',
  readList: (service, actor) => service.getLikedPosts(actor),
};

export const saves: PostFlag = {
  member: 'is_saved',
  expect: (is_saved) => ({ is_saved }),
  async send(service, command, saved) {
    const reply = await service.toggleSavePost({ ...command, saved });
    return { is_saved: reply.saved };
  },
  root: 'saved-posts',
  readList: (service, actor) => service.getSavedPosts(actor),
};

export async function readFlagged(flag: PostFlag, service: PostService, scope: PostScope) {
  return (await flag.readList(service, actingAs(scope))).post_ids;
}

/** Tells once a page has read the post as somebody wished it. Returns how to stop. */
export function untilFlagged(
  client: QueryClient,
  flag: PostFlag,
  scope: PostScope,
  postId: string,
  wish: boolean,
  tell: () => void,
): () => void {
  const isWished = (post: PostRecord | null | undefined) =>
    post?.id === postId && post[flag.member] === wish;
  const isRead = () =>
    isWished(client.getQueryData<PostRecord>(postDetailQueryKey(scope, postId))) ||
    findPostLists(client, scope)
      .flatMap(({ state }) => (state.data as FeedData | undefined)?.pages ?? [])
      .some(({ items }) => items.some((post) => isWished(post) || isWished(post.original_post)));
  return client.getQueryCache().subscribe(({ type }) => {
    if (type === 'updated' && isRead()) tell();
  });
}

/** Writes what the backend confirmed wherever this page remembers the post, and nowhere else. */
export async function rememberFlag(
  client: QueryClient,
  flag: PostFlag,
  scope: PostScope,
  postId: string,
  change: PostChange,
): Promise<void> {
  patchPost(client, scope, postId, change);
  const collections = findPostLists(client, scope).filter(
    ({ queryKey }) => queryKey[0] === 'post-collection',
  );
  void client.invalidateQueries({ predicate: (query) => collections.includes(query) });
  void client.invalidateQueries({ queryKey: postDetailQueryKey(scope, postId), exact: true });
  const queryKey = scopedQueryKey(flag.root, scope);
  // A list that is being read may be older than this.
  await client.cancelQueries({ queryKey });
  client.setQueryData<string[]>(queryKey, (ids) => {
    const others = ids?.filter((id) => id !== postId);
    return change[flag.member] ? others?.concat(postId) : others;
  });
}
