/*
 * Draws one comment with its author, date, text and image, a menu, and the caller's own controls
 * below. The menu offers deletion if `onDelete` is given, otherwise reporting if `onReport` is,
 * and is left out without either. Deletion runs through `removal`: the menu item opens a question
 * in the row, a yes starts the call, and a call that answers false brings the question back.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { formatDate, formatDayOfYear, parseInstant } from '#core/display/format.ts';
import type { PostComment } from '#features/posts/adapter/replies.records.ts';
import { MentionLinkedText } from '#features/posts/card/pieces.tsx';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { DeleteIcon, MoreIcon, ReportIcon } from '#ui/icons.ts';
import { Menu, MenuItem } from '#ui/overlays/Menu.tsx';
import { CommentImage } from './CommentImage.tsx';
import { commentAuthorName } from './comments.records.ts';

interface CommentFrameProps {
  comment: PostComment;
  note?: string | null;
  /**
   * False disables the menu and the yes of an open question. Its "Annulla" still works, so the
   * question can be closed meanwhile.
   */
  canInteract: boolean;
  /** It was written here just now: the list shows it, wherever it was scrolled to. */
  isSent?: boolean;
  /**
   * Passed to `CommentImage` as its `resolve`, and so used only for a comment that has an image.
   */
  readImageUrl(): Promise<string | null>;
  /** Answers whether the comment is gone. */
  onDelete?(): Promise<boolean>;
  onReport?(): void;
  /**
   * Stands last in the row's body. `CommentRow` puts its buttons and the nested answers here.
   */
  children: ReactNode;
}

/** Who wrote what, and when; below it stands what can be done with the comment. */
export function CommentFrame(props: CommentFrameProps) {
  const { comment, note, canInteract, isSent, onDelete, onReport } = props;
  const row = useRef<HTMLLIElement>(null);
  useEffect(() => {
    // `nearest` does not scroll if the row is already in full view. The effect depends on `isSent`
    // alone, so later renders do not pull the reader back.
    if (isSent) row.current?.scrollIntoView?.({ block: 'nearest' });
  }, [isSent]);
  // 'confirming' shows the question and waits. 'deleting' keeps it open with its yes marked busy
  // and "Annulla" disabled, since a call that has begun cannot be taken back here.
  const [removal, setRemoval] = useState<'idle' | 'confirming' | 'deleting'>('idle');
  const name = commentAuthorName(comment);
  // Where this gives no date, the line under the name says "Ora" instead of a day and a time.
  const date = parseInstant(comment.created_date);

  async function remove(): Promise<void> {
    setRemoval('deleting');
    // After a true answer the state stays 'deleting', so a row that is still shown for a moment
    // offers no second deletion. A missing `onDelete` gives undefined, which counts as not gone.
    if (!(await onDelete?.())) setRemoval('confirming');
  }

  const options = (
    <IconButton
      icon={MoreIcon}
      label="Opzioni commento"
      className="-my-1 -mr-2 shrink-0 text-muted"
      disabled={!canInteract}
    />
  );
  return (
    <li ref={row} className="ql-post-comment-row">
      <AvatarImage
        identity={comment._author}
        src={comment._author?.avatar}
        name={name}
        type={comment.author_context_type}
        size={32}
      />
      <div className="ql-post-comment-body">
        {note && <p className="text-xs text-muted">{note}</p>}
        <div className="ql-post-comment-identity">
          <p className="min-w-0 grow">
            <span className="block truncate font-semibold">{name}</span>
            <span className="block text-xs text-muted">
              {comment.author_context_type === 'company' ? 'Azienda' : 'Lavoratore'} •{' '}
              {date ? `${formatDayOfYear(date)} alle ${formatDate(date, 'time')}` : 'Ora'}
            </span>
          </p>
          {(onDelete ?? onReport) && (
            <Menu trigger={options}>
              {onDelete ? (
                <MenuItem icon={DeleteIcon} tone="red" onSelect={() => setRemoval('confirming')}>
                  Elimina
                </MenuItem>
              ) : (
                <MenuItem icon={ReportIcon} onSelect={onReport}>
                  Segnala commento
                </MenuItem>
              )}
            </Menu>
          )}
        </div>
        {onDelete && removal !== 'idle' && (
          <div className="ql-post-comment-removal">
            <p className="grow text-xs font-semibold text-red-ink">Eliminare questo commento?</p>
            <Button
              size="sm"
              variant="filled"
              tone="red"
              busy={removal === 'deleting'}
              disabled={!canInteract && removal !== 'deleting'}
              onClick={() => void remove()}
            >
              Sì
            </Button>
            <Button
              size="sm"
              variant="outline"
              disabled={removal === 'deleting'}
              onClick={() => setRemoval('idle')}
            >
              Annulla
            </Button>
          </div>
        )}
        <p className="mt-1 wrap-anywhere whitespace-pre-line">
          <MentionLinkedText content={comment.content} mentions={comment.mentions} />
        </p>
        {comment.image && <CommentImage imageId={comment.image.id} resolve={props.readImageUrl} />}
        {props.children}
      </div>
    </li>
  );
}
