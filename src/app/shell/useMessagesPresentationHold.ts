import { useEffect, useReducer } from 'react';
import type { Location } from 'react-router';
import { isRecord } from '#core/data/guards.ts';
import type { ConversationRequest } from '#core/routing/conversationRoute.ts';
import { type Parts, useForParts } from '#core/hooks/useForParts.ts';

type Hold = ReturnType<typeof createHold>;

/** `origin` is Home as it was left, while it stays on screen for the conversation. */
function createHold(
  identity: unknown,
  location: Location,
  origin: Location | null,
  onChange: () => void,
) {
  let ready = false;
  return {
    identity,
    location,
    origin,
    isReady: () => ready,
    onReady() {
      if (ready) return;
      ready = true;
      onChange();
    },
  };
}

interface HoldOptions {
  location: Location;
  request: ConversationRequest | null;
  /** Whose Home and whose Messages. */
  identity: unknown;
  canParkHome(): boolean;
  canKeepPresentation(): boolean;
}

export type PresentationHold = ReturnType<typeof useMessagesPresentationHold>;

/** Nobody takes a Home that does not move for a chat on its way: Messages says so itself then. */
const longestHoldMs = 1000;

/** Since the press: the backend had to find or begin the conversation first. */
function waitedFor({ state }: Location): number {
  return isRecord(state) && typeof state.waitedMs === 'number' ? state.waitedMs : 0;
}

/** Keeps Home on screen while a conversation that was opened from it is still being prepared. */
export function useMessagesPresentationHold({
  location,
  request,
  identity,
  canParkHome,
  canKeepPresentation,
}: HoldOptions) {
  const [, renderAgain] = useReducer((turn: number) => turn + 1, 0);
  const { key, pathname, search } = location;
  const mayKeep = canKeepPresentation();
  const patience = longestHoldMs - waitedFor(location);
  const opensConversation =
    pathname === '/Messaggi' && !!request?.conversationId && !request.blocked && mayKeep;

  const originAfter = (last: Hold): Location | null => {
    if (!opensConversation || last.identity !== identity) return null;
    if (last.location.pathname === '/Home') {
      return patience > 0 && canParkHome() ? last.location : null;
    }
    return last.isReady() ? null : last.origin;
  };
  const parts: Parts = [identity, key, pathname, search, mayKeep];
  const hold = useForParts<Hold>(parts, (last) =>
    createHold(identity, location, last ? originAfter(last) : null, renderAgain),
  );

  const holding = opensConversation && hold.origin !== null && !hold.isReady();
  useEffect(() => {
    if (!holding) return;
    const timer = setTimeout(hold.onReady, patience);
    return () => clearTimeout(timer);
  }, [holding, hold, patience]);
  return {
    /** Changes with every presentation that Messages has to report ready. */
    token: hold as object,
    holding,
    presentationLocation: holding ? hold.origin : null,
    onReady: hold.onReady,
  };
}
