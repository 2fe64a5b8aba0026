/*
 * Holds the reviews that one author wrote and changes their publication, with a snapshot as the
 * only view of its state. load and choose decide whether they may start and hand a step to
 * perform, which runs it under a guard and turns its outcome into a patch. readAfter is the read
 * they share: load uses it for pages, choose to learn what became of a change after a failure. A
 * few variables beside the snapshot keep this to one operation at a time and remember whether a
 * reload is due.
 */
import { assertWhile, createLatest } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  isInReviewOrder,
  isSameJson,
  reviewsPageSize,
} from '#features/profile/reviews/reviews.records.ts';
import type {
  AuthoredReviewsSnapshot,
  ReviewPublicationPacket,
  ReviewPublicationService,
} from '#features/profile/reviews/publication.records.ts';

const empty = { items: [], hasMore: false, moreFailed: false, pendingId: null, notice: null };

const authorised =
  'Visibilità pubblica autorizzata. La recensione appare solo se il profilo e la recensione risultano visibili.';
const withdrawn = 'Autorizzazione pubblica ritirata.';

interface Guard {
  assertCurrent(): void;
}
type Step = (guard: Guard) => Promise<Partial<AuthoredReviewsSnapshot>>;

/** The reviews that a worker or company wrote. It reads nothing until it is made active. */
export function createReviewPublicationStore(service: ReviewPublicationService, author: Acting) {
  const state = createSnapshot<AuthoredReviewsSnapshot>({ status: 'idle', ...empty });
  const latest = createLatest();
  let active = false;
  let isInFlight = false;
  // True at first, so the first activation reads. A load clears it, and leaving during an
  // operation sets it again.
  let isReloadWanted = true;
  let lastPage: ReviewPublicationPacket | null = null;

  /** One read or change at a time. Tells whether it succeeded. */
  async function perform(step: Step, failure: 'error' | 'uncertain'): Promise<boolean> {
    const isLatest = latest.begin();
    isInFlight = true;
    const assertCurrent = assertWhile(isLatest, 'REVIEW_PUBLICATION_RETIRED');
    const outcome = await step({ assertCurrent }).catch(() => null);
    // Must be cleared before the branch below, because load refuses to start while it is set.
    isInFlight = false;
    // A retired step may not touch the state. If the list was reopened meanwhile, its reload was
    // turned away because this step was still running, so it is started now.
    if (isLatest()) state.patch(outcome ?? { ...empty, status: failure });
    else if (isReloadWanted) void load();
    return outcome !== null;
  }

  async function readAfter(before: ReviewPublicationPacket | null, guard: Guard) {
    const { items: held } = state.getSnapshot();
    const page = await service.getAuthoredReviews(
      { ...author, limit: reviewsPageSize, ...(before && { cursor: before.next_cursor }) },
      guard,
    );
    guard.assertCurrent();
    if (before && !isSameJson(before.scope, page.scope)) {
      throw codeError('REVIEW_PUBLICATION_SCOPE_CHANGED');
    }
    const items = before ? [...held, ...page.items] : page.items;
    // The joined list is checked, not just the new page: held ids a, b and a page with b, c make
    // four items but three distinct ids, which is refused.
    if (!isInReviewOrder(items) || new Set(items.map(({ id }) => id)).size < items.length) {
      throw codeError('REVIEW_PUBLICATION_PAGE_CHANGED');
    }
    lastPage = page;
    return { ...empty, status: 'ready', items, hasMore: page.has_more } as const;
  }

  async function load({ append = false } = {}): Promise<boolean> {
    const { status, hasMore } = state.getSnapshot();
    if (!active || isInFlight || (append && !(status === 'ready' && hasMore))) return false;
    const before = append ? lastPage : null;
    isReloadWanted = false;
    state.patch({ status: before ? 'appending' : 'loading', notice: null });
    return perform(
      (guard) =>
        readAfter(before, guard).catch((failure: unknown) => {
          // A passing failure on a further page keeps the reviews already held and sets
          // moreFailed. On a first page, or when the error is definitive, perform empties the list
          // instead.
          if (!before || isDefinitiveError(failure)) throw failure;
          return { status: 'ready', moreFailed: true };
        }),
      'error',
    );
  }

  async function choose(review_id: string, selected: boolean): Promise<boolean> {
    const { status, items } = state.getSnapshot();
    const review = items.find(({ id }) => id === review_id);
    if (!active || isInFlight || status !== 'ready' || !review) return false;
    if (review.publication_selected === selected || (selected && !review.can_publish)) return false;
    const changed = { pendingId: null, notice: selected ? authorised : withdrawn };
    state.patch({ pendingId: review_id, notice: null });

    const send = async (guard: Guard) => {
      const receipt = await service.setReviewPublication(
        {
          ...author,
          review_id,
          expected_revision: review.revision,
          publication_selected: selected,
        },
        guard,
      );
      guard.assertCurrent();
      if (!isSameJson(receipt.scope, lastPage?.scope)) {
        throw codeError('INVALID_REVIEW_PUBLICATION_RECEIPT');
      }
      // Replacing by identity works because no other operation can exchange the items while this
      // one is in flight.
      return { items: items.map((other) => (other === review ? receipt.items[0]! : other)) };
    };

    /** The change has no id to be sent again with: after a lost reply the list tells what became of it. */
    const findOut = async (guard: Guard, failure: unknown) => {
      guard.assertCurrent();
      const list = await readAfter(null, guard);
      const isDone = list.items.some(
        ({ id, publication_selected }) => id === review_id && publication_selected === selected,
      );
      // The list starts again from its first page. If the review is not there with the wanted
      // choice, the original failure is passed on and the status becomes 'uncertain'.
      if (!isDone) throw failure;
      return list;
    };

    return perform(async (guard) => {
      const shown = await send(guard).catch((failure: unknown) => findOut(guard, failure));
      // `changed` comes last, since a list from findOut carries a null notice that would otherwise
      // replace the confirmation.
      return { ...shown, ...changed };
    }, 'uncertain');
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    load,
    choose,
    /** What is in flight when the list is left is dropped, and the list read again on return. */
    setActive(next: boolean): void {
      if (next === active || state.getSnapshot().status === 'disposed') return;
      active = next;
      latest.retire();
      // isInFlight stays true until the retired step settles, so it tells here that a result is
      // being lost. A list that was at rest is not read again on return.
      isReloadWanted ||= isInFlight;
      // On leaving, load returns at once because `active` is false, and the wish for a reload is
      // kept until the return.
      if (isReloadWanted) void load();
    },
    dispose(): void {
      // With this false, a step that settles after disposal cannot start another load.
      active = false;
      latest.retire();
      state.publish({ status: 'disposed', ...empty });
      state.clear();
    },
  });
}

export type ReviewPublicationStore = ReturnType<typeof createReviewPublicationStore>;
