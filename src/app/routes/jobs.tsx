/*
 * Builds the runtimes of three kept screens: two hubs and the job search. Each `render` turns the
 * shell and the screen's slot into one runtime object; the hubs share `hubRuntime`, the search
 * assembles its own. A search travels through history state: `exploreJobs` stores the filters
 * there with the account and context they were made in, and `searchRuntime` takes them out again.
 */
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import { isActingRole } from '#core/identity/scope.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import type {
  DiscoveryFilters,
  DiscoverySearch,
} from '#features/jobs/discovery/discovery.records.ts';
import type { JobSearchRuntime } from '#features/jobs/discovery/JobSearchScreen.tsx';
import type { CompanyHubRuntime } from '#features/jobs/hub/CompanyHubScreen.tsx';
import type { HubRuntime } from '#features/jobs/hub/useHubStore.ts';
import type { WorkHubRuntime } from '#features/jobs/hub/WorkHubScreen.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import { openApplicationLink } from './applications.tsx';
import { inCompany, type KeptScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';

/**
 * Lazy components are made once, outside any render. Made inside one, they would be a new
 * component type each time, and React would remount the screen and lose its state.
 */
const WorkHubRoute = lazyView(mainPages['/Lavoro']);
const CompanyHubRoute = lazyView(mainPages['/Azienda']);
const JobSearchScreen = lazyView(mainPages['/Esplora']);

export const workHub: KeptScreen = {
  name: 'work',
  loading: 'Preparazione Lavoro…',
  render: (shell, slot) => <WorkHubRoute runtime={workHubRuntime(shell, slot)} />,
};

export const companyHub: KeptScreen = {
  name: 'company-hub',
  when: inCompany,
  loading: 'Preparazione Azienda…',
  render: (shell, slot) => <CompanyHubRoute runtime={companyHubRuntime(shell, slot)} />,
};

export const search: KeptScreen = {
  name: 'secondary-discoveryCanPark',
  loading: 'Preparazione ricerca…',
  render: (shell, slot) => <JobSearchScreen runtime={searchRuntime(shell, slot)} />,
};

/** Opens /Esplora with a search, from whichever screen. */
export function exploreJobs(shell: Shell, filters: DiscoveryFilters): void {
  // The filters carry the account, the auth generation and the context they were chosen in.
  // History entries outlive a change of context, so the receiver needs these to tell a search of
  // its own from one left by another.
  const discoverySearch: DiscoverySearch = {
    accountId: shell.accountId,
    authGeneration: shell.auth.authGeneration,
    contextType: shell.scope.context_type,
    contextId: shell.scope.context_id,
    filters,
  };
  void shell.navigate('/Esplora', { state: { discoverySearch } });
}

/**
 * A hub is `active` only if its slot is active and the shell is in the foreground as well. The
 * runtime of the shell is spread first, so the fields named here win over any of the same name.
 */
const hubRuntime = (shell: Shell, { active, canParkRef }: KeptSlot): HubRuntime => ({
  ...shell.runtime,
  active: active && shell.foreground,
  canParkRef,
  onNavigate: (path) => void shell.navigate(path),
});

function workHubRuntime(shell: Shell, slot: KeptSlot): WorkHubRuntime {
  const { services, scope } = shell;
  const mayPublish = isActingRole(scope.role);
  // Spreading `false` or null adds no key, so a path that is not on offer is absent rather than
  // undefined. With an acting role and `ephemeralEnabled`, a company context gets all three
  // publishing paths and a worker context only the reel and the story; without an acting role
  // there are none. `routeActive` is the slot's flag alone, which lets the hub tell being hidden
  // from the shell being in the background.
  return {
    ...hubRuntime(shell, slot),
    service: services.jobActivityService,
    routeActive: slot.active,
    discoveryService: services.discoveryService,
    applicationService: services.applicationsService,
    onOpenApplication: openApplicationLink(shell),
    onOpenAuthor: shell.post.onOpenSupabaseProfile,
    paths: {
      explore: '/Esplora',
      people: '/Cerca',
      agenda: '/DisponibilitaLavoratore',
      matches: '/SmartMatches',
      ...(services.agreementService !== null && { agreements: '/Accordi' }),
      ...(mayPublish && scope.context_type === 'company' && { 'publish-job': '/NuovaRichiesta' }),
      ...(mayPublish &&
        shell.ephemeralEnabled && { 'publish-reel': '/CreaReel', 'publish-story': '/CreaStory' }),
    },
    onExplore: (filters) => exploreJobs(shell, filters),
  };
}

function companyHubRuntime(shell: Shell, slot: KeptSlot): CompanyHubRuntime {
  const { services, contexts, scope } = shell;
  // A function, not a value, because `onWorker` has to ask again after its wait.
  const isWatching = () => shell.isCurrentAccount() && isDocumentVisible();
  return {
    ...hubRuntime(shell, slot),
    service: services.jobActivityService,
    agreementsEnabled: Boolean(services.agreementService),
    companyIntelligenceEnabled: Boolean(services.companyIntelligenceService),
    ephemeralEnabled: shell.ephemeralEnabled && isActingRole(scope.role),
    hasWorker: Boolean(contexts.workerProfile),
    onProfile: shell.chat.onProfile,
    // Resolves to true only once it has asked for `/Lavoro`. Without a worker profile the switch
    // of context is skipped and the navigation still goes ahead.
    async onWorker() {
      if (!isWatching() || !scope.isReady) return false;
      // Taken before the wait, so that a change during it shows even if the page is visible again
      // at the end: an epoch of 4 before and 5 after gives false. The context may have been
      // switched by then; only the navigation is held back.
      const epoch = shell.getVisibilityEpoch();
      if (contexts.workerProfile && !(await contexts.switchContext('worker'))) return false;
      if (!isWatching() || shell.getVisibilityEpoch() !== epoch) return false;
      void shell.navigate('/Lavoro');
      return true;
    },
  };
}

/** Hidden, the screen ignores the entry of the page that is shown and keeps its last search. */
function searchRuntime(shell: Shell, { active, canParkRef }: KeptSlot): JobSearchRuntime {
  const { services, location } = shell;
  // History state is null or whatever the navigation put there, so the search is read with `?.`
  // and handed on as `unknown` for the screen to check. The entry's key goes with it, which lets
  // the screen tell a new entry from the same one rendered again, even with equal filters.
  return {
    ...shell.runtime,
    service: services.discoveryService,
    savedSearchesService: services.savedSearchesService,
    applicationService: services.applicationsService,
    onOpenApplication: openApplicationLink(shell),
    onOpenAuthor: shell.post.onOpenSupabaseProfile,
    initialSearch: (location.state as { discoverySearch?: unknown } | null)?.discoverySearch,
    initialSearchKey: location.key,
    foreground: shell.foreground,
    routeActive: active,
    canParkRef,
    isInteractive: shell.isInteractive,
  };
}
