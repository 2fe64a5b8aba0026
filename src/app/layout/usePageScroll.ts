import { type RefObject, useLayoutEffect, useRef } from 'react';
import { type Location, NavigationType, useNavigationType } from 'react-router';
import { returnScrollFor } from '#core/routing/navigationHistory.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import { useUiResume } from '#core/routing/uiResume.tsx';
import type { PagePlan } from './pagePlan.ts';
import { restoreScrollWhenReady } from './scroll/restoreScroll.ts';

interface PageScroll {
  mainRef: RefObject<HTMLElement | null>;
  location: Location;
  plan: PagePlan;
  scope: ActiveContext;
  scopeKey: string;
  /** Only a return that carries this origin may say where the page was left. */
  postReturnOrigin: string | null;
}

/**
 * Keeps each page's scroll position: a return from a post brings its own, a few pages remember
 * theirs for as long as the person stays signed in, all others for the life of this layout.
 */
export function usePageScroll({
  mainRef,
  location,
  plan: { resumeKey, isDeepSection, isOwnerProfile },
  scope,
  scopeKey,
  postReturnOrigin,
}: PageScroll): void {
  const isReturn = useNavigationType() === NavigationType.Pop;
  const positions = useRef(new Map<string, number>());
  const pageKey = JSON.stringify([scopeKey, location.pathname, location.search]);
  const canResume = resumeKey !== null && (!isDeepSection || isReturn);
  const resume = useUiResume({ scope, routeKey: resumeKey ?? '', enabled: canResume });
  const resumes = canResume && (!isDeepSection || resume.scrollTop > 0);

  useLayoutEffect(() => {
    const position = returnScrollFor(location.state, postReturnOrigin);
    if (position === null) return;
    positions.current.set(pageKey, position);
    if (resumes) resume.saveScroll(position);
  }, [location.state, pageKey, postReturnOrigin, resumes, resume]);

  useLayoutEffect(() => {
    if (!resumes) return;
    return restoreScrollWhenReady({
      node: mainRef.current,
      checkpoint: resume,
      readySelector: isOwnerProfile
        ? '[data-owner-profile-ready="true"]'
        : '[data-ui-navigation-ready="true"]',
    });
  }, [mainRef, resumes, resume, isOwnerProfile]);

  useLayoutEffect(() => {
    const main = mainRef.current;
    if (!main || resumes) return;
    const known = positions.current;
    main.scrollTop = known.get(pageKey) ?? 0;
    const remember = () => known.set(pageKey, main.scrollTop);
    main.addEventListener('scroll', remember, { passive: true });
    return () => main.removeEventListener('scroll', remember);
  }, [mainRef, resumes, pageKey]);
}
