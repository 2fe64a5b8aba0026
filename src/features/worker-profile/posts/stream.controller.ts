import { createPages } from './pages.controller.ts';
import type { Page } from './pages.records.ts';
import type { ProfilePost } from './profilePost.records.ts';
import type { InteractionReceipt } from './receipts.records.ts';
import type { VisitorPosts } from './visitorPosts.adapter.ts';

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

/** A read that began before a like was confirmed must not undo it. */
function keepConfirmed(held: ProfilePost, read: ProfilePost): ProfilePost {
  const { like_revision = 0, save_revision = 0 } = held.interaction ?? {};
  const liked = withFlag(read, { ...held, action: 'like', revision: like_revision });
  return withFlag(liked, { ...held, action: 'save', revision: save_revision });
}

export function createProfilePostStream(posts: Pick<VisitorPosts, 'readPosts'>) {
  const pages = createPages<ProfilePost, Page<ProfilePost>>({
    readPage: posts.readPosts,
    merge: keepConfirmed,
  });
  let lastKey: string | undefined;

  async function refresh(key?: string): Promise<boolean> {
    if (key !== undefined && key === lastKey) return false;
    lastKey = key;
    return pages.refresh();
  }

  return Object.freeze({
    ...pages,
    /** With the key of the last time it reads nothing, without a key always. */
    refresh,
    confirm: (receipt: InteractionReceipt) =>
      pages.change(receipt.post_id, (post) => withFlag(post, receipt)),
    /** Nothing can be done with the post until the posts were read again. */
    withdrawRight(postId: string): void {
      pages.change(postId, ({ interaction, ...post }) => ({
        ...post,
        interaction: interaction && { ...interaction, can_write: false },
      }));
      void refresh();
    },
    reconcileCommentsCount(postId: string, comments_count: number): void {
      if (pages.find(postId)?.comments_count === comments_count) return;
      pages.change(postId, (post) => ({ ...post, comments_count }));
    },
  });
}

export type ProfilePostStream = ReturnType<typeof createProfilePostStream>;
