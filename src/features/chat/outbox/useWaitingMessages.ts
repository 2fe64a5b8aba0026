import { useEffect } from 'react';
import { onComeback, onNetworkBack } from '#core/page/windowEvents.ts';
import { sendWaiting, type WaitingServices } from './outbox.controller.ts';

/** Sends what was pressed without a network as soon as there is one, whatever page is on screen. */
export function useWaitingMessages(accountId: string, services: WaitingServices): void {
  const { chatService, chatSyncService } = services;
  useEffect(() => {
    const send = () => sendWaiting(accountId, { chatService, chatSyncService });
    send();
    const stopAwaitingNetwork = onNetworkBack(send);
    const stopAwaitingPage = onComeback((what) => what === 'page' && send());
    return () => {
      stopAwaitingNetwork();
      stopAwaitingPage();
    };
  }, [accountId, chatService, chatSyncService]);
}
