import { FromFrame } from '#app/shell/frameContext.ts';
import type { Shell } from '#app/shell/useShell.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { isOwnerProfileQuery, profilePath } from '#core/routing/paths.ts';
import type {
  OwnerParts,
  WorkerOwnerRuntime,
} from '#features/worker-editor/owner/owner.records.ts';
import { lazyView } from '#ui/lazyView.tsx';
import { agenda, renderAgendaPreview } from './agenda.tsx';
import { analytics, progress, renderCvStudio } from './career.tsx';
import { createStory } from './creator.tsx';
import { inWorker, type KeptScreen, type PlainScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';
import { networkRuntime } from './network.tsx';
import { plans } from './notifications.tsx';
import { hasOwnReviews, renderOwnActivity, renderOwnReviews } from './ownerContent.tsx';
import { ownerProofParts } from './proofs.tsx';

const WorkerOwnerPage = lazyView(mainPages['/ProfiloLavoratore']);
// One of the tab bar's pages.
void afterFirstPage.then(WorkerOwnerPage.preload);

export const owner: KeptScreen = {
  name: 'worker-owner',
  when: inWorker,
  at: ({ location }) => isOwnerProfileQuery(location.search),
  canPark: ({ auth, accountId, ownedWorkerId }) =>
    ownedWorkerId !== null &&
    auth.sessionRuntime.canRetainOwnerRefresh({
      accountId,
      contextId: ownedWorkerId,
      forRouteParking: true,
    }),
  render: (shell, slot) => (
    <FromFrame>
      {(frame) => (
        <WorkerOwnerPage
          {...ownerRuntime(shell)}
          routeActive={slot.active}
          connectionCount={frame?.connections?.accepted}
        />
      )}
    </FromFrame>
  ),
};

function ownerRuntime(shell: Shell): WorkerOwnerRuntime {
  const { services, auth, navigate } = shell;
  const ownedWorkerId = shell.ownedWorkerId ?? '';
  const go = (path: string) => () => void navigate(path);
  /** No button leads to a screen that this person or this build does not have. */
  const wayTo = ({ render, when = () => true }: KeptScreen | PlainScreen, path: string) =>
    render && when(shell) ? go(path) : undefined;
  return {
    ...shell.runtime,
    user: shell.user,
    ownedWorkerId,
    foreground: shell.isReady,
    service: services.workerEditorService,
    profileService: services.workerProfileService,
    proofs: services,
    aliasChecksService: services.aliasChecksService,
    taxProfileService: services.taxProfileService,
    resumeService: auth.sessionRuntime,
    networkRuntime: networkRuntime(shell),
    parts: ownerParts(shell),
    onIdentitySaved: () => void shell.contexts.refresh(),
    onOpenPreview: go(
      profilePath({ context_type: 'worker', context_id: ownedWorkerId }) ?? '/Home',
    ),
    onOpenAnalytics: wayTo(analytics, '/AnalyticsLavoratore'),
    onOpenProgress: wayTo(progress, '/Gamification'),
    onOpenPremium: wayTo(plans, '/Premium'),
    onOpenAgenda: wayTo(agenda, '/DisponibilitaLavoratore'),
    onCreateStory: wayTo(createStory, '/CreaStory'),
    onClose() {
      void navigate('/Home');
      void shell.contexts.refresh();
    },
  };
}

/** What other features show on one's own profile. */
function ownerParts(shell: Shell): OwnerParts {
  return {
    ...ownerProofParts(shell),
    agenda: (visit) => renderAgendaPreview(shell, visit),
    activity: (visit) => renderOwnActivity(shell, visit),
    cv: (visit) => renderCvStudio(shell, visit),
    ...(hasOwnReviews(shell) && { reviews: (visit) => renderOwnReviews(shell, visit) }),
  };
}
