import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { type Location, NavigationType, useNavigationType } from 'react-router';
import { returnScrollFor } from '#core/routing/navigationHistory.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { useStable } from '#core/hooks/useStable.ts';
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

const readyPage = '[data-ui-navigation-ready="true"]';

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
  const returnPosition = returnScrollFor(location.state, postReturnOrigin);
  const { comesBack } = useStable({ comesBack: () => isReturn || returnPosition !== null });
  const pageKey = JSON.stringify([scopeKey, location.pathname, location.search]);
  const canResume = resumeKey !== null && (!isDeepSection || isReturn);
  const resume = useUiResume({ scope, routeKey: resumeKey ?? '', enabled: canResume });
  const resumes = canResume && (!isDeepSection || resume.scrollTop > 0);

  useLayoutEffect(() => {
    if (returnPosition === null) return;
    positions.current.set(pageKey, returnPosition);
    if (resumes) resume.saveScroll(returnPosition);
  }, [returnPosition, pageKey, resumes, resume]);

  const isFirst = useRef(true);
  useLayoutEffect(() => {
    const main = mainRef.current;
    if (!resumes) return;
    // The page before it may have been scrolled. The first has none, and must not be laid out early.
    if (!isFirst.current && main && resume.scrollTop === 0) main.scrollTop = 0;
    return restoreScrollWhenReady({
      node: main,
      checkpoint: resume,
      readySelector: isOwnerProfile ? '[data-owner-profile-ready="true"]' : readyPage,
    });
  }, [mainRef, resumes, resume, isOwnerProfile]);
  useLayoutEffect(() => {
    isFirst.current = false;
  }, []);

  useLayoutEffect(() => {
    const main = mainRef.current;
    if (!main || resumes) return;
    const known = positions.current;
    const left = known.get(pageKey) ?? 0;
    main.scrollTop = left;
    if (main.scrollTop < left) {
      // The page is read anew. A link to it leads to its beginning, a return to where it was left.
      if (comesBack()) {
        const saveScroll = (now: number) => known.set(pageKey, now);
        const checkpoint = { scrollTop: left, saveScroll };
        return restoreScrollWhenReady({ node: main, checkpoint, readySelector: readyPage });
      }
      main.scrollTop = 0;
    }
    const remember = () => known.set(pageKey, main.scrollTop);
    main.addEventListener('scroll', remember, { passive: true });
    return () => main.removeEventListener('scroll', remember);
  }, [mainRef, resumes, pageKey, comesBack]);

  useEffect(() => {
    if (globalThis.CSS?.supports('overflow-anchor', 'auto') !== false) return;
    let stop = () => {};
    let isGone = false;
    void afterFirstPage
      .then(() => import('./scroll/keepPlace.ts'))
      .then(({ keepPlace }) => {
        if (!isGone && mainRef.current) stop = keepPlace(mainRef.current);
      })
      // Without it the page moves, as it did before.
      .catch(() => {});
    return () => {
      isGone = true;
      stop();
    };
  }, [mainRef]);
}
