/*
 * The owner's whole screen of announcements: notice, page header, tallies, filters, the cards of
 * the current page, page navigation and the detail dialog. Data and actions come from `owned`; a
 * card press calls choose, and the dialog appears once `owned.opened` is set. What the list shows
 * follows from two things, the phase and whether jobs are at hand, so older cards can stay visible
 * during a refresh or after an error.
 */
import { useLayoutEffect, useRef } from 'react';
import { counted, missing } from '#core/display/format.ts';
import { useLinked } from '#core/hooks/useLinked.ts';
import type { JobApplicationsService } from '#features/jobs/adapter/applicationCalls.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { PageNavigation } from '#features/jobs/cards/PageNavigation.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AddIcon, JobsIcon, RetryIcon, SearchIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { OwnedJobDetailDialog } from './OwnedJobDetailDialog.tsx';
import { OwnedJobListItem } from './OwnedJobListItem.tsx';
import { OwnedJobsFilterBar } from './OwnedJobsFilterBar.tsx';
import { activeFilterCount } from './ownedState.records.ts';
import { OwnedJobSkeletons } from './pieces.tsx';
import type { OwnedJobs } from './useOwnedJobs.ts';

interface OwnedJobsListProps {
  owned: OwnedJobs;
  actorName: string | null;
  applications?: JobApplicationsService;
  /** Only for whoever may publish. */
  onCreate?(): void;
  onEdit?(jobId: string): void;
}

export function OwnedJobsList(props: OwnedJobsListProps) {
  const { owned, actorName, applications, onCreate, onEdit } = props;
  const { jobs, phase, page, selected, opened } = owned;
  // A linked job_id is handed to `owned.follow`, with readiness of the list as the condition.
  useLinked('job_id', phase === 'ready', (id) => void owned.follow(id));
  // True for any work under way, including a refresh over visible cards; isPending below is
  // narrower and means there is nothing to show yet. Skeletons depend on the latter, busy marks on
  // the former.
  const isFetching = phase === 'loading' || owned.busy;
  const isPending = phase === 'loading' && !jobs;
  // The first read has generation 1, so the page counts as not ready until that read ends. A later
  // filter change may empty the list again, but with generation 2 or more the page stays ready and
  // shows skeletons inside itself.
  const isReady = !isPending || owned.generation > 1;
  // Set while a chosen announcement is still loading; it announces the check to screen readers and
  // puts the spinner on the matching card.
  const openingId = selected?.phase === 'loading' ? selected.id : null;
  const notice = useInSight<HTMLDivElement>();
  const heading = useRef<HTMLElement>(null);
  const content = useHeightWhile(isPending);
  // Tallies cover the loaded page, not all announcements. `??` lets a true 0 through and gives the
  // placeholder just when no page is loaded.
  const count = (test: (job: JobRequest) => boolean) => jobs?.filter(test).length ?? missing;

  return (
    <Page isReady={isReady}>
      {owned.notice && (
        <Note ref={notice} role="status" tone="green" className="scroll-mt-28">
          {owned.notice}
        </Note>
      )}
      {openingId && (
        <p role="status" className="sr-only">
          Verifica annuncio…
        </p>
      )}
      <PageHeader
        title="I tuoi annunci"
        text={`Opportunità pubblicate come ${actorName || 'profilo attivo'}`}
        actions={
          onCreate && (
            <Button
              size="sm"
              variant="filled"
              icon={AddIcon}
              disabled={isFetching}
              onClick={onCreate}
            >
              Nuovo
            </Button>
          )
        }
      />
      <section aria-label="In questa pagina" className="grid grid-cols-3 gap-2 sm:gap-3">
        <p className="col-span-3 text-xs text-muted">In questa pagina</p>
        <StatTile label="Aperti" value={count((job) => job.status === 'aperta')} />
        <StatTile label="Flash" value={count((job) => job.opportunity_scope === 'flash')} />
        <StatTile label="Carriera" value={count((job) => job.opportunity_scope === 'career')} />
      </section>
      <OwnedJobsFilterBar owned={owned} />

      <section ref={heading} className="flex scroll-mt-28 flex-col gap-3">
        <SectionHeading
          text={
            <span role="status">
              {isPending ? 'Caricamento…' : jobs && describePage(jobs, page, isFetching)}
            </span>
          }
          action={
            <IconButton
              icon={RetryIcon}
              label="Aggiorna annunci"
              busy={isFetching}
              onClick={owned.refresh}
            />
          }
        >
          Le tue opportunità
        </SectionHeading>
        <div ref={content} aria-busy={isFetching} className="flex flex-col gap-3">
          {phase === 'error' && (
            <ErrorBox unasked={!owned.uncertain} onRetry={owned.refresh}>
              <p className="font-semibold">Annunci non disponibili</p>
              {owned.uncertain
                ? 'Esito della chiusura non confermato. Aggiorna gli annunci prima di riprovare.'
                : 'Impossibile verificare gli annunci per il profilo attivo.'}
            </ErrorBox>
          )}
          {isPending && <OwnedJobSkeletons count={3} />}
          {jobs?.length === 0 && <NoJobs owned={owned} onCreate={onCreate} />}
          {jobs?.map((job) => (
            <OwnedJobListItem
              key={job.id}
              job={job}
              disabled={phase !== 'ready' || owned.busy}
              isOpening={job.id === openingId}
              onOpen={() => void owned.choose(job.id)}
            />
          ))}
          {jobs && phase !== 'error' && (
            <PageNavigation
              label="Pagine degli annunci"
              page={page}
              hasMore={owned.hasMore}
              busy={isFetching}
              onPageChange={(next) => {
                // The page is asked for first, then the list heading is brought into view, since
                // the navigation sits below the cards. The optional call tolerates an environment
                // where elements lack scrollIntoView.
                owned.turnTo(next);
                heading.current?.scrollIntoView?.();
              }}
            />
          )}
        </div>
      </section>
      {opened && (
        <OwnedJobDetailDialog key={opened.job.id} {...{ owned, opened, applications, onEdit }} />
      )}
    </Page>
  );
}

/**
 * Takes the length straight from the array as the count. For page 3 during a refresh the text ends
 * in "· pagina 3 · Aggiornamento…".
 */
function describePage({ length: count }: JobRequest[], page: number, isFetching: boolean): string {
  return `${counted(count, 'annuncio', 'annunci')} · pagina ${page}${isFetching ? ' · Aggiornamento…' : ''}`;
}

/** Keeps an element as high as it last was, so that the page does not jump during a search. */
function useHeightWhile(isWaiting: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  // A ref, not state: storing a new height must not cause another render.
  const height = useRef(0);
  // No dependency list, so it runs after every render, and as a layout effect before the browser
  // paints, so the collapsed height is never seen.
  useLayoutEffect(() => {
    const element = ref.current!;
    // The reserve is lifted before measuring; otherwise offsetHeight would include it and the list
    // could never shrink. If 900 was measured last, waiting sets 900px; once three short cards
    // arrive, the reserve goes and their own height is stored. Before any measurement the reserve
    // is 0px.
    element.style.minHeight = isWaiting ? `${height.current}px` : '';
    if (!isWaiting) height.current = element.offsetHeight;
  });
  return ref;
}

/**
 * Picks the reason for an empty page, and the order matters: filters first, then a page past the
 * first, and last the case of having no announcements. Testing the last one earlier would tell an
 * owner with filtered-out jobs that there are none.
 */
function NoJobs({ owned, onCreate }: Pick<OwnedJobsListProps, 'owned' | 'onCreate'>) {
  const noResults = { icon: SearchIcon, title: 'Nessun risultato in questa pagina' };
  // A search of blanks does not count as a search, hence the trim.
  if (owned.filters.search.trim() || activeFilterCount(owned.filters) > 0) {
    return (
      <Empty
        {...noResults}
        text="Nessun annuncio corrisponde alla ricerca o ai filtri selezionati."
        action={<Button onClick={owned.resetFilters}>Azzera ricerca e filtri</Button>}
      />
    );
  }
  if (owned.page > 1)
    return (
      <Empty
        {...noResults}
        text="Torna alla pagina precedente per consultare gli annunci caricati."
      />
    );
  return (
    <Empty
      icon={JobsIcon}
      title="Non hai ancora annunci"
      text="Quando pubblichi un’opportunità, la ritrovi qui pronta da gestire."
      action={
        onCreate && (
          <Button disabled={owned.phase === 'loading'} onClick={onCreate}>
            Pubblica il primo annuncio
          </Button>
        )
      }
    />
  );
}
