/*
 * Translates a bound draft into the composer's properties and into the notice shown with it.
 * Values come from the snapshot, changes go back through the binding, and the view says which
 * composer is asking. Callers spread the results and may replace single properties after them.
 */
import { Button } from '#ui/commands/Button.tsx';
import type { PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import type { DraftView } from '../drafts/draftState.records.ts';
import type { PostDraftSnapshot } from '../drafts/postDraft.records.ts';
import type { PostComposerProps } from './useComposer.ts';

/** The properties with which a composer, shown in this view, works on a bound draft. */
export const boundComposerProps = (
  binding: PostDraftBinding,
  state: PostDraftSnapshot,
  view: DraftView,
) =>
  ({
    postWorkflow: binding.workflow,
    content: state.content,
    setContent: binding.setContent,
    images: state.images,
    setImages: binding.setImages,
    draftMetadata: state.metadata,
    setDraftMetadata: binding.setMetadata,
    managePreviewUrls: false,
    editPost: state.original,
    postRequestId: state.requestId,
    commandPrivacy: state.commandPrivacy,
    externalPosting: state.busy,
    draftLocked: state.uncertain,
    publishBlocked: state.conflict,
    canEditDraft: binding.canEdit,
    // A function, so the binding is asked at the moment of publishing and not at the last render.
    canPublish: () => binding.canPublish(view),
    canComplete: () => binding.canComplete(view),
    // Begin and end get the same view, so that a run is closed by the view that started it.
    onPublishingChange: (starts: boolean) => (starts ? binding.begin(view) : binding.end(view)),
    onPostCreated: binding.saved,
    onEditSaved: binding.saved,
  }) satisfies PostComposerProps;

/**
 * The keys are context types: the page picks its sentence with contextType.
 */
export const retryNotices = {
  worker:
    'Una pubblicazione precedente non è confermata. Premi «Riprova» per completare lo stesso invio, senza duplicarlo.',
  company:
    'La pubblicazione precedente non è confermata. Premi «Riprova» per completare lo stesso invio, senza duplicarlo.',
};

const refusedNotice =
  'Il server ha rifiutato questo invio. Controlla se il post è già pubblicato: puoi riprovare oppure eliminare la bozza.';

/** What a create draft says about itself. `onLeave` opens the question that can delete it. */
export function draftNoticeProps(
  state: PostDraftSnapshot,
  retryNotice: string,
  onLeave: () => void,
) {
  // A storage error goes before the state of the send, and hides its notice.
  if (state.storageError) return { draftNotice: state.storageError };
  // During a retry the draft can still be uncertain, but asking for another one would make no
  // sense.
  if (!state.uncertain || state.busy) return {};
  // Uncertain and not discardable offers the retry alone; uncertain and discardable means a
  // refusal, and adds the button to delete.
  if (!state.discardable) return { draftNotice: retryNotice };
  return {
    draftNotice: refusedNotice,
    draftNoticeAction: (
      <Button size="sm" variant="outline" tone="red" onClick={onLeave}>
        Elimina bozza
      </Button>
    ),
  };
}
