/*
 * Renders one post of a profile together with the comments that can be opened from it. The visit,
 * made from the posts, the stream and the grant of the post, carries the commands: the card gets
 * it only where the visitor may write, while the comment sheet gets it regardless and is told
 * separately whether writing is allowed. One state value decides whether the sheet is absent, open
 * or closed.
 */
import { Suspense, useMemo, useState } from 'react';
import { isCount } from '#core/data/guards.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { PostCard } from '#features/posts/card/PostCard.tsx';
import type { PostPictureSource } from '#features/posts/media/postMedia.adapter.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { ProfilePost, ProfileVisitor } from './profilePost.records.ts';
import type { ProfilePostStream } from './stream.controller.ts';
import { createPostVisit } from './visit.controller.ts';
import type { VisitorPosts } from './visitorPosts.adapter.ts';

const ProfileCommentSheet = lazyOverlay(() => import('./ProfileCommentSheet.tsx'));

interface ProfilePostCardProps {
  post: ProfilePost;
  posts: VisitorPosts;
  stream: ProfilePostStream;
  visitor: ProfileVisitor;
  /** Nobody answers their own posts from their profile. */
  isOwnProfile: boolean;
  /** False while the profile is being read again. */
  interactive: boolean;
  localImages: LocalImageCache | null | undefined;
}

/** One post with what its visitor may do. */
export function ProfilePostCard(props: ProfilePostCardProps) {
  const { post, posts, stream, visitor, interactive, localImages } = props;
  const { accountId, viewerContextType: context_type, viewerContextId: context_id } = visitor;
  const { user } = useUserContext();
  // Both must hold: somebody else's profile, and an explicit right in the post. A post without
  // interaction data is read only.
  const canWrite = !props.isOwnProfile && post.interaction?.can_write === true;
  const grantEpoch = post.interaction?.grant_epoch ?? '';
  // A new grant makes a new visit, so nothing that the old one remembers is sent under a right
  // that has changed.
  const visit = useMemo(
    () => createPostVisit(posts, stream, post.id, grantEpoch),
    [posts, stream, post.id, grantEpoch],
  );
  /** Null until they were opened. */
  const [comments, setComments] = useState<boolean | null>(null);
  // Kept in state so that the card gets the same object at every render.
  const [opener] = useState({ open: () => setComments(true) });
  // Takes the context of the first render only. That suffices because the posts section mounts its
  // cards anew for another viewer.
  const [mediaViewer] = useState({ context_type, context_id });
  const media = useMemo(
    (): PostPictureSource => ({
      localImages,
      // The picture names its own post, while the card's post is sent beside it as the one through
      // which it is seen.
      getPostUrl: ({ id, post_id }) =>
        posts.readPictureAddress({ id, post_id, profile_post_id: post.id }),
    }),
    [localImages, posts, post.id],
  );

  // The sheet is first mounted when comments are opened, which also delays loading its code.
  // Closing sets the value to false, not null, so it stays mounted and an unconfirmed command
  // survives.
  return (
    <div className="px-2.5">
      <PostCard
        forceVisitor
        post={post}
        currentUser={user}
        mediaViewer={mediaViewer}
        profileMedia={media}
        visit={canWrite ? visit : null}
        profileComments={isCount(post.comments_count) ? opener : null}
      />
      {comments !== null && (
        <Suspense>
          <ProfileCommentSheet
            {...{ post, visit, canWrite, interactive }}
            scope={{ accountId, contextType: context_type, contextId: context_id }}
            open={comments}
            onClose={() => setComments(false)}
          />
        </Suspense>
      )}
    </div>
  );
}
