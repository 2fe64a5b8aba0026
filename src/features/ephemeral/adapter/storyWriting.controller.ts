/*
 * Saves, publishes, lists and deletes drafts of stories. `known` keeps the rows by which the next
 * write names its revision, and `publishing` keeps the draft of an unfinished publication, so that
 * another press goes on with it. Writes run as kept commands under keys made from the draft's id
 * or the creation's request id. An open publication and a later save can cross, so a conflict on
 * saving is checked against the backend before it is reported.
 */
import { isConflict } from '#core/data/refusals.ts';
import { type Acting, asViewer } from '#core/identity/actingScope.ts';
import {
  buildStoryPublishPatch,
  type Publication,
  type SavedRow,
  type StoryDraftInput,
} from './creator.records.ts';
import { creatorError } from './creatorError.records.ts';
import type { StoryService } from './ephemeralCalls.records.ts';
import type { ContentPatch } from './ephemeralPatch.records.ts';
import type { KeptCommands } from './keptCommands.controller.ts';
import type { Uploads } from './uploads.controller.ts';

interface StoryWritingOptions {
  storyService: StoryService;
  acting: Acting;
  assertCurrent(): void;
  commands: KeptCommands;
  uploads: Uploads;
}

const blobOf = (input: StoryDraftInput) => input.media?.blob ?? input.mediaBlob;

/** Drafts of stories, and their publication. */
export function createStoryWriting(options: StoryWritingOptions) {
  const { storyService, acting, assertCurrent, commands, uploads } = options;
  /** Each row as the backend confirmed it last. */
  const known = new Map<string, SavedRow>();
  /** The draft of each publication that has begun and not succeeded. */
  const publishing = new Map<string, SavedRow>();

  /** A slow list may bring a row as it was before it was last saved. */
  function remember<Row extends SavedRow>(row: Row): Row {
    const before = known.get(row.id);
    // A row of the same revision replaces the kept one. With revision 2 known, a late row of
    // revision 1 is returned to its caller but not kept.
    if (!before || before.revision <= row.revision) known.set(row.id, row);
    return row;
  }

  async function mediaIdsOf(input: StoryDraftInput, draft?: SavedRow | null): Promise<string[]> {
    const blob = blobOf(input);
    // A file in the input wins over the draft's media, and those over the ids in the input. A
    // story without any of them is refused.
    const id = blob
      ? await uploads.upload(storyService, blob)
      : (draft?.media_ids?.[0] ?? input.media_ids?.[0]);
    if (!id) throw creatorError();
    return [id];
  }

  async function saveStoryDraft(input: StoryDraftInput, draft?: SavedRow | null) {
    assertCurrent();
    return writeDraft(input, draft);
  }

  async function writeDraft(input: StoryDraftInput, draft?: SavedRow | null) {
    const { visibility = { followers: true, recruiters: true }, lifetime = '24h' } = input;
    const mediaIds = await mediaIdsOf(input, draft);
    const patch = buildStoryPublishPatch({ ...input, visibility, lifetime }, mediaIds);
    const blob = blobOf(input);
    let row: SavedRow;
    if (draft?.id) {
      // The kept row comes first: a screen may still hold the draft as it was before its last
      // save, and that revision would be refused.
      row = await updateDraft(known.get(draft.id) ?? draft, patch);
    } else {
      // The id belongs to the file, so a retry with the same file repeats the same creation.
      // Without a file, each attempt gets a new id.
      const request_id = blob ? uploads.recordOf(blob).content_request_id : crypto.randomUUID();
      const creation = { request_id, patch };
      row = await commands
        .run(`story-save:${request_id}`, creation, storyService.saveDraft)
        .catch((error: unknown) => {
          if (blob) uploads.sendAgain(error, blob);
          throw error;
        });
    }
    // Later parts win: the patch fills in what a short reply leaves out, and the reply decides on
    // state and revision.
    return remember({ state: 'draft', ...patch, ...row });
  }

  /** Also tells what became of a publication that was never answered: the row may be `published`. */
  async function updateDraft(draft: SavedRow, patch: ContentPatch): Promise<SavedRow> {
    const { id, revision } = draft;
    const change = { id, expected_revision: revision, patch };
    const publication = `story-publish:${id}`;
    try {
      const row = await commands.run(`story-save:${id}`, change, storyService.saveDraft);
      // Still a draft, and at a revision for which that publication can no longer arrive.
      commands.forget(publication);
      return row;
    } catch (error) {
      // With a publication still open, the conflict may come from that publication having arrived,
      // so the row is read. Without one, the conflict is passed on.
      if (!isConflict(error) || !commands.has(publication)) throw error;
      const { item } = await storyService.getStoryDetail({ ...acting, id });
      assertCurrent();
      commands.forget(publication);
      // Still a draft, so something other than the publication raised the revision and the
      // conflict stands.
      if (item.state === 'draft') throw error;
      publishing.delete(id);
      return item;
    }
  }

  /** `isSaved`: the caller has just brought the input's draft up to date. */
  async function publishStory(
    input: StoryDraftInput,
    { isSaved = false } = {},
  ): Promise<Publication> {
    assertCurrent();
    const draft = input.native_draft ?? known.get(input.draft_id ?? '');
    const blob = blobOf(input);
    const key = draft?.id ?? (blob ? uploads.recordOf(blob).content_request_id : 'new-story');
    const isOut = draft?.state === 'published';
    // The first row found is used: one already published, a publication that has begun, a draft
    // just saved by the caller. Only without these is the draft saved here, so a retry doesn't
    // save again.
    const begun =
      (isOut ? draft : publishing.get(key)) ??
      (isSaved && draft ? draft : await saveStoryDraft(input, draft));
    // Also reached when the save above finds that an earlier publication had arrived; a second one
    // is then not sent.
    if (begun.state === 'published') {
      publishing.delete(key);
      return { ...begun, isEarlier: true };
    }
    const commandKey = `story-publish:${begun.id}`;
    // A command that may have arrived is repeated as it was. After a refusal, corrections count.
    const saved = commands.has(commandKey) ? begun : (known.get(begun.id) ?? begun);
    // Entered before the upload and the command, so that a failure in either leaves the draft for
    // the next press. Only success below removes it.
    publishing.set(key, saved);
    const patch = buildStoryPublishPatch(input, await mediaIdsOf(input, saved));
    const change = { id: saved.id, expected_revision: saved.revision, patch };
    const row = await commands.run(commandKey, change, storyService.publish);
    publishing.delete(key);
    return remember({ state: 'published', ...patch, ...row });
  }

  async function listStoryDrafts() {
    assertCurrent();
    // Taken before the request: a save that begins while the list is on its way is not in this set
    // and keeps its command, since the list may be older than it.
    const earlier = commands.keys();
    const { items } = await storyService.listDrafts({ ...acting, limit: 12 });
    assertCurrent();
    // An earlier save without an answer holds up no other: it shows here, or finds a newer revision.
    for (const key of items.map(({ id }) => `story-save:${id}`)) {
      if (earlier.has(key)) commands.forget(key);
    }
    return items.map((row) => remember({ ...row, state: row.state ?? 'draft' }));
  }

  async function resolveDraftMedia({ id, media_ids }: SavedRow) {
    assertCurrent();
    if (!media_ids?.[0]) throw creatorError();
    const { signed_url, mime_type, duration_ms } = await storyService.getMediaUrl({
      id: media_ids[0],
      content_id: id,
      ...asViewer(acting),
    });
    assertCurrent();
    const mediaType = mime_type.startsWith('video/') ? 'video' : 'image';
    // Milliseconds become seconds, 3500 giving 3.5; an unknown duration becomes 0.
    return { url: signed_url, mediaType, durationSec: (duration_ms ?? 0) / 1000 } as const;
  }

  async function deleteStoryDraft(draft: string | SavedRow) {
    assertCurrent();
    // An id alone works only for a draft that is known here, since the deletion has to name a
    // revision.
    const row = typeof draft === 'string' ? known.get(draft) : draft;
    if (!row?.id || !row.revision) throw creatorError();
    const { id, revision, media_ids } = row;
    const deletion = { id, expected_revision: revision };
    const reply = await commands.run(`story-delete:${id}`, deletion, storyService.deleteDraft);
    // Cleared after the reply, so a failed deletion leaves the draft in place for another try.
    known.delete(id);
    uploads.forget(media_ids);
    // The key may be a file's request id and not the draft's, so the entries are searched by their
    // rows.
    for (const [key, saved] of publishing) if (saved.id === id) publishing.delete(key);
    return reply;
  }

  return Object.freeze({
    saveStoryDraft,
    writeDraft,
    publishStory,
    listStoryDrafts,
    resolveDraftMedia,
    deleteStoryDraft,
    remember,
    hasDraft: () => [...known.values()].some(({ state }) => state === 'draft'),
    publishingCount: () => publishing.size,
    clear() {
      known.clear();
      publishing.clear();
    },
  });
}
