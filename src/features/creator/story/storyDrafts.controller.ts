import { backendNow } from '#core/data/backendClock.ts';
import { createLatest } from '#core/data/currency.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { toLegacyStoryRecord } from '#features/ephemeral/adapter/content.records.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import type { StoryDraftRecord } from './story.records.ts';
import type { StoryEditor } from './storyEditor.controller.ts';
import {
  createStorySaving,
  digestOf,
  leftStories,
  type Saved,
  type StorySavingOptions,
} from './storySaving.controller.ts';

interface StoryDraftsOptions extends Pick<StorySavingOptions, 'creator' | 'onPublic'> {
  editor: StoryEditor;
}

/** The drafts of the acting profile, and the way of the editor's story into and out of them. */
export function createStoryDrafts({ creator, editor, onPublic }: StoryDraftsOptions) {
  const { subscribe, getSnapshot, patch } = createSnapshot({
    drafts: [] as readonly StoryDraftRecord[],
  });
  let isShown = true;
  const saving = createStorySaving({
    creator,
    onPublic,
    onLateDraft: () => isShown && loadServerDrafts(),
    onRefused: () => void askAboutRefused(),
  });
  const listing = createLatest();
  const resuming = createLatest();

  /** The story as it stands now, whatever the editor does next. */
  function current() {
    const story = editor.getSnapshot();
    return story.media && story.mode !== 'published' ? story : null;
  }

  async function loadServerDrafts(): Promise<void> {
    const isCurrent = listing.begin();
    await saving.settled();
    if (!isCurrent()) return;
    const rows = await creator.listStoryDrafts().catch(() => []);
    if (!isCurrent()) return;
    const live = rows.filter(
      ({ expires_at }) => !expires_at || Date.parse(expires_at) > backendNow(),
    );
    patch({ drafts: live.map(toLegacyStoryRecord) });
  }

  /** A story that could not be saved when its author left it. False if there is none. */
  function goOnWithLeft(fits?: (saved: Saved) => boolean): boolean {
    const left = leftStories.takeUp(creator, fits && (({ saved }) => fits(saved)));
    if (!left) return false;
    editor.goOnWith(left.story);
    saving.know(editor.getSnapshot().media!, left.saved);
    return true;
  }

  const isAtCamera = () => isShown && editor.getSnapshot().mode === 'capture' && !current();

  /** No other try could save it as it is, and it would come back each time the creator is opened. */
  async function askAboutRefused(): Promise<void> {
    if (!isAtCamera()) return;
    const isGivenUp = await confirm({
      title: 'La storia non si può salvare così. Vuoi eliminarla?',
      text: 'Se invece la modifichi, controlla testi, sticker e file.',
      confirm: 'Elimina',
      cancel: 'Modifica',
      tone: 'red',
    });
    if (isGivenUp) leftStories.takeUp(creator);
    else if (isAtCamera()) goOnWithLeft();
  }

  async function resume({ id }: StoryDraftRecord): Promise<void> {
    const isCurrent = resuming.begin();
    editor.awaitDraft();
    try {
      // A save may still be on its way to this very draft.
      await loadServerDrafts();
      if (!isCurrent() || goOnWithLeft((saved) => saved.draft?.id === id)) return;
      const draft = getSnapshot().drafts.find((listed) => listed.id === id);
      if (!draft) throw new Error('The draft is gone.');
      await editor.openDraft(draft, isCurrent);
      const story = editor.getSnapshot();
      if (!isCurrent() || !story.media) return;
      saving.know(story.media, { draft: draft.native_draft, digest: digestOf(story) });
    } catch (error) {
      if (!isCurrent()) return;
      editor.discardAndBackToCamera();
      throw error;
    }
  }

  return Object.freeze({
    subscribe,
    getSnapshot,
    loadServerDrafts,
    isUnsaved(): boolean {
      const story = current();
      return story !== null && !saving.isSaved(story);
    },
    /** Null if there is nothing to save. */
    async save() {
      const story = current();
      return story && saving.save(story);
    },
    async saveAtPause(): Promise<void> {
      const story = current();
      if (story) await saving.saveAtPause(story);
    },
    saveLeft(): void {
      const story = current();
      if (story) void saving.saveLeft(story);
    },
    publish: saving.publish,
    isInDoubt: saving.isInDoubt,
    leavePublication: saving.leavePublication,
    goOnWithLeft,
    resume,
    cancelResume: resuming.retire,
    async deleteDraft(id: string) {
      await creator.deleteStoryDraft(id);
      listing.retire();
      patch({ drafts: getSnapshot().drafts.filter((draft) => draft.id !== id) });
    },
    dispose() {
      isShown = false;
      listing.retire();
      resuming.retire();
    },
  });
}
export type StoryDrafts = ReturnType<typeof createStoryDrafts>;
