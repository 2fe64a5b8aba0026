import type { ScopeBinding, ScopeRef } from '#core/identity/scope.ts';
import { needsVerification } from '#features/job-publication/owned/ownedJobLabels.records.ts';
import { useOwnedJobs } from '#features/job-publication/owned/useOwnedJobs.ts';
import { cx } from '#ui/cx.ts';
import { Select } from '#ui/forms/Select.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { OfferService } from '../adapter/applicationCalls.records.ts';
import type { OwnedJobsFilters, OwnedJobsService } from '../adapter/ownedJobs.records.ts';
import type { JobRequest } from '../announcement/job.records.ts';
import { formatJobPay } from '../announcement/labels.records.ts';
import { JobConditionsSummary } from '../cards/JobConditionsSummary.tsx';
import { hasFlashEnded } from '../announcement/workHours.records.ts';
import { PageNavigation } from '../cards/PageNavigation.tsx';
import { JobApplicationControl } from './JobApplicationControl.tsx';
import { CardSkeletons } from './pieces.tsx';

export interface OwnJobPickerProps extends ScopeBinding<ScopeRef> {
  recipientId: string;
  service: OfferService;
  ownedService: OwnedJobsService;
  opportunityScope?: OwnedJobsFilters['scope'];
  onOpenApplication(applicationId: string): void;
}

/** Why nobody can be offered it: its recipient could not open it. */
function whyNotOffered(job: JobRequest): string | null {
  if (job.status !== 'aperta') return 'Chiuso';
  if (hasFlashEnded(job)) return 'Terminato';
  return needsVerification(job) ? 'Da riconfermare' : null;
}

export function OwnJobPicker(props: OwnJobPickerProps) {
  const { ownedService, opportunityScope: initialScope = 'all', ...control } = props;
  const { accountId, scope } = props;
  const owned = useOwnedJobs({ accountId, scope, service: ownedService, initialScope });
  const { jobs, selected, opened } = owned;
  if (owned.phase === 'error')
    return (
      <ErrorBox unasked onRetry={owned.refresh}>
        Annunci non disponibili con il profilo attivo.
      </ErrorBox>
    );
  if (owned.phase !== 'ready' || !jobs)
    return <CardSkeletons label="Caricamento dei tuoi annunci…" />;
  if (!owned.canManage)
    return <Note>Per proporre un lavoro serve un membro autorizzato dell’azienda.</Note>;

  const chosenId = selected?.phase === 'loading' ? selected.id : opened?.job.id;
  const isOffered = opened?.can_manage && !whyNotOffered(opened.job);
  return (
    <>
      {initialScope === 'all' ? (
        <Select
          label="Percorso"
          value={owned.filters.scope}
          onChange={({ target }) => owned.setFilter('scope', target.value as typeof initialScope)}
        >
          <option value="all">Tutti</option>
          <option value="flash">Lavori Flash</option>
          <option value="career">Carriera</option>
        </Select>
      ) : (
        <SectionHeading level={3}>
          {initialScope === 'flash' ? 'Lavori Flash' : 'Carriera e collaborazioni'}
        </SectionHeading>
      )}
      <div className="flex flex-col gap-2">
        {jobs.map((job) => (
          <button
            key={job.id}
            type="button"
            aria-pressed={job.id === chosenId}
            disabled={whyNotOffered(job) !== null}
            className={cx(
              'ql-press rounded-md border p-3 text-left disabled:opacity-50',
              job.id === chosenId ? 'border-accent bg-sky-tint' : 'border-line bg-surface',
            )}
            onClick={() => job.id !== chosenId && void owned.choose(job.id)}
          >
            <span className="block font-semibold wrap-anywhere">{job.title}</span>
            <span className="block text-xs text-muted">
              {job.opportunity_scope === 'flash' ? 'Lavoro Flash' : 'Carriera'} ·{' '}
              {[formatJobPay(job), whyNotOffered(job)].filter(Boolean).join(' · ')}
            </span>
          </button>
        ))}
        {jobs.length === 0 && (
          <Note>
            Nessun annuncio per questo percorso. Pubblica un annuncio da «I tuoi annunci» prima di
            proporlo.
          </Note>
        )}
      </div>
      <PageNavigation
        nextLabel="Successive"
        label="Pagine annunci da proporre"
        page={owned.page}
        hasMore={owned.hasMore}
        onPageChange={owned.turnTo}
      />
      {selected?.phase === 'loading' && (
        <p role="status" className="text-center text-muted">
          Verifica delle condizioni…
        </p>
      )}
      {opened?.pendingConfirmation && (
        <ErrorBox>Verifica prima la riconferma in sospeso da «I tuoi annunci».</ErrorBox>
      )}
      {isOffered && !opened.pendingConfirmation && (
        <>
          <ChosenJob job={opened.job} />
          <JobApplicationControl
            {...control}
            job={opened.job}
            onReload={() => owned.choose(opened.job.id)}
          />
        </>
      )}
    </>
  );
}

function ChosenJob({ job }: { job: JobRequest }) {
  // It appears below the list, which may fill the sheet.
  const ref = useInSight<HTMLElement>();
  return (
    <section ref={ref} className="flex flex-col gap-3 border-t border-line pt-4">
      <SectionHeading text={`${job.location} · ${formatJobPay(job)}`}>{job.title}</SectionHeading>
      <JobConditionsSummary job={job} />
      <p className="whitespace-pre-line wrap-anywhere">{job.description}</p>
    </section>
  );
}
