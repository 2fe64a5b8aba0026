/*
 * Fills the dock of a post with its buttons, in one form for members and one for visitors of a
 * profile. PostActions takes the post, the user and the services from the card model and leaves
 * out the controls whose service or scope is absent. VisitorActions hands the card's visit to the
 * like and save buttons where PostActions hands them a service. Both take the comment count and
 * its scope key from the post.
 */
import { useState } from 'react';
import { ShareButton } from '#features/composer/sharing/ShareButton.tsx';
import { CommentButton } from '../interactions/CommentButton.tsx';
import { LikeButton } from '../interactions/LikeButton.tsx';
import { RepostButton } from '../interactions/RepostButton.tsx';
import { SaveButton } from '../interactions/SaveButton.tsx';
import type { useReportPost } from '../media/useReportPost.ts';
import { subjectOf } from './card.records.ts';
import { InteractionDock } from './InteractionDock.tsx';
import { PostCardMenu } from './PostCardMenu.tsx';
import type { PostCardModel } from './usePostCard.ts';
import type { PostRemoval } from './useRemoval.ts';

interface PostActionsProps {
  card: PostCardModel;
  removal: PostRemoval;
  report: ReturnType<typeof useReportPost>;
  onComments(): void;
  onFailure(text: string | null): void;
}

/**
 * The rest is removal, report and onFailure, which go on to the menu untouched.
 */
export function PostActions({ card, onComments, ...rest }: PostActionsProps) {
  const { post, currentUser, postService } = card;
  // Held here rather than in the menu because the dock must be able to close it: the extras stay
  // mounted when they collapse, and an open menu would outlive them.
  const [menuOpen, setMenuOpen] = useState(false);
  // A post still marked _optimistic gets neither a share button nor a menu. Sharing needs a scope
  // as well, and uses the id that subjectOf picks, which can differ from the id of the post
  // itself.
  return (
    <InteractionDock
      like={<LikeButton post={post} currentUser={currentUser} service={postService} />}
      comments={
        card.commentService && (
          <CommentButton
            commentsCount={post.comments_count}
            scopeKey={post.id}
            onClick={onComments}
          />
        )
      }
      repost={<RepostButton post={post} currentUser={currentUser} service={postService} />}
      share={
        card.scope &&
        !post._optimistic && (
          <ShareButton postId={subjectOf(post).id} scope={card.scope} isCurrent={card.isCurrent} />
        )
      }
      save={<SaveButton post={post} service={postService} />}
      options={
        !post._optimistic && (
          <PostCardMenu card={card} open={menuOpen} onOpenChange={setMenuOpen} {...rest} />
        )
      }
      onCollapse={() => setMenuOpen(false)}
    />
  );
}

/** What a visitor of a profile does with its posts; the page of the profile carries it out. */
export function VisitorActions({ card }: { card: PostCardModel }) {
  // Either one may be absent: without visit there is no like or save, without profileComments no
  // comment button.
  const { post, currentUser, visit, profileComments } = card;
  return (
    // What is unconfirmed adds buttons behind the controls: on a phone they take a second line.
    <div className="ql-post-dock h-auto min-h-13">
      <div className="ql-post-dock-usual flex-wrap gap-y-0">
        {visit && <LikeButton post={post} currentUser={currentUser} visit={visit} />}
        {profileComments && (
          <CommentButton
            commentsCount={post.comments_count}
            scopeKey={post.id}
            onClick={profileComments.open}
          />
        )}
        {visit && <SaveButton post={post} visit={visit} />}
      </div>
    </div>
  );
}
