import { createSnapshot } from '#core/data/snapshot.ts';
import { mostStoryOverlays } from '#features/ephemeral/adapter/presentation.records.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { CapturedMedia } from '../capture/capture.records.ts';
import { createMediaPicker, type MediaPickerOptions } from '../capture/mediaPicker.controller.ts';
import type { BinState } from '../stage/overlayGesture.controller.ts';
import {
  type EditorOverlay,
  isBlank,
  normalizeStickerOverlay,
  normalizeTextOverlay,
  type OverlayChange,
  toEditorOverlay,
} from '../stage/overlays.records.ts';
import {
  choicesOfDraft,
  emptyStory,
  type StoryComposition,
  type StoryDraftRecord,
  type StoryPublishChoices,
  storyVideoMaxBytes,
  storyVideoMaxSeconds,
} from './story.records.ts';

export type EditorPanel = 'stickers' | 'music' | 'filters' | 'publish';

export interface StoryEditorState extends StoryComposition {
  /** "edit" without media: that of a draft is on its way. */
  mode: 'capture' | 'edit' | 'published';
  panel: EditorPanel | null;
  selectedId: string | null;
  /** The text that is open in the text editor. */
  editingId: string | null;
  bin: BinState;
}

const atCamera: StoryEditorState = {
  ...emptyStory,
  mode: 'capture',
  panel: null,
  selectedId: null,
  editingId: null,
  bin: 'hidden',
};

const captureSettleMs = 160;

/** The story being composed, from the camera to its publication. */
export function createStoryEditor(creator: MediaPickerOptions['creator']) {
  const { subscribe, getSnapshot, patch } = createSnapshot(atCamera);
  const picker = createMediaPicker({
    creator,
    maxFileBytes: storyVideoMaxBytes,
    maxDurationSec: storyVideoMaxSeconds,
    onEnterEditor: () => restart({ ...pickedMedia(), audio: getSnapshot().audio, mode: 'edit' }),
  });
  let settleTimer: ReturnType<typeof setTimeout> | undefined;

  function pickedMedia() {
    const held = picker.getSnapshot();
    const { mediaBlob: blob, draftBlob, mediaUrl: url, mediaType, durationSec } = held;
    const media = url && mediaType ? { blob, draftBlob, url, mediaType, durationSec } : null;
    return { media, mediaTransform: held.mediaTransform };
  }

  function restart(next: Partial<StoryEditorState> = {}): void {
    clearTimeout(settleTimer);
    patch({ ...atCamera, ...next });
  }

  /** Past the limit neither a draft nor a publication would be taken. */
  function add(overlay: EditorOverlay, next: Partial<StoryEditorState> = {}): void {
    const { overlays } = getSnapshot();
    if (overlays.length < mostStoryOverlays) {
      patch({ overlays: [...overlays, overlay], selectedId: overlay.id, ...next });
    } else {
      toast.error(`Una storia può avere al massimo ${mostStoryOverlays} testi e sticker.`);
    }
  }

  function addText(): void {
    const text = normalizeTextOverlay();
    add(text, { editingId: text.id, panel: null });
  }

  function deleteOverlay(id: string): void {
    const overlays = getSnapshot().overlays.filter((overlay) => overlay.id !== id);
    patch({ overlays, selectedId: null, editingId: null, bin: 'hidden' });
  }

  const find = (id: string | null) => getSnapshot().overlays.find((overlay) => overlay.id === id);
  const requestEditText = (id: string) => patch({ selectedId: id, editingId: id, panel: null });

  return Object.freeze({
    subscribe,
    getSnapshot,
    dispose() {
      clearTimeout(settleTimer);
      picker.dispose();
    },

    onPickFile: picker.operations.onPickFile,
    lastPickedThumb: () => picker.getSnapshot().lastPickedThumb,
    /** The camera stays a moment longer, so that the shutter is seen to close. */
    onCaptureDone(captured: CapturedMedia) {
      picker.operations.setCapturedMedia(captured);
      restart({ ...pickedMedia(), audio: getSnapshot().audio });
      settleTimer = setTimeout(() => patch({ mode: 'edit' }), captureSettleMs);
    },
    awaitDraft: () => restart({ mode: 'edit' }),
    async openDraft(draft: StoryDraftRecord, isWanted: () => boolean) {
      await picker.operations.restoreMediaFromServerDraft(draft);
      if (!isWanted()) return;
      const { audio, filter_id: selectedFilter } = draft;
      const overlays = draft.overlays.map(toEditorOverlay);
      const choices = choicesOfDraft(draft);
      restart({ ...pickedMedia(), overlays, audio, selectedFilter, choices, mode: 'edit' });
    },
    /** With everything that it was left with. */
    goOnWith({ media, mediaTransform, ...story }: StoryComposition) {
      picker.operations.takeUp(media!, mediaTransform);
      const { overlays, audio, selectedFilter, choices } = story;
      restart({ ...pickedMedia(), overlays, audio, selectedFilter, choices, mode: 'edit' });
    },
    discardAndBackToCamera() {
      restart();
      picker.operations.resetMedia();
    },
    /** Without its media nothing can be saved over the draft. The music stays for the next story. */
    leaveAsDraft: () => restart({ audio: getSnapshot().audio }),
    markPublished: () => patch({ mode: 'published' }),

    showPanel: (panel: EditorPanel | null) => patch({ panel }),
    setSelectedFilter: (selectedFilter: StoryComposition['selectedFilter']) =>
      patch({ selectedFilter }),
    changeAudio: (change: Partial<StoryComposition['audio']>) =>
      patch({ audio: { ...getSnapshot().audio, ...change } }),
    choose: (change: Partial<StoryPublishChoices>) =>
      patch({ choices: { ...getSnapshot().choices, ...change } }),

    select: (selectedId: string | null) => patch({ selectedId }),
    setBin: (bin: BinState) => patch({ bin }),
    addSticker: (content: string) => add(normalizeStickerOverlay({ content })),
    deleteOverlay,
    updateOverlay(id: string, change: OverlayChange) {
      const changed = (overlay: EditorOverlay) =>
        overlay.id === id ? ({ ...overlay, ...change } as EditorOverlay) : overlay;
      patch({ overlays: getSnapshot().overlays.map(changed) });
    },
    requestEditText,
    /** Opens the selected text, or a new one. */
    openTextEditor() {
      const selected = find(getSnapshot().selectedId);
      if (selected?.type === 'text') requestEditText(selected.id);
      else addText();
    },
    confirmTextEdit() {
      const text = find(getSnapshot().editingId);
      if (text && isBlank(text)) deleteOverlay(text.id);
      else patch({ editingId: null });
    },
  });
}
export type StoryEditor = ReturnType<typeof createStoryEditor>;
