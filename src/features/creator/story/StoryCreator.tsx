/*
 * Leads a story from capture through editing to publication. Two controllers hold the data: the
 * editor has the story being made, the draft store saves, resumes and publishes it, and is built
 * on the editor. This component decides when they act: drafts are saved at pauses in writing, when
 * the page is hidden and when the creator goes away, but not while a publication is being sent.
 * The local flags only say which sheet or dialog is open and whether the screen is fading out.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import type { ContentRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { holdWindow } from '#ui/forms/useUnsavedGuard.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { CreatorFullscreenShell, veilFadeMs } from '../stage/CreatorFullscreenShell.tsx';
import { StoryCaptureStep } from './StoryCaptureStep.tsx';
import { createStoryDrafts, type StoryDrafts } from './storyDrafts.controller.ts';
import { StoryDraftsSheet } from './StoryDraftsSheet.tsx';
import {
  createStoryEditor,
  type StoryEditor,
  type StoryEditorState,
} from './storyEditor.controller.ts';
import { StoryEditStep } from './StoryEditStep.tsx';
import { StoryPublishDialog } from './StoryPublishDialog.tsx';
import { StoryPublishSheet } from './StoryPublishSheet.tsx';
import { useLocalWorkingCopy } from './useLocalWorkingCopy.ts';

interface StoryCreatorProps {
  runtime: ContentRuntime;
  onFilming(isFilming: boolean): void;
  onClose(): void;
  onPublished(): Promise<void>;
  /** A story is public that seemed to be a draft. */
  onFoundPublic(): unknown;
}

const writingPauseMs = 2000;

/** Capture, edit, publish: for one account and profile, by which its parent keys it. */
export function StoryCreator({ runtime, onClose, ...props }: StoryCreatorProps) {
  const { creator, lifetimeKey, foreground } = runtime;
  const [story, editor] = useController<StoryEditorState, StoryEditor>(
    () => createStoryEditor(creator),
    lifetimeKey,
  );
  // Created after the editor because it takes it as an argument; both get the same lifetime key.
  const [{ drafts }, draftStore] = useController<
    ReturnType<StoryDrafts['getSnapshot']>,
    StoryDrafts
  >(() => createStoryDrafts({ creator, editor, onPublic: props.onFoundPublic }), lifetimeKey);
  // Goes to true once and stays there, so coming back from the editor to the camera does not hide
  // the screen again.
  const [isCameraSettled, setCameraSettled] = useState(false);
  const [showDrafts, setShowDrafts] = useState(false);
  const [closing, setClosing] = useState(false);
  const [isPublishing, setPublishing] = useState(false);
  const { media, mode, overlays, choices } = story;
  useLocalWorkingCopy(lifetimeKey, story);

  /** A save beside a publication would change the draft under it. */
  const isSending = useRef(false);
  async function publish() {
    // A ref and not state: the save callbacks must see the change at once, without waiting for a
    // render.
    isSending.current = true;
    try {
      const published = await draftStore.publish(story);
      // Reached only if the publication succeeded; a failure leaves the editor unmarked and passes
      // on to the dialog, which offers another try.
      editor.markPublished();
      return published;
    } finally {
      // Lowered after a failure too, or no draft would be saved for the rest of this visit.
      isSending.current = false;
    }
  }

  function smoothBackToCapture(): void {
    // The order counts: the story is given to the draft store to save before the editor discards
    // it. A draft that is still being opened is cancelled in between, so that it cannot arrive
    // once the camera is back.
    draftStore.saveLeft();
    draftStore.cancelResume();
    editor.discardAndBackToCamera();
  }
  // For saves nobody asked for. A failure stays silent here, unlike in the publish sheet, where
  // the person saves on purpose.
  const keepDraft = useEffectEvent((save: () => Promise<unknown>) => {
    if (!isSending.current) save().catch(() => {});
  });
  const keepLeft = useEffectEvent(() => isSending.current || draftStore.saveLeft());
  const goOnWithLeft = useEffectEvent(() => draftStore.goOnWithLeft());
  useEffect(() => {
    // Runs when the creator opens, and is the counterpart of `keepLeft` in the cleanup: what was
    // left on the way out is taken up again on the way in.
    goOnWithLeft();
    // The event comes both on hiding and on showing the page; the left side of `||` stops the
    // second case.
    const saveIfHidden = () => isDocumentVisible() || keepDraft(draftStore.save);
    document.addEventListener('visibilitychange', saveIfHidden);
    return () => {
      document.removeEventListener('visibilitychange', saveIfHidden);
      keepLeft();
    };
  }, [draftStore]);

  // A tab that is closed has no time left for an upload: it asks first, and what was written is saved at
  // each pause.
  useEffect(() => holdWindow(draftStore.isUnsaved), [draftStore]);
  useEffect(() => {
    // Nothing is saved for a bare photo or video: it takes an overlay or a caption to start the
    // timer.
    if (!foreground || (overlays.length === 0 && !choices.caption)) return undefined;
    // Each change clears the timer and starts it anew. With changes at 0 and 1.5 seconds there is
    // one save, at 3.5 seconds.
    const timer = setTimeout(() => keepDraft(draftStore.saveAtPause), writingPauseMs);
    return () => clearTimeout(timer);
  }, [foreground, overlays, choices, draftStore]);

  const online = useOnline();
  useEffect(() => {
    // The drafts are read again when the person returns to the camera, when the page comes back to
    // the foreground and when the connection returns, since each of these changes a dependency.
    if (mode === 'capture' && foreground && online) void draftStore.loadServerDrafts();
  }, [mode, foreground, online, draftStore]);

  const leave = useEffectEvent(onClose);
  useEffect(() => {
    // Closing has two steps: the flag starts the fade and switches the camera off, and only after
    // `veilFadeMs` is the parent told to leave. Calling `onClose` at once would cut the fade
    // short.
    const timer = closing ? setTimeout(() => leave(), veilFadeMs) : undefined;
    return () => clearTimeout(timer);
  }, [closing]);

  return (
    <CreatorFullscreenShell closing={closing} readyToReveal={isCameraSettled || mode !== 'capture'}>
      {mode === 'capture' && (
        <StoryCaptureStep
          enabled={foreground && !closing}
          serverDraft={drafts[0]}
          editor={editor}
          onOpenDrafts={() => setShowDrafts(true)}
          onReady={() => setCameraSettled(true)}
          onFilming={props.onFilming}
          onClose={() => setClosing(true)}
        />
      )}
      <StoryEditStep
        {...{ story, editor, foreground }}
        isPublishing={story.panel === 'publish' || isPublishing}
        onBack={smoothBackToCapture}
      />
      {showDrafts && (
        <StoryDraftsSheet
          drafts={drafts}
          onClose={() => setShowDrafts(false)}
          onDelete={draftStore.deleteDraft}
          onResume={(draft) => {
            setShowDrafts(false);
            draftStore.resume(draft).catch(() => toast.error('Impossibile aprire la bozza'));
          }}
        />
      )}
      {media && story.panel === 'publish' && (
        <StoryPublishSheet
          media={media}
          story={story}
          choose={editor.choose}
          saveDraft={draftStore.save}
          onSaved={editor.leaveAsDraft}
          onCancel={() => editor.showPanel(null)}
          onConfirm={() => {
            editor.showPanel(null);
            setPublishing(true);
          }}
        />
      )}
      {media && isPublishing && (
        <StoryPublishDialog
          media={media}
          filterId={story.selectedFilter}
          isHere={runtime.mediaEnabled}
          publish={publish}
          isInDoubt={() => draftStore.isInDoubt(story)}
          onLeft={(retry) => draftStore.leavePublication(story, retry)}
          onSuccess={props.onPublished}
          onPublishedClose={onClose}
          onClose={() => setPublishing(false)}
        />
      )}
    </CreatorFullscreenShell>
  );
}
