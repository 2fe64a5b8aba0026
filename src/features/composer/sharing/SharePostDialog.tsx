/*
 * Shows the sheet in which a post is sent to a chat conversation with a message. The outer
 * component waits until the dialog is open and the registry of attempts is there; the inner one
 * binds a controller to the scope and post, starts its load and renders from its snapshots.
 * Choices, typing and sending go to the controller, and its phase picks the notice below the text.
 * A confirmed share raises a toast and closes the sheet.
 */
import { useEffect, useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { useLazyStore } from '#core/page/lazyStore.ts';
import { maxMessageLength } from '#features/chat/sync/chatCalls.records.ts';
import type { PostServices } from '#features/posts/services/PostServicesContext.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import type { OverlayProps } from '#ui/overlays/overlay.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useRescuedText } from '../pieces/useRescuedText.ts';
import {
  createPostShareController,
  type PostShareController,
  type ShareOptions,
} from './share.controller.ts';
import type { PostShareSnapshot } from './share.records.ts';
import { ShareConversations } from './ShareConversations.tsx';

interface SharePostDialogProps extends Required<OverlayProps> {
  postId: string;
  scope: PostScope;
  services: Pick<
    PostServices,
    'chatService' | 'chatSyncService' | 'postService' | 'postShareAttempts'
  >;
}

/** Sends a post into one of the acting context's conversations. */
export default function SharePostDialog({ open, services, ...props }: SharePostDialogProps) {
  const { chatService, chatSyncService, postService, postShareAttempts } = services;
  // Called before the early return, since React needs the same hooks in the same order whether the
  // dialog is open or not.
  const attempts = useLazyStore(postShareAttempts);
  // Closing unmounts the bound part, so its component state, such as the search, starts afresh at
  // the next opening.
  if (!open || !attempts) return null;
  return (
    <BoundSharePostDialog {...props} {...{ chatService, chatSyncService, postService, attempts }} />
  );
}

function BoundSharePostDialog({ onClose, ...options }: ShareOptions & OverlayProps) {
  const { onConfirmed } = useStable({
    onConfirmed() {
      toast('Post condiviso.');
      onClose();
    },
  });
  // Keyed by scope and post, the same pair under which the controller finds its attempt and its
  // kept text.
  const [state, share] = useController<PostShareSnapshot, PostShareController>(
    () => createPostShareController({ ...options, onConfirmed }),
    postScopeKey(options.scope, options.postId),
  );
  // `void` keeps the promise from being returned, which React would take for a cleanup function.
  // `load` does not reject, so nothing is left unhandled.
  useEffect(() => void share.load(), [share]);
  const { postService: service, scope, postId } = options;
  useRescuedText({
    ...{ service, scope, postId, name: 'Il tuo messaggio' },
    // One whose answer was lost may have arrived.
    read: () =>
      ['confirmed', 'uncertain', 'post_gone'].includes(state.phase) ? null : state.content,
  });
  // Kept here and not in the list, because the list has the search as its key: each new search
  // mounts it again and brings it back to its first rows.
  const [search, setSearch] = useState('');
  // `canSend` is already false while a share is being sent. This flag lets the button show as busy
  // then, instead of disabled.
  const isSending = state.phase === 'sending';
  // Measured with `characterCount`, as in the controller's `send` and in the text area, so that
  // the three agree on where the limit lies.
  const isLong = isTooLong(state.content, maxMessageLength, characterCount);
  return (
    <Sheet
      editor
      title="Condividi post"
      description="Invia questo contenuto a una conversazione"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Annulla</Button>
          <Button
            variant="filled"
            busy={isSending}
            disabled={!isSending && (!state.canSend || isLong)}
            onClick={() => void share.send()}
          >
            Invia
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3 pt-1">
        <SearchField
          label="Cerca una conversazione"
          placeholder="Cerca..."
          value={search}
          onValueChange={setSearch}
        />
        <div className="h-65 overflow-y-auto">
          <ShareConversations key={search} {...{ state, share, search }} />
        </div>
        <TextArea
          label="Messaggio"
          hint="Ogni destinatario potrà aprire il post solo se autorizzato."
          placeholder="Scrivi un messaggio..."
          rows={3}
          maxLength={maxMessageLength}
          countOf={characterCount}
          value={state.content}
          disabled={isSending || state.pending || ['loading', 'forbidden'].includes(state.phase)}
          onChange={({ target }) => share.setContent(target.value)}
        />
        <PhaseLine state={state} onRetry={share.retry} />
      </div>
    </Sheet>
  );
}

/**
 * Says how the share itself stands. Trouble with the inventory has no case here, because
 * `ShareConversations` shows it in place of the list.
 */
function PhaseLine({ state, onRetry }: { state: PostShareSnapshot; onRetry(): unknown }) {
  switch (state.phase) {
    // The button for sending is disabled in this phase; choosing a conversation again, and so
    // having it checked again, is the way out.
    case 'selection_error':
      return <ErrorBox>Questa conversazione non è disponibile per la condivisione.</ErrorBox>;
    case 'post_gone':
      return <ErrorBox>Il post non è più disponibile.</ErrorBox>;
    // No retry is offered, because nothing is pending after this: the ordinary button can send
    // again while a conversation is selected.
    case 'error':
      return <ErrorBox>Impossibile preparare l’invio.</ErrorBox>;
    // Here a share is pending and the ordinary button is disabled. `onRetry` repeats that very
    // share, whatever this dialog had chosen before.
    case 'uncertain':
      return (
        <CommandNotice retryLabel="Riprova invio" busy={state.busy} onRetry={onRetry}>
          Invio non confermato. Riprova lo stesso invio senza cambiare testo o destinatario.
        </CommandNotice>
      );
    // An `output` is a live region. It stays in place even without text, so that a later text can
    // be announced, and its minimum height limits the shift of the layout.
    default:
      return (
        <output className="block min-h-4 text-xs text-muted">
          {state.phase === 'checking' && 'Verifica della conversazione…'}
          {state.phase === 'confirmed' && 'Post condiviso.'}
        </output>
      );
  }
}
