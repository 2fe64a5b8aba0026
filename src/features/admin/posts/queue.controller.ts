/*
 * Holds the state of both moderation queues and decides when they are read and when a decision may
 * go out. Everything visible goes through one snapshot, while pages remembers the last read of
 * each queue. read() is the locking path that sets busy; update() is the quiet one that takes over
 * changes behind the moderator's back. A decision runs through a held command whose outcome
 * arrives in settle(), and the queue link triggers re-reads. After end() nothing is read or sent
 * any more.
 */
import { assertWhile, createLatest } from '#core/data/currency.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { isAccessLost } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { type ModerationService, readQueuePage, sendDecision } from './queue.adapter.ts';
import {
  allows,
  type DecisionIntent,
  isSameVersion,
  moderationDecisionReasons,
  type ModerationQueue,
  type ModerationStatus,
  type QueueEntry,
  type QueuePage,
  updatedEntries,
} from './queue.records.ts';
import { createQueueLink } from './queueLink.controller.ts';

export interface ModerationSnapshot extends QueuePage {
  /**
   * 'error' is used only when the queue has no earlier page to show; otherwise a failed read stays
   * 'ready' and sets needsCheck.
   */
  phase: 'loading' | 'ready' | 'error' | 'forbidden';
  queue: ModerationQueue;
  /** A read or a decision is on its way. */
  busy: boolean;
  /** The decision that is on its way or may have arrived. */
  intent: DecisionIntent | null;
  error: string | null;
  /** The queue must be read again before the next decision or page. */
  needsCheck: boolean;
  /** Raised by every read: attachments that were opened close. */
  mediaRevision: number;
}

interface ModerationOptions {
  acting: Acting;
  service: ModerationService;
  isInteractive(): boolean;
  /** A decision may have changed what feeds and comments show. */
  onDecided(): void;
}

const noPage = { items: [], next_cursor: null };
const readText = 'Non è stato possibile aggiornare la coda. Riprova.';
const changedText = 'La coda è cambiata. Aggiornala prima di decidere.';
const unknownText =
  'Esito non confermato. Puoi riprovare la stessa decisione, senza crearne un’altra.';

/** Both queues of the moderators, with one request at a time. */
export function createPostModerationController(options: ModerationOptions) {
  const { acting, service } = options;
  const { expected_account_id } = acting;
  const state = createSnapshot<ModerationSnapshot>({
    ...noPage,
    phase: 'loading',
    queue: 'posts',
    busy: false,
    intent: null,
    error: null,
    needsCheck: false,
    mediaRevision: 0,
  });
  const { getSnapshot } = state;
  // A dirty page may still be shown on a switch, but select() locks it and reads it again.
  const pages = new Map<ModerationQueue, QueuePage & { dirty: boolean }>();
  const reads = createLatest();
  let isEnded = false;
  /** A hint came, or the link came back, after the last read began. */
  let isBehind = false;
  // update() doesn't set busy, so isFree() would let a second one start beside it.
  let isUpdating = false;

  const isActive = () => !isEnded && options.isInteractive() && navigator.onLine !== false;
  // An intent without busy is a decision whose outcome is unknown. It blocks everything but
  // retry(), so no second decision can be made on top of it.
  const isFree = () => isActive() && !getSnapshot().busy && !getSnapshot().intent;

  const decision = createHeldCommand<DecisionIntent, void>({
    send: (intent) =>
      sendDecision(service, intent, assertWhile(isActive, 'MODERATION_LIFETIME_CHANGED')),
    onSettled: settle,
  });
  const link = createQueueLink({
    service,
    acting,
    onChange: recheck,
    onTrouble(error) {
      if (isAccessLost(error)) return forbid();
      const lost = 'Collegamento interrotto. Aggiorna la coda per continuare.';
      // While a decision is held its own message stays, because the page shows it beside the retry
      // button.
      state.patch({ needsCheck: true, error: decision.held ? getSnapshot().error : lost });
    },
    onBack() {
      isBehind = true;
      for (const page of pages.values()) page.dirty = true;
      resume();
    },
  });

  function end(): void {
    isEnded = true;
    reads.retire();
    link.close();
    decision.release();
    pages.clear();
  }

  // Ends first, so that no late reply can put entries back after the snapshot has been emptied.
  function forbid(): void {
    end();
    const error = 'Accesso non consentito.';
    state.patch({ ...noPage, phase: 'forbidden', busy: false, intent: null, error });
  }

  async function read(earlier?: QueuePage): Promise<void> {
    if (!isFree()) return;
    const { queue, mediaRevision } = getSnapshot();
    const isMine = reads.begin();
    const kept = pages.get(queue);
    // Lowered before the request goes out: a hint that comes during the read raises it again, and
    // the update() at the end then catches up.
    isBehind = false;
    state.patch({
      ...(kept ?? noPage),
      phase: kept ? 'ready' : 'loading',
      busy: true,
      error: null,
    });
    try {
      const asked = { queue, cursor: earlier?.next_cursor ?? null, expected_account_id };
      const fresh = await withWriteTimeout(() => readQueuePage(service, asked));
      if (!isMine()) return;
      const all = [...(earlier?.items ?? []), ...fresh.items];
      // The queue may shift between two pages. With a, b shown and b, c arriving, the result is a,
      // b, c: the first copy of an id wins.
      const items = all.filter(({ id }, place) => all.findIndex((one) => one.id === id) === place);
      const page = { ...fresh, items };
      pages.set(queue, { ...page, dirty: false });
      const after = { busy: false, needsCheck: false, mediaRevision: mediaRevision + 1 };
      state.patch({ ...page, ...after, phase: 'ready' });
    } catch (failure) {
      if (!isMine()) return;
      if (isAccessLost(failure)) return forbid();
      const phase = kept ? 'ready' : 'error';
      state.patch({ phase, busy: false, needsCheck: true, error: readText });
    }
    await update();
  }

  /** As much of the queue as is shown, from its start. */
  async function readShown(queue: ModerationQueue, shown: number) {
    // At least one page is read, even if nothing is shown. With 70 entries shown and full pages of
    // 50, two requests bring 100.
    let page: QueuePage = noPage;
    for (
      let count = 0;
      count === 0 || (page.next_cursor && page.items.length < shown);
      count += 1
    ) {
      const asked = { queue, cursor: page.next_cursor, expected_account_id };
      const next = await withWriteTimeout(() => readQueuePage(service, asked));
      page = { ...next, items: [...page.items, ...next.items] };
    }
    return page;
  }

  /**
   * Takes over what others did. Nothing is locked meanwhile and nothing moves: whoever decides on what
   * has changed is refused.
   */
  async function update(): Promise<void> {
    const { queue, items } = getSnapshot();
    if (!isBehind || isUpdating || !isFree() || !pages.has(queue)) return;
    isBehind = false;
    isUpdating = true;
    const isMine = reads.begin();
    try {
      const fresh = await readShown(queue, items.length);
      // If a read or a decision took over meanwhile, the result is dropped and isBehind raised
      // again, so that a later update() repeats the work.
      if (isMine()) {
        // With a, b shown and b, c as the whole fresh queue, the list becomes a (settled), b, c.
        // mediaRevision is not raised, so opened pictures don't close on that account.
        const page = { ...fresh, items: updatedEntries(items, fresh) };
        pages.set(queue, { ...page, dirty: false });
        state.patch({ ...page, error: null, needsCheck: false });
      } else isBehind = true;
    } catch (failure) {
      if (isMine() && isAccessLost(failure)) return forbid();
      isBehind = true;
      if (isMine()) state.patch({ error: readText });
      // Leaves without the call below, which would otherwise repeat a failing request at once and
      // without end. The next hint or resume() tries again.
      return;
    } finally {
      isUpdating = false;
    }
    // Catches a hint that came during the read; without one it returns at its first check.
    await update();
  }

  // The queue out of sight is marked as well and gets read when it is next selected.
  function recheck(): void {
    isBehind = true;
    for (const page of pages.values()) page.dirty = true;
    void update();
  }

  function settle(outcome: Outcome<void>): void {
    if ('error' in outcome && isAccessLost(outcome.error)) return forbid();
    // Taken before the patch below, which may clear the intent.
    const decided = getSnapshot().intent?.id;
    const failure = outcome.end === 'refused' ? changedText : unknownText;
    const error = outcome.end === 'done' ? null : failure;
    const isDone = outcome.end === 'done';
    const left = getSnapshot().items.filter(({ id, isSettled }) => id !== decided && !isSettled);
    // If the command is still held, it stays as the intent and retry() remains possible. Any
    // outcome but 'done' also asks for a fresh read before the next decision.
    state.patch({ busy: false, intent: decision.held, needsCheck: !isDone, error });
    if (isDone) state.patch({ items: left });
    options.onDecided();
    if (isDone) recheck();
  }

  /** For the first time on screen, and every return to it. */
  function resume(): void {
    // Also during a read or a decision: nobody says a second time that the link can be made again.
    if (isActive()) link.open();
    if (!isFree()) return;
    const { needsCheck, queue } = getSnapshot();
    // A full read if the state is in doubt or the queue was never read; otherwise the quiet
    // update, which does nothing unless isBehind is set.
    void (needsCheck || !pages.has(queue) ? read() : update());
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot,
    resume,

    async refresh() {
      if (isFree()) link.open();
      await read();
    },

    async more() {
      const shown = getSnapshot();
      if (shown.next_cursor && !shown.needsCheck) await read(shown);
    },

    select(queue: ModerationQueue) {
      if (!isFree() || queue === getSnapshot().queue) return;
      const page = pages.get(queue);
      const phase = page ? 'ready' : 'loading';
      // The queue must be in the snapshot before read() runs, since read() takes it from there.
      state.patch({ ...(page ?? noPage), queue, phase, error: null, needsCheck: !!page?.dirty });
      if (!page || page.dirty) void read();
    },

    /** `entry` may be of an earlier read, as long as nothing about it has changed since. */
    async decide(entry: QueueEntry, status: ModerationStatus, decision_reason: string) {
      const { queue, items, needsCheck } = getSnapshot();
      if (!isFree() || needsCheck) return;
      // The clicked copy only has to match by id and both revisions; what is sent comes from the
      // current list.
      const present = items.find((item) => isSameVersion(item, entry));
      // An own key is required, so neither an empty reason nor an inherited name such as
      // 'toString' passes.
      if (!present || !Object.hasOwn(moderationDecisionReasons, decision_reason)) {
        return state.patch({ needsCheck: true, error: changedText });
      }
      if (!allows(queue, present, status)) return;
      const { id, revision, content_type, content_revision } = present;
      const rejectsPost = status === 'actioned' && content_type === 'post' && content_revision;
      // command_id is drawn once and is part of the held intent, so a retry is recognisable as the
      // same decision.
      const intent: DecisionIntent = {
        id,
        status,
        options: {
          expected_account_id,
          expected_revision: revision,
          target: queue === 'posts' ? 'post' : 'report',
          decision_reason,
          command_id: crypto.randomUUID(),
          ...(rejectsPost ? { expected_content_revision: content_revision } : {}),
        },
      };
      // What is being read may still hold the entry.
      reads.retire();
      // Set before the command is given, because settle() finds the decided entry through the
      // intent.
      state.patch({ busy: true, intent, error: null });
      await decision.give(intent);
    },

    async retry() {
      // isFree() would not do here: the intent that is to be repeated makes it false.
      if (!isActive() || getSnapshot().busy || !decision.held) return;
      state.patch({ busy: true, error: null });
      await decision.repeat();
    },

    canPark() {
      const { phase, busy, intent } = getSnapshot();
      return !isEnded && phase === 'ready' && !busy && !intent;
    },

    dispose() {
      end();
      state.clear();
    },
  });
}

export type PostModerationController = ReturnType<typeof createPostModerationController>;
