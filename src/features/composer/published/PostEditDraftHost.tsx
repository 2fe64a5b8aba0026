/*
 * Binds the draft of a published post to the full composer dialog and decides when that dialog may
 * go. Leaving by navigation or by a close request passes through the unsaved guard, while a save
 * in progress holds the navigation and remembers where it was heading. When publishing ends, a
 * confirmed save closes the editor and then lets that navigation continue. The saved callback must
 * therefore run before publishing is reported as ended.
 */
import { useRef } from 'react';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { useHeldNavigation } from '#core/routing/heldNavigation.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostPictureSource } from '#features/posts/media/postMedia.adapter.ts';
import { usePostMedia } from '#features/posts/media/usePostMedia.ts';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { nextValue, type PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import type { PostDraftSnapshot } from '../drafts/postDraft.records.ts';
import { useDraftSnapshot } from '../drafts/usePostDraftBinding.ts';
import { boundComposerProps } from '../editor/boundProps.tsx';
import { PostComposerDialog } from '../editor/PostComposerDialog.tsx';
import { isChanged, withAddresses, withoutAddresses } from './published.records.ts';

interface PostEditDraftHostProps {
  draft: PostDraftBinding;
  currentUser: AccountRecord;
  scope: PostScope;
  /** As it was verified. */
  post: PostRecord;
  workflow: PostPictureSource;
  onClose(): void;
}

/**
 * A conflict outranks the rest. An uncertain save is mentioned only once nothing is running, and
 * its wording depends on whether the draft may be discarded.
 */
function noticeOf(state: PostDraftSnapshot): string | null {
  const { conflict, uncertain, discardable, busy } = state;
  if (conflict) {
    return 'Il post è cambiato. La tua bozza è conservata: copia le modifiche, poi chiudi e riapri il post aggiornato.';
  }
  if (!uncertain || busy) return null;
  return discardable
    ? 'Il server ha rifiutato questa modifica. Forse il post non c’è più: copia il tuo testo, se ti serve.'
    : 'Il salvataggio precedente non è confermato. Premi «Riprova» per verificarlo senza ripetere le modifiche.';
}

/** The full editor over the draft of a published post. */
export function PostEditDraftHost(props: PostEditDraftHostProps) {
  const { draft, currentUser, scope, post, workflow, onClose } = props;
  const state = useDraftSnapshot(draft);
  const viewer = { context_type: scope.contextType, context_id: scope.contextId };
  // These items give the draft's images their addresses for display; changes pass through
  // withoutAddresses before the draft stores them.
  const { items: media } = usePostMedia(post, workflow, viewer, scope.accountId);
  // Set by onEditSaved and read by endSave, both outside rendering, so a ref serves without
  // another render.
  const isSaved = useRef(false);
  const isUnsaved = isChanged(state, post);
  const leave = useUnsavedGuard(isUnsaved);
  // The navigation asked for during a save; a later request replaces an earlier one.
  const afterSave = useRef<() => void>(null);
  // The editor lies over every page, so it must not outlive the one on which it was opened.
  useHeldNavigation(state.available, (proceed) => {
    // Reads the draft itself, since a save may have begun after the last render.
    if (draft.getSnapshot().busy) {
      afterSave.current = proceed;
      toast('Salvataggio in corso. Attendi un momento.');
      return true;
    }
    if (!isUnsaved) onClose();
    else {
      leave(() => {
        onClose();
        proceed();
      });
    }
    // True holds the navigation until proceed is called; with nothing unsaved, the editor closes
    // and the navigation goes on by itself.
    return isUnsaved;
  });

  function endSave(): void {
    // Taken out before anything else, so a failed save drops the held navigation and a later save
    // cannot resume it.
    const proceed = afterSave.current;
    afterSave.current = null;
    // The end of a confirmed save drops the draft: left open, the old post would be bound again.
    if (draft.end('modal') && isSaved.current) {
      onClose();
      proceed?.();
    }
    // Reset for the next attempt, which has to be confirmed anew.
    isSaved.current = false;
  }

  return (
    <PostComposerDialog
      {...boundComposerProps(draft, state, 'modal')}
      open={state.available}
      title="Modifica post"
      currentUser={currentUser}
      privacy={state.original?.privacy ?? 'private'}
      draftNotice={noticeOf(state)}
      images={withAddresses(state.images, media)}
      setImages={(next) =>
        draft.setImages((now) => withoutAddresses(nextValue(next, withAddresses(now, media))))
      }
      canClose={() => draft.canPublish('modal') && !draft.getSnapshot().busy}
      onRequestClose={() => leave(onClose)}
      onOpenChange={(open) => !open && onClose()}
      onPublishingChange={(starts) => (starts ? draft.begin('modal') : endSave())}
      onEditSaved={(saved) => (isSaved.current = draft.saved(saved))}
    />
  );
}
