import { errorCode } from '#core/data/errors.ts';
import { isDefinitiveError, isRefusedWrite } from '#core/data/refusals.ts';
import type { EphemeralCreator } from '#features/ephemeral/adapter/creator.controller.ts';
import type { SavedRow } from '#features/ephemeral/adapter/creator.records.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { holdWhileSending } from '../entry/holdWhileSending.controller.ts';
import { createLeftBehind } from '../entry/leftBehind.controller.ts';
import {
  contentOf,
  type StoryComposition,
  type StoryMedia,
  toDraftInput,
} from './story.records.ts';

/** What the backend has of one story. A story from new media continues no listed draft. */
export interface Saved {
  draft?: SavedRow;
  /** The file again, for a story whose first draft went its own way. */
  copy?: Blob;
  /** Of the story as it was saved last, and published if it was. */
  digest?: string;
  /** A save that may have arrived. Until it is repeated, the creator refuses any other. */
  unconfirmed?: StoryComposition;
  /** Its publication may have arrived, as only another save tells. */
  isInDoubt?: boolean;
  /** The draft of what was changed after the story had become public. */
  later?: Saved;
}

export const leftStories = createLeftBehind<{ story: StoryComposition; saved: Saved }>();

/** "public": it had been published, as it is. "later": so had its first form, and the rest is a draft. */
type FoundPublic = 'public' | 'later';
export type SaveOutcome = 'saved' | FoundPublic;
export type PublishOutcome = 'published' | FoundPublic;

const foundPublic = {
  public: 'La storia era già stata pubblicata.',
  later: 'La storia era già stata pubblicata, con i dati di prima. Le modifiche sono tra le bozze.',
};

export function tellOutcome(outcome: SaveOutcome): void {
  if (outcome === 'saved') toast.success('Bozza salvata');
  else toast(foundPublic[outcome]);
}

/** The draft was changed, published or deleted on another device. */
const isElsewhere = (error: unknown) => /^BACKEND_40[49]$/.test(errorCode(error) ?? '');

const inputOf = (story: StoryComposition, { copy }: Saved) => {
  const input = toDraftInput(story);
  return copy ? { ...input, media: { ...input.media, blob: copy } } : input;
};

/** The same file, which the backend takes for that of another story. */
function copyOf({ media }: StoryComposition): Blob {
  const file = (media!.blob ?? media!.draftBlob)!;
  return new Blob([file], { type: file.type });
}

export const digestOf = (story: StoryComposition) => JSON.stringify(contentOf(story));

export interface StorySavingOptions {
  creator: EphemeralCreator;
  /** A story was found to be public that seemed to be a draft. */
  onPublic(): unknown;
  /** A story that had been left unsaved is a draft now. */
  onLateDraft(): unknown;
  /** A story that was left cannot be saved as it is. */
  onRefused(): unknown;
}

/** The way of the editor's stories to the backend. */
export function createStorySaving(options: StorySavingOptions) {
  const { creator, onPublic, onLateDraft, onRefused } = options;
  const savedByMedia = new WeakMap<StoryMedia, Saved>();
  let lastWrite: Promise<unknown> = Promise.resolve();

  function savedOf({ media }: StoryComposition): Saved {
    const saved = savedByMedia.get(media!) ?? {};
    savedByMedia.set(media!, saved);
    return saved;
  }

  /** One at a time: the second save of a story must find the draft that the first one made. */
  function inTurn<Result>(story: StoryComposition, work: (saved: Saved) => Promise<Result>) {
    const saved = savedOf(story);
    const turn = lastWrite.then(() => work(saved));
    lastWrite = turn.catch(() => {});
    return turn;
  }

  /** What was made of the draft elsewhere is left alone: this story goes on as another draft. */
  async function keep(story: StoryComposition, saved: Saved): Promise<SavedRow> {
    try {
      return await creator.keepStoryDraft(inputOf(story, saved), saved.draft);
    } catch (error) {
      if (!saved.draft || !isElsewhere(error)) throw error;
      Object.assign(saved, { draft: undefined, copy: copyOf(story) });
      return creator.keepStoryDraft(inputOf(story, saved));
    }
  }

  async function write(story: StoryComposition, saved: Saved, mustAsk = false): Promise<void> {
    const { unconfirmed } = saved;
    if (unconfirmed && unconfirmed !== story) await write(unconfirmed, saved);
    const digest = digestOf(story);
    if (digest === saved.digest && !saved.unconfirmed && !mustAsk) return;
    // A publication that seemed to have failed had arrived: another draft would make a second story.
    if (saved.draft?.state === 'published') return;
    try {
      const draft = await keep(story, saved);
      Object.assign(saved, { draft, unconfirmed: undefined, isInDoubt: false });
      if (draft.state === 'published') onPublic();
      else saved.digest = digest;
    } catch (error) {
      saved.unconfirmed = isRefusedWrite(error) ? undefined : story;
      throw error;
    }
  }

  /** Also tells whether a publication in doubt had arrived. */
  async function writeAll(story: StoryComposition, saved: Saved, mustAsk?: boolean) {
    await write(story, saved, mustAsk);
    if (saved.draft?.state !== 'published') return 'saved';
    if (digestOf(story) === saved.digest) return 'public';
    saved.later ??= { copy: copyOf(story) };
    await write(story, saved.later);
    return 'later';
  }

  const save = (story: StoryComposition) =>
    inTurn(story, (saved): Promise<SaveOutcome> => writeAll(story, saved, saved.isInDoubt));

  /** Saves by the same way as ever: after a failure at either step the story can still change. */
  const publish = (story: StoryComposition) =>
    inTurn(story, async (saved): Promise<PublishOutcome> => {
      const outcome = await writeAll(story, saved);
      if (outcome !== 'saved') return outcome;
      const input = { ...inputOf(story, saved), native_draft: saved.draft };
      try {
        // An earlier publication is repeated only as it was; saving a change tells whether it arrived.
        const publication = await creator.publishStory(input, { isSaved: true });
        saved.draft = { ...publication, state: 'published' };
        return 'published';
      } catch (error) {
        saved.isInDoubt = !isRefusedWrite(error);
        // The next attempt saves first, and so finds a draft of its own.
        if (isElsewhere(error)) saved.digest = undefined;
        throw error;
      }
    });

  const leave = (story: StoryComposition, text: string, retry: () => Promise<unknown>) =>
    leftStories.leave(creator, {
      work: { story, saved: savedOf(story) },
      question: 'Vuoi cambiare profilo e perdere la storia?',
      ...{ text, retry },
    });

  const saveBehind = (story: StoryComposition) =>
    save(story).finally(holdWhileSending('Salvataggio della storia'));

  async function saveLate(story: StoryComposition): Promise<void> {
    tellOutcome(await saveBehind(story));
    onLateDraft();
  }

  /** For a story whose editor is being left. */
  async function saveLeft(story: StoryComposition): Promise<void> {
    try {
      const outcome = await saveBehind(story);
      if (outcome !== 'saved') tellOutcome(outcome);
    } catch (error) {
      leave(story, 'La storia non è ancora salvata.', () => saveLate(story));
      if (isDefinitiveError(error)) onRefused();
    }
  }

  return Object.freeze({
    isSaved: (story: StoryComposition) => savedOf(story).digest === digestOf(story),
    save,
    /** While somebody goes on writing: what they change after a publication is kept when they leave. */
    saveAtPause: (story: StoryComposition) => inTurn(story, (saved) => write(story, saved)),
    saveLeft,
    publish,
    /** The last publication may have arrived. */
    isInDoubt: (story: StoryComposition) => savedOf(story).isInDoubt === true,
    /** For a publication that fails behind another page. */
    leavePublication: (story: StoryComposition, retry: () => Promise<unknown>) =>
      leave(
        story,
        'Pubblicazione non confermata. Controlla le tue storie prima di riprovare.',
        retry,
      ),
    /** Says what the backend has of a story that the editor goes on with. */
    know: (media: StoryMedia, saved: Saved) => void savedByMedia.set(media, saved),
    settled: () => lastWrite,
  });
}
