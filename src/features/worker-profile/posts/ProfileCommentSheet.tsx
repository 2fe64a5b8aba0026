/*
 * Shows the comments of one post in a sheet and lets the visitor write, answer and delete there.
 * The list, the composer and the notice on a deletion read one snapshot, and their actions go back
 * as calls on the comments controller, which publishes the next snapshot. The draft is held by the
 * sheet component because two parts need it: a reply begun on a row in the list writes its target
 * into the draft, and the composer in the footer receives that same draft.
 */
import { useCommentDraft } from '#features/composer/comments/useCommentDraft.ts';
import { CommentSkeletonList } from '#features/posts/card/pieces.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, CommentIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import type { ProfileComments, ProfileCommentsSnapshot } from './comments.controller.ts';
import { ProfileCommentComposer } from './ProfileCommentComposer.tsx';
import { ProfileCommentRow } from './ProfileCommentRow.tsx';
import type { ProfileComment } from './profilePost.records.ts';

/**
 * Handed on whole to the list, the composer and the deletion notice, so in one render they agree
 * on the state of the commands.
 */
interface Discussion {
  comments: ProfileComments;
  snapshot: ProfileCommentsSnapshot;
  interactive: boolean;
}

interface ProfileCommentSheetProps extends Discussion {
  /** Names account, context and post. */
  draftKey: string;
  open: boolean;
  onClose(): void;
}

/** It stays open while the page is hidden: a phone's camera hides it to take the comment's photo. */
export default function ProfileCommentSheet(props: ProfileCommentSheetProps) {
  const { draftKey, open, onClose, ...discussion } = props;
  const { canWrite, status, deleting } = discussion.snapshot;
  const writing = useCommentDraft(draftKey);
  // A null grant or a forbidden write makes canWrite false. The status check keeps the composer
  // away until the list was read, because a reply is accepted only for a comment that is in the
  // list. A failed re-read that leaves the status at ready leaves the composer in place.
  const canCompose = canWrite && status === 'ready';
  // These are the two statuses for which DeletionNotice renders nothing. Leaving them out here
  // keeps an empty box out of the footer, so the two lists have to change together.
  const hasNotice = deleting !== 'idle' && deleting !== 'forbidden';
  // The draft takes only the id and the name of the comment's author, so it does not depend on the
  // comment object, which a re-read replaces.
  const reply = ({ id, _author }: ProfileComment) =>
    writing.write({ replyTo: { id, name: _author.name } });
  return (
    <Sheet
      editor
      title="Commenti"
      height={75}
      open={open}
      onClose={onClose}
      header={
        <header className="flex shrink-0 items-center justify-between py-1.5 pr-1.5 pl-4">
          <p aria-hidden className="text-lg font-semibold">
            Commenti
          </p>
          <IconButton icon={CloseIcon} label="Chiudi commenti" onClick={onClose} />
        </header>
      }
      footer={
        (canCompose || hasNotice) && (
          <div className="flex w-full flex-col gap-2">
            <DeletionNotice {...discussion} />
            {canCompose && <ProfileCommentComposer {...discussion} {...writing} />}
          </div>
        )
      }
    >
      <CommentPages {...discussion} onReply={canCompose ? reply : undefined} />
    </Sheet>
  );
}

function CommentPages(props: Discussion & { onReply?(comment: ProfileComment): void }) {
  const { comments, snapshot, interactive, onReply } = props;
  const { status, items, has_more, loadingMore, error, locked, canDelete } = snapshot;
  // A re-read of a list that is ready does not go back to loading, so the skeleton does not
  // replace comments that are already shown.
  if (status === 'idle' || status === 'loading') {
    return (
      <Loading label="Caricamento commenti" className="flex flex-col gap-5 py-2">
        <CommentSkeletonList count={4} />
      </Loading>
    );
  }

  // Looks for the parent among the loaded comments. With a and b loaded, a reply to a gets the
  // first note. A reply to z gets the second while has_more is true, as z may be on a later page,
  // and the third once the last page was read.
  function noteOf({ parent_id }: ProfileComment): string | null {
    if (!parent_id) return null;
    if (items.some(({ id }) => id === parent_id)) return 'Risposta a un commento';
    return has_more
      ? 'Risposta a un commento non ancora caricato'
      : 'Risposta: commento originale non disponibile';
  }

  // An error and a list can appear together, since a failed re-read may keep the earlier items.
  // The empty state also asks for no error, so a failed read is not presented as a post without
  // comments.
  return (
    <div className="flex flex-col gap-4">
      {error === 'read' && (
        <ErrorBox
          unasked={items.length > 0}
          retryLabel="Riprova commenti"
          onRetry={() => void comments.refresh()}
        >
          Impossibile caricare i commenti.
        </ErrorBox>
      )}
      {items.length === 0 && !error && (
        <Empty icon={CommentIcon} title="Nessun commento disponibile." />
      )}
      <ul className="ql-post-comments-list">
        {items.map((comment) => (
          <ProfileCommentRow
            key={comment.id}
            comment={comment}
            note={noteOf(comment)}
            isSent={comment.id === snapshot.sentId}
            canInteract={interactive && !locked}
            readImageAddress={comments.readImageAddress}
            onReply={onReply}
            onDelete={canDelete && comment.can_delete ? comments.remove : undefined}
          />
        ))}
      </ul>
      {has_more && (
        <LoadMore
          busy={loadingMore}
          failed={error === 'append'}
          onLoad={() => void comments.loadMore()}
        >
          Carica altri commenti
        </LoadMore>
      )}
    </div>
  );
}

function DeletionNotice({ comments, snapshot: { deleting } }: Discussion) {
  switch (deleting) {
    case 'pending':
      return <output className="text-xs text-muted">Eliminazione in corso…</output>;
    // The retry repeats the deletion that the controller still holds, so no comment id is passed
    // here.
    case 'uncertain':
      return (
        <CommandNotice retryLabel="Riprova eliminazione" onRetry={comments.retryRemove}>
          Eliminazione non confermata.
        </CommandNotice>
      );
    // A conflict is ended by reading again, not by sending again: refresh dismisses the held
    // deletion once the comments were read, and until then the rows stay locked.
    case 'conflict':
      return (
        <ErrorBox retryLabel="Ricarica commenti" onRetry={comments.refresh}>
          Il contesto è cambiato. Ricarica i commenti.
        </ErrorBox>
      );
    // A rejected deletion does not lock the list, so the visitor can start again from the row and
    // no retry is offered here.
    case 'rejected':
      return <ErrorBox>Commento non eliminato.</ErrorBox>;
    default:
      return null;
  }
}
