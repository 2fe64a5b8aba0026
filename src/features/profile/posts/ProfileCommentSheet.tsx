import { hasStatus, isNotArrived } from '#core/data/refusals.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { CommentComposer } from '#features/composer/comments/CommentComposer.tsx';
import { CommentList } from '#features/composer/comments/CommentList.tsx';
import { isExplained } from '#features/composer/comments/comments.records.ts';
import {
  type CommentDraft,
  writeCommentDraft,
} from '#features/composer/comments/commentDrafts.controller.ts';
import { useComments } from '#features/composer/comments/useComments.ts';
import { useRescuedComment } from '#features/composer/comments/useRescuedComment.ts';
import type { PostComment } from '#features/posts/adapter/replies.records.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { ProfilePost } from './profilePost.records.ts';
import type { ProfileVisit } from './visit.controller.ts';

interface ProfileCommentSheetProps {
  post: ProfilePost;
  visit: ProfileVisit;
  /** The visitor. */
  scope: PostScope;
  canWrite: boolean;
  interactive: boolean;
  open: boolean;
  onClose(): void;
}

/** The visitor's right or the discussion has changed: only a fresh read leads on. */
const isChanged = hasStatus(401, 403, 404, 409, 410);

/**
 * The discussion of a post for the visitor of a profile, who sends one command at a time and hears
 * here what became of it.
 */
export default function ProfileCommentSheet(props: ProfileCommentSheetProps) {
  const { post, visit, scope, canWrite, interactive, open, onClose } = props;
  const discussion = { post, scope, open, service: visit.service, workflow: visit.workflow };
  // Unlike a feed, a profile is not told when somebody comments.
  const about = useComments({ ...discussion, root: 'profile-comments', staleTime: 0 });
  const { list, rows, isGone, hasArrived } = about;
  const { query, hasFailed } = list;
  // A post that is gone leaves the page only when its failed discussion is closed.
  useRescuedComment({ ...discussion, open: open || hasFailed });
  // Under another grant, or one that was withdrawn and given back, an old refusal says nothing.
  const key = canWrite ? post.interaction?.grant_epoch : '';
  const writer = useHeldCommand({
    key,
    send: (draft: CommentDraft) => about.send(draft),
    hasFile: ({ image }) => image !== null,
  });
  const deleter = useHeldCommand({
    key,
    send: ({ id }: { id: string }) => about.remove(id),
  });
  const isLocked = [writer, deleter].some((one) => one.isLocked || isChanged(one.error));
  const canCompose = canWrite && query.data !== undefined;

  async function onSend(draft: CommentDraft): Promise<boolean> {
    // oxlint-disable-next-line quillorant/commands -- `about.send` refuses it beside the text
    const { end } = await (writer.held ? writer.repeat() : writer.give(draft));
    return end === 'done';
  }

  async function reload(): Promise<void> {
    // Nothing was written, and what is sent next may differ: the draft gets a new id.
    writeCommentDraft(postScopeKey(scope, post.id), {});
    visit.refresh();
    if (!(await query.refetch()).isSuccess) return;
    writer.dismiss();
    deleter.dismiss();
  }

  function close(): void {
    onClose();
    // Comments that cannot be read may belong to a post that is gone.
    if (hasFailed) visit.refresh();
  }

  function noteOf({ parent_id }: PostComment): string | null {
    if (!parent_id) return null;
    if (rows.some(({ id }) => id === parent_id)) return 'Risposta a un commento';
    return query.hasNextPage
      ? 'Risposta a un commento non ancora caricato'
      : 'Risposta: commento originale non disponibile';
  }

  return (
    <Sheet
      editor
      title="Commenti"
      closeLabel="Chiudi commenti"
      height={75}
      open={open}
      onClose={close}
      footer={
        (canCompose || deleter.status !== 'idle') && (
          <div className="flex w-full flex-col gap-2">
            {deleter.status === 'sending' && (
              <output className="text-xs text-muted">Eliminazione in corso…</output>
            )}
            <CommandEnd {...deleter} texts={deletion} reload={reload} />
            {canCompose && (
              <CommentComposer
                presentation="profile"
                {...{ post, scope, isGone, hasArrived, onSend, isLocked }}
                canSend={interactive}
                renderNotice={(repeat) => (
                  <CommandEnd {...writer} {...{ repeat, reload }} texts={writing} />
                )}
              />
            )}
          </div>
        )
      }
    >
      <CommentList
        isOnProfile
        {...list}
        noteOf={noteOf}
        comments={rows.map((comment) => ({ comment, replies: [] }))}
        canWrite={canCompose}
        canInteract={interactive && !isLocked}
        canDelete={({ can_delete }) => canWrite && can_delete === true}
        isSent={about.isSent}
        onReply={about.onReply}
        readImageUrl={visit.readCommentImageUrl}
        // oxlint-disable-next-line quillorant/commands -- `about.remove` refuses it by itself
        onDelete={async ({ id }) => (await deleter.give({ id })).end === 'done'}
      />
    </Sheet>
  );
}

interface CommandEndProps extends Pick<ReturnType<typeof useHeldCommand>, 'status' | 'error'> {
  texts: Record<'repeat' | 'unknown' | 'changed' | 'refused', string>;
  repeat(): unknown;
  reload(): Promise<void>;
}

const writing = {
  repeat: 'Riprova invio',
  unknown: 'Invio non confermato. Riprova lo stesso commento.',
  changed: 'Il contesto del commento è cambiato. Ricarica prima di continuare.',
  refused: 'Commento non inviato. Controlla il testo e riprova.',
};
const deletion = {
  repeat: 'Riprova eliminazione',
  unknown: 'Eliminazione non confermata.',
  changed: 'Il contesto è cambiato. Ricarica i commenti.',
  refused: 'Commento non eliminato.',
};

/** How a command ended that did not succeed, and the way out. */
function CommandEnd({ status, error, texts, repeat, reload }: CommandEndProps) {
  const isOnline = useOnline();
  if (status === 'unknown') {
    return (
      <CommandNotice retryLabel={texts.repeat} onRetry={repeat}>
        {texts.unknown}
      </CommandNotice>
    );
  }
  // That the device was offline is of no interest any more when the network is back.
  if (status !== 'refused' || (isOnline && isNotArrived(error))) return null;
  if (!isChanged(error)) {
    return <ErrorBox>{isExplained(error) ? (error as Error).message : texts.refused}</ErrorBox>;
  }
  return (
    <ErrorBox retryLabel="Ricarica commenti" onRetry={reload}>
      {texts.changed}
    </ErrorBox>
  );
}
