/*
 * Runs what a visitor can do on a profile: change the connection, open a chat, toggle the radar
 * and share. Each action passes through run, which admits one at a time, publishes a snapshot with
 * the running operation and ends with a notice or none. The identities are fixed by the first
 * runtime, while rights, activity and callbacks are read from the latest one when needed. A
 * connection command whose outcome is unknown stays held and blocks further ones until onRead
 * releases it. After dispose, work still under way publishes nothing.
 */
import { assertWhile } from '#core/data/currency.ts';
import { checkReply, flag, having } from '#core/data/exact.ts';
import { createBackendError } from '#core/data/errors.ts';
import { createHeldCommand } from '#core/data/heldCommand.ts';
import { refusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { createChatOpenCommand } from '#features/chat/open/chatOpen.controller.ts';
import type {
  ConnectionAction,
  ConnectionCommand,
  ConnectionReceipt,
} from '#features/network/connections/connection.records.ts';
import { isCancelled, profileShareUrl, shareProfile } from './shareProfile.adapter.ts';
import {
  mayManage,
  mayMessage,
  type RadarCommand,
  statusBefore,
  type VisitorRuntime,
} from './visitorActions.records.ts';

type Operation = 'connection' | 'message' | 'radar' | 'share';

const notices = {
  uncertain: 'Esito da verificare. Aggiorna il collegamento prima di riprovare.',
  checking: 'Verifica del collegamento in corso.',
  noChat: 'Messaggio non disponibile: verifica il collegamento.',
  noRadar: 'Radar non disponibile: verifica la partecipazione nelle impostazioni Privacy.',
  noShare: 'Condivisione non disponibile. Riprova.',
  copied: 'Link del profilo copiato.',
};
type Notice = keyof typeof notices | null;

export interface VisitorActionsState {
  readonly running: Operation | null;
  readonly notice: Notice;
}

export const noticeText = ({ notice }: VisitorActionsState) => (notice ? notices[notice] : '');

const radarReceipt = having({ is_in_radar: flag });

/** Connects, writes, follows and shares for one visitor of one profile, one thing at a time. */
export function createVisitorActions(first: VisitorRuntime, latest: () => VisitorRuntime) {
  const { accountId, scope, target, networkService: network } = first;
  // The assertions make it the caller's duty to pass an account and a scope that has its context
  // type and id; nothing here checks them.
  const acting = {
    context_type: scope.context_type!,
    context_id: scope.context_id!,
    expected_account_id: accountId!,
  };
  const other = { target_context_type: target.context_type, target_context_id: target.context_id };
  const state = createSnapshot<VisitorActionsState>({ running: null, notice: null });
  let isAlive = true;
  const guard = { assertCurrent: assertWhile(() => isAlive, 'PROFILE_RETIRED') };
  // A status of 429 is counted as a refusal too, so it does not leave the command held as
  // uncertain.
  const command = createHeldCommand<ConnectionCommand, ConnectionReceipt>({
    send: (sent) => network!.manageNetworkCommand(sent),
    isRefusal: refusedWrite({ also: [429] }),
  });

  async function run(running: Operation, work: () => Promise<Notice>, failure: Notice) {
    // The running state is published right after this test with no await between, so a second
    // click cannot slip in.
    if (state.getSnapshot().running || !latest().isInteractive()) return;
    state.publish({ running, notice: null });
    // A cancelled action ends without a notice; any other error becomes the failure notice of its
    // operation.
    const notice = await work().catch((error: unknown) => (isCancelled(error) ? null : failure));
    if (!isAlive) return;
    // A held command outweighs whatever the work returned, since its effect on the connection is
    // still unknown.
    state.publish({ running: null, notice: command.held ? 'uncertain' : notice });
    // Called without a receipt, this reports that the relationship may differ from what the page
    // shows.
    if (notice === 'checking') latest().onChanged();
  }

  /** The command is made of a fresh read, and the backend takes it only if that still holds. */
  async function changeConnection(action: ConnectionAction): Promise<Notice> {
    // Nothing new is sent while an earlier command is in doubt; run then shows 'uncertain' again
    // because the command is still held.
    if (command.held) return null;
    const ask = () => network!.getConnectionStatus({ ...acting, ...other }, guard);
    const found = await withWriteTimeout(ask);
    // The button may rest on an old read. If the fresh status is not the one this action starts
    // from, or managing is no longer allowed, nothing is sent.
    if (!isAlive || found.status !== statusBefore[action] || !found.write_access.can_manage) {
      return 'checking';
    }
    // A request names the target, while the other actions name the existing connection. The
    // revision and write version come from the read just made and tie the command to it.
    const sent: ConnectionCommand = {
      ...acting,
      ...(action === 'request'
        ? { action, ...other }
        : { action, connection_id: found.connection_id! }),
      expected_revision: found.revision,
      expected_write_version: found.write_access.version,
      mutation_id: crypto.randomUUID(),
    };
    const outcome = await command.give(sent);
    // A completed command hands over its receipt, and a refused one leads to 'checking'. Any other
    // end returns no notice of its own and leaves it to run to see whether the command is held.
    if (outcome.end === 'done') latest().onChanged({ command: sent, receipt: outcome.reply });
    return outcome.end === 'refused' ? 'checking' : null;
  }

  async function askRadar(action: RadarCommand['action']): Promise<boolean> {
    const { context_type, context_id, expected_account_id } = acting;
    const follower = { follower_context_type: context_type, follower_context_id: context_id };
    const sent = { action, ...follower, ...other, expected_account_id };
    const reply = await withWriteTimeout(() => network!.manageFollowRadar!(sent, guard));
    return checkReply(radarReceipt, reply, 'INVALID_RADAR_RECEIPT').is_in_radar;
  }

  async function toggleRadar(): Promise<Notice> {
    // What the button said, not the opposite of what holds: after a lost reply that would undo it.
    const wanted = latest().relationship?.is_in_radar !== true;
    // The status is asked first and the write is skipped if it already holds. If an 'add' went
    // through but its reply was lost, the next click still wants true, finds true and sends
    // nothing.
    const isDone =
      (await askRadar('status')) === wanted ||
      (await askRadar(wanted ? 'add' : 'remove')) === wanted;
    // The error is caught in run and shown as 'noRadar'.
    if (!isDone) throw createBackendError(503, 'INVALID_RADAR_RECEIPT');
    if (isAlive) latest().onChanged();
    return null;
  }

  async function openChat(): Promise<Notice> {
    const opener = createChatOpenCommand({
      service: latest().chatService,
      accountId,
      scope,
      target,
      // Evaluated on each call against the latest runtime, so a chat is not opened for a page that
      // was left or a right that was lost meanwhile.
      canAct: () => isAlive && latest().active && mayMessage(latest()),
      onOpened: (conversationId) => latest().navigation?.openFromProfile(conversationId),
    });
    // A chat that did not open gives a notice only while the page is active.
    return (await opener.open()) || !latest().active ? null : 'noChat';
  }

  async function share(): Promise<Notice> {
    const { name, shareUrl } = latest();
    const end = await shareProfile(name, profileShareUrl(target, shareUrl));
    // Only copying needs a notice; for other ends none is shown.
    return end === 'copied' ? end : null;
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    async act(action: ConnectionAction) {
      if (mayManage(latest())) await run('connection', () => changeConnection(action), 'checking');
    },
    openChat: () => run('message', openChat, 'noChat'),
    toggleRadar: () => run('radar', toggleRadar, 'noRadar'),
    share: () => run('share', share, 'noShare'),
    /** The relationship was read anew, which ends every doubt about it. */
    onRead() {
      const { running, notice } = state.getSnapshot();
      // A read that arrives during an operation must not release its command. Notices about chat,
      // radar or sharing stay, as the relationship says nothing about them.
      if (running || (notice !== 'uncertain' && notice !== 'checking')) return;
      command.release();
      state.patch({ notice: null });
    },
    dispose() {
      // Work still waiting for a reply sees this flag and stops before it publishes or calls
      // onChanged.
      isAlive = false;
      command.dispose();
      state.clear();
    },
  });
}

export type VisitorActions = ReturnType<typeof createVisitorActions>;
