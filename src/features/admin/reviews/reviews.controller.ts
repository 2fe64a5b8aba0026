/*
 * Keeps the state of review moderation and runs its reads and decisions one at a time. Public
 * methods first check whether a request may start; then `run` sets the phase, sends it, compares
 * the scope of the reply and publishes the result, while failures go through `fail`. A decision is
 * held in `pending` from before it is sent until its outcome is known, which blocks everything but
 * its repetition. Pausing retires the running request, so a late reply changes nothing.
 */
import type { CallGuard } from '#backend/call.records.ts';
import { assertWhile, createLatest } from '#core/data/currency.ts';
import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { isRefusedWrite, offlineText } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { reviewModerationReasons } from './reviewRequests.records.ts';
import {
  isInListOrder,
  type ModeratedReview,
  type ReviewCursor,
  type ReviewDecision,
  type ReviewDetail,
  type ReviewModerationPacket,
  type ReviewModerationService,
  reviewPageSize,
  type ReviewReason,
  type ReviewStatus,
} from './reviews.records.ts';

/**
 * The phases with a request under way. The type and `isWorking` both come from this list, so a new
 * working phase belongs here.
 */
const workingPhases = ['loading', 'appending', 'detail_loading', 'saving'] as const;
type WorkingPhase = (typeof workingPhases)[number];

export interface ReviewsSnapshot {
  phase: WorkingPhase | 'idle' | 'ready' | 'error' | 'uncertain' | 'denied';
  status: ReviewStatus;
  items: readonly ModeratedReview[];
  /** Null on the last page. */
  cursor: ReviewCursor | null;
  detail: ReviewDetail | null;
  notice: string | null;
}

/**
 * Has no phase, so whoever spreads it must name one.
 */
const empty = { status: 'pending', items: [], cursor: null, detail: null, notice: null } as const;

/** One request at a time. A decision whose outcome is unknown blocks all but its own repetition. */
export function createReviewModerationController(service: ReviewModerationService, acting: Acting) {
  const state = createSnapshot<ReviewsSnapshot>({ ...empty, phase: 'idle' });
  const { getSnapshot } = state;
  const latest = createLatest();
  let isActive = false;
  // Kept whole, because a repetition must carry the same `command_id` and revision as the first
  // attempt.
  let pending: ReviewDecision | null = null;
  /** The right under which the first reply came: under another, what is shown may not be seen. */
  let authority: string | null = null;

  const isWorking = () => workingPhases.some((phase) => phase === getSnapshot().phase);
  const isFree = () => isActive && !isWorking() && !pending;

  // Forgetting the authority lets the next reply set it anew; the items go with it, since they
  // were shown under the old one.
  function reset(phase: 'denied' | 'error'): void {
    pending = null;
    authority = null;
    state.publish({ ...empty, phase });
  }

  // The order matters. A lost right or a missing review ends even a pending decision; only then
  // does a failed decision become 'uncertain', unless the backend plainly refused it. A timeout
  // while saving gives 'uncertain', the same timeout while listing gives 'error'.
  function fail(error: unknown): void {
    const status = errorStatus(error);
    if (status === 401 || status === 403) return reset('denied');
    if (status === 404) return reset('error');
    if (pending && !isRefusedWrite(error)) {
      const notice = 'Invio non confermato. Verifica lo stesso invio prima di continuare.';
      return state.patch({ phase: 'uncertain', notice });
    }
    pending = null;
    const notice =
      status === 409
        ? 'La recensione o i permessi sono cambiati. Aggiorna prima di decidere.'
        : navigator.onLine
          ? 'Non è stato possibile leggere le recensioni. Riprova.'
          : offlineText;
    // The items stay, so a failed read of further reviews does not empty the list.
    state.patch({ phase: 'error', detail: null, notice });
  }

  async function run<Packet extends ReviewModerationPacket>(
    phase: WorkingPhase,
    request: (guard: CallGuard) => Promise<Packet>,
    accept: (packet: Packet) => Partial<ReviewsSnapshot>,
  ): Promise<void> {
    // True until another request begins or `retire` is called. It is asked again after the wait,
    // for success and failure alike.
    const isMine = latest.begin();
    state.patch({ phase, notice: null });
    try {
      const assertCurrent = assertWhile(isMine, 'MODERATION_RETIRED');
      const packet = await withWriteTimeout(() => request({ assertCurrent }));
      if (!isMine()) return;
      // Compared as text, so an equal scope must also have its keys in the same order.
      const granted = JSON.stringify(packet.scope);
      authority ??= granted;
      if (authority !== granted) return reset('denied');
      // `accept` runs inside the `try`: if it rejects the packet by throwing, `fail` handles that
      // like a failed call.
      state.patch({ ...accept(packet), phase: 'ready' });
    } catch (error) {
      if (isMine()) fail(error);
    }
  }

  // Without a cursor the page replaces the list; with one it is added to the items shown when the
  // request began.
  function readList(cursor: ReviewCursor | null = null) {
    const { status, items: shown } = getSnapshot();
    const asked = { ...acting, status, limit: reviewPageSize, ...(cursor && { cursor }) };
    return run(
      cursor ? 'appending' : 'loading',
      (guard) => service.listReviews(asked, guard),
      (page) => {
        const items = cursor ? [...shown, ...page.items] : page.items;
        // If the list moved between two pages, a review can come twice: a, b followed by b, c is
        // four items but three ids. The joined list is then refused, not shown with a repeat or a
        // gap.
        const repeats = new Set(items.map(({ id }) => id)).size < items.length;
        if (repeats || !isInListOrder(items))
          throw createBackendError(503, 'MODERATION_PAGE_CHANGED');
        return { items, cursor: page.next_cursor, detail: null };
      },
    );
  }

  function send(decision: ReviewDecision) {
    // Set before the call, since `fail` tells a decision from a read by it.
    pending = decision;
    return run(
      'saving',
      (guard) => service.decideReview(decision, guard),
      ({ items: [detail] }) => {
        // Cleared just once the reply is accepted. The decided review then leaves the list, and
        // the returned detail takes the place of the open one.
        pending = null;
        return {
          items: getSnapshot().items.filter(({ id }) => id !== decision.review_id),
          detail,
          notice: 'Decisione salvata. La visibilità pubblica dipende dalle scelte dell’autore.',
        };
      },
    );
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot,

    // Reads by itself the first time only; a return to the page finds the earlier state as it was.
    activate() {
      isActive = true;
      if (getSnapshot().phase === 'idle') void readList();
    },

    /** `redactDetail`: the page stays mounted behind another one, and must not keep the text. */
    pause({ redactDetail }: { redactDetail: boolean }) {
      isActive = false;
      // Retiring does not call back a decision already sent. It may still take effect, so it
      // becomes 'uncertain', while an interrupted read is simply an error to repeat.
      latest.retire();
      if (pending) {
        const notice = 'Verifica l’invio quando riapri la pagina.';
        state.patch({ phase: 'uncertain', notice, ...(redactDetail && { detail: null }) });
      } else if (isWorking()) {
        state.patch({ phase: 'error', detail: null, notice: 'Lettura interrotta. Riprova.' });
      }
    },

    async refresh() {
      if (isFree()) await readList();
    },

    async more() {
      const { cursor } = getSnapshot();
      if (isFree() && cursor) await readList(cursor);
    },

    async filter(status: ReviewStatus) {
      if (!isFree()) return;
      // Patched before reading, because `readList` takes the status from the snapshot. It also
      // clears the old items, which belong to another status.
      state.patch({ ...empty, status });
      await readList();
    },

    async detail(review_id: string) {
      // An id that is not in the current list is ignored.
      if (!isFree() || !getSnapshot().items.some(({ id }) => id === review_id)) return;
      await run(
        'detail_loading',
        (guard) => service.getReview({ ...acting, review_id }, guard),
        ({ items: [detail] }) => ({ detail }),
      );
    },

    closeDetail() {
      if (!isWorking() && !pending) state.patch({ detail: null });
    },

    async decide(status: ReviewDecision['status'], reason: ReviewReason) {
      const { phase, detail } = getSnapshot();
      // Needs an open, pending review in the phase 'ready'; after an error the list must be read
      // again first.
      if (!isFree() || phase !== 'ready' || detail?.status !== 'pending') return;
      // `tellOffline` comes last, so it is asked only about a decision that could otherwise be
      // sent.
      if (reviewModerationReasons[reason].of !== status || tellOffline()) return;
      // The revision is that of the text the moderator has read, so the backend can tell whether
      // the review changed since.
      const review = { review_id: detail.id, expected_revision: detail.revision };
      // The id is made once here, not in `send`, which `retry` calls too: a new id would make the
      // repetition a second command.
      await send({ ...acting, ...review, command_id: crypto.randomUUID(), status, reason });
    },

    async retry() {
      if (isActive && pending && getSnapshot().phase === 'uncertain') await send(pending);
    },

    // A pending decision may be parked because it lives only in this controller; an open review
    // may not, so its text is not kept out of sight.
    canPark: () => pending !== null || (getSnapshot().phase === 'ready' && !getSnapshot().detail),

    dispose() {
      isActive = false;
      // Retired before the state is emptied, so that no late reply can fill it again.
      latest.retire();
      state.clear();
      reset('denied');
    },
  });
}

export type ReviewModerationController = ReturnType<typeof createReviewModerationController>;
