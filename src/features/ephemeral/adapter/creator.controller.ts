import { lazyAdapter } from '#backend/lazyAdapter.ts';
import type { IsCurrent } from '#core/data/currency.ts';
import { isRefusedOrInvalid, isRefusedWrite } from '#core/data/refusals.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { lazyStore } from '#core/page/lazyStore.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { creatorError } from './creatorError.records.ts';
import type { ReelService, StoryService } from './ephemeralCalls.records.ts';
import { createKeptCommands } from './keptCommands.controller.ts';
import { createUploads } from './uploads.controller.ts';
import type { Writing } from './writing.controller.ts';

const writingCode = () => import('./writing.controller.ts');

export interface CreatorOptions {
  storyService: StoryService;
  reelService: ReelService;
  binding: { accountId: string; scope: ProfileTarget & { role?: string | null } };
  isCurrent: IsCurrent;
}

/** The one place where stories and Reels are written. Whatever is tried again happens only once. */
export function createEphemeralCreator(options: CreatorOptions) {
  const { storyService, reelService, binding, isCurrent } = options;
  const acting = actingOf(binding);
  const lifetime = new AbortController();
  const ended = lifetime.signal;
  let running = 0;
  let keeping = 0;
  let isUncertain = false;

  function assertCurrent(): void {
    if (ended.aborted || !isCurrent()) throw creatorError('ACCOUNT_CHANGED', 409);
  }

  /** While a draft is being kept, only another account or context stops a write on its way. */
  function assertWritable(): void {
    if (ended.aborted || keeping === 0) assertCurrent();
  }

  const uploads = createUploads(acting, assertWritable);
  const commands = createKeptCommands({
    acting,
    assertCurrent: assertWritable,
    changed: () => creatorError('EPHEMERAL_UNCERTAIN_INTENT_CHANGED', 409),
    busy: () => creatorError('EPHEMERAL_COMMAND_PENDING', 409),
  });
  const parts = { storyService, reelService, acting, assertCurrent, commands, uploads };
  let written: Writing | null = null;
  const writing = lazyAdapter(writingCode, ({ createWriting }) => {
    written = createWriting(parts);
    return written;
  });
  // A draft that is kept while the page goes away must find the code there.
  void afterFirstPage.then(writingCode).catch(() => {});

  /** Saves also in the background: a page that is being hidden may never come back. */
  async function keepStoryDraft(...given: Parameters<Writing['writeDraft']>) {
    keeping += 1;
    try {
      assertWritable();
      return await writing.writeDraft(...given);
    } finally {
      keeping -= 1;
    }
  }

  const { replaceThumbnail, thumbnailReplacementEnabled } = reelService;
  /** Makes new covers for published Reels; null where none can be replaced. */
  const reelCovers =
    thumbnailReplacementEnabled && replaceThumbnail
      ? lazyStore(
          () => import('../cover/coverSession.controller.ts'),
          (module) =>
            module.createReelCoverSession({
              service: reelService,
              acting,
              assertCurrent,
              stageThumbnail: async (file) => ({
                assetId: await uploads.upload(reelService, file, 'thumbnail'),
                requestId: uploads.recordOf(file).request_id,
              }),
              replaceThumbnail: (change, validate) =>
                commands.run(
                  `reel-thumbnail:${change.id}`,
                  change,
                  async (command) => validate(await replaceThumbnail(command, { assertCurrent })),
                  isRefusedOrInvalid,
                ),
              discardThumbnail: (file) => uploads.discardCover(reelService, file),
            }),
        )
      : null;

  const counted =
    <Given extends unknown[], Result>(operation: (...given: Given) => Promise<Result>) =>
    async (...given: Given): Promise<Result> => {
      running += 1;
      try {
        return await operation(...given);
      } catch (error) {
        isUncertain ||= !isRefusedWrite(error);
        throw error;
      } finally {
        running -= 1;
      }
    };

  /** Whether a screen could be put away now without losing anything. */
  function getResumeStatus() {
    const cover = reelCovers?.peek()?.getResumeStatus();
    const status = {
      operations: running + (cover?.operations ?? 0),
      pendingCount: commands.count(),
      publishingCount: written?.publishingCount() ?? 0,
      hasDraft: written?.hasDraft() ?? false,
      uncertain: isUncertain || cover?.uncertain === true,
    };
    const idle = !ended.aborted && cover?.idle !== false && !Object.values(status).some(Boolean);
    return Object.freeze({ idle, ...status });
  }

  return Object.freeze({
    binding,
    /** Aborted with the sign-in or the profile: nothing can be sent for it any more. */
    ended,
    assertCurrent,
    reelCovers,
    saveStoryDraft: counted(writing.saveStoryDraft),
    keepStoryDraft: counted(keepStoryDraft),
    publishStory: counted(writing.publishStory),
    publishReel: counted(writing.publishReel),
    /** Its publication was sent and never answered: it may be public. */
    isReelInDoubt: (video: Blob) => written?.isReelInDoubt(video) ?? false,
    listStoryDrafts: counted(writing.listStoryDrafts),
    resolveDraftMedia: counted(writing.resolveDraftMedia),
    deleteStoryDraft: counted(writing.deleteStoryDraft),
    getResumeStatus,
    dispose() {
      lifetime.abort();
      reelCovers?.peek()?.dispose();
      commands.clear();
      written?.clear();
    },
  });
}
export type EphemeralCreator = ReturnType<typeof createEphemeralCreator>;
