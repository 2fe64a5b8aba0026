import { type ReactNode, useState } from 'react';
import {
  type CommentReaction,
  commentReactions,
  type PostComment,
} from '#features/posts/adapter/replies.records.ts';
import { MentionLinkedText } from '#features/posts/card/pieces.tsx';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { cx } from '#ui/cx.ts';
import { formatDate, parseInstant } from '#core/display/format.ts';
import { Popover } from '#ui/overlays/Popover.tsx';
import { commentAuthorName, type CommentNode } from './comments.records.ts';

export interface CommentCommands {
  onReply(comment: PostComment): void;
  onDelete(comment: PostComment): void;
  onReaction(comment: PostComment, reaction: CommentReaction): void;
  canDelete(comment: PostComment): boolean;
}

const quiet = 'ql-press ql-reach font-semibold text-muted';

interface CommentFrameProps {
  comment: PostComment;
  note?: string | null;
  children: ReactNode;
}

/** Who wrote what, and when; below it stands what can be done with the comment. */
export function CommentFrame({ comment, note, children }: CommentFrameProps) {
  const name = commentAuthorName(comment);
  const date = parseInstant(comment.created_date);
  return (
    <li className="ql-post-comment-row">
      <AvatarImage
        identity={comment._author}
        src={comment._author?.avatar}
        name={name}
        type={comment.author_context_type}
        size={32}
      />
      <div className="ql-post-comment-body">
        {note && <p className="text-xs text-muted">{note}</p>}
        <p className="ql-post-comment-identity">
          <span className="truncate font-semibold">{name}</span>
          <span className="shrink-0 text-xs text-muted">
            {date ? `${formatDate(date, 'dayMonth')} alle ${formatDate(date, 'time')}` : 'Ora'}
          </span>
        </p>
        <p className="mt-0.5 wrap-anywhere whitespace-pre-line">
          <MentionLinkedText content={comment.content} mentions={comment.mentions} />
        </p>
        {children}
      </div>
    </li>
  );
}

/** One comment with the answers to it. */
export function CommentRow({ node, ...commands }: { node: CommentNode } & CommentCommands) {
  const { comment, replies } = node;
  return (
    <CommentFrame comment={comment}>
      <div className="mt-2 flex flex-wrap items-center gap-x-5 gap-y-2 text-xs">
        <button type="button" className={quiet} onClick={() => commands.onReply(comment)}>
          Rispondi
        </button>
        <ReactionPicker comment={comment} onReaction={commands.onReaction} />
        {commands.canDelete(comment) && (
          <button type="button" className={quiet} onClick={() => commands.onDelete(comment)}>
            Elimina
          </button>
        )}
        <ReactionChips comment={comment} onReaction={commands.onReaction} />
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

type ReactionProps = { comment: PostComment } & Pick<CommentCommands, 'onReaction'>;

function ReactionPicker({ comment, onReaction }: ReactionProps) {
  const [open, setOpen] = useState(false);
  const mine = comment.reactions?.viewer_reaction;
  return (
    <Popover
      label="Reazioni"
      side="top"
      align="start"
      open={open}
      onOpenChange={setOpen}
      className="flex w-auto gap-0.5 p-1"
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

function ReactionChips({ comment, onReaction }: ReactionProps) {
  const { counts = {}, viewer_reaction: mine } = comment.reactions ?? {};
  return commentReactions
    .filter((reaction) => counts[reaction])
    .map((reaction) => (
      <button
        key={reaction}
        type="button"
        aria-pressed={reaction === mine}
        className={cx(
          'ql-press ql-reach flex items-center gap-1 rounded-full px-2 py-0.5 tabular-nums',
          reaction === mine ? 'bg-sky-tint text-sky-ink' : 'bg-sunken',
        )}
        onClick={() => onReaction(comment, reaction)}
      >
        {reaction} {counts[reaction]}
      </button>
    ));
}
