import { memo } from 'react';
import type { Services } from '#backend/services.records.ts';
import type { AccountRecord } from '#core/auth.ts';
import type { ProfileTarget } from '#core/paths.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.adapter.ts';
import { Avatar } from '#ui/Avatar.tsx';
import { Skeleton } from '#ui/Skeleton.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import type { PostCallbacks } from '../services/postNavigation.records.ts';

/**
 * Hand in the same functions and services at every render: a card whose properties stay equal is
 * not drawn again.
 */
export interface PostCardProps extends Partial<PostCallbacks> {
  post: PostRecord;
  currentUser?: AccountRecord | null;
  /** `editorial`: the post on its own page, with its discussion below. */
  presentation?: 'feed' | 'editorial';
  /** Long texts end after four lines. */
  textPreview?: boolean;
  enableViewTransition?: boolean;
  /** The post as a visitor of a profile sees it. */
  forceVisitor?: boolean;
  mediaViewer?: ProfileTarget | null;
  postWorkflow?: PostWorkflow | null;
  postService?: PostService;
  commentService?: PostService;
  mentionService?: Services['mentionService'];
  chatService?: Services['chatService'];
  chatSyncService?: Services['chatSyncService'];
  postShareAttempts?: Services['postShareAttempts'];
  enableSupabaseEdit?: boolean;
  isCurrentView?: () => boolean;
  isViewActive?: boolean;
}

export const PostCard = memo(function PostCard({ post }: PostCardProps) {
  const name = post._author?.name ?? post.creator_full_name ?? 'Professionista';
  return (
    <article id={`post-${post.id}`} className="ql-post-card" data-post-layout="immersive">
      <header className="ql-post-header">
        <Avatar name={name} image={post._author?.avatar} size={44} />
        <p className="font-semibold">{name}</p>
      </header>
      <p className="ql-post-content pb-3 whitespace-pre-line">{post.content}</p>
    </article>
  );
});

export function PostCardSkeleton() {
  return (
    <div
      role="status"
      aria-busy
      aria-label="Caricamento post"
      className="ql-post-card ql-post-skeleton"
    >
      <div className="flex items-center gap-3">
        <Skeleton round className="size-11" />
        <div className="flex grow flex-col gap-2">
          <Skeleton className="h-3.5 w-32" />
          <Skeleton className="h-3 w-44" />
        </div>
      </div>
      <Skeleton className="h-3.5 w-full" />
      <Skeleton className="h-3.5 w-3/4" />
      <div className="flex gap-6 pt-2">
        {[0, 1, 2, 3, 4, 5].map((tool) => (
          <Skeleton key={tool} round className="size-5" />
        ))}
      </div>
    </div>
  );
}
