/*
 * Puts one post of a visited profile on the shared post card and adds its comment sheet. The
 * visitor's grant is taken from the post and decides what is built: likes, saves and votes go
 * through the visit, which exists only with a grant, while comments go through a controller that
 * can also serve a visitor who only reads. Whether the sheet is open is part of the controller's
 * snapshot, so the card needs no state for it.
 */
import { Suspense, useMemo, useState } from 'react';
import { isCount } from '#core/data/guards.ts';
import { useController } from '#core/hooks/useController.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { PostCard } from '#features/posts/card/PostCard.tsx';
import type { PostPictureSource } from '#features/posts/media/postMedia.adapter.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { PostBinding } from './binding.controller.ts';
import {
  createProfileComments,
  type ProfileComments,
  type ProfileCommentsSnapshot,
} from './comments.controller.ts';
import type { ProfileVisitor } from './profilePost.records.ts';
import { createPostVisit } from './visit.controller.ts';

const ProfileCommentSheet = lazyOverlay(() => import('./ProfileCommentSheet.tsx'));

/**
 * The grant is left out because the card works it out from the post and from whose profile this
 * is.
 */
interface ProfilePostCardProps extends Omit<PostBinding, 'grantEpoch'> {
  visitor: ProfileVisitor;
  /** Nobody answers their own posts from their profile. */
  isOwnProfile: boolean;
  interactive: boolean;
  localImages: LocalImageCache | null | undefined;
}

/** One post with what its visitor may do. Its controllers outlive re-reads and pauses of the page. */
export function ProfilePostCard(props: ProfilePostCardProps) {
  const { post, posts, stream, canAct, visitor, localImages } = props;
  const { accountId, viewerContextType: context_type, viewerContextId: context_id } = visitor;
  const { user } = useUserContext();
  const mayWrite = !props.isOwnProfile && post.interaction?.can_write;
  // Each falsy result becomes null: one's own profile, a post without interaction, or can_write
  // false. With can_write true and the epoch e7 the result is e7.
  const grantEpoch = (mayWrite && post.interaction?.grant_epoch) || null;
  // The key is the grant as text, or "null" without one. A re-read post with the same grant keeps
  // the key; a new grant changes it, because the controller fixes the grant into its commands when
  // it is made.
  const [snapshot, comments] = useController<ProfileCommentsSnapshot, ProfileComments>(
    () => createProfileComments({ post, posts, stream, grantEpoch, canAct }),
    String(grantEpoch),
  );
  // Depends on post.id and not on the post, as the visit remembers mutation ids and the last poll,
  // which a re-read must not throw away.
  const visit = useMemo(
    () => grantEpoch && createPostVisit(posts, stream, post.id, grantEpoch),
    [posts, stream, post.id, grantEpoch],
  );
  const [mediaViewer] = useState({ context_type, context_id });
  const media = useMemo(
    (): PostPictureSource => ({
      localImages,
      getPostUrl: ({ id, post_id }) =>
        posts.readPictureAddress({ id, post_id, profile_post_id: post.id }),
    }),
    [localImages, posts, post.id],
  );

  // Without a valid comments count the card gets no comments controller. The draft key joins its
  // parts with colons, as in profile:a1:type:c2:p9, which keeps drafts of different contexts
  // apart.
  return (
    <div className="px-2.5">
      <PostCard
        forceVisitor
        post={post}
        currentUser={user}
        mediaViewer={mediaViewer}
        profileMedia={media}
        visit={visit || null}
        profileComments={isCount(post.comments_count) ? comments : null}
      />
      <Suspense>
        <ProfileCommentSheet
          comments={comments}
          snapshot={snapshot}
          draftKey={['profile', accountId, context_type, context_id, post.id].join(':')}
          interactive={props.interactive}
          open={snapshot.opened}
          onClose={comments.close}
        />
      </Suspense>
    </div>
  );
}
