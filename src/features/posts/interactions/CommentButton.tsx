/*
 * Draws the comment icon with its count and leaves the opening to the caller. The press stops
 * here, so a handler around the post does not get it as well.
 */
import { isCount } from '#core/data/guards.ts';
import { CommentIcon } from '#ui/icons.ts';
import { PostCount } from '../counts/PostCount.tsx';

interface CommentButtonProps {
  /**
   * Left out, it becomes 0; null stays null, as a default fills in only for undefined.
   */
  commentsCount?: number | null;
  scopeKey?: unknown;
  onClick(): void;
}

/** How many comments there are; opens them. */
export function CommentButton({ commentsCount = 0, scopeKey, onClick }: CommentButtonProps) {
  return (
    <button
      type="button"
      aria-label={isCount(commentsCount) ? `Apri commenti (${commentsCount})` : 'Apri commenti'}
      className="ql-press ql-post-action-counted active:scale-95"
      onClick={(event) => {
        event.stopPropagation();
        onClick();
      }}
    >
      <CommentIcon />
      <PostCount value={commentsCount} scopeKey={scopeKey} />
    </button>
  );
}
