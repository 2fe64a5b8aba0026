/*
 * Fetches a temporary address for a private chat file and keeps it in state with the time it has
 * left. `open` starts a request through `renew`, `readAddress` checks the answer, and a timer
 * calls `lapse` when the time is up. `requests` marks which request is current, so an answer that
 * was overtaken or retired changes nothing.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { createLatest } from '#core/data/currency.ts';
import { isPassing } from '#core/data/refusals.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { isSecureAddress } from '#core/routing/address.ts';
import { chatImageTypes, type ChatMediaKind } from '../sync/attachment.records.ts';
import type { ConversationScope } from '../sync/chat.records.ts';
import type { ChatService } from '../sync/services.records.ts';

export interface PrivateMedia {
  service: Pick<ChatService, 'getMediaUrl'>;
  accountId: string;
  chat: ConversationScope;
  /** The conversation is live and the page visible. Otherwise no address is kept. */
  ready: boolean;
}

export interface PrivateAsset extends PrivateMedia {
  assetId: string;
  mediaType: ChatMediaKind;
}

type State =
  { phase: 'idle' | 'busy' | 'error' } | { phase: 'open'; url: string; validFor: number };

const retryMs = 5000;

async function readAddress({ service, accountId, chat, assetId, mediaType }: PrivateAsset) {
  // Measured from before the request, so that time on the way counts against the address: 60
  // seconds that took 2 to arrive leave 58,000 ms. A missing `expires_in` counts as 0 and is
  // refused.
  const started = performance.now();
  const {
    signed_url,
    expires_in = 0,
    mime_type = '',
  } = await service.getMediaUrl({ ...chat, id: assetId }, { expectedAccountId: accountId });
  const fits =
    mediaType === 'audio' ? mime_type.startsWith('audio/') : chatImageTypes.includes(mime_type);
  if (!fits || !isSecureAddress(signed_url)) throw new Error('INVALID_CHAT_MEDIA_RESPONSE');
  const validFor = expires_in * 1000 - (performance.now() - started);
  if (validFor <= 0) throw new Error('EXPIRED_CHAT_MEDIA_RESPONSE');
  return { url: signed_url, validFor };
}

/** The short-lived address of one file. When it lapses it is forgotten, or renewed while in use. */
export function usePrivateChatMedia(asset: PrivateAsset, isInUse: () => boolean) {
  const { ready } = asset;
  const [state, setState] = useState<State>({ phase: 'idle' });
  const [requests] = useState(() => createLatest());
  if (!ready && state.phase !== 'idle') setState({ phase: 'idle' });
  // The cleanup runs when `ready` ends or the component unmounts, and retires a request still on
  // its way.
  useEffect(() => (ready ? requests.retire : undefined), [ready, requests]);

  async function renew(): Promise<void> {
    const isCurrent = requests.begin();
    try {
      const address = await readAddress(asset);
      if (isCurrent()) setState({ phase: 'open', ...address });
    } catch (error) {
      if (!isCurrent()) return;
      // What is loaded can be heard and seen to its end while the connection is gone.
      setState((now) =>
        now.phase === 'open' && isPassing(error)
          ? { ...now, validFor: retryMs }
          : { phase: 'error' },
      );
    }
  }

  // An effect event reads the latest `isInUse` and `asset` when the timer fires, without
  // restarting the timer at each render.
  const lapse = useEffectEvent(() => (isInUse() ? void renew() : setState({ phase: 'idle' })));
  // Depends on the whole state object: a failed renewal keeps the same URL but makes a new object,
  // and that sets the timer for the next try.
  useEffect(() => {
    if (state.phase !== 'open') return;
    const timer = setTimeout(() => lapse(), state.validFor);
    return () => clearTimeout(timer);
  }, [state]);

  return {
    url: state.phase === 'open' ? state.url : null,
    busy: state.phase === 'busy',
    error: state.phase === 'error',
    renew,
    open() {
      if (!ready || state.phase === 'busy' || !isDocumentVisible()) return;
      setState({ phase: 'busy' });
      void renew();
    },
    invalidate() {
      // Retired first, or a late answer could replace the error with an open address.
      requests.retire();
      setState({ phase: 'error' });
    },
  };
}
