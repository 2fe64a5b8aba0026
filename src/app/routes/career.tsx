/*
 * Supplies the career screens: a worker's analytics and progress, the skill comparison, and the CV
 * studio that opens over the owner's page. The comparison serves both sides, choosing between the
 * company radar and the worker's page by the current context. The worker's pages lead back to the
 * own profile through one shared handler.
 */
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import { SkillMatchingIntro } from '#features/career/skills/SkillMatchingIntro.tsx';
import type { OwnerVisit } from '#features/worker-editor/owner/owner.records.ts';
import { lazyOverlay, lazyView } from '#ui/lazyView.tsx';
import { inCompany, type KeptScreen, type PlainScreen } from './entries.ts';
import { exploreJobs } from './jobs.tsx';
import { CompanyRadarScreen, keptRuntime } from './radar.tsx';

const WorkerAnalyticsPage = lazyView(
  () => import('#features/career/analytics/WorkerAnalyticsPage.tsx'),
);
const WorkerProgressPage = lazyView(
  () => import('#features/career/progress/WorkerProgressPage.tsx'),
);
const SkillMatchingPage = lazyView(() => import('#features/career/skills/SkillMatchingPage.tsx'));
const CVStudio = lazyOverlay(() => import('#features/career/cv/studio/CVStudio.tsx'));

/**
 * Gives back a handler that drops the result of navigate, so callers can pass it on as a plain
 * callback.
 */
const toOwnProfile = (shell: Shell) => () => void shell.navigate('/ProfiloLavoratore');

/**
 * onClose follows the spread, so it wins over a field of that name in the shell's runtime.
 */
const figuresRuntime = (shell: Shell) => ({
  ...shell.runtime,
  onClose: toOwnProfile(shell),
});

export const analytics: PlainScreen = {
  loading: 'Caricamento analytics…',
  render: (shell) => (
    <WorkerAnalyticsPage
      {...figuresRuntime(shell)}
      service={shell.services.workerAnalyticsService}
    />
  ),
};

export const progress: PlainScreen = {
  loading: 'Caricamento progressi…',
  render: (shell) => (
    <WorkerProgressPage {...figuresRuntime(shell)} service={shell.services.workerProgressService} />
  ),
};

export const skillMatching: KeptScreen = {
  name: 'skill-matching',
  loading: 'Caricamento del confronto…',
  render: renderSkillMatching,
};

function renderSkillMatching(shell: Shell, slot: KeptSlot) {
  const { radarService, workerAnalyticsService, notificationService } = shell.services;
  // Shared by both branches below. service is left out on purpose of the two: the radar compares
  // through radarService, the worker's page through workerAnalyticsService.
  const kept = { ...keptRuntime(shell, slot), notificationService };
  // The context is tested at each render, so a switch between company and worker swaps the
  // component, and the state of the one left is dropped.
  return inCompany(shell) ? (
    <CompanyRadarScreen
      runtime={{
        ...kept,
        service: radarService,
        comparisonOnly: true,
        intro: <SkillMatchingIntro company />,
        onProfile: shell.chat.onProfile,
      }}
    />
  ) : (
    <SkillMatchingPage
      runtime={{
        ...kept,
        service: workerAnalyticsService,
        onEditSkills: toOwnProfile(shell),
        // The typed text joins the fixed filters: 'chef' gives the career scope, category 'all',
        // an empty location, access 'all' and search 'chef'. careerSearch is declared further
        // down, which works because it is read only when this runs.
        onExplore: (search) => exploreJobs(shell, { ...careerSearch, search }),
      }}
    />
  );
}

/**
 * as const keeps the literal types, such as 'career' instead of string, and makes the fields
 * readonly.
 */
const careerSearch = {
  opportunity_scope: 'career',
  category: 'all',
  location: '',
  career_access: 'all',
} as const;

/**
 * open is fixed to true, so the studio shows for as long as the caller renders it, and closing is
 * up to visit.onClose. onOpenExperience sends the owner to the work experience section of the
 * editor.
 */
export const renderCvStudio = ({ accountId, services }: Shell, visit: OwnerVisit) => (
  <CVStudio
    open
    accountId={accountId}
    profile={visit.profile}
    service={services.workerCvService}
    imageService={services.workerEditorService}
    onClose={visit.onClose}
    onOpenExperience={() => visit.selectSection('structured:work_experiences')}
  />
);
