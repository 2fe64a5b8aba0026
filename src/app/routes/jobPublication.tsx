/*
 * Turns the shell into the props of two lazily imported components, the job form and the manager
 * of owned jobs. The manager serves twice, as a screen and as a block in a profile, and both uses
 * take their common props from `ownedJobsRuntime`. Form and manager know each other only through
 * addresses: the manager puts a `job_id` in the query, and `publication` reads it back.
 */
import type { Shell } from '#app/shell/useShell.ts';
import { lazyView } from '#ui/lazyView.tsx';
import type { PlainScreen } from './entries.ts';

const JobPublicationRoute = lazyView(
  () => import('#features/job-publication/form/JobPublicationRoute.tsx'),
);
const OwnedJobsManager = lazyView(
  () => import('#features/job-publication/owned/OwnedJobsManager.tsx'),
);

export const publication: PlainScreen = {
  loading: 'Preparazione del modulo…',
  // `get` gives null when the query has no `job_id`; with `?job_id=42` the form receives `'42'`.
  // After publishing, the history entry is replaced, so Back does not return to the form just
  // sent, whereas `onDone` leaves that entry in place.
  render: ({ runtime, services, location, navigate }) => (
    <JobPublicationRoute
      accountId={runtime.accountId}
      scope={runtime.scope}
      service={services.publicationService}
      ownedService={services.ownedJobsService}
      catalogService={services.jobCatalogService}
      editJobId={new URLSearchParams(location.search).get('job_id')}
      onDone={() => void navigate('/Annunci')}
      onPublished={() => void navigate('/Annunci', { replace: true })}
      onConfigureCcnl={() => void navigate('/GestioneAzienda')}
    />
  ),
};

export const ownedJobs: PlainScreen = {
  loading: 'Caricamento annunci…',
  render: (shell) => <OwnedJobsManager {...ownedJobsRuntime(shell)} />,
};

/** The open announcements as a block of the company's own page. */
export const renderProfileJobs = (shell: Shell, { active }: { active: boolean }) => (
  <OwnedJobsManager
    {...ownedJobsRuntime(shell)}
    presentation="profile"
    active={active}
    isCurrent={shell.isInteractive}
    onManage={() => void shell.navigate('/Annunci')}
  />
);

function ownedJobsRuntime({ runtime, services, navigate }: Shell) {
  return {
    accountId: runtime.accountId,
    scope: runtime.scope,
    service: services.ownedJobsService,
    applications: services.applicationsService,
    onCreate: () => void navigate('/NuovaRichiesta'),
    // The id is encoded because it becomes part of a query: `a&b` travels as `a%26b` and
    // `URLSearchParams` reads it back whole. Unencoded, it would be cut at the `&`.
    onEdit: (id: string) => void navigate(`/NuovaRichiesta?job_id=${encodeURIComponent(id)}`),
  };
}
