/*
 * Keeps one snapshot for a list and for the command under way. A command goes from `idle` to
 * `pending`; a success leads back to `idle` and by default to a new read, a refusal to `idle`,
 * `conflict` or `forbidden`, and a lost answer to `uncertain`, from where only retry sends on.
 * Rows are acted on with the revision they were read with; without a row, the status is asked
 * first. Resetting, deactivating or disposing puts answers still on their way out of date.
 */
import type { CallGuard } from '#backend/call.records.ts';
import { createLatest } from '#core/data/currency.ts';
import { characterCount } from '#core/data/guards.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { hasStatus } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import {
  asTarget,
  type ConnectionAction,
  type ConnectionCommand,
  type ConnectionReceipt,
  connectionStarts,
  isRefusedOnNetwork,
} from './connection.records.ts';
import { createNetworkList, isForbidden } from './networkList.controller.ts';
import type { NetworkView } from './networkList.records.ts';
import {
  emptyList,
  isMutationOpen,
  type NetworkStoreOptions,
  type NetworkStoreSnapshot,
  noMutation,
} from './networkStore.records.ts';

type Guard = Pick<CallGuard, 'assertCurrent'>;

/**
 * View and search are left out, so a patch with this keeps what was asked for.
 */
const blank = {
  ...emptyList,
  ...noMutation,
  status: 'idle',
  error: null,
  isSessionClosed: false,
} as const;
/**
 * Stands until a read succeeds or the store is reset; sync starts none while it does.
 */
const conflict = { ...noMutation, mutation_status: 'conflict', error: 'NETWORK_CONFLICT' } as const;

/** One view of a context's own network, and one command on a connection at a time. */
export function createNetworkStore(options: NetworkStoreOptions) {
  const { service, acting, onMutationSettled, mutationId = () => crypto.randomUUID() } = options;
  const state = createSnapshot<NetworkStoreSnapshot>({ ...blank, view: 'accepted', search: '' });
  let isActive = true;
  let isDisposed = false;
  let isSyncDue = false;
  // Set by `send` just before a command starts, since the held command hands over nothing but the
  // command.
  let guard: Guard = {};

  // This decides whether an answer may still touch the state, isCurrent whether something new may
  // begin. While canAct says no, a read under way can therefore still finish.
  const isAlive = () => !isDisposed && isActive && (options.isCurrent?.() ?? true);
  const isCurrent = () => isAlive() && (options.canAct?.() ?? true);
  const probes = createLatest(isAlive);
  const list = createNetworkList({
    service,
    acting,
    state,
    isCurrent: isAlive,
    onForbidden: forbid,
  });
  const command = createHeldCommand<ConnectionCommand, ConnectionReceipt>({
    send: (sent) => service.manageNetworkCommand(sent, guard),
    isCurrent: isAlive,
    isRefusal: isRefusedOnNetwork,
  });

  // Takes the rows away too, keeps view and search, and gives up the held command, so nothing is
  // left to retry.
  function forbid(cause: unknown, error: NetworkStoreSnapshot['error'] = 'NETWORK_UNAVAILABLE') {
    command.release();
    const isSessionClosed = hasStatus(401)(cause);
    state.patch({
      ...blank,
      status: 'error',
      mutation_status: 'forbidden',
      error,
      isSessionClosed,
    });
  }

  function reset(query?: { view: NetworkView; search: string }): void {
    list.abandon();
    probes.retire();
    command.release();
    state.patch({ ...blank, ...query });
  }

  async function refresh({ retainPresentation = false } = {}): Promise<boolean> {
    const { status, mutation_status } = state.getSnapshot();
    if (!isCurrent() || mutation_status === 'pending') return false;
    const isShown = status === 'ready' || status === 'refreshing';
    return list.load(retainPresentation && isShown ? 'retained' : 'fresh');
  }

  /** Catches up with what others changed, without getting in the way. */
  async function sync(): Promise<void> {
    if (isSyncDue) return;
    isSyncDue = true;
    // Another read may have begun meanwhile, hence the loop. A read that finds the store out of
    // use ends without clearing `flight`, and without abandon the loop would never end.
    while (list.flight) await list.flight.done.then(() => isAlive() || list.abandon());
    isSyncDue = false;
    const { status, mutation_status } = state.getSnapshot();
    if (!isCurrent() || mutation_status !== 'idle') return;
    // What never came stays a failure while it is asked for again.
    await list.load(status === 'ready' || status === 'error' ? 'quiet' : 'fresh');
  }

  /** Whether a command can begin now. Only a read that nobody asked for gives way to it. */
  function takeTurn(from: NetworkStoreSnapshot['mutation_status']): boolean {
    if (!isCurrent() || state.getSnapshot().mutation_status !== from) return false;
    // Its rows could be older than the outcome of the command. A fresh or retained read is not
    // given up, and then the command does not begin.
    if (list.flight?.how === 'quiet') list.abandon();
    return list.flight === null;
  }

  function begin(action: ConnectionAction, about: Partial<NetworkStoreSnapshot>): void {
    state.patch({ mutation_status: 'pending', mutation_action: action, error: null, ...about });
  }

  async function send(start: () => Promise<Outcome<ConnectionReceipt>>, callerGuard: Guard = {}) {
    guard = callerGuard;
    const answer = start();
    // Taken before the wait, as a reset in between releases the held command.
    const sent = command.held!;
    const outcome = await answer;
    if (outcome.end === 'done') {
      // Must come before the refresh, which does nothing while a command is pending.
      state.patch(noMutation);
      if (onMutationSettled) await onMutationSettled({ command: sent, receipt: outcome.reply });
      else await refresh({ retainPresentation: true });
    } else if (outcome.end === 'refused') {
      // A 401, 403 or 404 empties the whole store, a 409 or 410 becomes a conflict, and any other
      // refusal, such as 429, leaves the rows and lets the next command begin.
      if (isForbidden(outcome.error)) forbid(outcome.error);
      else if (hasStatus(409, 410)(outcome.error)) state.patch(conflict);
      else state.patch({ ...noMutation, error: 'NETWORK_REJECTED' });
    } else if (command.held === sent) {
      state.patch({ mutation_status: 'uncertain', error: 'NETWORK_UNCERTAIN' });
    }
    return outcome.end === 'done';
  }

  // Makes a new id at each call, so it serves new wishes only; retry repeats the held command with
  // its old id.
  const asRead = (expected_revision: number, { version }: { version: string }) => ({
    ...acting,
    expected_revision,
    expected_write_version: version,
    mutation_id: mutationId(),
  });

  /** The page can be used while more rows are on their way: a press then waits for those. */
  const whenListed = async () => list.flight?.how === 'more' && (await list.flight.done);

  async function submitRow(action: ConnectionAction, connection_id: string): Promise<boolean> {
    await whenListed();
    const { status, items, write_access } = state.getSnapshot();
    const row = items.find(({ id }) => id === connection_id);
    if (action === 'request' || !row?.allowed_actions.includes(action)) return false;
    // takeTurn comes last because it may abandon a quiet read, which a press that leads nowhere
    // must not do.
    if (status !== 'ready' || !write_access?.can_manage || !takeTurn('idle')) return false;
    begin(action, { mutation_connection_id: connection_id });
    // A row read at revision 4 sends 4, and only a receipt that says 5 is accepted.
    return send(() =>
      command.give({ ...asRead(row.revision, write_access), action, connection_id }),
    );
  }

  /** For whoever has no row: asks first how the two stand, and does nothing if that has changed. */
  async function actOnTarget(action: ConnectionAction, target: ProfileTarget, given: Guard = {}) {
    await whenListed();
    if (isSameContext(target, acting) || !takeTurn('idle')) return false;
    const isMine = probes.begin();
    begin(action, { mutation_target: action === 'request' ? target : null });
    try {
      const found = await withWriteTimeout(() =>
        service.getConnectionStatus({ ...acting, ...asTarget(target) }, given),
      );
      given.assertCurrent?.();
      if (!isMine()) return false;
      const { status, revision, write_access, connection_id } = found;
      if (status !== connectionStarts[action] || !write_access.can_manage) {
        state.patch(noMutation);
        // The other's request has crossed this one: the hint of it found the list busy.
        if (!onMutationSettled) await sync();
        return false;
      }
      // The rights go into the state so that retry can compare them with the version the command
      // names.
      state.patch({ write_access, mutation_connection_id: connection_id });
      // Actions other than `request` start from a status that connectionStatus ties to a
      // connection, so the id is not null there.
      const about =
        action === 'request'
          ? { action, ...asTarget(target) }
          : { action, connection_id: connection_id! };
      // Not awaited here: what fails from now on is no failure of the question.
      return send(() => command.give({ ...asRead(revision, write_access), ...about }), given);
    } catch (error) {
      if (!isMine()) return false;
      if (isForbidden(error)) forbid(error, 'NETWORK_STATUS_UNAVAILABLE');
      else state.patch({ ...noMutation, error: 'NETWORK_STATUS_UNAVAILABLE' });
      return false;
    }
  }

  /** Sends an uncertain command again; with a target, only if it is the request to that one. */
  async function retry(target?: ProfileTarget, given?: Guard): Promise<boolean> {
    const { mutation_target, write_access: access } = state.getSnapshot();
    if ((target && !isSameContext(target, mutation_target)) || !takeTurn('uncertain')) return false;
    // A read since the first sending may have brought other rights. The held command still names
    // the old version, so it is given up as a conflict.
    if (access && !(access.can_manage && access.version === command.held?.expected_write_version)) {
      command.release();
      state.patch(conflict);
      return false;
    }
    state.patch({ mutation_status: 'pending', error: null });
    return send(command.repeat, given);
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    isCurrent,
    refresh,
    sync,
    submitRow,
    actOnTarget,
    requestTarget: (target: ProfileTarget, given?: Guard) => actOnTarget('request', target, given),
    retry,
    async loadMore(): Promise<boolean> {
      const { status, has_more, mutation_status } = state.getSnapshot();
      if (list.flight?.how === 'more') return list.flight.done;
      const canRead = isCurrent() && status === 'ready' && mutation_status !== 'pending';
      // Takes the place of a quiet read, but does not begin during a fresh or retained one, where
      // the status is not `ready`.
      return canRead && has_more && list.load('more');
    },
    setQuery({ view, search }: { view: NetworkView; search: string }): boolean {
      const shown = state.getSnapshot();
      // The length counts before trimming: 79 letters and two spaces are refused.
      if (isMutationOpen(shown) || characterCount(search) > 80) return false;
      if (view === shown.view && search.trim() === shown.search) return true;
      reset({ view, search: search.trim() });
      void refresh();
      return true;
    },
    /** A change forgets everything, also a conflict or a refusal. */
    setActive(active: boolean): void {
      if (active === isActive) return;
      isActive = active;
      // Starts no read, even when turned on; the list stays idle until refresh or sync.
      reset();
    },
    dispose(): void {
      isDisposed = true;
      state.clear();
      reset();
    },
  });
}

export type NetworkStore = ReturnType<typeof createNetworkStore>;
