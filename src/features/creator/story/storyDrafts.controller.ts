import { createLatest } from '#core/data/currency.ts';
import { errorCode } from '#core/data/errors.ts';
import { isRefusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { toLegacyStoryRecord } from '#features/ephemeral/adapter/content.records.ts';
import type { EphemeralCreator } from '#features/ephemeral/adapter/creator.controller.ts';
import type { SavedRow } from '#features/ephemeral/adapter/creator.records.ts';
import {
  contentOf,
  type StoryComposition,
  type StoryDraftRecord,
  type StoryMedia,
  toDraftInput,
} from './story.records.ts';
import type { StoryEditor } from './storyEditor.controller.ts';

/** What the backend has of one story. A story from new media continues no listed draft. */
interface Saved {
  draft?: SavedRow;
  /** The file again, for a story whose first draft went its own way. */
  copy?: Blob;
  digest?: string;
  /** A save that may have arrived. Until it is repeated, the creator refuses any other. */
  unconfirmed?: StoryComposition;
}

/** The draft was changed, published or deleted on another device. */
const isElsewhere = (error: unknown) => /^BACKEND_40[49]$/.test(errorCode(error) ?? '');

const inputOf = (story: StoryComposition, { copy }: Saved) => {
  const input = toDraftInput(story);
  return copy ? { ...input, media: { ...input.media, blob: copy } } : input;
};

const digestOf = (story: StoryComposition) => JSON.stringify(contentOf(story));

/** The drafts of the acting profile, and the way of the editor's story into and out of them. */
export function createStoryDrafts(creator: EphemeralCreator, editor: StoryEditor) {
  const { subscribe, getSnapshot, patch } = createSnapshot({
    drafts: [] as readonly StoryDraftRecord[],
  });
  const savedByMedia = new WeakMap<StoryMedia, Saved>();
  const listing = createLatest();
  const resuming = createLatest();
  let lastWrite: Promise<unknown> = Promise.resolve();

  /** One at a time: the second save of a story must find the draft that the first one made. */
  function inTurn<Result>(story: StoryComposition, work: (saved: Saved) => Promise<Result>) {
    const saved = savedByMedia.get(story.media!) ?? {};
    savedByMedia.set(story.media!, saved);
    const turn = lastWrite.then(async () => {
      if (saved.unconfirmed) await write(saved.unconfirmed, saved);
      return work(saved);
    });
    lastWrite = turn.catch(() => {});
    return turn;
  }

  /** What was made of the draft elsewhere is left alone: this story goes on as another draft. */
  async function keep(story: StoryComposition, saved: Saved): Promise<SavedRow> {
    try {
      return await creator.keepStoryDraft(inputOf(story, saved), saved.draft);
    } catch (error) {
      if (!saved.draft || !isElsewhere(error)) throw error;
      const file = (story.media!.blob ?? story.media!.draftBlob)!;
      Object.assign(saved, { draft: undefined, copy: new Blob([file], { type: file.type }) });
      return creator.keepStoryDraft(inputOf(story, saved));
    }
  }

  async function write(story: StoryComposition, saved: Saved): Promise<void> {
    const digest = digestOf(story);
    if (digest === saved.digest && !saved.unconfirmed) return;
    // A publication that seemed to have failed had arrived: another draft would make a second story.
    if (saved.draft?.state === 'published') return;
    try {
      const draft = await keep(story, saved);
      Object.assign(saved, { draft, digest, unconfirmed: undefined });
    } catch (error) {
      saved.unconfirmed = isRefusedWrite(error) ? undefined : story;
      throw error;
    }
  }

  /** Saves the story as it stands now, whatever the editor does next. False if there is none. */
  async function saveOrUpdateServerDraft(): Promise<boolean> {
    const story = editor.getSnapshot();
    if (!story.media || story.mode === 'published') return false;
    await inTurn(story, (saved) => write(story, saved));
    return true;
  }

  async function loadServerDrafts(): Promise<void> {
    const isCurrent = listing.begin();
    await lastWrite;
    if (!isCurrent()) return;
    const rows = await creator.listStoryDrafts().catch(() => []);
    if (!isCurrent()) return;
    const live = rows.filter(
      ({ expires_at }) => !expires_at || Date.parse(expires_at) > Date.now(),
    );
    patch({ drafts: live.map(toLegacyStoryRecord) });
  }

  async function resume({ id }: StoryDraftRecord): Promise<void> {
    const isCurrent = resuming.begin();
    editor.awaitDraft();
    try {
      // A save may still be on its way to this very draft.
      await loadServerDrafts();
      if (!isCurrent()) return;
      const draft = getSnapshot().drafts.find((listed) => listed.id === id);
      if (!draft) throw new Error('The draft is gone.');
      await editor.openDraft(draft, isCurrent);
      const story = editor.getSnapshot();
      if (!isCurrent() || !story.media) return;
      savedByMedia.set(story.media, { draft: draft.native_draft, digest: digestOf(story) });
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
    saveOrUpdateServerDraft,
    resume,
    cancelResume: resuming.retire,
    async deleteDraft(id: string) {
      await creator.deleteStoryDraft(id);
      listing.retire();
      patch({ drafts: getSnapshot().drafts.filter((draft) => draft.id !== id) });
    },
    /**
     * Saves by the same way as ever: after a failure at either step the story can still change. The
     * creator repeats an earlier publication only as it was, and saving a change tells whether it arrived.
     */
    publish: (story: StoryComposition) =>
      inTurn(story, async (saved) => {
        await write(story, saved);
        const input = { ...inputOf(story, saved), native_draft: saved.draft };
        try {
          return await creator.publishStory(input, { isSaved: true });
        } catch (error) {
          // The next attempt saves first, and so finds a draft of its own.
          if (isElsewhere(error)) saved.digest = undefined;
          throw error;
        }
      }),
    dispose() {
      listing.retire();
      resuming.retire();
    },
  });
}
export type StoryDrafts = ReturnType<typeof createStoryDrafts>;
