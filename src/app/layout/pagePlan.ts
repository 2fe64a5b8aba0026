import { asksForPanel, isOwnerProfileQuery } from '#core/routing/paths.ts';
import type { ActiveContext } from '#core/identity/scope.ts';

export interface PagePlan {
  /** The creators of stories and Reels take the whole screen. */
  isFullScreen: boolean;
  isMessages: boolean;
  isCompanyHub: boolean;
  isTabRoot: boolean;
  /** One's own worker profile draws the header's controls inside its cover. */
  isOwnerProfile: boolean;
  hasHeader: boolean;
  /** The page runs up to the top edge, under whatever lies there. */
  startsAtTop: boolean;
  hasBackControl: boolean;
  /** Where the page's scroll position is kept between visits; null when only this layout knows it. */
  resumeKey: string | null;
  /** An address that asks for a section of its page: it wins over a position kept earlier. */
  isDeepSection: boolean;
}

const fullScreenPaths = new Set(['/CreaStory', '/CreaReel']);
const companyProfilePaths = new Set(['/GestioneAzienda', '/ProfiloAzienda']);
const resumedPaths = new Set(['/Impostazioni', '/GestioneAzienda', '/DisponibilitaLavoratore']);

/** What the frame looks like around the page at this address. */
export function planPage(
  { pathname, search }: { pathname: string; search: string },
  {
    contextType,
    tabPaths,
    isPreviewRegistered,
  }: {
    contextType: ActiveContext['context_type'];
    tabPaths: readonly string[];
    isPreviewRegistered: boolean;
  },
): PagePlan {
  const query = new URLSearchParams(search);
  const isFullScreen = fullScreenPaths.has(pathname);
  const isWorkerProfile = pathname === '/ProfiloLavoratore';
  const isOwnerProfile = isWorkerProfile && contextType === 'worker' && isOwnerProfileQuery(search);
  const isPreview = isPreviewRegistered || (isWorkerProfile && Boolean(query.get('workerId')));
  const isProfile = isPreview || pathname === '/ProfiloAzienda';
  const isTabRoot = tabPaths.includes(pathname);
  return {
    isFullScreen,
    isMessages: pathname === '/Messaggi',
    isCompanyHub: pathname === '/Azienda',
    isTabRoot,
    isOwnerProfile,
    hasHeader: !isFullScreen && !isOwnerProfile && !isProfile,
    startsAtTop: isFullScreen || isOwnerProfile || isPreview || companyProfilePaths.has(pathname),
    hasBackControl: !isFullScreen && (!isTabRoot || isProfile),
    resumeKey:
      isOwnerProfile || pathname === '/Home'
        ? pathname
        : resumedPaths.has(pathname)
          ? pathname + search
          : null,
    isDeepSection: asksForPanel(search) || query.has('section'),
  };
}
