/*
 * Draws a comment and, inside it, the answers to it, by using `CommentRow` again for each of them
 * with the same commands. The commands take a comment; the row binds them to its own and hands
 * them to `CommentFrame`, while replying and reactions are drawn here. Reactions are not stored in
 * the row: a press only calls `onReaction`, and new counts have to come back with the `comment`
 * prop.
 */
import { useState } from 'react';
import {
  type CommentReaction,
  commentReactions,
  type PostComment,
} from '#features/posts/adapter/replies.records.ts';
import { cx } from '#ui/cx.ts';
import { Popover } from '#ui/overlays/Popover.tsx';
import { CommentFrame } from './CommentFrame.tsx';
import type { CommentNode } from './comments.records.ts';

export interface CommentCommands {
  /** Whoever only reads can still report. */
  canWrite: boolean;
  /** False while another command must end first. */
  canInteract?: boolean;
  /** What the comment answers, where the answers are not below it. */
  noteOf?(comment: PostComment): string | null;
  /** It was written here just now. */
  isSent(comment: PostComment): boolean;
  onReply(comment: PostComment): void;
  /** Answers whether the comment is gone. */
  onDelete(comment: PostComment): Promise<boolean>;
  onReport?(comment: PostComment): void;
  /**
   * Gets the pressed reaction, also when it is already the person's own. `reactTo` shows the
   * meaning: pressing one's own with a count of 3 leaves 2 and no reaction of one's own.
   */
  onReaction?(comment: PostComment, reaction: CommentReaction): void;
  /**
   * Called while rendering, for answers too, so it has to answer at once and change nothing.
   */
  canDelete(comment: PostComment): boolean;
  readImageUrl(comment: PostComment): Promise<string | null>;
}

const quiet = 'ql-press ql-reach font-semibold text-muted';

/** One comment with the answers to it. */
export function CommentRow({ node, ...commands }: { node: CommentNode } & CommentCommands) {
  const { comment, replies } = node;
  // The default holds for this row. Its answers get the commands as they came, and apply it
  // themselves.
  const { canInteract = true, onReport, onReaction } = commands;
  // A missing function tells the frame to leave out that menu item. Deletion is passed on only if
  // `canDelete` agrees to this very comment, and then takes the place of reporting. Without
  // `onReaction` neither the picker nor the chips are drawn; without `canWrite` the chips remain,
  // disabled.
  return (
    <CommentFrame
      canInteract={canInteract}
      note={commands.noteOf?.(comment)}
      isSent={commands.isSent(comment)}
      comment={comment}
      readImageUrl={() => commands.readImageUrl(comment)}
      onDelete={commands.canDelete(comment) ? () => commands.onDelete(comment) : undefined}
      onReport={onReport && (() => onReport(comment))}
    >
      <div className="mt-2 flex flex-wrap items-center gap-x-5 gap-y-2 text-xs">
        {commands.canWrite && (
          <button
            type="button"
            className={quiet}
            disabled={!canInteract}
            onClick={() => commands.onReply(comment)}
          >
            Rispondi
          </button>
        )}
        {onReaction && (
          <>
            {commands.canWrite && <ReactionPicker {...{ comment, onReaction }} />}
            <ReactionChips {...{ comment, onReaction }} canWrite={commands.canWrite} />
          </>
        )}
      </div>
      {replies.length > 0 && (
        <ul className="ql-post-comment-replies">
          {replies.map((reply) => (
            <CommentRow key={reply.comment.id} node={reply} {...commands} />
          ))}
        </ul>
      )}
    </CommentFrame>
  );
}

/**
 * `onReaction` is optional among the commands but required here, since both parts are drawn only
 * where it exists.
 */
type ReactionProps = { comment: PostComment } & Pick<Required<CommentCommands>, 'onReaction'>;

function ReactionPicker({ comment, onReaction }: ReactionProps) {
  // Kept here, not left to the popover, so that choosing a reaction can close it as well.
  const [open, setOpen] = useState(false);
  const mine = comment.reactions?.viewer_reaction;
  return (
    <Popover
      label="Reazioni"
      side="top"
      align="start"
      open={open}
      onOpenChange={setOpen}
      className="flex w-auto gap-0.5 p-1!"
      trigger={
        <button type="button" className={cx(quiet, mine && 'text-accent')}>
          Reagisci
        </button>
      }
    >
      {commentReactions.map((reaction) => (
        <button
          key={reaction}
          type="button"
          aria-pressed={reaction === mine}
          className={cx(
            'ql-press size-11 rounded-full text-xl',
            reaction === mine && 'bg-sky-tint',
          )}
          onClick={() => {
            setOpen(false);
            onReaction(comment, reaction);
          }}
        >
          {reaction}
        </button>
      ))}
    </Popover>
  );
}

function ReactionChips(props: ReactionProps & Pick<CommentCommands, 'canWrite'>) {
  const { comment, canWrite, onReaction } = props;
  // A comment without reactions leaves both undefined, and no chip is drawn.
  const { counts, viewer_reaction: mine } = comment.reactions ?? {};
  // The order is that of `commentReactions`, not of the counts, so chips do not change places as
  // numbers grow. A count of 0 is dropped like a missing one: when the only reaction is taken
  // back, `reactTo` goes from 1 to 0 and the chip disappears. The `!` further down relies on this
  // filter.
  return commentReactions
    .filter((reaction) => counts?.[reaction])
    .map((reaction) => (
      <button
        key={reaction}
        type="button"
        aria-pressed={reaction === mine}
        disabled={!canWrite}
        className={cx(
          'ql-press ql-reach flex items-center gap-1 rounded-full px-2 py-0.5 tabular-nums',
          reaction === mine ? 'bg-sky-tint text-sky-ink' : 'bg-sunken',
        )}
        onClick={() => onReaction(comment, reaction)}
      >
        {reaction} {counts![reaction]}
      </button>
    ));
}
