/*
 * Lists the jobs of the work hub, both the opportunities on the chosen path and the saved ones.
 * Neither list reads by itself: HubOpportunities sends a request up and learns through coming that
 * it is under way, while SavedJobs asks the activity to load. During a read of opportunities the
 * old page stays visible, dimmed and inert. Both lists page by cursor, scroll to their top before
 * asking, and offer a way back to the first page.
 */
import { useRef, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { ListedJob } from '../announcement/job.records.ts';
import { JobCard } from '../cards/JobCard.tsx';
import { findWorkPath, type WorkPath } from '../discovery/workPaths.records.ts';
import type { WorkHubReceipt, WorkHubRequest } from './hub.records.ts';
import { SavedJobsError } from './JobActivityControls.tsx';
import type { JobActivity } from './useJobActivity.ts';
import { WorkPathButtons } from './WorkPathButtons.tsx';

interface HubOpportunitiesProps {
  /**
   * The page now shown. Turning pages goes on from its scope and path, not from those of coming.
   */
  hub: WorkHubReceipt;
  /** What is being read in place of the shown page. */
  coming: WorkHubRequest | null;
  isFirstPage: boolean;
  disabled: boolean;
  /**
   * Serves both a change of path and a turn of the page; a request without a cursor asks for the
   * first page.
   */
  onRequest(request: WorkHubRequest): void;
  onOpen(job: ListedJob): void;
}

export function HubOpportunities(props: HubOpportunitiesProps) {
  const { hub, coming, onRequest, onOpen } = props;
  const section = useRef<HTMLElement>(null);
  // Unset until a path is chosen, so the section begins at its natural height. With a section of
  // 1400 pixels in a window of 800 it becomes 800, and it stays so until the next choice.
  const [minHeight, setMinHeight] = useState<number>();
  const path = findWorkPath(hub.work_path);
  // Both lookups return the same object for the same id, so during a turn of the page the two are
  // equal and no change of path is announced.
  const nextPath = findWorkPath(coming?.work_path);
  // The path buttons stand outside the inert part, so a running read has to disable them through
  // this.
  const disabled = props.disabled || coming !== null;

  function choosePath(id: WorkPath['id']): void {
    // Pressing the path already shown sends nothing, even from a later page.
    if (id === path?.id) return;
    // A shorter list would pull the page from under the finger. One window's height prevents it.
    setMinHeight(Math.min(section.current?.offsetHeight ?? 0, window.innerHeight));
    // No cursor goes along, so the new path starts at its first page.
    onRequest({ opportunity_scope: findWorkPath(id)!.scope, work_path: id });
  }

  // Scrolls first, because the new jobs replace the old ones in place and the reader would
  // otherwise be left at the bottom. Without a cursor it returns to the first page.
  function turnTo(cursor?: WorkHubRequest['cursor']): void {
    section.current?.scrollIntoView({ block: 'start' });
    onRequest({ opportunity_scope: hub.opportunity_scope, work_path: path?.id, cursor });
  }

  return (
    <section
      ref={section}
      aria-label="Opportunità"
      aria-busy={coming !== null}
      style={{ minHeight }}
      className="flex scroll-mt-20 flex-col gap-3"
    >
      <SectionHeading
        action={
          <output className="text-xs text-muted">
            {nextPath && nextPath !== path && `Passaggio a ${nextPath.label}…`}
          </output>
        }
      >
        Opportunità
      </SectionHeading>
      <WorkPathButtons value={path?.id} disabled={disabled} onChange={choosePath} />
      <div
        inert={coming !== null}
        className={cx('flex flex-col gap-3 transition-opacity', coming && 'opacity-60')}
      >
        {hub.jobs.length === 0 && (
          <p className="text-muted">Nessuna opportunità disponibile per questo percorso.</p>
        )}
        {hub.jobs.map((job) => (
          <JobCard key={job.id} job={job} onOpen={onOpen} />
        ))}
        {hub.has_more && (
          <Button disabled={disabled} onClick={() => turnTo(hub.next_cursor)}>
            Altre opportunità
          </Button>
        )}
        {!props.isFirstPage && (
          <Button variant="plain" disabled={disabled} onClick={() => turnTo()}>
            Torna alle più recenti
          </Button>
        )}
      </div>
    </section>
  );
}

/**
 * The heading is the real one, so it reads the same once the jobs take the place of the grey
 * blocks.
 */
export const OpportunitiesSkeleton = () => (
  <Loading className="flex flex-col gap-3">
    <SectionHeading>Opportunità</SectionHeading>
    <Skeleton className="h-9" />
    <Skeleton className="h-48" />
    <Skeleton className="h-48" />
  </Loading>
);

export function SavedJobs(props: { activity: JobActivity; onOpen(job: ListedJob): void }) {
  const { activity, onOpen } = props;
  const { saved, isUnsettled } = activity;
  const list = useRef<HTMLDivElement>(null);
  // A null cursor asks for the first page, as the way back does.
  function turnTo(cursor: string | null): void {
    list.current?.scrollIntoView({ block: 'start' });
    activity.loadSaved(cursor);
  }
  // Before the first answer only a small gap is drawn, since it is not yet known whether the list
  // is empty. A failure must get past this line, or its retry button would not appear.
  if (!saved && !activity.hasFailed) return <div className="h-5" />;
  // Jobs read earlier can stand below the error box. Without them the empty message is withheld
  // too, because an undefined length is not 0.
  return (
    <div ref={list} className="flex scroll-mt-32 flex-col gap-3">
      <SavedJobsError activity={activity} />
      {saved?.jobs.length === 0 && (
        <p className="text-muted">Nessun annuncio salvato disponibile.</p>
      )}
      {saved?.jobs.map((job) => (
        <JobCard key={job.id} job={job} onOpen={onOpen} />
      ))}
      {saved?.has_more && (
        <Button disabled={isUnsettled} onClick={() => turnTo(saved.next_cursor)}>
          Altri annunci salvati
        </Button>
      )}
      {!activity.isFirstPage && (
        <Button variant="plain" disabled={isUnsettled} onClick={() => turnTo(null)}>
          Torna ai più recenti
        </Button>
      )}
    </div>
  );
}
