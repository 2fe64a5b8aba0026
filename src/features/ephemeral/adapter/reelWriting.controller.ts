/*
 * Publishes a Reel step by step: both files are uploaded, a draft is created with them, and the
 * draft is published with the latest words. The record of the video's upload holds the request id,
 * the creation and the draft, so another attempt with the same file goes on with the same draft.
 * Both writes run as kept commands, and a failure is tagged with the stage in which it happened.
 */
import { errorCode } from '#core/data/errors.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  buildReelPatch,
  type Publication,
  type ReelPublishInput,
  type ReelPublishStage,
  type SavedRow,
  tagReelPublishFailure,
} from './creator.records.ts';
import { creatorError } from './creatorError.records.ts';
import type { ReelService } from './ephemeralCalls.records.ts';
import type { ContentPatch } from './ephemeralPatch.records.ts';
import type { KeptCommands } from './keptCommands.controller.ts';
import type { Uploads } from './uploads.controller.ts';

interface ReelWritingOptions {
  reelService: ReelService;
  acting: Acting;
  assertCurrent(): void;
  commands: KeptCommands;
  uploads: Uploads;
  remember<Row extends SavedRow>(row: Row): Row;
}

/**
 * Half a second more than the message names: 15.4 seconds pass and 15.6 do not.
 */
const longestReelSeconds = 15.5;

const publicationKey = ({ id }: SavedRow) => `reel-publish:${id}`;

/** The publication of a Reel: two files, a draft, and its words with the last step. */
export function createReelWriting(options: ReelWritingOptions) {
  const { reelService, acting, assertCurrent, commands, uploads, remember } = options;

  async function draftOf(video: Blob, patch: ContentPatch): Promise<SavedRow> {
    const record = uploads.recordOf(video);
    const request_id = record.content_request_id;
    const key = `reel-create:${request_id}`;
    // One that may have arrived is repeated as it was: later words come with the publication.
    if (!commands.has(key)) record.reelCreation = { request_id, kind: 'reel', patch };
    // Once a draft is on the record, the right side is not run and no second creation is sent. If
    // the command throws, nothing is assigned and the next attempt comes here again.
    record.reelDraft ??= remember(
      await commands.run(key, record.reelCreation!, reelService.createDraft),
    );
    return record.reelDraft;
  }

  async function publishDraft(draft: SavedRow, patch: ContentPatch): Promise<Publication> {
    const { id, revision } = draft;
    const key = publicationKey(draft);
    // Built once, so the second `publish` below names the same revision as the first.
    const change = { id, expected_revision: revision, patch };
    const publish = async () => ({
      ...patch,
      ...(await commands.run(key, change, reelService.publishFlashReel)),
    });
    try {
      return await publish();
    } catch (error) {
      // This failure alone is settled here, by reading what became of the draft; others go
      // straight to the caller.
      if (errorCode(error) !== 'EPHEMERAL_UNCERTAIN_INTENT_CHANGED') throw error;
    }
    const { item } = await reelService.getFlashReelDetail({ ...acting, id });
    assertCurrent();
    // Has to come before the second `publish`, which uses the same key and would meet the earlier
    // command again.
    commands.forget(key);
    // Should the earlier command arrive after this one, it finds a newer revision.
    return item.state === 'draft' ? publish() : { ...item, isEarlier: true };
  }

  async function publishReel(input: ReelPublishInput) {
    const { file, thumbnailFile, duration } = input;
    let stage: ReelPublishStage = 'input';
    try {
      assertCurrent();
      const hasFiles = file instanceof Blob && thumbnailFile instanceof Blob;
      // Written as a negation so that `NaN` is refused along with zero and negative durations:
      // `NaN > 0` is false.
      if (!hasFiles || !(duration > 0 && duration <= longestReelSeconds)) {
        throw creatorError('Video non valido: massimo15secondi.');
      }
      // Set before each step begins, so that the catch block knows which one was under way.
      stage = 'video-upload';
      const video = await uploads.upload(reelService, file);
      stage = 'thumbnail-upload';
      const cover = await uploads.upload(reelService, thumbnailFile, 'thumbnail');
      stage = 'details';
      const patch = buildReelPatch(input, [video, cover]);
      stage = 'draft-create';
      const draft = await draftOf(file, patch);
      stage = 'publish';
      // The state given here is only a default: one in the publication's own row replaces it.
      return remember({ state: 'published', ...(await publishDraft(draft, patch)) });
    } catch (error) {
      // Both files are handed over because the creation names the uploads of both.
      if (stage === 'draft-create') uploads.sendAgain(error, file, thumbnailFile);
      tagReelPublishFailure(error, stage);
      throw error;
    }
  }

  // A Reel that has no draft yet is not in doubt, since its publication cannot have been sent.
  function isReelInDoubt(video: Blob): boolean {
    const { reelDraft } = uploads.recordOf(video);
    return reelDraft !== undefined && commands.has(publicationKey(reelDraft));
  }

  return { publishReel, isReelInDoubt };
}
