/*
 * Shows the outcome of a job search as an error box, skeletons or a page of cards, and brings its
 * start into view when that helps. `JobResults` mounts a fresh section for each phase and
 * generation, the section decides whether to scroll, and `Results` picks the content. Pressing a
 * card, refreshing and turning the page all go back to the `discovery` object, which owns the
 * state.
 */
import { useEffect, useRef } from 'react';
import { counted } from '#core/display/format.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { RetryIcon, SearchIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { buildJobCardData } from '../announcement/cardData.records.ts';
import { JobExtendedCard } from '../cards/JobExtendedCard.tsx';
import { PageNavigation } from '../cards/PageNavigation.tsx';
import type { JobDiscovery } from './useJobDiscovery.ts';
import { findWorkPath } from './workPaths.records.ts';

/**
 * Shared by the skeletons and the cards, so the columns stay the same when the results replace
 * them.
 */
const grid = 'grid grid-cols-1 gap-3 md:grid-cols-2';

/** What the search found, and before that its skeleton. */
export function JobResults({ discovery }: { discovery: JobDiscovery }) {
  // The key remounts the section when loading turns into results or another search begins. Without
  // it the scroll effect would not run again, as `hasStepped` may well be true already.
  return <ResultsInSight key={`${discovery.phase} ${discovery.generation}`} {...{ discovery }} />;
}

/** On a phone the form and the saved searches fill the screen, and nothing would seem to happen. */
function ResultsInSight({ discovery }: { discovery: JobDiscovery }) {
  const { hasStepped, hasArrived } = discovery;
  const section = useRef<HTMLElement>(null);
  useEffect(() => {
    // The first child is the heading, the skeletons or the error box, whichever `Results` has
    // rendered.
    const start = section.current?.firstElementChild;
    // Who comes back to the search of a navigation entry stays where they left it.
    const isAhead = hasArrived && start && start.getBoundingClientRect().top > 0;
    // After a step of the person's own the start is always brought into view. After a mere arrival
    // this happens only if it lies below the top edge: at 900 px it is scrolled to, at -300 px the
    // reader is already past it and stays. With `nearest` nothing moves if it is fully visible.
    if (hasStepped || isAhead) start?.scrollIntoView({ block: 'nearest' });
  }, [hasStepped, hasArrived]);
  return (
    <section
      ref={section}
      className="flex flex-col gap-3 *:first:scroll-mt-20 *:first:scroll-mb-64"
    >
      <Results discovery={discovery} />
    </section>
  );
}

function Results({ discovery }: { discovery: JobDiscovery }) {
  const { phase, data, filters, page, refresh, choose } = discovery;
  // The error is handled before the missing data, since a failed first read has no data either and
  // would otherwise show skeletons forever.
  if (phase === 'error') {
    return (
      <ErrorBox unasked retryLabel="Riprova ricerca" busy={discovery.isReading} onRetry={refresh}>
        Impossibile verificare gli annunci. Riprova con il profilo attivo.
      </ErrorBox>
    );
  }
  if (!data) {
    return (
      <Loading label="Ricerca annunci…" className={grid}>
        <Skeleton className="h-80" />
        <Skeleton className="h-80" />
      </Loading>
    );
  }
  // From here on there is a page, though it may hold no jobs. The heading, the refresh button and
  // the page navigation are rendered in that case too.
  const { jobs, has_more } = data;
  return (
    <>
      <SectionHeading
        text={
          <output>{`${counted(jobs.length, 'annuncio', 'annunci')} in questa pagina · pagina ${page}`}</output>
        }
        action={<IconButton icon={RetryIcon} label="Aggiorna annunci" onClick={refresh} />}
      >
        {findWorkPath(filters.work_path ?? filters.opportunity_scope)?.label}
      </SectionHeading>
      {jobs.length === 0 && (
        <Empty
          icon={SearchIcon}
          title="Nessun annuncio trovato"
          text="Prova a cambiare i filtri."
        />
      )}
      <div className={grid}>
        {jobs.map((job) => (
          <JobExtendedCard
            key={job.id}
            job={job}
            data={buildJobCardData(job)}
            onOpen={({ id }) => choose(id)}
          />
        ))}
      </div>
      <PageNavigation
        label="Pagine delle opportunità"
        page={page}
        hasMore={has_more}
        onPageChange={discovery.turnTo}
      />
    </>
  );
}
