import { useEffect } from 'react';
import { onComeback, onNetworkBack } from '#core/page/windowEvents.ts';
import { type MessageSending, sendWaiting } from './outbox.controller.ts';

/** Sends what was pressed without a network as soon as there is one, whatever page is on screen. */
export function useWaitingMessages(accountId: string, service: MessageSending | undefined): void {
  useEffect(() => {
    if (!service) return;
    const send = () => sendWaiting(accountId, service);
    send();
    const stopAwaitingNetwork = onNetworkBack(send);
    const stopAwaitingPage = onComeback((what) => what === 'page' && send());
    return () => {
      stopAwaitingNetwork();
      stopAwaitingPage();
    };
  }, [accountId, service]);
}
