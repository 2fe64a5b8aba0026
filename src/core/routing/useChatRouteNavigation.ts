/*
 * Turns the router's location and the acting scope into what the chat and profile screens need:
 * the conversation to show, the profile in the address and the steps between them. Steps made
 * through `go` write the present origin into the new entry's state, some with an address to return
 * to. After the navigation the hook reads both back from `location.state`, which is how a later
 * screen knows its context and its way back. A ref to the place on screen stops callbacks kept
 * from an earlier render.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { createConversationRouteResolver } from './conversationRoute.ts';
import { isRecord } from '#core/data/guards.ts';
import { goBackTo } from './navigationHistory.ts';
import { conversationPath, parseProfileRoute, safeReturnPath } from './paths.ts';
import { contextScopeKey, type ScopeRef } from '#core/identity/scope.ts';

/**
 * Steps between chat and profiles. Each remembers the context it started from, and does nothing
 * once the person has moved on to another page or context.
 */
export function useChatRouteNavigation({
  accountId,
  scope,
}: {
  accountId: string;
  scope: ScopeRef;
}) {
  const location = useLocation();
  const navigate = useNavigate();
  // Held in state so that one resolver lives as long as the component: what it remembers must
  // outlast changes of address and scope.
  const [resolver] = useState(createConversationRouteResolver);
  const origin = contextScopeKey(accountId, scope);
  const here = location.pathname + location.search;
  // The entry's key is included, so two visits to the same address are different places.
  const place = JSON.stringify([origin, location.key, here]);
  const currentPlace = useRef<string | null>(null);
  // A layout effect runs as soon as the new page is committed, before a tap can reach its buttons.
  // The cleanup empties the ref, so callbacks that outlive the component do nothing.
  useLayoutEffect(() => {
    currentPlace.current = place;
    return () => {
      currentPlace.current = null;
    };
  }, [place]);

  const chatOrigin = isRecord(location.state) ? location.state.chatOrigin : undefined;
  const profileTarget = parseProfileRoute(here);
  const returnTo = safeReturnPath(location.state);
  const go = (path: string | null, state: object) => {
    if (!path || !origin || currentPlace.current !== place) return;
    void navigate(path, { state: { chatOrigin: origin, ...state } });
  };

  return {
    request: resolver.resolve(location, accountId, scope),
    /** The window's address is already the next one, whose page is still being drawn. */
    isLeaving() {
      // An entry without a key counts as the present one, and the answer is then false.
      const { key = location.key } = (window.history.state ?? {}) as { key?: string };
      return key !== location.key;
    },
    profileTarget,
    isProfileRoute: ['/ProfiloLavoratore', '/ProfiloAzienda'].includes(location.pathname),
    profileBlocked: chatOrigin != null && chatOrigin !== origin,
    onSelected(conversationId: string) {
      const path = conversationPath(conversationId);
      // The same path is still navigated to when its entry lacks the present origin, as after
      // opening a link directly: this writes the origin into the state. `returnTo` is carried
      // along, or closing would lose the way back.
      if (path !== here || chatOrigin !== origin) go(path, returnTo ? { returnTo } : {});
    },
    onClose() {
      if (!origin || currentPlace.current !== place) return;
      goBackTo(returnTo ?? '/Messaggi', navigate, { chatOrigin: origin });
    },
    // An address that is no profile becomes null here, which `go` ignores.
    onProfile: (path: string, from = here) =>
      go(parseProfileRoute(path) && path, { returnTo: from }),
    openFromProfile: (conversationId: string) =>
      go(conversationPath(conversationId), { returnTo: profileTarget ? here : '/Messaggi' }),
  };
}

export type ChatRouteNavigation = ReturnType<typeof useChatRouteNavigation>;
