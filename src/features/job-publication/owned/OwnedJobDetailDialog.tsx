/*
 * Shows one of the owner's jobs in a sheet, with its facts and the actions its state allows: edit,
 * confirm as active, close. `owned` carries the operations and the busy flag, while `opened`
 * carries the job together with the outcome of the last action. Confirming can leave an error or a
 * pending attempt in `opened`, which `ConfirmationOutcome` shows with a way forward. Closing goes
 * through `ClosingQuestion` first. Apart from whether that question is open, no state is kept
 * here.
 */
import { useState } from 'react';
import { formatDate } from '#core/display/format.ts';
import type { JobApplicationsService } from '#features/jobs/adapter/applicationCalls.records.ts';
import { formatJobPay, payWarning } from '#features/jobs/announcement/labels.records.ts';
import { SpecificRequirementsList } from '#features/jobs/announcement/SpecificRequirementsList.tsx';
import { hasFlashEnded } from '#features/jobs/announcement/workHours.records.ts';
import { JobConditionsSummary } from '#features/jobs/cards/JobConditionsSummary.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { EditIcon, FlashIcon, JobsIcon, SuccessIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { ClosingQuestion } from './ClosingQuestion.tsx';
import { OwnedJobContract, OwnedJobFacts } from './OwnedJobFacts.tsx';
import {
  isConfirmationDue,
  isReadyForConfirmation,
  ownedJobStatus,
} from './ownedJobLabels.records.ts';
import { canAct, type OpenedJob } from './ownedState.records.ts';
import type { OwnedJobs } from './useOwnedJobs.ts';

interface DetailProps {
  owned: OwnedJobs;
  opened: OpenedJob;
  /**
   * Passed down untouched to the closing question, which can name who waits only if it has this
   * service.
   */
  applications?: JobApplicationsService;
}

/**
 * The footer offers editing only to someone who manages the job and where `onEdit` is given;
 * otherwise it shows the status in words. The confirmation and closing actions do not depend on
 * `onEdit`.
 */
export function OwnedJobDetailDialog({
  owned,
  opened,
  applications,
  onEdit,
}: DetailProps & { onEdit?(jobId: string): void }) {
  const { job } = opened;
  const isFlash = job.opportunity_scope === 'flash';
  const status = ownedJobStatus(job.status).label;
  // The buttons stay while the close runs: one of them says so.
  const isManaged = canAct(opened) || opened.phase === 'closing';
  // Counting 'closing' as managed also keeps `OtherActions` mounted, and with it the open question
  // whose button shows the progress. Without that, the question would vanish as soon as the close
  // began.
  return (
    <Sheet
      title={job.title || 'Annuncio senza titolo'}
      description={formatJobPay(job)}
      onClose={() => void owned.choose(null)}
      footer={
        isManaged && onEdit ? (
          <Button
            variant="filled"
            icon={EditIcon}
            className="grow"
            disabled={owned.busy}
            onClick={() => onEdit(job.id)}
          >
            Modifica
          </Button>
        ) : (
          <p className="grow rounded-md bg-sunken p-3 text-center font-semibold text-muted">
            {status}
          </p>
        )
      }
    >
      <div className="flex flex-col gap-5">
        <div className="flex gap-2">
          <StatusPill tone="sky" icon={isFlash ? FlashIcon : JobsIcon}>
            {isFlash ? 'Lavoro Flash' : 'Carriera'}
          </StatusPill>
          <StatusPill tone={job.status === 'aperta' ? 'green' : 'grey'}>{status}</StatusPill>
        </div>
        <ConfirmationOutcome owned={owned} opened={opened} />
        <OwnedJobFacts job={job} />
        {isManaged && isConfirmationDue(job) && <ConfirmationDue opened={opened} />}
        {job.description && (
          <section className="flex flex-col gap-1">
            <SectionHeading level={3}>Il lavoro</SectionHeading>
            <p className="whitespace-pre-line wrap-anywhere">{job.description}</p>
          </section>
        )}
        <OwnedJobContract job={job} />
        <JobConditionsSummary job={job} />
        <SpecificRequirementsList value={job.specific_requirements} />
        {isManaged && <OtherActions {...{ owned, opened, applications }} />}
      </div>
    </Sheet>
  );
}

/**
 * Appears when the last action left an error or a confirmation is still pending. A pending
 * confirmation alone is described by `waiting`, in different words while a request is running.
 */
function ConfirmationOutcome({ owned, opened }: DetailProps) {
  const { actionError, pendingConfirmation } = opened;
  // Called before the early return, because hooks must run in the same order at each render.
  const ref = useInSight<HTMLDivElement>();
  if (!actionError && !pendingConfirmation) return null;
  const waiting = owned.busy
    ? 'Conferma in corso…'
    : 'Un invio precedente attende verifica. Riprovare lo stesso invio non duplica la conferma.';
  // Marks each action but the discarding one as a retry, by comparing the function itself. The `||
  // undefined` leaves the attribute off instead of writing 'false'. A wrapped
  // `discardConfirmation` would no longer be recognised.
  const action = (label: string, act: () => Promise<void>) => (
    <Button
      data-retry={act !== owned.discardConfirmation || undefined}
      size="sm"
      variant="outline"
      busy={owned.busy}
      onClick={() => void act()}
    >
      {label}
    </Button>
  );
  // Gives at most one button, the first that applies. With a pending confirmation but `can_manage`
  // false, the first line yields false and 'Rileggi annuncio' is next if `needsReload` is set.
  // Discarding comes last, so it is offered only when neither repeating nor reading again is. If
  // none applies, the note has no button.
  const actions =
    (pendingConfirmation &&
      opened.can_manage &&
      action('Riprova la stessa conferma', owned.confirmActive)) ||
    (opened.needsReload && action('Rileggi annuncio', () => owned.choose(opened.job.id))) ||
    (opened.isStuck && action('Scarta il tentativo salvato', owned.discardConfirmation));
  // An error text takes precedence over the waiting text, even while a confirmation is pending.
  return (
    <Note ref={ref} role="alert" tone="amber" actions={actions}>
      {actionError ?? waiting}
    </Note>
  );
}

/** Saving publishes it anew, also where the pay stays as it is. */
function NotReady({ job }: Pick<OpenedJob, 'job'>) {
  return (
    <>
      <p>{payWarning(job)}</p>
      <p className="font-semibold">Prima completa le condizioni tramite Modifica.</p>
      <p>Quando salvi, l’annuncio è confermato.</p>
    </>
  );
}

/**
 * Explains a due confirmation but has no button itself: confirming is done in `OtherActions`. What
 * is still missing before the job can be confirmed is added at the end.
 */
function ConfirmationDue({ opened: { job, is_paused } }: Pick<DetailProps, 'opened'>) {
  // Checked first, because a Flash that has ended is to be reused with new dates, and the advice
  // on confirming would mislead.
  if (hasFlashEnded(job)) {
    return (
      <Note tone="amber" title="Questo Flash è terminato">
        Riutilizza l’annuncio e indica nuove date per pubblicarlo di nuovo.
      </Note>
    );
  }
  // Confirmation data may be absent; the line with the expiry is then left out.
  const dueAt = job.activity_confirmation?.due_at;
  return (
    <Note tone="sky" title="Conferma la disponibilità">
      <p>
        {is_paused
          ? 'L’annuncio è nascosto finché l’azienda è in pausa. Se lo confermi, poi torna nella ricerca.'
          : 'La conferma mantiene l’opportunità visibile alle persone interessate.'}
      </p>
      {dueAt && <p>Valida fino al {formatDate(dueAt, 'dateTime')}</p>}
      {!isReadyForConfirmation(job) && <NotReady job={job} />}
    </Note>
  );
}

/**
 * Both buttons are disabled while an operation runs, and confirming also needs a job that is ready
 * for it. The reason it is not ready is shown here only when no confirmation is due, since
 * `ConfirmationDue` gives it otherwise.
 */
function OtherActions({ owned, opened, applications }: DetailProps) {
  const { busy } = owned;
  const isReady = isReadyForConfirmation(opened.job);
  // The first press on 'Chiudi annuncio' only opens the question; `owned.close` runs from its own
  // button. Keeping the job sets this back to false, which removes the question, so asking again
  // mounts a new one.
  const [isAsking, setIsAsking] = useState(false);
  return (
    <section className="flex flex-col gap-2">
      <SectionHeading level={3}>Altre azioni</SectionHeading>
      <Button
        icon={SuccessIcon}
        disabled={busy || !isReady}
        onClick={() => void owned.confirmActive()}
      >
        Conferma attivo
      </Button>
      {/* While a confirmation is due, its own box says so. */}
      {!isReady && !isConfirmationDue(opened.job) && (
        <div className="text-center text-xs text-muted">
          <NotReady job={opened.job} />
        </div>
      )}
      <Button tone="red" disabled={busy} onClick={() => setIsAsking(true)}>
        Chiudi annuncio
      </Button>
      {isAsking && (
        <ClosingQuestion
          jobId={opened.job.id}
          owner={owned.owner!}
          applications={applications}
          busy={busy}
          onKeep={() => setIsAsking(false)}
          onClose={() => void owned.close()}
        />
      )}
    </section>
  );
}
