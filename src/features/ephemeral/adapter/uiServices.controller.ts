/*
 * Turns the backend's story and Reel calls into operations that a screen can call with an id and
 * the user's choice. Both groups share one `known` store, which supplies the acting context, the
 * row and the revision that go into a command. `counted` wraps each operation: it checks first
 * that the session is still current, then keeps the number in progress that `getResumeStatus`
 * reports. A committed cover is remembered in the same store before its listeners hear of it, so
 * the row they receive is the one later operations start from.
 */
import { lazyAdapter } from '#backend/lazyAdapter.ts';
import { oneOf } from '#core/data/exact.ts';
import { createListeners } from '#core/data/listeners.ts';
import { isConflict } from '#core/data/refusals.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { type FlashReel, toFlashReelRecord, toStoryRecord } from './content.records.ts';
import type { CreatorOptions, EphemeralCreator } from './creator.controller.ts';
import type {
  LifecycleOperation,
  ListOptions,
  ReelService,
  StoryService,
} from './ephemeralCalls.records.ts';
import { createKnownRows, type KnownRows, needsRefresh } from './knownRows.controller.ts';

interface OfStory {
  storyId: string;
}
interface OfReel {
  flashReelId: string;
}

/**
 * Used twice below, by the lazy adapter and by the early load after the first page. A module is
 * evaluated once, so the early load spares the first comment its download.
 */
const commentsCode = () => import('./reelComments.controller.ts');

const isReportReason = oneOf('spam', 'abuse', 'privacy', 'other');

/**
 * Likes, views and "not interested" share `interact` and differ in their kind and in the call that
 * sends them. Reports and deletions run under a key made of the action and the story's id, so the
 * two never share a key for one story.
 */
function storyOperations(service: StoryService, known: KnownRows, creator: EphemeralCreator) {
  const { acting, guard, commands, rowOf, interact } = known;
  const readDetail = service.getStoryDetail;
  return {
    async getVisibleStories(options: ListOptions = {}) {
      // The page is passed on whole, with `stories` added beside its `items`.
      const page = await known.readList(service.getVisibleStories, options);
      return { ...page, stories: page.items.map(toStoryRecord) };
    },
    listDrafts: async () => ({ drafts: (await creator.listStoryDrafts()).map(toStoryRecord) }),
    getInsights: async ({ storyId }: OfStory) =>
      service.getInsights({ ...acting, id: rowOf(storyId).id }, guard),
    toggleLike: ({ storyId, liked }: OfStory & { liked?: boolean }) =>
      interact('like', storyId, { send: service.toggleLike, readDetail }, liked),
    async registerView({ storyId }: OfStory) {
      // Only an explicit `false` stops the view; a row that leaves the field out is still sent.
      if (rowOf(storyId).can_register_view === false) throw needsRefresh();
      return interact('view', storyId, { send: service.registerView, readDetail });
    },
    markNotInterested: ({ storyId }: OfStory) =>
      interact('not_interested', storyId, { send: service.markNotInterested, readDetail }),
    async report({
      storyId,
      reason,
      details = '',
    }: OfStory & { reason?: string; details?: string }) {
      // A reason outside the list, or none, becomes 'other': 'rude' is sent as 'other', 'spam'
      // stays 'spam'. The id comes from the known row, so the story must have been read before it
      // can be reported.
      const report = {
        content_id: rowOf(storyId).id,
        reason: isReportReason(reason) ? reason : ('other' as const),
        details,
      };
      return commands.runSurely(`report:${storyId}`, report, (command) =>
        service.report(command, guard),
      );
    },
    async blockAuthor({ storyId }: OfStory) {
      // The author is taken from the known row because the screen passes only the story's id. If
      // either half is missing, nothing is sent and the caller is asked to refresh.
      const { author_context_type: type, author_context_id: id } = rowOf(storyId);
      if (!type || !id) throw needsRefresh();
      const author = { target_context_type: type, target_context_id: id };
      const source = { source_type: 'story', source_id: storyId } as const;
      await service.blockAuthor({ ...acting, ...author, ...source, reason: 'user_choice' }, guard);
    },
    async delete({ storyId: id }: OfStory) {
      // The revision is read before the command is handed over, so the deletion applies to the
      // story as this client last knew it.
      const deletion = { id, expected_revision: known.revisionOf(id) };
      return commands.runSurely(`delete:${id}`, deletion, (command) =>
        service.delete(command, guard),
      );
    },
    deleteDraft: ({ draft_id }: { draft_id: string }) => creator.deleteStoryDraft(draft_id),
  };
}

function reelOperations(service: ReelService, known: KnownRows) {
  const { acting, guard, commands, rowOf, interact } = known;
  const readDetail = service.getFlashReelDetail;
  // The comment code gets the same `known` as the operations here, so both work from the same rows
  // and commands.
  const comments = lazyAdapter(commentsCode, (code) => code.createReelComments(service, known));
  // Whoever is offline by the time they comment finds the code there.
  void afterFirstPage.then(commentsCode).catch(() => {});
  return {
    getAuthorReelAvailability: ({ targets }: { targets: readonly ProfileTarget[] }) =>
      service.getAuthorReelAvailability({ ...acting, targets }, guard),
    async getVisibleFlashReels(options: ListOptions = {}) {
      const page = await known.readList(service.getVisibleFlashReels, options);
      return { ...page, reels: page.items.map(toFlashReelRecord) };
    },
    toggleFlashReelLike: ({ flashReelId, liked }: OfReel & { liked?: boolean }) =>
      interact('like', flashReelId, { send: service.toggleFlashReelLike, readDetail }, liked),
    async registerFlashReelView({ flashReelId }: OfReel) {
      const { can_edit, can_register_view, author_context_id } = rowOf(flashReelId);
      // One's own Reel, or one whose row refuses views, is answered here without a request. The
      // reply looks like a view that was already counted, so a player needs no special case; a
      // story in the second situation throws instead.
      if (can_edit || can_register_view === false || author_context_id === acting.context_id) {
        return { success: true, own: true, already_viewed: true };
      }
      return interact('view', flashReelId, { send: service.registerFlashReelView, readDetail });
    },
    // Sends one lifecycle step and then brings the known revision up to date, because the next
    // step has to name it. With revision 4 known, the command expects 4; if the reply says 5, the
    // following command expects 5.
    async manageFlashReelLifecycle(asked: OfReel & { action: LifecycleOperation }) {
      const { flashReelId: id, action: operation } = asked;
      const change = { id, expected_revision: known.revisionOf(id), operation };
      const { revision } = await commands
        .runSurely(`lifecycle:${id}`, change, (command) =>
          service.manageFlashReelLifecycle(command, guard),
        )
        .catch(async (error: unknown) => {
          // A colleague was first. Without the new revision every further press would fail too.
          const now = isConflict(error) && (await known.reread(readDetail, id).catch(() => null));
          // The kept command still names the old revision, so it is dropped once the row has been
          // read anew. If that reading fails, the command stays.
          if (now) commands.forget(`lifecycle:${id}`);
          // Archiving what is already archived has reached its goal, so the conflict counts as
          // success and the row just read supplies the revision. Other conflicts are still thrown,
          // so the user decides again on the new state.
          if (now && now.state === 'archived' && operation === 'archive') return now;
          throw error;
        });
      // A reply without a revision means reading the row again, except after a deletion, when
      // there is nothing left to read. A failure of that reading is swallowed because the command
      // itself has succeeded.
      if (revision) known.remember({ ...rowOf(id), revision });
      else if (operation !== 'delete') await known.reread(readDetail, id).catch(() => {});
    },
    listFlashReelComments: comments.listFlashReelComments,
    createFlashReelComment: comments.createFlashReelComment,
    deleteFlashReelComment: comments.deleteFlashReelComment,
    reportFlashReelComment: comments.reportFlashReelComment,
    blockFlashReelCommentAuthor: comments.blockFlashReelCommentAuthor,
  };
}

/** What screens call: an id goes in; context, revision and the command's id are added here. */
export function createEphemeralUiServices(options: CreatorOptions & { creator: EphemeralCreator }) {
  const { storyService, reelService, creator, binding } = options;
  const known = createKnownRows(actingOf(binding), creator.assertCurrent);
  // Exists even without `reelCovers`, so screens can subscribe in either case.
  const coverChanges = createListeners<{ previous: FlashReel; reel: FlashReel }>('Reel cover');
  let running = 0;
  // Goes from false to true once and never back.
  let isCleared = false;

  const { reelCovers } = creator;
  // `peek()!` relies on this listener being called only when there is a cover session to look at.
  reelCovers?.subscribe(() =>
    reelCovers.peek()!.subscribeCommitted(({ previous, row }) =>
      coverChanges.tell({
        previous: toFlashReelRecord(previous),
        reel: toFlashReelRecord(known.remember(row)),
      }),
    ),
  );

  // Gives back the same names with wrapped functions, which is why the result can keep the type
  // `Service`.
  function counted<Service extends Record<string, (given: never) => Promise<unknown>>>(
    operations: Service,
  ): Readonly<Service> {
    const entries = Object.entries(operations).map(([name, operation]) => [
      name,
      async (given: never) => {
        // Stands before the count goes up: a refused call rejects without ever being counted.
        creator.assertCurrent();
        running += 1;
        try {
          // The `await` matters: without it `finally` would run at once and the operation would
          // count as finished while its request is still open.
          return await operation(given);
        } finally {
          running -= 1;
        }
      },
    ]);
    return Object.freeze(Object.fromEntries(entries));
  }

  return Object.freeze({
    storyUiService: counted(storyOperations(storyService, known, creator)),
    reelUiService: counted(reelOperations(reelService, known)),
    /** Never calls where covers cannot be replaced. */
    subscribeReelThumbnailChanges: coverChanges.subscribe,
    /** What the backend said last of one's own like, in a list, a reply or after a conflict. */
    knownLike(id: string) {
      // An unknown row gives no answer rather than a count of 0; a known row without a count gives
      // 0.
      const row = known.find(id);
      return (
        row && {
          viewer_has_liked: row.viewer_has_liked === true,
          likes_count: row.likes_count ?? 0,
        }
      );
    },
    getResumeStatus() {
      const pendingCount = known.commands.count();
      // Commands can be pending while nothing runs: with 0 running and 1 pending this is still not
      // idle. After `clear` it is never idle again.
      const idle = !isCleared && running === 0 && pendingCount === 0;
      return Object.freeze({ idle, operations: running, pendingCount });
    },
    clear() {
      // Running operations are not interrupted; they finish and lower the count as usual.
      isCleared = true;
      coverChanges.clear();
      known.clear();
    },
  });
}

/**
 * Derived from the factory, so a changed operation reaches the screens' types without a second
 * edit.
 */
export type EphemeralUiServices = ReturnType<typeof createEphemeralUiServices>;
export type ReelUiService = EphemeralUiServices['reelUiService'];
