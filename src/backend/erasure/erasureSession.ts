import { errorCode, errorStatus } from '#core/data/errors.ts';
import { readReply, type Rule } from '#core/data/exact.ts';
import { isUuidString, parseJson } from '#core/data/guards.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { SessionStorage } from '../client.records.ts';
import type { AccountErasureAdapter } from './erasure.adapter.ts';
import {
  type ErasureCommand,
  type ErasureJournal,
  type ErasurePreview,
  type ErasureStage,
  erasureCancellation,
  erasureError,
  erasureJournal,
  erasurePreview,
  erasureProgress,
  planRetirement,
} from './erasure.records.ts';

export interface ErasureFailure {
  status: number;
  code: string;
}

export interface AccountErasureSnapshot {
  initialized: boolean;
  busy: boolean;
  /** An erasure of this account was begun here and its end not yet seen. */
  pending: boolean;
  stage: ErasureStage | null;
  mode: ErasureJournal['mode'] | null;
  error: ErasureFailure | null;
  preview: ErasurePreview | null;
}

interface State {
  initialized: boolean;
  journal: ErasureJournal | null;
  preview: { accountId: string; value: ErasurePreview } | null;
  failure: (ErasureFailure & { accountId: string }) | null;
  running: { name: string; accountId: string; result: Promise<void> } | null;
}

/** Codes that say more than "try again". */
const namedFailures = new Set<string | undefined>([
  'ERASURE_JOURNAL_INVALID',
  'ERASURE_PUBLIC_GATEWAY_CONFIG_REQUIRED',
]);

export type AccountErasureSession = ReturnType<typeof createAccountErasureSession>;

/**
 * The only way to drive the erasure of an account. Its journal is written before anything that
 * depends on it is sent, so a page that dies in the middle finds the erasure again at its next start.
 */
export function createAccountErasureSession(
  adapter: AccountErasureAdapter,
  { storage, storageKey }: { storage: SessionStorage; storageKey: string },
) {
  const state = createSnapshot<State>({
    initialized: false,
    journal: null,
    preview: null,
    failure: null,
    running: null,
  });
  let opening: Promise<void> | null = null;

  async function open() {
    const stored = await storage.getItem(storageKey);
    const journal = stored === null ? null : parseJournal(stored);
    state.patch({ journal, initialized: true });
  }
  // The backend's own tests run an erasure without a page around it.
  const initialize = () =>
    (opening ??= open().then(() => globalThis.window?.addEventListener('storage', follow)));

  /**
   * Another tab goes on with the erasure. One that was called off is left in each tab, which has to
   * read its account again; a completed one would only be told to whoever signs out here next.
   */
  function follow({ key, newValue }: StorageEvent) {
    if (key !== storageKey) return;
    const isComplete = state.getSnapshot().journal?.stage === 'complete';
    if (newValue !== null || isComplete) void open().catch(() => {});
  }

  async function write(journal: ErasureJournal) {
    await storage.setItem(storageKey, JSON.stringify(journal));
    state.patch({ journal });
  }

  function journalOf(accountId: string): ErasureJournal {
    const { journal } = state.getSnapshot();
    if (journal?.account_id !== accountId) throw erasureError('ERASURE_RECEIPT_REQUIRED');
    return journal;
  }

  async function manage<T>(accountId: string, command: ErasureCommand, rule: Rule<T>): Promise<T> {
    const { data } = await adapter.manageAccountErasure(command, { expectedAccountId: accountId });
    const value = readReply(rule, data);
    if (!value) throw erasureError('ERASURE_UNAVAILABLE', 503);
    return value;
  }

  /** Tells the backend what the person decided here, until it has acknowledged it once. */
  async function announce(accountId: string) {
    const journal = journalOf(accountId);
    const { mode, job_id, capability } = journal;
    const commands: Partial<Record<ErasureJournal['mode'], ErasureCommand>> = {
      confirm: { action: 'confirm', plan_id: job_id, confirmation: 'DELETE_ACCOUNT', capability },
      recover: { action: 'recover', capability },
    };
    const command = commands[mode];
    if (!command) return;
    const reply = await manage(accountId, command, erasureProgress);
    if (reply.job_id !== job_id) throw erasureError('ERASURE_UNAVAILABLE', 503);
    await write({ ...journal, mode: 'continue', stage: reply.stage });
  }

  async function execute(accountId: string, action: 'status' | 'continue') {
    const journal = journalOf(accountId);
    const { job_id, capability, mode } = journal;
    const { stage } = await adapter.executeAccountErasure(
      { action, job_id, capability },
      { expectedAccountId: accountId },
    );
    // Written again without need, an ended erasure would come back in the tab that has left it.
    if (stage === journal.stage && mode === 'continue') return;
    await write({ ...journal, mode: 'continue', stage });
  }

  const retirePlan = (accountId: string, planId: string) =>
    manage(accountId, { action: 'retire_plan', plan_id: planId }, planRetirement);

  /** Ends the erasure here, unless the backend says that it goes on. */
  async function retire(accountId: string): Promise<boolean> {
    const journal = journalOf(accountId);
    const { plan_retired } = await retirePlan(accountId, journal.job_id);
    if (!plan_retired) return false;
    await write({ ...journal, mode: 'retired_plan', stage: 'cancelled' });
    return true;
  }

  /** What another account has begun here stands in nobody's way until confirmed, nor once it was called off. */
  function journalFor(accountId: string): ErasureJournal | null {
    const { journal } = state.getSnapshot();
    const isIdle = journal?.stage === 'unconfirmed' || journal?.stage === 'cancelled';
    return isIdle && journal.account_id !== accountId ? null : journal;
  }

  /** One operation at a time; the same one for the same account joins the one that runs. */
  function run(name: string, accountId: string, steps: () => Promise<void>): Promise<void> {
    const { running } = state.getSnapshot();
    if (running?.name === name && running.accountId === accountId) return running.result;
    if (running) return Promise.reject(erasureError('ERASURE_OPERATION_PENDING'));
    const result = initialize()
      .then(steps)
      .catch((error: unknown) => {
        const code = errorCode(error);
        const failure = {
          status: errorStatus(error) ?? 503,
          code: namedFailures.has(code) ? code! : 'ERASURE_OPERATION_UNCONFIRMED',
        };
        state.patch({ failure: { ...failure, accountId } });
        throw erasureError(failure.code, failure.status);
      })
      .finally(() => state.patch({ running: null }));
    state.patch({ failure: null, running: { name, accountId, result } });
    return result;
  }

  return Object.freeze({
    initialize,
    subscribe: state.subscribe,
    /**
     * Whose erasure this device follows, also without a session. One that it has only asked to take over, or
     * that never began, is none of them: that account itself has to end it, or is gone and never can.
     */
    pendingAccountId(): string | null {
      const { journal } = state.getSnapshot();
      const isFollowed = journal?.mode === 'confirm' || journal?.mode === 'continue';
      return isFollowed ? journal.account_id : null;
    },

    /** Somebody has just signed in, as a refused operation had asked. */
    noteSignIn() {
      if (state.getSnapshot().failure?.status === 401) state.patch({ failure: null });
    },

    /** What concerns the account; without one, what concerns whoever is erased on this device. */
    snapshot(accountId: string | null): Readonly<AccountErasureSnapshot> {
      const { initialized, journal, preview, failure, running } = state.getSnapshot();
      const isAbout = (id: string | undefined) =>
        id !== undefined && (accountId === null || id === accountId);
      const held = isAbout(journal?.account_id) ? journal : null;
      const isFailed = accountId === null ? held !== null : failure?.accountId === accountId;
      return Object.freeze({
        initialized,
        busy: isAbout(running?.accountId),
        pending: held !== null,
        stage: held?.stage ?? null,
        mode: held?.mode ?? null,
        error: isFailed && failure ? { status: failure.status, code: failure.code } : null,
        preview: preview?.accountId === accountId ? preview.value : null,
      });
    },

    /** Asks what an erasure would remove and what stands in its way; nothing is erased yet. */
    prepare: (accountId: string) =>
      run('prepare', accountId, async () => {
        if (journalFor(accountId)) throw erasureError('ERASURE_RECEIPT_REQUIRED');
        const command = { action: 'prepare', operation_id: crypto.randomUUID() } as const;
        const value = await manage(accountId, command, erasurePreview);
        state.patch({ preview: { accountId, value } });
      }),

    confirm: (accountId: string, planId: string) =>
      run('confirm', accountId, async () => {
        const { preview } = state.getSnapshot();
        const plan = preview?.accountId === accountId ? preview.value : null;
        if (journalFor(accountId) || !plan || plan.blocked || plan.plan_id !== planId) {
          throw erasureError('ERASURE_PLAN_REQUIRED');
        }
        await write(newJournal(accountId, planId, 'confirm'));
        state.patch({ preview: null });
        await announce(accountId);
        await execute(accountId, 'continue');
      }),

    resume: (accountId: string) =>
      run('resume', accountId, async () => {
        await announce(accountId);
        await execute(accountId, 'continue');
      }),

    status: (accountId: string) =>
      run('status', accountId, () =>
        execute(accountId, 'status').catch(async (error: unknown) => {
          // Called off elsewhere before this device could take it over, so nobody knows its proof.
          const isUnknown = errorStatus(error) === 404 && journalOf(accountId).mode === 'recover';
          if (!isUnknown || !(await retire(accountId))) throw error;
        }),
      ),

    cancel: (accountId: string) =>
      run('cancel', accountId, async () => {
        const journal = journalOf(accountId);
        const { job_id, capability } = journal;
        // The confirmation may have arrived though its answer did not: only the backend knows.
        if (journal.stage === 'unconfirmed' && (await retire(accountId))) return;
        const command = { action: 'cancel', plan_id: job_id, capability } as const;
        await manage(accountId, command, erasureCancellation);
        await write({ ...journal, mode: 'continue', stage: 'cancelled' });
      }),

    /** Takes over an erasure that the backend knows and this device does not. */
    recover: (accountId: string, jobId: string | null | undefined) =>
      run('recover', accountId, async () => {
        const journal = journalFor(accountId);
        if (!isUuidString(jobId) || (journal && journal.account_id !== accountId)) {
          throw erasureError('ERASURE_RECEIPT_REQUIRED');
        }
        if (journal?.mode !== 'recover') await write(newJournal(accountId, jobId, 'recover'));
        await announce(accountId);
        await execute(accountId, 'status');
      }),

    /** Forgets an erasure that has ended, once the backend has said so again. */
    finish: (accountId: string) =>
      run('finish', accountId, async () => {
        const { mode, job_id } = journalOf(accountId);
        if (mode === 'retired_plan') {
          const { plan_retired } = await retirePlan(accountId, job_id);
          if (plan_retired !== true) throw erasureError('ERASURE_INCOMPLETE');
        } else {
          await execute(accountId, 'status');
        }
        const { stage } = journalOf(accountId);
        if (stage !== 'complete' && stage !== 'cancelled') throw erasureError('ERASURE_INCOMPLETE');
        if (stage === 'complete') {
          await adapter.forgetErasedSession({ expectedAccountId: accountId });
        }
        await storage.removeItem(storageKey);
        state.patch({ journal: null, preview: null });
      }),
  });
}

function parseJournal(stored: string): ErasureJournal {
  const journal = parseJson(stored);
  if (erasureJournal(journal)) return Object.freeze(journal);
  throw erasureError('ERASURE_JOURNAL_INVALID', 503);
}

function newJournal(accountId: string, jobId: string, mode: 'confirm' | 'recover'): ErasureJournal {
  const bytes = crypto.getRandomValues(new Uint8Array(32));
  const capability = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  const stage = 'unconfirmed';
  return { version: 1, account_id: accountId, job_id: jobId, capability, mode, stage };
}
