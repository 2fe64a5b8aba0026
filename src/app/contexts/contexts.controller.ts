import type { ContextService } from '#core/identity/auth.ts';
import { codeError } from '#core/data/errors.ts';
import { type Flights, runSingleFlight } from '#core/data/keyedRuns.ts';
import { isPassing, isRefusedRead } from '#core/data/refusals.ts';
import type { ActiveContext, ContextType } from '#core/identity/scope.ts';
import {
  profileOfDevice,
  profileOfTab,
  rememberProfile,
  shownProfileOf,
} from '#core/identity/shownProfile.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { type LoadedContexts, noContexts, readContexts } from './contexts.records.ts';
import { type ProfilePolicyPatch, profilePolicyPatch } from './profilePolicy.records.ts';

const firstPauseMs = 2000;
const longestPauseMs = 60_000;

export interface ContextsState extends LoadedContexts {
  loading: boolean;
  error: unknown;
}

const isSameWithOtherRights = (last: ActiveContext, now: ActiveContext) =>
  last.isReady &&
  last.context_id === now.context_id &&
  (last.role !== now.role || last.authority_version !== now.authority_version);

export interface ContextsOptions {
  accountId: string | null;
  service: ContextService;
  /** Outlives the session: a switch still on its way must end before the next session asks. */
  queue: Flights;
  /** The company for which the person acted, or wanted to, was closed, or they are no longer of its team. */
  onRemoved(company: { id: string; name: string }, goesOnAs: string | null): void;
}

/**
 * The contexts of one session. Another account, or the same one after signing in again, gets a new
 * controller, so nothing loaded or still on its way can reach the next session.
 */
export function createContextsController(options: ContextsOptions) {
  const { accountId, service, queue, onRemoved } = options;
  const state = createSnapshot<ContextsState>({
    ...noContexts(accountId),
    loading: true,
    error: null,
  });
  let disposed = false;
  /** The context whose rights the last answer stated; nothing once another answer was asked for. */
  let confirmed: ActiveContext | null = null;
  /** A read that is still to be sent: it will know of all that was saved until then. */
  let waiting: Promise<void> | null = null;
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  let pauseMs = firstPauseMs;
  let switching: { key: string; promise: Promise<boolean | null> } | null = null;
  /** Only a choice made in this tab changes it, and the loss of its rights. */
  let shown = accountId === null ? null : profileOfTab(accountId);

  function assertCurrent() {
    if (disposed) throw codeError('CONTEXTS_RETIRED');
  }

  /** Whoever can no longer act for a company is told why, and gets from its pages to their own. */
  function followProfile({ activeContext, companies }: LoadedContexts): void {
    const left = shown ?? profileOfDevice(accountId!);
    shown = shownProfileOf(activeContext);
    rememberProfile(accountId!, shown);
    if (left?.type !== 'company' || companies.some(({ id }) => id === left.id)) return;
    const { context_type, context_id, displayName } = activeContext;
    if (context_type && context_id) {
      sendWindowEvent('vesk:context-changed', { context_type, context_id });
    }
    onRemoved(left, displayName);
  }

  /** Asks one after the other, in the order of the requests, and takes over each answer. */
  function ask(request: Record<string, unknown>, after?: () => void) {
    confirmed = null;
    return runSingleFlight(queue, 'contexts', assertCurrent, async () => {
      waiting = null;
      const reply = await service.bootstrap({ ...request, expected_account_id: accountId });
      assertCurrent();
      // Whoever names a profile has chosen it here.
      const loaded = readContexts(reply, accountId!, request.context_id ? null : shown);
      const { loading, error, ...last } = state.getSnapshot();
      const hasOtherRights = isSameWithOtherRights(last.activeContext, loaded.activeContext);
      // An answer that says the same must not draw every screen anew.
      if (loading || error || JSON.stringify(loaded) !== JSON.stringify(last)) {
        const isStillLoading = isAwaited() && !loaded.activeContext.isReady;
        state.publish({ ...loaded, loading: isStillLoading, error: null });
      }
      confirmed = state.getSnapshot().activeContext;
      clearTimeout(nextTry);
      pauseMs = firstPauseMs;
      if (hasOtherRights) sendWindowEvent('vesk:rights-changed');
      after?.();
      followProfile(loaded);
    });
  }

  /** The answer to an older read would show the page before once more to whoever has just made a profile. */
  const isAwaited = () => state.getSnapshot().loading && waiting !== null;
  const isAsking = () => queue.flights.size > 0;
  const isActing = () => state.getSnapshot().activeContext.isReady;

  /** Whoever acts already keeps every screen meanwhile, and after any failure but a refusal. */
  async function bootstrap() {
    try {
      await ask({});
    } catch (error) {
      if (disposed) return;
      console.error('UserProvider context bootstrap error', error);
      if (isActing() && !isRefusedRead(error)) return tryLater();
      if (isAwaited()) return;
      state.publish({ ...noContexts(accountId), loading: false, error });
      if (isPassing(error)) tryLater();
    }
  }

  /**
   * No screen tells that a changed name is missing, so nobody would ask for it. Whoever came during an
   * outage gets in when it is over: until then the page that says so stays, with what is typed there.
   */
  function tryLater(): void {
    clearTimeout(nextTry);
    // Whom a busy backend has turned away together must not all come back together.
    nextTry = setTimeout(() => void bootstrap(), pauseMs * (0.5 + Math.random() / 2));
    pauseMs = Math.min(2 * pauseMs, longestPauseMs);
  }

  async function requestSwitch(type: ContextType, id: string): Promise<boolean | null> {
    const context = { context_type: type, context_id: id };
    try {
      await ask(context, () => sendWindowEvent('vesk:context-changed', context));
      return true;
    } catch (error) {
      const isExplained = isRefusedRead(error) && (await explainRefusal(id));
      return isExplained ? null : false;
    }
  }

  /** A company that was closed or left elsewhere is no choice any more, and the person is told why. */
  async function explainRefusal(wantedId: string): Promise<boolean> {
    const find = () => state.getSnapshot().companies.find(({ id }) => id === wantedId);
    const wanted = find();
    try {
      await ask({});
    } catch {
      return false;
    }
    if (!wanted || find()) return false;
    const { displayName } = state.getSnapshot().activeContext;
    onRemoved({ id: wantedId, name: wanted.name || 'un’azienda' }, displayName);
    return true;
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,

    async refresh(): Promise<void> {
      if (!accountId) return state.patch({ loading: false });
      if (!isActing()) state.patch({ loading: true, error: null });
      await (waiting ??= bootstrap());
    },

    /** For what nobody pressed: a page that says that it failed stays meanwhile, with what is typed there. */
    retry(): void {
      if (!isAsking()) void bootstrap();
    },

    /**
     * Companies are joined, left and closed elsewhere too, and a first profile is made in another tab.
     * Whatever fails, the screens stay.
     */
    async recheck(): Promise<void> {
      const { loading, error } = state.getSnapshot();
      // A tab that comes to the front says so twice.
      if (!accountId || loading || error || isAsking()) return;
      const wasConfirmed = confirmed;
      try {
        await ask({});
      } catch {
        if (state.getSnapshot().activeContext === wasConfirmed) confirmed = wasConfirmed;
      }
    },

    switchContext(type: ContextType, companyId: string | null = null): Promise<boolean | null> {
      const { workerProfile, companies } = state.getSnapshot();
      const target =
        type === 'worker' ? workerProfile : companies.find((company) => company.id === companyId);
      if (!target?.id) return Promise.resolve(false);
      const key = `${type}:${target.id}`;
      if (switching?.key === key) return switching.promise;
      const mine = { key, promise: requestSwitch(type, target.id) };
      switching = mine;
      return mine.promise.finally(() => {
        if (switching === mine) switching = null;
      });
    },

    /** `context` is the one that the person saw when saving; any later answer refuses the change. */
    confirmPolicy(
      context: ActiveContext,
      result: unknown,
      options: Parameters<UserContextValue['onConfirmedProfilePolicy']>[1],
    ): boolean {
      if (disposed || confirmed !== context || !context.authority_version) return false;
      const patch = profilePolicyPatch(result, context, options);
      if (!patch) return false;
      const { workerProfile, companies } = state.getSnapshot();
      const change = <T extends { id: string } & ProfilePolicyPatch>(record: T): T =>
        record.id === context.context_id
          ? { ...record, ...patch, visibility: { ...record.visibility, ...patch.visibility } }
          : record;
      if (context.context_type === 'company') state.patch({ companies: companies.map(change) });
      else state.patch({ workerProfile: workerProfile && change(workerProfile) });
      return true;
    },

    dispose() {
      disposed = true;
      clearTimeout(nextTry);
      state.clear();
    },
  });
}

export type ContextsController = ReturnType<typeof createContextsController>;
