/*
 * Assembles the screens for running a company: the owner's page, the intelligence summary and the
 * analytics. The owner's page is the large one: ownerRuntime gathers its services and its ways to
 * other screens, and companyOwnerParts supplies render functions for sections that belong to other
 * features. Buttons and parts that do not apply are left undefined or absent, so the page can tell
 * from the runtime what to offer.
 */
import { Suspense } from 'react';
import { FromFrame } from '#app/shell/frameContext.ts';
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import { profilePath } from '#core/routing/paths.ts';
import type {
  CompanyOwnerParts,
  CompanyOwnerRuntime,
} from '#features/company-management/owner/owner.records.ts';
import { lazyView } from '#ui/lazyView.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { renderAgendaPreview } from './agenda.tsx';
import { createStory } from './creator.tsx';
import { inCompany, type KeptScreen, type PlainScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';
import { renderProfileJobs } from './jobPublication.tsx';
import { networkRuntime } from './network.tsx';
import { plans } from './notifications.tsx';
import { hasOwnReviews, renderOwnActivity, renderOwnReviews } from './ownerContent.tsx';
import { renderEndorsements, renderPracticalTests } from './proofs.tsx';

const CompanyOwnerProfile = lazyView(mainPages['/GestioneAzienda']);
const CompanyIntelligenceScreen = lazyView(
  () => import('#features/company-management/figures/CompanyIntelligenceScreen.tsx'),
);
const CompanyAnalyticsScreen = lazyView(
  () => import('#features/company-management/figures/CompanyAnalyticsScreen.tsx'),
);

export const owner: KeptScreen = {
  name: 'company-owner',
  when: inCompany,
  // The connection count comes from the frame around the page, not from the shell. While the frame
  // or its connections are missing it is undefined, which is not the same as zero.
  render: (shell, slot) => (
    <FromFrame>
      {(frame) => (
        <CompanyOwnerProfile
          {...ownerRuntime(shell, slot)}
          connectionCount={frame?.connections?.accepted}
        />
      )}
    </FromFrame>
  ),
};

export const intelligence: KeptScreen = {
  name: 'company-intelligence',
  // The value is the service itself when the context is a company, which is what lets render
  // assert that it is not null.
  when: (shell) => inCompany(shell) && shell.services.companyIntelligenceService,
  loading: 'Preparazione del riepilogo aziendale…',
  render: ({ accountId, scope, services, isReady }, { active, canParkRef }) => (
    <CompanyIntelligenceScreen
      {...{ accountId, scope, canParkRef }}
      service={services.companyIntelligenceService!}
      notificationService={services.notificationService}
      foreground={active && isReady}
    />
  ),
};

export const analytics: PlainScreen = {
  when: inCompany,
  // No slot is involved: this page is mounted only while its address is shown, so no foreground is
  // worked out.
  render: ({ accountId, scope, services }) => (
    <CompanyAnalyticsScreen {...{ accountId, scope }} service={services.companyAnalyticsService} />
  ),
};

/**
 * active and routeActive differ while the shell is not ready: with the slot shown and isReady
 * false, active is false and routeActive true. Analytics is linked without wayTo; its guard is
 * inCompany, the same as for this page.
 */
function ownerRuntime(shell: Shell, slot: KeptSlot): CompanyOwnerRuntime {
  const { services, scope, navigate } = shell;
  // Builds a handler without navigating yet. wayTo below wraps it: an entry without render, or one
  // whose guard fails, gives undefined, and an entry without a guard counts as allowed. For
  // createStory with a failing guard, onCreateStory is therefore undefined.
  const go = (path: string) => () => void navigate(path);
  /** No button leads to a screen that this person or this build does not have. */
  const wayTo = ({ render, when = () => true }: KeptScreen | PlainScreen, path: string) =>
    render && when(shell) ? go(path) : undefined;
  // The assertion rests on the owner entry's guard: the page is meant for a company context, which
  // has an id. A falsy path leaves onOpenPreview undefined.
  const preview = profilePath({ context_type: 'company', context_id: scope.context_id! });
  return {
    ...shell.runtime,
    active: slot.active && shell.isReady,
    routeActive: slot.active,
    isInteractive: shell.isInteractive,
    canParkRef: slot.canParkRef,
    service: services.companyEditorService,
    profileService: services.companyProfileService,
    mediaService: services.companyMediaService,
    collectionsService: services.companyCollectionsService,
    ccnlService: services.companyCcnlService,
    realityService: services.companyRealityService,
    inboundService: services.companyInboundService,
    teamService: services.companyTeamService,
    ownAlias: shell.contexts.workerProfile?.alias,
    verificationService: services.companyVerificationService,
    aliasChecksService: services.aliasChecksService,
    networkRuntime: networkRuntime(shell),
    parts: companyOwnerParts(shell),
    // Asks for the contexts to be read again, without waiting for the outcome.
    onContextsChanged: () => void shell.contexts.refresh(),
    onCreateStory: wayTo(createStory, '/CreaStory'),
    onOpenPreview: preview ? go(preview) : undefined,
    onOpenAnalytics: go('/AnalyticsAzienda'),
    onOpenPremium: wayTo(plans, '/Premium'),
  };
}

/** What other features show on the page of one's own company. */
function companyOwnerParts(shell: Shell): CompanyOwnerParts {
  // The optional parts are spread in conditionally: spreading false adds no key, so reviews, for
  // example, is absent when hasOwnReviews says no.
  return {
    // The Suspense keeps the loading of the jobs section to itself; the rest of the owner's page
    // stays on screen.
    jobs: (visit) => <Suspense fallback={<Loading />}>{renderProfileJobs(shell, visit)}</Suspense>,
    agenda: (visit) => renderAgendaPreview(shell, visit),
    activity: (visit) => renderOwnActivity(shell, visit),
    // One flag serves twice here: the tests can be opened exactly while their section is active.
    practicalTests: ({ active }) =>
      renderPracticalTests(shell, { label: 'Prove pratiche', canOpen: active, active }),
    ...(shell.scope.role === 'owner' && {
      // Only the owner role gets this part, always with authored set to true.
      endorsements: ({ onClose }) => renderEndorsements(shell, { authored: true }, onClose),
    }),
    ...(hasOwnReviews(shell) && { reviews: (visit) => renderOwnReviews(shell, visit) }),
  };
}
