/*
 * Decides on each render whether a remembered page should stand in for the live one, and draws it
 * through the shield with a notice that can retry. The account comes from the auth state, the
 * acting context from the claim and the route from the address, while useHandOver reports that the
 * live page has taken over. A page prepared in memory is preferred; a cold read is asked for only
 * once the live page counts as late. The children are rendered in either case, so the live page
 * can go on loading.
 */
import { type ReactNode, useEffect, useReducer, useState } from 'react';
import { useLocation } from 'react-router';
import type { Services } from '#backend/services.records.ts';
import { type AuthState, useAuth } from '#core/identity/auth.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useStoreSnapshot } from '#core/hooks/useStoreSnapshot.ts';
import { SessionResumeShield } from '#ui/states/SessionResumeShield.tsx';
import { cachedRouteRequest, primaryRouteRequest } from './cachedRoute.ts';
import { currentPresentationClaim, subscribePresentationClaim } from './claims.ts';
import {
  isSameContext,
  type LoadCachedView,
  type PageContext,
  pageKey,
} from './presentation.records.ts';
import { SavedPageNotice } from './SavedPageNotice.tsx';
import { startPage } from './startPage.ts';
import { useColdPage } from './useColdPage.ts';
import { useHandOver } from './useHandOver.ts';
import { useLateness } from './useLateness.ts';
import { useLaterStartPage } from './useLaterStartPage.ts';

type SavedScreens = Partial<Pick<Services, 'presentationStore' | 'projectId'>>;

/**
 * Shows what the device remembers of a page whose live one is late. Saved pages of somebody who left are
 * deleted, which ends them here as well.
 */
export function CachedPresentationLayer({
  services,
  loadView,
  children,
}: {
  services: SavedScreens;
  loadView: LoadCachedView;
  children: ReactNode;
}) {
  const { pathname: path, search } = useLocation();
  const auth = useAuth();
  const accountId = usePresentableAccount(auth);
  const claims = useForParts([services], () => ({
    subscribe: (listener: () => void) => subscribePresentationClaim(services, listener),
    snapshot: currentPresentationClaim,
  }));
  const claim = useStoreSnapshot(claims, services);

  const request = primaryRouteRequest(path);
  const isHome = request?.domain === 'home';
  const isTaken = useHandOver({
    path,
    route: accountId && request && pageKey(request) + search,
    isHome,
    tenure: useForParts(
      [services, accountId, claim, auth.authGeneration, auth.sessionContinuity],
      () => ({}),
    ),
  });

  // After a failed check of the session, the sign-in form would be seen until then.
  const isLate = useLateness(isTaken || auth.authError !== null);

  const { contextType, contextId } = claim ?? {};
  const acting: PageContext | null = contextType && contextId ? { contextType, contextId } : null;
  // Without a claim the account alone is enough. With one, it must name the same account and a
  // context: a blocked claim has a null contextType, so acting is null and nothing is shown.
  const mayShow = accountId !== null && (!claim || (acting && claim.accountId === accountId));
  const isWanted = Boolean(request && mayShow && !isTaken);
  useLaterStartPage(services, isWanted ? accountId : null, auth);
  const saved = mayShow && acting ? cachedRouteRequest(path, search, acting) : null;
  const inMemory = (saved && claim?.preparedPages.get(pageKey(saved))) ?? null;
  useEffect(() => {
    // From now on the live page knows better: coming back must not show what it was before.
    if (!isTaken) return;
    inMemory?.dispose();
    const start = startPage();
    if (start) start.isOver = true;
  }, [isTaken, inMemory]);
  const prepared = isWanted ? inMemory?.read() : null;
  const cold = useColdPage(
    services,
    isWanted && isLate && !prepared
      ? { accountId: accountId!, path, search, context: acting }
      : null,
    loadView,
  );

  const found = prepared ?? cold.page;
  const isEmpty =
    found && 'kind' in found.page && found.page.kind === 'messages' && !found.page.items.length;
  // Before a claim there is no context to compare with, so a cold page is taken as found.
  // Afterwards its scope must match, which drops a page read for another context.
  const fits = found && !isEmpty && (!acting || isSameContext(found.scope, acting));
  const shown = fits ? found : null;

  return (
    <>
      <SessionResumeShield
        cachedView={shown && <shown.View saved={shown} displayName={cold.displayName} />}
      />
      {shown && <SavedPageNotice failed={auth.authError !== null} onRetry={auth.checkAppState} />}
      {children}
    </>
  );
}

/**
 * Whose saved pages may be shown. While a session is checked again nobody vouches for them for a
 * moment: whoever was there before stays.
 */
function usePresentableAccount({
  presentationIdentity: ticket,
  sessionRuntime,
  isLoadingAuth,
}: AuthState): string | null {
  // Starting from the start page's account gives the first render an answer before any ticket
  // exists.
  const [last, setLast] = useState(() => startPage()?.accountId ?? null);
  const [, renderAgain] = useReducer((turn: number) => turn + 1, 0);
  useEffect(() => {
    if (!ticket) return;
    // Asks again when the ticket runs out, as time passing does not cause a render. A ticket that
    // has already expired gives a negative delay, which fires as soon as possible.
    const timer = setTimeout(renderAgain, ticket.expiresAt - Date.now());
    return () => clearTimeout(timer);
  }, [ticket]);
  const vouched = sessionRuntime.canPresentCachedAccount(ticket) ? ticket!.accountId : null;
  const now = vouched ?? (isLoadingAuth && !ticket ? last : null);
  // Setting state while rendering ends here because it happens only on a change. Null is stored as
  // well, so a check that follows a sign-out does not bring the earlier account back.
  if (now !== last) setLast(now);
  return now;
}
