/*
 * Shows a company's open jobs as a paged list of cards, with a detail sheet for the opened one.
 * List, phase, page and opened job all belong to `owned`; this block keeps no state and only turns
 * presses into calls on it. While a page loads or after an error, jobs already read stay on screen
 * in a disabled fieldset, so they can be seen but not opened. Skeletons appear only when there is
 * nothing to show yet.
 */
import type { IsCurrent } from '#core/data/currency.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { buildJobCardData } from '#features/jobs/announcement/cardData.records.ts';
import { JobDetailSheet } from '#features/jobs/cards/JobDetailSheet.tsx';
import { JobExtendedCard } from '#features/jobs/cards/JobExtendedCard.tsx';
import { PageNavigation } from '#features/jobs/cards/PageNavigation.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { EditIcon, JobsIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { canAct } from './ownedState.records.ts';
import { OwnedJobSkeletons } from './pieces.tsx';
import type { OwnedJobs } from './useOwnedJobs.ts';

/**
 * Leaving out one of the optional callbacks also removes its button. Having the callback is not
 * always enough: managing also needs `owned.canManage`, and editing needs `canAct` to accept the
 * opened job.
 */
interface CompanyOpenJobsBlockProps {
  owned: OwnedJobs;
  isCurrent: IsCurrent;
  onCreate?(): void;
  onEdit?(jobId: string): void;
  onManage?(): void;
}

export function CompanyOpenJobsBlock({
  owned,
  isCurrent,
  onCreate,
  onEdit,
  onManage,
}: CompanyOpenJobsBlockProps) {
  // `jobs` is independent of `phase`: without it, loading shows skeletons and an error is marked
  // as unasked, while an empty list shows the invitation to publish.
  const { phase, jobs, opened, page, hasMore } = owned;
  // Wraps an action in a handler that checks at the time of the press, not of the render. Paging
  // calls the resulting handler at once, because the page number is known only then. Closing the
  // sheet is not wrapped, so it works even when these checks would refuse.
  const press = (act: () => unknown) => () => {
    // All three must hold: the surroundings are still current, the list is live and the page is
    // visible. Otherwise the press does nothing.
    if (isCurrent() && owned.live() && isDocumentVisible()) act();
  };
  return (
    <section aria-label="Annunci aperti dell’azienda" className="flex flex-col gap-3">
      <SectionHeading
        text="Opportunità, fascia retributiva e inquadramento."
        action={
          owned.canManage &&
          onManage && (
            <Button size="sm" onClick={press(onManage)}>
              Gestisci
            </Button>
          )
        }
      >
        Annunci aperti
      </SectionHeading>
      {phase === 'loading' && !jobs && <OwnedJobSkeletons count={2} />}
      {phase === 'error' && (
        <ErrorBox unasked={!jobs} onRetry={press(owned.refresh)}>
          Non è stato possibile verificare gli annunci.
        </ErrorBox>
      )}
      {jobs?.length === 0 && (
        <Empty
          icon={JobsIcon}
          title="Nessun annuncio aperto al momento"
          text="Le opportunità attive dell’azienda appariranno qui."
          action={
            onCreate && (
              <Button variant="filled" onClick={press(onCreate)}>
                Pubblica un annuncio
              </Button>
            )
          }
        />
      )}
      <fieldset disabled={phase !== 'ready'} className="flex min-w-0 flex-col gap-3 empty:hidden">
        {jobs?.map((job) => (
          <JobExtendedCard
            key={job.id}
            job={job}
            data={buildJobCardData(job)}
            onOpen={press(() => owned.choose(job.id))}
          />
        ))}
      </fieldset>
      <PageNavigation
        label="Pagine annunci del profilo"
        page={page}
        // What follows a page is only known once that page was read again.
        hasMore={hasMore && phase !== 'error'}
        busy={phase === 'loading'}
        onPageChange={(next) => press(() => owned.turnTo(next))()}
      />
      <JobDetailSheet
        job={opened?.job}
        open={opened !== null}
        onClose={() => void owned.choose(null)}
        footer={
          opened &&
          onEdit &&
          canAct(opened) && (
            <Button
              variant="filled"
              icon={EditIcon}
              className="grow"
              onClick={press(() => onEdit(opened.job.id))}
            >
              Modifica annuncio
            </Button>
          )
        }
      />
    </section>
  );
}
