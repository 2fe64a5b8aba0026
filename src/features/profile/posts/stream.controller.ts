import { type InfiniteData, type QueryClient, replaceEqualDeep } from '@tanstack/react-query';
import { changeAllRows, rowsOf } from '#core/data/pagedQuery.ts';
import type { Page } from './pages.records.ts';
import type { ProfilePost } from './profilePost.records.ts';
import type { InteractionReceipt } from './receipts.records.ts';

type Posts = InfiniteData<Page<ProfilePost>>;
type Flags = Pick<InteractionReceipt, 'action' | 'revision'> &
  Pick<ProfilePost, 'is_liked' | 'is_saved' | 'likes_count'>;

/** The post with a like or a save, unless it knows that revision already. */
function withFlag(post: ProfilePost, { action, revision, ...flags }: Flags): ProfilePost {
  const member = `${action}_revision` as const;
  if (!post.interaction || post.interaction[member] >= revision) return post;
  const interaction = { ...post.interaction, [member]: revision };
  return action === 'like'
    ? { ...post, interaction, is_liked: flags.is_liked, likes_count: flags.likes_count }
    : { ...post, interaction, is_saved: flags.is_saved };
}

function keepConfirmed(held: ProfilePost, read: ProfilePost): ProfilePost {
  const { like_revision = 0, save_revision = 0 } = held.interaction ?? {};
  const liked = withFlag(read, { ...held, action: 'like', revision: like_revision });
  return withFlag(liked, { ...held, action: 'save', revision: save_revision });
}

/** For the query: a read that began before a like was confirmed must not undo it. */
export function keepConfirmedFlags(held: unknown, read: unknown): unknown {
  const known = new Map(rowsOf((held as Posts | undefined)?.pages ?? []).map((p) => [p.id, p]));
  const posts = changeAllRows(read as Posts, (post) => [
    keepConfirmed(known.get(post.id) ?? post, post),
  ]);
  return replaceEqualDeep(held, posts);
}

/** The posts of a profile in the query cache, for what is done with one of them. */
export function createProfilePostStream(client: QueryClient, queryKey: readonly unknown[]) {
  const find = (id: string) =>
    rowsOf(client.getQueryData<Posts>(queryKey)?.pages ?? []).find((post) => post.id === id);
  const refresh = () => client.refetchQueries({ queryKey, exact: true });
  function change(id: string, next: (post: ProfilePost) => ProfilePost): void {
    client.setQueryData<Posts>(
      queryKey,
      (data) => data && changeAllRows(data, (post) => [post.id === id ? next(post) : post]),
    );
  }
  return Object.freeze({
    find,
    refresh,
    confirm: (receipt: InteractionReceipt) =>
      change(receipt.post_id, (post) => withFlag(post, receipt)),
    /** Nothing can be done with the post until the posts were read again. */
    withdrawRight(postId: string): void {
      change(postId, ({ interaction, ...post }) => ({
        ...post,
        interaction: interaction && { ...interaction, can_write: false },
      }));
      void refresh();
    },
    reconcileCommentsCount(postId: string, comments_count: number): void {
      if (find(postId)?.comments_count === comments_count) return;
      change(postId, (post) => ({ ...post, comments_count }));
    },
  });
}

export type ProfilePostStream = ReturnType<typeof createProfilePostStream>;
