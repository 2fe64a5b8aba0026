import { useEffect, useReducer } from 'react';
import type { Location } from 'react-router';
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
  const opensConversation =
    pathname === '/Messaggi' && !!request?.conversationId && !request.blocked && mayKeep;

  const originAfter = (last: Hold): Location | null => {
    if (!opensConversation || last.identity !== identity) return null;
    if (last.location.pathname === '/Home') return canParkHome() ? last.location : null;
    return last.isReady() ? null : last.origin;
  };
  const parts: Parts = [identity, key, pathname, search, mayKeep];
  const hold = useForParts<Hold>(parts, (last) =>
    createHold(identity, location, last ? originAfter(last) : null, renderAgain),
  );

  const holding = opensConversation && hold.origin !== null && !hold.isReady();
  useEffect(() => {
    if (!holding) return;
    const timer = setTimeout(hold.onReady, longestHoldMs);
    return () => clearTimeout(timer);
  }, [holding, hold]);
  return {
    /** Changes with every presentation that Messages has to report ready. */
    token: hold as object,
    holding,
    presentationLocation: holding ? hold.origin : null,
    onReady: hold.onReady,
  };
}
