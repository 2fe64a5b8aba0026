/*
 * Draws the Work hub of the acting profile: counters, a page of opportunities, the saved jobs and
 * the sheet of one opened job. useWorkHub joins three sources, the hub's answer, the job detail
 * and the saved-job activity, and hands the opened job's id from the second to the third so that
 * its marks are read. A request set by the opportunities list reads the hub again and is passed on
 * as coming until that read ends. An unsettled command holds back both opening a job and
 * refreshing by hand. Without a live answer a cached copy may be shown, and a stale answer is
 * drawn inert.
 */
import { useRef, useState } from 'react';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useManualRefreshTarget } from '#core/page/manualRefresh.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { WorkHubAction } from './savedHub.records.ts';
import { buildWorkFrame } from './savedHub.records.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import type { ApplyService } from '../adapter/applicationCalls.records.ts';
import type { ListedJob } from '../announcement/job.records.ts';
import { JobApplicationControl } from '../applications/JobApplicationControl.tsx';
import { JobDetailSheet } from '../cards/JobDetailSheet.tsx';
import {
  type DiscoveryFilters,
  discoveryPageSize,
  type DiscoveryService,
} from '../discovery/discovery.records.ts';
import { JobCheckStatus } from '../discovery/JobCheckStatus.tsx';
import { JobExperienceSection } from '../discovery/JobExperienceSection.tsx';
import { useJobDetail } from '../discovery/useJobDetail.ts';
import type { JobActivityService } from './activity.records.ts';
import { CachedHubView } from './CachedHubView.tsx';
import type { HubService, WorkHubRequest } from './hub.records.ts';
import { JobActivityButtons, JobActivityNotice, SavedJobsError } from './JobActivityControls.tsx';
import { OpportunitySearchForm } from './OpportunitySearchForm.tsx';
import { StaleHubNotice } from './StaleHubNotice.tsx';
import { type HubRuntime, useHubStore } from './useHubStore.ts';
import { useJobActivity } from './useJobActivity.ts';
import { HubStatsTiles, WorkHubLayout } from './WorkHubLayout.tsx';
import { HubOpportunities, OpportunitiesSkeleton, SavedJobs } from './WorkHubLists.tsx';

export interface WorkHubRuntime extends HubRuntime {
  /**
   * One object answers for the hub and for the saved jobs, because useJobActivity is given the
   * same runtime as the hub's own read.
   */
  service: HubService & JobActivityService;
  /** The address is the hub's, whether the window is seen or not. */
  routeActive: boolean;
  discoveryService: DiscoveryService;
  applicationService: ApplyService;
  onOpenApplication(id: string): void;
  onOpenAuthor(author: ProfileTarget): void;
  /** Where the tiles and formats lead. One without a path is not offered. */
  paths: Partial<Record<WorkHubAction, string>>;
  /**
   * Receives the filters of the search form. Searching leads out of the hub and leaves the hub's
   * own request as it was.
   */
  onExplore(filters: DiscoveryFilters): void;
}

/**
 * Carries no cursor, so the hub's first read asks for the first page.
 */
const firstPath = { opportunity_scope: 'career', work_path: 'career' } as const;

/**
 * The id names the figure in stats, while section names the right that makes the tile open its
 * path. They differ for own_jobs, which follows the rights of the jobs section.
 */
const counters = [
  { id: 'own_jobs', section: 'jobs', label: 'Annunci', path: '/Annunci' },
  { id: 'applications', section: 'applications', label: 'Candidature', path: '/Candidature' },
  { id: 'stored_matches', section: 'stored_matches', label: 'Suggerimenti', path: '/SmartMatches' },
] as const;

/** The shell makes it anew for another person or context. */
export default function WorkHubRoute({ runtime }: { runtime: WorkHubRuntime }) {
  // The hooks of the hub live in the child, so none of them runs, and nothing is asked for, before
  // the scope is ready.
  if (!runtime.scope.isReady) return <Loading label="Attendi il profilo attivo…" />;
  return <WorkHubScreen runtime={runtime} />;
}

function useWorkHub(runtime: WorkHubRuntime) {
  const { acting, service, discoveryService, paths, active, routeActive } = runtime;
  // An action with an undefined or empty path is dropped. With paths for agenda alone, the actions
  // become search, agenda and opportunities, as the first and last need no path to be listed.
  const offered = (Object.keys(paths) as WorkHubAction[]).filter((action) => paths[action]);
  const actions = ['search', ...offered, 'opportunities'] as const;
  const [request, setRequest] = useState<WorkHubRequest>(firstPath);
  // Follows request only when a refresh has ended. The two are compared by identity, so they start
  // equal and differ while another request is on its way.
  const [answered, setAnswered] = useState(request);
  const hub = useHubStore({
    ...{ runtime, actions },
    view: 'work',
    read: (assertCurrent) =>
      service.getWorkHub({ ...acting, ...request, limit: discoveryPageSize }, { assertCurrent }),
  });
  // The resource in useHubStore is keyed by the acting profile alone, so a new request must ask
  // for its own refresh. The result of the refresh is not looked at: a read that resolves to false
  // also ends the waiting state.
  useOnChange(request, () => void hub.refresh().then(() => setAnswered(request)));

  const key = JSON.stringify(request);
  const detail = useJobDetail({ service: discoveryService, acting, key, routeActive });
  // Needs the detail from the line above. Until a job is present in the selection the id is
  // undefined, and the activity reads the saved jobs without any marks.
  const activity = useJobActivity({ ...runtime, jobId: detail.selected?.job?.id });
  const isAtRest = !detail.isOpen && !activity.isUnsettled;

  // Reads the hub and the activity side by side and resolves to true only if both report success.
  // It does nothing while the detail is open or a command is unsettled, so neither is disturbed by
  // a reload.
  async function refresh(): Promise<boolean> {
    if (!isAtRest) return false;
    detail.close();
    const read = await Promise.all([hub.refresh(), activity.refresh()]);
    return read.every(Boolean);
  }
  useManualRefreshTarget({
    targetRef: runtime.manualRefreshRef,
    key: runtime.manualRefreshKey,
    enabled: active && isAtRest,
    isCurrent: () => active && isAtRest,
    refresh,
  });
  // Also with an unconfirmed command, which only this screen can send again.
  const isRead = hub.data !== null && !hub.isStale && activity.saved !== null;
  // An uncertain command permits parking whatever has been read. Otherwise the hub must be read
  // and fresh, the saved jobs must be there, and no command or conflict may be pending.
  useParkable(runtime.canParkRef, activity.isUncertain || (isRead && !activity.isUnsettled));

  // Before the first answer the frame is built from an empty record, which leaves out matches and
  // opportunities because no section is known to be readable. The page flag follows the answered
  // request, so it does not change ahead of the list.
  return {
    ...{ hub, activity, detail, refresh, setRequest },
    actions: buildWorkFrame(actions, hub.data ?? {}).actions,
    isFirstPage: !answered.cursor,
    coming: request === answered ? null : request,
  };
}

function WorkHubScreen({ runtime }: { runtime: WorkHubRuntime }) {
  const { hub, activity, detail, actions, coming, isFirstPage, refresh, setRequest } =
    useWorkHub(runtime);
  const { data } = hub;
  const { selected } = detail;
  const { paths, onNavigate } = runtime;
  // Marks the place of the activity notice, to which a refused press on a card scrolls.
  const notice = useRef<HTMLDivElement>(null);
  // Said over the page: the card that was pressed may be anywhere in a long list.
  useOnChange(selected?.phase, () => {
    if (selected?.phase === 'unavailable') toast.error('Questo annuncio non è disponibile.');
  });

  // Comes before the cached copy, so a profile that has lost its access does not see saved content
  // either. The retry reads first and dismisses the refused command only if that read succeeds.
  if (activity.isForbidden) {
    return (
      <div data-persistent-page-ready data-ui-navigation-ready className="p-4">
        <ErrorBox
          onRetry={activity.isSessionClosed ? () => void activity.resetMutation() : undefined}
        >
          Attività non disponibili per il profilo attivo.
        </ErrorBox>
      </div>
    );
  }
  // The copy is there only while no answer exists and the read has not finally failed, so it gives
  // way to the live hub or to the error box below. No hook may be added after these early returns,
  // as React needs the same hooks on every render.
  if (hub.cachedPresentation) return <CachedHubView snapshot={hub.cachedPresentation} />;

  // Opening another job changes the id that the activity works on, so it has to wait until the
  // current command is settled.
  function open(job: ListedJob): void {
    if (!activity.isUnsettled) void detail.open(job);
    else notice.current?.scrollIntoView({ block: 'center' });
  }
  // An undefined value means that the hub has not answered, and a dash that it answered with null.
  // A count of 0 stays 0, because only null or undefined is replaced. Whether a tile can be opened
  // depends on its section, not on its figure.
  const stats = counters.map(({ id, section, label, path }) => ({
    id,
    label,
    value: data ? (data.stats[id] ?? '—') : undefined,
    onOpen: data?.sections[section].can_read ? () => onNavigate(path) : undefined,
  }));
  // The sheet stands outside the inert block, so a stale hub does not disable it. The layout
  // counts as ready after a failed hub read too, since the error box is then its content. While
  // another request is coming, the layout is not told of refreshing, as the opportunities receive
  // the awaited request instead.
  return (
    <>
      {hub.isStale && <StaleHubNotice busy={hub.refreshing} onRetry={() => void hub.refresh()} />}
      <div inert={hub.isStale} aria-busy={hub.refreshing} className="inert:opacity-60">
        <WorkHubLayout
          actions={actions}
          ready={
            hub.readError || (data !== null && (activity.saved !== null || activity.hasFailed))
          }
          refreshing={hub.refreshing && !coming}
          onRefresh={() => void refresh()}
          onAction={(action) => onNavigate(paths[action]!)}
          searchContent={<OpportunitySearchForm value={firstPath} onSearch={runtime.onExplore} />}
          statsContent={
            hub.readError ? (
              <ErrorBox
                unasked
                retryLabel="Riprova attività"
                busy={hub.refreshing}
                onRetry={() => void hub.refresh()}
              >
                Impossibile caricare le attività.
              </ErrorBox>
            ) : (
              <HubStatsTiles items={stats} />
            )
          }
          opportunitiesContent={
            data?.sections.jobs.can_read ? (
              <HubOpportunities
                hub={data}
                coming={coming}
                isFirstPage={isFirstPage}
                disabled={activity.isUnsettled}
                onRequest={setRequest}
                onOpen={open}
              />
            ) : (
              !data && !hub.readError && <OpportunitiesSkeleton />
            )
          }
          savedContent={<SavedJobs activity={activity} onOpen={open} />}
        >
          <div ref={notice} className="empty:hidden">
            {!selected?.job && <JobActivityNotice activity={activity} />}
          </div>
          {selected?.phase === 'loading' && <JobCheckStatus>Verifica annuncio…</JobCheckStatus>}
        </WorkHubLayout>
      </div>
      <JobDetailSheet
        job={selected?.job}
        open={selected?.phase === 'ready'}
        onClose={detail.close}
        onOpenAuthor={runtime.onOpenAuthor}
        footer={
          <>
            <JobActivityNotice activity={activity} />
            <SavedJobsError activity={activity} />
            <JobActivityButtons activity={activity} />
            {selected?.job && (
              <JobApplicationControl
                accountId={runtime.accountId}
                scope={runtime.scope}
                service={runtime.applicationService}
                job={selected.job}
                onOpenApplication={runtime.onOpenApplication}
                onReload={() => detail.open(selected.job)}
              />
            )}
          </>
        }
      >
        <JobExperienceSection job={selected?.job} />
      </JobDetailSheet>
    </>
  );
}
