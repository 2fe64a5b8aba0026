/*
 * Keeps the list of the Network page current while its route is active, and turns what is pressed
 * on a row into a connection command, a block or an opened chat. The store holds the list and the
 * connection commands; blocks run through a held command of their own, after whose known end the
 * store reads again. Hints and the return to the page lead to the same catch-up, which syncs the
 * store and tells the listeners of onStale. Both kinds of command feed isLocked, so an unresolved
 * one of either kind locks the page.
 */
import { useEffect, useState } from 'react';
import { createHintSubscription } from '#core/data/hintSubscription.ts';
import { createListeners } from '#core/data/listeners.ts';
import { useController } from '#core/hooks/useController.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { isDocumentVisible, onComeback } from '#core/page/windowEvents.ts';
import { createChatOpenCommand } from '#features/chat/open/chatOpen.controller.ts';
import { useRereadAfterBlock } from '#features/ephemeral/lists/useRereadAfterBlock.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import type { Question } from '#ui/overlays/overlay.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { BlockCommand } from './block.records.ts';
import { asTarget, type ConnectionAction, isRefusedOnNetwork } from './connection.records.ts';
import type { NetworkConnection } from './networkList.records.ts';
import type { NetworkPageProps } from './networkPage.records.ts';
import { createNetworkStore, type NetworkStore } from './networkStore.controller.ts';
import { isMutationOpen, type NetworkStoreSnapshot } from './networkStore.records.ts';

/**
 * An action without an entry here, such as accept or reject, is carried out without asking.
 */
const questions: Partial<Record<ConnectionAction | 'block' | 'unblock', Question>> = {
  remove: {
    title: 'Rimuovere questo collegamento?',
    text: 'La cronologia dei messaggi resterà disponibile.',
    confirm: 'Rimuovi',
    tone: 'red',
  },
  cancel: {
    title: 'Annullare la richiesta di collegamento?',
    confirm: 'Annulla richiesta',
    cancel: 'Mantieni',
  },
  block: { title: 'Bloccare questo profilo?', confirm: 'Blocca', tone: 'red' },
  unblock: { title: 'Sbloccare questo profilo?', confirm: 'Sblocca' },
};

const otherOf = (row: NetworkConnection) => ({
  context_type: row.other_context_type,
  context_id: row.other_context_id,
});

/** The list of the Network page, kept current, and what can be done with its rows. */
export function useNetworkPage(props: NetworkPageProps) {
  const { acting, networkService, notificationService, chatService, routeActive = true } = props;
  const { initialView = 'accepted' } = props;
  const { mayAct, onChat } = useStable({
    // An inactive route, a page that is not interactive or a hidden document is enough to hold
    // back a catch-up and the opening of a chat.
    mayAct: () => routeActive && props.isInteractive() && isDocumentVisible(),
    onChat: props.onChat,
  });
  const [list, store] = useController<NetworkStoreSnapshot, NetworkStore>(
    () => createNetworkStore({ service: networkService, acting }),
    '',
  );
  /** Tells whenever what is on screen may be out of date. */
  const [staleness] = useState(() => createListeners<void>('network page'));

  useEffect(() => {
    if (!routeActive) return;
    const catchUp = () => {
      if (!mayAct()) return;
      void store.sync();
      staleness.tell();
    };
    // The effect runs again when the route becomes active. A list that was read before is only
    // caught up and keeps its view; initialView matters just for a store that is still idle.
    if (store.getSnapshot().status !== 'idle') catchUp();
    else if (initialView === 'accepted') void store.refresh();
    else store.setQuery({ view: initialView, search: '' });

    const hints = createHintSubscription(
      (onHint, watch) =>
        notificationService.subscribeNotificationEvents(onHint, { ...acting, ...watch }),
      catchUp,
    );
    hints.join();
    // Hints are joined before the read, so that a change made while the read is on its way can
    // still be announced.
    const stop = onComeback(() => {
      hints.join();
      catchUp();
    });
    return () => {
      stop();
      hints.leave();
    };
  }, [routeActive, store, staleness, initialView, notificationService, acting, mayAct]);

  const rereadAfterBlock = useRereadAfterBlock();
  const block = useHeldCommand({
    send: (command: BlockCommand) => networkService.updateContextBlock(command),
    isRefusal: isRefusedOnNetwork,
    // A refusal also reads the list again, since the row may have been out of date. After an
    // unknown end nothing is read, because the command itself is still open.
    onSettled({ end }) {
      if (end === 'done') rereadAfterBlock();
      if (end === 'refused') toast.error('Blocco non modificato. Aggiorna il Network e riprova.');
      if (end !== 'unknown') void store.refresh({ retainPresentation: true });
    },
  });
  const [openingChat, setOpeningChat] = useState<string | null>(null);

  const rowActions = useStable({
    async onAction(row: NetworkConnection, action: ConnectionAction | 'block' | 'unblock') {
      // The question comes first and may stay open for a while; the offline check after it
      // therefore speaks for the moment of sending.
      const question = questions[action];
      if (question && !(await confirm(question))) return;
      if (tellOffline()) return;
      if (action === 'block' || action === 'unblock') {
        await block.give({ ...acting, ...asTarget(otherOf(row)), action });
        return;
      }
      // False covers a refused, a conflicting and an uncertain command alike, so the reread below
      // waits for a confirmed one.
      const isDone = await store.submitRow(action, row.id);
      // As after a block: most stories are for connections alone.
      if (isDone && (action === 'accept' || action === 'remove')) rereadAfterBlock();
      // Of any other end the list itself tells.
      if (store.getSnapshot().error === 'NETWORK_REJECTED') {
        toast.error('Operazione non eseguita. Aggiorna il Network e riprova.');
      }
    },
    async onChat(row: NetworkConnection) {
      // One chat is opened at a time: until the running attempt has ended, a press on any row does
      // nothing.
      if (openingChat) return;
      // Who only reads for a company cannot open a conversation, but reads one that there is.
      const isReader = store.getSnapshot().write_access?.can_manage === false;
      if (isReader && row.conversation_id) return onChat(row.conversation_id);
      // Looks at the current rows each time it is asked, because a read in the background can take
      // the row away while the chat is being opened.
      const isStillThere = () => store.getSnapshot().items.some(({ id }) => id === row.id);
      setOpeningChat(row.id);
      await createChatOpenCommand({
        service: chatService,
        accountId: props.accountId,
        scope: props.scope,
        target: otherOf(row),
        // Checks the page as well as the row, so leaving the page or losing the connection
        // withdraws the permission to go on.
        canAct: () => mayAct() && isStillThere(),
        onState: ({ phase }) =>
          phase === 'error' &&
          toast.error('Impossibile aprire la chat. Riprova.', { id: 'network-chat' }),
        onOpened: onChat,
      }).open();
      setOpeningChat(null);
    },
    onProfile: props.onProfile,
  });

  return {
    list,
    store,
    block,
    rowActions,
    openingChat,
    onStale: staleness.subscribe,
    canManage: list.write_access?.can_manage === true,
    /** A command has not been cleared up: nothing else begins, and the view stays. */
    isLocked: block.isLocked || isMutationOpen(list),
  };
}

export type NetworkPageState = ReturnType<typeof useNetworkPage>;
