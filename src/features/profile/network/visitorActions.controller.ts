/*
 * Carries out what a visitor asks of a profile, one command at a time through `run`, which
 * publishes the running command and then the notice its end leaves. Scope, target and acting
 * identity are fixed from the first runtime, whereas permissions, relationship and callbacks are
 * read through `latest` when needed. Connection changes go through a store that remembers an
 * uncertain outcome; calling `onRead` after a fresh read of the relationship replaces that store
 * and lifts the doubt.
 */
import { assertWhile } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { isCancelled } from '#core/native/share.ts';
import { createChatOpenCommand } from '#features/chat/open/chatOpen.controller.ts';
import {
  asTarget,
  type ConnectionAction,
} from '#features/network/connections/connection.records.ts';
import { createNetworkStore } from '#features/network/connections/networkStore.controller.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { profileShareUrl, shareProfile } from './shareProfile.adapter.ts';
import { mayManage, mayMessage, type VisitorRuntime } from './visitorActions.records.ts';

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

/** Connects, writes, follows and shares for one visitor of one profile, one thing at a time. */
export function createVisitorActions(first: VisitorRuntime, latest: () => VisitorRuntime) {
  const { scope, target } = first;
  // The first runtime must hold both, although its type leaves them optional: the assertions check
  // nothing at run time.
  const [accountId, service] = [first.accountId!, first.networkService!];
  const acting = actingOf(first);
  const state = createSnapshot<VisitorActionsState>({ running: null, notice: null });
  let isAlive = true;
  /** What the Radar was last asked for. After a lost reply only the next read tells whether it holds. */
  let wantedInRadar: boolean | null = null;
  const guard = { assertCurrent: assertWhile(() => isAlive, 'PROFILE_RETIRED') };
  const openStore = () =>
    createNetworkStore({
      service,
      acting,
      onMutationSettled: (settled) => latest().onChanged(settled),
    });
  let store = openStore();
  const isUncertain = () => store.getSnapshot().mutation_status === 'uncertain';

  async function run(running: Operation, work: () => Promise<Notice>, failure: Notice) {
    // Tested before anything is published, so a second press during a command is dropped without
    // touching the state of the first.
    if (state.getSnapshot().running || !latest().isInteractive()) return;
    // Sharing sends no command to the backend, so being offline does not hold it back.
    if (running !== 'share' && tellOffline()) return;
    state.publish({ running, notice: null });
    // Errors end here as a notice, and a cancelled share sheet leaves none, since the person
    // closed it on purpose.
    const notice = await work().catch((error: unknown) => (isCancelled(error) ? null : failure));
    if (!isAlive) return;
    // The store's doubt outranks the end of this command: even a share that went well shows
    // `uncertain` while a connection change is unsettled.
    const shown = isUncertain() ? 'uncertain' : notice;
    state.publish({ running: null, notice: shown });
    if (shown === 'checking') latest().onChanged();
  }

  async function changeConnection(action: ConnectionAction): Promise<Notice> {
    return (await store.actOnTarget(action, target, guard)) ? null : 'checking';
  }

  async function askRadar(action: 'status' | 'add' | 'remove') {
    const follower = {
      follower_context_type: acting.context_type,
      follower_context_id: acting.context_id,
    };
    const sent = { action, ...follower, ...asTarget(target), expected_account_id: accountId };
    return (await withWriteTimeout(() => service.manageFollowRadar(sent, guard))).is_in_radar;
  }

  async function toggleRadar(): Promise<Notice> {
    // What the button said, not the opposite of what holds: after a lost reply that would undo it.
    const wanted = latest().relationship?.is_in_radar !== true;
    wantedInRadar = wanted;
    // The status is asked first, so that a wish already met sends no change. With `wanted` true, a
    // status of true ends it; a status of false sends `add`, whose reply must then say true.
    const holds = await sendSurely(
      async () =>
        (await askRadar('status')) === wanted ||
        (await askRadar(wanted ? 'add' : 'remove')) === wanted,
    );
    if (!holds) throw codeError('INVALID_RADAR_RECEIPT');
    if (isAlive) latest().onChanged();
    return null;
  }

  async function openChat(): Promise<Notice> {
    const opener = createChatOpenCommand({
      service: latest().chatService,
      accountId,
      scope,
      target,
      canAct: () => isAlive && latest().active && mayMessage(latest()),
      onOpened: (conversationId) => latest().navigation?.openFromProfile(conversationId),
    });
    // Somebody who has left the page meanwhile gets no notice about a chat that did not open.
    return (await opener.open()) || !latest().active ? null : 'noChat';
  }

  async function share(): Promise<Notice> {
    const { name, shareUrl } = latest();
    const end = await shareProfile(name, profileShareUrl(target, shareUrl));
    return end === 'copied' ? end : null;
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    async act(action: ConnectionAction) {
      // Permission is read at the press, not at the last render; without it the press ends
      // silently.
      if (mayManage(latest())) await run('connection', () => changeConnection(action), 'checking');
    },
    openChat: () => run('message', openChat, 'noChat'),
    toggleRadar: () => run('radar', toggleRadar, 'noRadar'),
    share: () => run('share', share, 'noShare'),
    /** The relationship was read anew, which ends every doubt about it. */
    onRead() {
      const { running, notice } = state.getSnapshot();
      const isInRadar = latest().relationship?.is_in_radar === true;
      // The notice goes only if the read agrees with the wish: after a lost reply to `add`, true
      // clears it and false leaves it standing.
      if (notice === 'noRadar' && isInRadar === wantedInRadar) state.patch({ notice: null });
      // A running command may still be using the store, so it is not replaced under it.
      if (running || (notice !== 'uncertain' && notice !== 'checking')) return;
      store.dispose();
      store = openStore();
      state.patch({ notice: null });
    },
    dispose() {
      // Lowered first, so that a command still under way finds it false and publishes nothing
      // after the state was cleared.
      isAlive = false;
      store.dispose();
      state.clear();
    },
  });
}

export type VisitorActions = ReturnType<typeof createVisitorActions>;
