/*
 * Lets a visitor write, illustrate and send a comment or a reply under a profile post. The draft
 * comes from the caller's hook and the sending state from the comments controller's snapshot; only
 * the refused-file notice and the focus handle live here. A send goes through the controller, and
 * its outcome returns as a boolean that decides whether the draft is cleared. The snapshot's
 * writing state picks the notice and the way to go on.
 */
import { useEffect, useRef, useState } from 'react';
import {
  CommentAttachmentPreview,
  CommentComposerLayout,
  CommentImageAttachButton,
  CommentSendButton,
} from '#features/composer/comments/composerPieces.tsx';
import type { useCommentDraft } from '#features/composer/comments/useCommentDraft.ts';
import { maxCommentLength } from '#features/posts/adapter/comments.records.ts';
import {
  checkCommentImage,
  createPostMediaDraft,
} from '#features/posts/adapter/postCommands.records.ts';
import { characterCount } from '#core/data/guards.ts';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import {
  isSendable,
  type ProfileComments,
  type ProfileCommentsSnapshot,
} from './comments.controller.ts';

interface ProfileCommentComposerProps extends ReturnType<typeof useCommentDraft> {
  comments: ProfileComments;
  snapshot: ProfileCommentsSnapshot;
  interactive: boolean;
}

export function ProfileCommentComposer(props: ProfileCommentComposerProps) {
  const { comments, snapshot, draft, write, clear } = props;
  // A pending send shows the button as busy, not disabled. In other states it is disabled when the
  // composer is locked, not interactive or has nothing sendable.
  const { writing, locked } = snapshot;
  const [isFileRefused, setFileRefused] = useState(false);
  const field = useRef<HTMLTextAreaElement>(null);
  // A comment that is gone can no longer be answered.
  const parentId = snapshot.items.find(({ id }) => id === draft.replyTo?.id)?.id ?? null;
  // Keyed on the parent's id, so choosing another comment to answer moves the focus again, while
  // cancelling a reply leaves it where it is.
  useEffect(() => {
    if (parentId) field.current?.focus();
  }, [parentId]);

  // Shared by the first send and the retry of an unconfirmed one. A result of false keeps the
  // draft, so the text and image are still there to send again.
  async function finish(sending: Promise<boolean>): Promise<void> {
    if (!(await sending)) return;
    // This is the draft held by the render that began the send, not whatever is current once the
    // promise settles.
    clear(draft);
    setFileRefused(false);
  }

  function send(): void {
    const { clientId: client_id, text: content, image } = draft;
    // Uses the parent found in the current list, not the draft's replyTo. If that comment has
    // gone, parent_id is null and the text is sent as a plain comment.
    void finish(comments.submit({ client_id, content, image, parent_id: parentId }));
  }

  function attach(file: File): void {
    try {
      // The file is checked before write is called, so a refused file leaves an image already
      // attached in the draft.
      write({ image: createPostMediaDraft(checkCommentImage(file)) });
      setFileRefused(false);
    } catch {
      // The notice stays until an accepted file or a successful send.
      setFileRefused(true);
    }
  }

  function reload(): void {
    // Nothing was written, and what is sent next may differ: the draft gets a new id.
    write({});
    void comments.refresh();
  }

  return (
    <>
      {isFileRefused && <ErrorBox>Usa un’immagine JPEG, PNG o WebP fino a 10 MB.</ErrorBox>}
      {characterCount(draft.text.trim()) > maxCommentLength && (
        <ErrorBox>Scrivi al massimo {maxCommentLength} caratteri.</ErrorBox>
      )}
      {writing === 'rejected' && (
        <ErrorBox>Commento non inviato. Controlla il testo e riprova.</ErrorBox>
      )}
      {writing === 'uncertain' && (
        <CommandNotice retryLabel="Riprova invio" onRetry={() => finish(comments.retrySubmit())}>
          Invio non confermato. Riprova lo stesso commento.
        </CommandNotice>
      )}
      {writing === 'conflict' && (
        <ErrorBox retryLabel="Ricarica commenti" onRetry={reload}>
          Il contesto del commento è cambiato. Ricarica prima di continuare.
        </ErrorBox>
      )}
      <CommentComposerLayout
        onSend={send}
        attachmentPreview={
          draft.image && (
            <CommentAttachmentPreview
              file={draft.image.file}
              disabled={locked}
              onRemove={() => write({ image: null })}
            />
          )
        }
        reply={
          parentId && (
            <>
              Risposta a un commento
              <Pressable
                className="ql-press ql-reach font-semibold text-accent"
                disabled={locked}
                onClick={() => write({ replyTo: null })}
              >
                Annulla risposta
              </Pressable>
            </>
          )
        }
        input={{
          ref: field,
          'aria-label': 'Testo del commento',
          placeholder: parentId ? 'Scrivi una risposta…' : 'Partecipa alla conversazione…',
          value: draft.text,
          readOnly: locked,
          onChange: ({ target }) => write({ text: target.value }),
        }}
        attachment={
          <CommentImageAttachButton
            disabled={locked}
            uploading={snapshot.isUploading}
            onSelect={attach}
          />
        }
        actions={
          <CommentSendButton
            busy={writing === 'pending'}
            disabled={
              writing !== 'pending' &&
              (locked || !props.interactive || !isSendable(draft.text, draft.image))
            }
          />
        }
      />
    </>
  );
}
