/*
 * Covers applications and agreements, and lends other screens the controls for applying to a job
 * and proposing one. applicationPath is the single place that builds the address of an
 * application: the links out of the controls use it, and so does the applications screen when
 * someone leaves it. The screen reads the same application_id back from the query, which is what
 * reopens the right application.
 */
import { Suspense } from 'react';
import type { Shell } from '#app/shell/useShell.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import type { ProfileVisit } from '#features/profile/page/runtime.records.ts';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen, PlainScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';

const ApplicationsScreen = lazyView(mainPages['/Candidature']);
const ProposeJobDialog = lazyView(() => import('#features/jobs/applications/ProposeJobDialog.tsx'));
/**
 * lazyView is given a module with a default export here, so the named export is wrapped into one.
 */
const JobApplicationControl = lazyView(async () => ({
  default: (await import('#features/jobs/applications/JobApplicationControl.tsx'))
    .JobApplicationControl,
}));
const AgreementsPage = lazyView(mainPages['/Accordi']);

export const applications: PlainScreen = {
  loading: 'Preparazione candidature…',
  // Without application_id in the query, get returns null and no application is preselected.
  render({ accountId, scope, services, location, chat }) {
    /** Whoever comes back finds the application open from which they left. */
    function leaveFrom(applicationId: string): string {
      // The current history entry is rewritten, not added to, and keeps its state object. The
      // address is returned as well, so that onProfile can hand it on as the place to come back
      // to.
      const address = applicationPath(applicationId);
      // A step of the router, with the next one right after it, would be missing in the history that
      // leads back inside the application.
      history.replaceState(history.state, '', address);
      return address;
    }
    return (
      <ApplicationsScreen
        accountId={accountId}
        scope={scope}
        service={services.applicationsService}
        chatService={services.applicationChatService}
        notices={services.notificationService}
        initialApplicationId={new URLSearchParams(location.search).get('application_id')}
        onChat={(conversationId, applicationId) => {
          // The address must be rewritten before the chat opens: afterwards the current history
          // entry may belong to another page, and that one would be overwritten. In onProfile the
          // same order follows from leaveFrom being evaluated as an argument.
          leaveFrom(applicationId);
          chat.onSelected(conversationId);
        }}
        onProfile={(path, applicationId) => chat.onProfile(path, leaveFrom(applicationId))}
      />
    );
  },
};

export const agreements: KeptScreen = {
  name: 'agreements',
  loading: 'Preparazione accordi…',
  // This guard is what makes the non-null assertion on agreementService in render hold; the two
  // must change together.
  when: ({ services }) => services.agreementService,
  render: (shell, { active, canParkRef }) => (
    <AgreementsPage
      {...shell.runtime}
      service={shell.services.agreementService!}
      notices={shell.services.notificationService}
      foreground={shell.foreground}
      routeActive={active}
      canParkRef={canParkRef}
      isInteractive={shell.isInteractive}
    />
  ),
};

/**
 * Encoding keeps the id in one piece: 'a b' gives '/Candidature?application_id=a%20b', and
 * URLSearchParams reads 'a b' back.
 */
const applicationPath = (id: string) => `/Candidature?application_id=${encodeURIComponent(id)}`;

/** `onOpenApplication` for every screen that holds a `JobApplicationControl`. */
export const openApplicationLink =
  ({ navigate }: Shell) =>
  (id: string) =>
    void navigate(applicationPath(id));

/**
 * The Suspense has no fallback, so nothing is shown in this spot while the control's code loads
 * and the page around it stays visible.
 */
export function renderApplicationControl(
  shell: Shell,
  job: JobRequest,
  onReload: () => Promise<void>,
) {
  return (
    <Suspense>
      <JobApplicationControl
        accountId={shell.accountId}
        scope={shell.scope}
        service={shell.services.applicationsService}
        job={job}
        onOpenApplication={openApplicationLink(shell)}
        onReload={onReload}
      />
    </Suspense>
  );
}

export function renderProposal(
  shell: Shell,
  visit: ProfileVisit,
  opportunityScope: 'flash' | 'career',
  label: string,
) {
  // Nobody proposes their company's work to themselves.
  if (visit.target.context_id === shell.contexts.workerProfile?.id) return null;
  // canOpen is a function, so visit.interactive is read when the dialog asks and not fixed at this
  // render. Without a worker profile the comparison above is against undefined, and a target with
  // an id goes through.
  return (
    <Suspense>
      <ProposeJobDialog
        {...{ opportunityScope, label }}
        accountId={shell.accountId}
        scope={shell.scope}
        service={shell.services.offerService}
        ownedService={shell.services.ownedJobsService}
        recipientId={visit.target.context_id}
        recipientName={visit.name}
        canOpen={() => visit.interactive}
        onOpenApplication={openApplicationLink(shell)}
      />
    </Suspense>
  );
}
