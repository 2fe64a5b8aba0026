/*
 * Turns replies of the post service into checked queue pages and decision receipts, and marks
 * cached post views as stale. Both queues come out as QueueEntry, so the callers need not know
 * which reply they stem from. A reply of the wrong shape is an error, never an empty page.
 */
import type { QueryClient } from '@tanstack/react-query';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply, having, oneOf } from '#core/data/exact.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import {
  type DecisionIntent,
  type ModerationQueue,
  type QueueEntry,
  type QueuePage,
  reportsPage,
  waitingPostsPage,
} from './queue.records.ts';

export type ModerationService = Pick<
  PostService,
  'listPending' | 'updateModerationStatus' | 'subscribePostActivityEvents'
>;

const pageFault = 'INVALID_MODERATION_PAGE';

/**
 * A waiting post becomes its own content, and its id and revision are repeated on the entry
 * because decisions are made against those. Reports already have the shape of an entry.
 */
function entriesOf(queue: ModerationQueue, data: unknown): QueueEntry[] {
  if (queue === 'reports') return checkReply(reportsPage, data, pageFault).items;
  const { items } = checkReply(waitingPostsPage, data, pageFault);
  return items.map((post) => ({ id: post.id, revision: post.revision, content: post }));
}

export async function readQueuePage(
  service: ModerationService,
  asked: { queue: ModerationQueue; cursor: PlainRecord | null; expected_account_id: string },
): Promise<QueuePage> {
  const { data } = await service.listPending({ ...asked, limit: 50 });
  const items = entriesOf(asked.queue, data);
  const { has_more, next_cursor } = data as PlainRecord;
  // Without has_more any cursor in the reply is ignored, so a null next_cursor reliably marks the
  // end for the loops that follow it.
  if (!has_more) return { items, next_cursor: null };
  // A page that leads to itself would be loaded for ever.
  if (!isRecord(next_cursor) || JSON.stringify(next_cursor) === JSON.stringify(asked.cursor)) {
    throw createBackendError(503, 'INVALID_MODERATION_CURSOR');
  }
  return { items, next_cursor };
}

export async function sendDecision(
  service: ModerationService,
  { id, status, options }: DecisionIntent,
  assertCurrent: () => void,
): Promise<void> {
  const { data } = await service.updateModerationStatus(id, status, options, { assertCurrent });
  const subject = options.target === 'post' ? 'post_id' : 'report_id';
  // The receipt must name the very decision that was sent: dismissing report r1 needs success
  // true, status 'dismissed' and report_id 'r1'.
  const receipt = having({ success: oneOf(true), status: oneOf(status), [subject]: oneOf(id) });
  checkReply(receipt, data, 'INVALID_MODERATION_RECEIPT');
}

/** Where each kind of key names its account. */
const accountPlaces = new Map<unknown, number>([
  ['feed', 1],
  ['post-detail', 2],
  ['post-collection', 2],
  ['comments', 4],
]);

/** In every context of the account: a rejected post is gone for all of them. */
export function markPostViewsStale(queryClient: QueryClient, accountId: string): void {
  void queryClient.invalidateQueries({
    // A feed key matches if its second element is the account. An unknown kind of key gives index
    // -1, which reads undefined and so never matches.
    predicate: ({ queryKey }) => queryKey[accountPlaces.get(queryKey[0]) ?? -1] === accountId,
  });
}
