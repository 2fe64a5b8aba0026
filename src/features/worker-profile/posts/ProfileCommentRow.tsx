/*
 * Shows one comment of a profile post in the shared comment frame, with a reply button where
 * replying is offered. The frame gets handlers already bound to this comment, so it need not pass
 * an id back.
 */
import { CommentFrame } from '#features/composer/comments/CommentFrame.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import type { ProfileComment } from './profilePost.records.ts';

interface ProfileCommentRowProps {
  comment: ProfileComment;
  /** Says that it answers another comment: the list is flat. */
  note: string | null;
  isSent: boolean;
  canInteract: boolean;
  /**
   * Called only when the frame asks for the image, not on each render.
   */
  readImageAddress(comment: ProfileComment): Promise<{ signed_url: string }>;
  onReply: ((comment: ProfileComment) => void) | undefined;
  onDelete: ((id: string) => Promise<boolean>) | undefined;
}

export function ProfileCommentRow(props: ProfileCommentRowProps) {
  // A missing onDelete is passed on as undefined, not as an empty handler; a missing onReply
  // removes the button.
  const { comment, note, isSent, canInteract, readImageAddress, onReply, onDelete } = props;
  return (
    <CommentFrame
      {...{ comment, note, isSent, canInteract }}
      readImageUrl={async () => (await readImageAddress(comment)).signed_url}
      onDelete={onDelete && (() => onDelete(comment.id))}
    >
      {onReply && (
        <Pressable
          className="ql-press ql-reach mt-2 text-xs font-semibold text-muted"
          disabled={!canInteract}
          onClick={() => onReply(comment)}
        >
          Rispondi
        </Pressable>
      )}
    </CommentFrame>
  );
}
