/*
 * Keeps a paged list of published reviews in a snapshot that a view subscribes to. Each read
 * either starts again from the first page or appends the page after the last one kept, and its
 * answer is dropped if the read has been retired meanwhile. load does nothing before
 * setActive(true), which starts the first read itself.
 */
import { assertWhile, createLatest, type IsCurrent } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { actingAs } from '#core/identity/actingScope.ts';
import type { ContextType } from '#core/identity/scope.ts';
import {
  isInReviewOrder,
  isSameJson,
  type ProfileReview,
  type ProfileReviewService,
  type ProfileReviewsPacket,
  type PublishedReviewsSnapshot,
  reviewsPageSize,
} from './reviews.records.ts';

interface ReviewsBinding {
  service: ProfileReviewService;
  accountId: string;
  contextType: ContextType;
  contextId: string;
  isCurrent?: IsCurrent;
}

const empty = { items: [], summary: null, hasMore: false, error: null };

/** Pages of two different moments never make one list. */
function joinPages(
  held: readonly ProfileReview[],
  before: ProfileReviewsPacket,
  next: ProfileReviewsPacket,
): ProfileReview[] {
  const items = [...held, ...next.items];
  // The first broken rule in this order names the error. With 20 held, 5 new and a count of 24, 25
  // > 24 gives PROFILE_REVIEW_COUNT_MISMATCH, even if an id is repeated too.
  const broken = Object.entries({
    PROFILE_REVIEW_RECEIPT_CHANGED: !isSameJson(before.scope, next.scope),
    PROFILE_REVIEW_SUMMARY_CHANGED: !isSameJson(before.summary, next.summary),
    PROFILE_REVIEW_COUNT_MISMATCH: items.length > next.summary.count,
    INVALID_PROFILE_REVIEWS_ORDER: !isInReviewOrder(items),
    PROFILE_REVIEW_DUPLICATE_PAGE: new Set(items.map(({ id }) => id)).size < items.length,
  }).find(([, isBroken]) => isBroken);
  if (broken) throw codeError(broken[0]);
  return items;
}

/** The reviews published on one's own profile. It reads nothing until it is made active. */
export function createProfileReviewsStore(binding: ReviewsBinding) {
  const { service, isCurrent = () => true } = binding;
  const state = createSnapshot<PublishedReviewsSnapshot>({ status: 'idle', ...empty });
  const latest = createLatest(isCurrent);
  let active = false;
  let lastPage: ProfileReviewsPacket | null = null;
  let flight: Promise<void> | null = null;
  let isReloadWanted = false;

  async function read(before: ProfileReviewsPacket | null): Promise<void> {
    const isLatest = latest.begin();
    state.patch({ status: before ? 'appending' : 'loading', error: null });
    try {
      const page = await service.getProfileReviews(
        {
          ...actingAs(binding),
          limit: reviewsPageSize,
          ...(before && { cursor: before.next_cursor }),
        },
        { assertCurrent: assertWhile(isLatest, 'PROFILE_REVIEW_READ_RETIRED') },
      );
      if (!isLatest()) return;
      const { items: held, summary } = state.getSnapshot();
      // Nothing was published or withdrawn: the pages after the first stay too.
      if (!before && summary && isSameJson(lastPage?.scope, page.scope)) {
        // lastPage is left alone as well, so the next append goes on from the end of the list that
        // stayed.
        return state.patch({ status: 'ready' });
      }
      const items = before ? joinPages(held, before, page) : page.items;
      lastPage = page;
      state.patch({ status: 'ready', items, summary: page.summary, hasMore: page.has_more });
    } catch (error) {
      if (!isLatest()) return;
      // A summary means that a list is held, even one without items. Such a list survives a
      // passing error, which is reported for an append only: on a refresh `before` is null, and so
      // is the error.
      const stays = state.getSnapshot().summary && !isDefinitiveError(error);
      if (stays) state.patch({ status: 'ready', error: before && error });
      else state.publish({ ...empty, status: 'error', error });
    }
  }

  async function load({ append = false } = {}): Promise<void> {
    if (!active || !isCurrent()) return;
    // One read runs at a time. A plain load during it is remembered and run once afterwards,
    // however many asked; an append just shares the running promise.
    if (flight) {
      isReloadWanted ||= !append;
      return flight;
    }
    const { status, hasMore } = state.getSnapshot();
    if (append && !(status === 'ready' && hasMore)) return;
    flight = read(append ? lastPage : null);
    await flight;
    // Cleared before the wanted reload, which would otherwise find a flight and only mark itself
    // again.
    flight = null;
    if (!isReloadWanted) return;
    isReloadWanted = false;
    void load();
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    load,
    /** A list that was read stays while it is left, and while it is read again on return. */
    setActive(next: boolean): void {
      if (next === active || state.getSnapshot().status === 'disposed') return;
      active = next;
      // Retiring comes before load: an answer still under way is dropped, and on activation load
      // queues a fresh read behind it.
      latest.retire();
      state.patch({ status: active ? 'idle' : 'paused', error: null });
      void load();
    },
    dispose(): void {
      // Also stops a reload still waiting behind a flight, since load checks this first.
      active = false;
      latest.retire();
      state.publish({ status: 'disposed', ...empty });
      state.clear();
    },
  });
}
