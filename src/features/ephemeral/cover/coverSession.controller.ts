/*
 * Leads one cover attempt at a time from capture through preview to the commit, and publishes each
 * state as a snapshot. Until it is confirmed, an attempt can be dropped freely; afterwards it
 * survives closing and hiding until its outcome is known. Steps outlive the moment that started
 * them, so `prepare` keeps its own attempt and compares it with the current one before touching
 * shared state. Listeners for committed covers hear only of a confirmed success.
 */
import { isUuidString } from '#core/data/guards.ts';
import { createListeners } from '#core/data/listeners.ts';
import { hasStatus, isRefusedOrInvalid } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { ContentRow } from '../adapter/content.records.ts';
import { coverError, coverTexts, type ReelCoverSnapshot, refusalText } from './cover.records.ts';
import {
  captureFromReel,
  commitCover,
  type CoverBackend,
  type NewCover,
} from './coverSteps.controller.ts';

interface Attempt {
  readonly id: string;
  /** Aborted when the step that runs no longer counts. */
  step: AbortController;
  /**
   * One timer serves in turn for the preparation, the life of the preview and the wait for the
   * commit.
   */
  timer?: ReturnType<typeof setTimeout>;
  /**
   * Missing until the capture has succeeded; a retry uses the same object again.
   */
  cover?: NewCover;
  previewUrl: string | null;
  /** From here on the backend may have the new cover, so the attempt is kept until that is known. */
  confirmed?: boolean;
  /**
   * The request has not settled yet, which can still be so when the phase is already 'uncertain'.
   */
  pending?: boolean;
  /**
   * Hidden by the user: `show` then publishes the idle state whatever the phase.
   */
  dismissed?: boolean;
}

const idle: ReelCoverSnapshot = { phase: 'idle', previewUrl: null, error: null, running: false };
const prepareTimeoutMs = 8000;
const commitTimeoutMs = 15_000;
const isGone = hasStatus(401, 403, 404, 410);

/** Makes a new cover for a published Reel from its own video: preview, confirm, verify. */
export function createReelCoverSession(options: CoverBackend & { assertCurrent(): void }) {
  const state = createSnapshot(idle);
  const committed = createListeners<{ previous: ContentRow; row: ContentRow }>('Reel cover');
  let attempt: Attempt | null = null;
  let isDisposed = false;

  function show(phase: ReelCoverSnapshot['phase'], error: string | null = null): void {
    const running = phase === 'preparing' || phase === 'saving';
    const previewUrl = attempt?.previewUrl ?? null;
    state.publish(attempt?.dismissed ? idle : { phase, previewUrl, error, running });
  }

  function setTimer(mine: Attempt, ms: number, then: () => void): void {
    clearTimeout(mine.timer);
    mine.timer = setTimeout(then, ms);
  }

  function interrupt(mine: Attempt): void {
    clearTimeout(mine.timer);
    // The name 'AbortError' is how `prepare` tells a cancelled capture from a failed one.
    mine.step.abort(new DOMException('Operazione annullata.', 'AbortError'));
    if (mine.previewUrl) URL.revokeObjectURL(mine.previewUrl);
    mine.previewUrl = null;
  }

  /** Ends the attempt, with the reason if it failed. */
  function end(error?: string): void {
    // Read before the attempt is dropped, so a failure the user has already closed does not reopen
    // the dialog.
    const wasDismissed = attempt?.dismissed;
    if (attempt) interrupt(attempt);
    attempt = null;
    if (error && !wasDismissed) show('error', error);
    else state.publish(idle);
  }

  // Bound to the controller it was given: when a retry replaces the step, a check from the earlier
  // one still looks at its own signal.
  function checkOf({ signal }: AbortController) {
    return () => {
      if (isDisposed) throw coverError('Funzione non disponibile.', 403);
      options.assertCurrent();
      signal.throwIfAborted();
    };
  }

  async function prepare(id: string): Promise<boolean> {
    if (!isUuidString(id) || isDisposed) return false;
    // An unconfirmed outcome blocks a new attempt, even for another Reel. The same Reel gets
    // `true` and can be retried; another gets `false` and is told what to verify first.
    if (attempt?.confirmed) {
      attempt.dismissed = false;
      const isSame = attempt.id === id;
      show('uncertain', isSame ? coverTexts.verifyFirst : coverTexts.verifyOther);
      return isSame;
    }
    end();
    const mine: Attempt = { id, step: new AbortController(), previewUrl: null };
    attempt = mine;
    show('preparing');
    setTimer(mine, prepareTimeoutMs, () => end(coverTexts.prepareExpired));
    try {
      const cover = await captureFromReel(options, id, mine.step.signal, checkOf(mine.step));
      if (attempt !== mine) return false;
      mine.cover = cover;
      mine.previewUrl = URL.createObjectURL(cover.file);
      // Both values are on the `performance.now()` clock, so their difference is the time the
      // preview has left.
      setTimer(mine, cover.readExpiresAt - performance.now(), () => end(coverTexts.previewExpired));
      show('preview');
      return true;
    } catch (error) {
      const wasCancelled = (error as Error | null)?.name === 'AbortError';
      const text = wasCancelled ? coverTexts.prepareCancelled : coverTexts.prepareFailed;
      // When the timer has already ended the attempt, its own text stays.
      if (attempt === mine) end(text);
      return false;
    }
  }

  // The first confirmation must come before the preview expires. A retry has no such limit, but
  // needs the phase 'uncertain'.
  function mayConfirm({ confirmed }: Attempt, { readExpiresAt }: NewCover): boolean {
    const { phase } = state.getSnapshot();
    try {
      options.assertCurrent();
    } catch {
      return false;
    }
    return confirmed ? phase === 'uncertain' : performance.now() < readExpiresAt;
  }

  // With a receipt, a Reel that is gone ends the attempt. Without one, a clear refusal ends it too
  // and the staged picture is discarded. Everything else remains uncertain and can be retried.
  function settleFailure(cover: NewCover, error: unknown): void {
    if (cover.ack && isGone(error)) end(coverTexts.gone);
    else if (!cover.ack && isRefusedOrInvalid(error)) {
      options.discardThumbnail(cover.file).catch(() => {});
      end(refusalText(error));
    } else show('uncertain', coverTexts.verify);
  }

  async function confirm(): Promise<boolean> {
    const mine = attempt;
    const cover = mine?.cover;
    if (!mine || !cover || state.getSnapshot().running) return false;
    if (mine.pending) {
      state.patch({ error: coverTexts.stillSending });
      return false;
    }
    if (!mayConfirm(mine, cover)) return false;
    // A new controller each time, because `suspend` may have aborted the previous one and its
    // checks would fail at once.
    Object.assign(mine, { confirmed: true, pending: true, step: new AbortController() });
    // The request goes on; only the dialog stops waiting for it.
    setTimer(mine, commitTimeoutMs, () => show('uncertain', coverTexts.slow));
    show('saving');
    try {
      const row = await commitCover(options, cover, checkOf(mine.step));
      // Ends first, so listeners that look at the snapshot already find it idle.
      end();
      committed.tell({ previous: cover.initial, row });
      return true;
    } catch (error) {
      if (attempt === mine) settleFailure(cover, error);
      return false;
    } finally {
      clearTimeout(mine.timer);
      // Also reached long after the slow notice, and only then does `confirm` accept a retry.
      mine.pending = false;
    }
  }

  return Object.freeze({
    available: () => !isDisposed,
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    subscribeCommitted: committed.subscribe,
    prepare,
    confirm,
    retry: confirm,
    /** A confirmed attempt is only hidden: `prepare` of its Reel shows it again. */
    async cancel(): Promise<true> {
      if (attempt?.confirmed) {
        attempt.dismissed = true;
        state.publish(idle);
      } else end();
      return true;
    },
    /** For a page that is hidden. */
    suspend(): void {
      // Loses the preview address and aborts the step, but keeps the captured cover, so the same
      // attempt can still be verified.
      if (attempt?.confirmed) {
        interrupt(attempt);
        show('uncertain', coverTexts.verifyLater);
      } else if (attempt) end();
    },
    // A preview waiting for the user is neither idle nor an operation: the attempt exists, but
    // nothing runs.
    getResumeStatus: () => ({
      idle: attempt === null,
      operations: attempt && (attempt.pending || !attempt.cover) ? 1 : 0,
      uncertain: attempt?.confirmed === true,
    }),
    dispose(): void {
      // Set first, so a step still on its way fails at its next check.
      isDisposed = true;
      state.clear();
      committed.clear();
      end();
    },
  });
}
export type ReelCoverSession = ReturnType<typeof createReelCoverSession>;
