import { type ReactNode, useState } from 'react';
import { useResource } from '#core/hooks/useResource.ts';
import { keptForms } from '#core/data/keptForms.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey, type ScopeBinding, type ScopeRef } from '#core/identity/scope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { RetryIcon, SendIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { ApplyService, OfferService } from '../adapter/applicationCalls.records.ts';
import type { JobRequest } from '../announcement/job.records.ts';
import { hasFlashEnded, type WorkHours } from '../announcement/workHours.records.ts';
import { applicationMessageLimit } from './jobApplication.records.ts';
import { useApplicationSend } from './useApplicationSend.ts';

export interface JobApplicationControlProps extends ScopeBinding<ScopeRef> {
  /** An `OfferService` with a recipient, else an `ApplyService`. */
  service: ApplyService | OfferService;
  job: Pick<JobRequest, 'id' | 'revision' | 'opportunity_scope'> & WorkHours;
  /** The worker to whom a company offers its own job. */
  recipientId?: string | null;
  onOpenApplication(applicationId: string): void;
  /** Reads the job again: one that was edited since is refused as often as it is sent. */
  onReload(): Promise<void>;
}

/** Stands under a job: applies or offers it once, and from then on leads to that application. */
export function JobApplicationControl(props: JobApplicationControlProps) {
  const { accountId, scope, job, recipientId } = props;
  // A message is written for one job and one reader.
  const key = `application ${accountId} ${scope.context_id} ${job.id} ${recipientId}`;
  return <Control key={key} formKey={key} {...props} />;
}

function Control(props: JobApplicationControlProps & { formKey: string }) {
  const { accountId, scope, service, job, recipientId, formKey, onReload } = props;
  const [epoch, setEpoch] = useState(0);
  const [isReloading, setReloading] = useState(false);
  const form = useKeptForm(formKey, { message: '' });
  const { id: job_request_id, revision: expected_revision, opportunity_scope } = job;
  const origin = contextScopeKey(accountId, scope);
  const eligibility = useResource({
    key: origin && `${origin} ${expected_revision} ${epoch}`,
    read(assertCurrent) {
      const asked = { ...actingOf(props), job_request_id, opportunity_scope };
      return recipientId
        ? (service as OfferService).existingOffer(
            { ...asked, worker_profile_id: recipientId },
            { assertCurrent },
          )
        : (service as ApplyService).existingApplication(asked, { assertCurrent });
    },
  });
  const action = recipientId ? 'offer' : 'apply';
  const sent = useApplicationSend({
    ...props,
    action,
    targetId: job.id,
    epoch,
    onSuccess: () => keptForms.close(formKey),
  });
  const application = sent.application ?? eligibility.value?.application;

  /** Before the job is there, the form would send its old revision. */
  async function reload(): Promise<void> {
    setReloading(true);
    await onReload();
    setReloading(false);
    setEpoch(epoch + 1);
  }

  if (sent.denied) {
    return (
      <ErrorBox
        retryLabel="Aggiorna disponibilità"
        busy={isReloading}
        onRetry={() => void reload()}
      >
        Accesso non disponibile. Riapri l’annuncio dopo aver verificato il profilo attivo.
      </ErrorBox>
    );
  }
  if (sent.storageError) {
    return (
      <ErrorBox unasked onDevice>
        Impossibile recuperare l’invio salvato su questo dispositivo. Verifica le tue candidature
        prima di inviarne un’altra.
      </ErrorBox>
    );
  }

  function nextStep(): ReactNode {
    if (sent.attempt) {
      return (
        <>
          <p className="text-muted">
            È presente un invio da verificare. Riprovando userai gli stessi dati già inviati.
          </p>
          <Button data-retry variant="filled" busy={sent.busy} onClick={() => void sent.send()}>
            {sent.busy ? 'Verifica in corso…' : 'Verifica lo stesso invio'}
          </Button>
        </>
      );
    }
    if (application) {
      return (
        <>
          <Note role="status" tone="green">
            La proposta è registrata. Puoi consultarne i dettagli e la risposta.
          </Note>
          <Button variant="filled" onClick={() => props.onOpenApplication(application.id)}>
            {application.application_type === 'job_offer' ? 'Apri proposta' : 'Apri candidatura'}
          </Button>
        </>
      );
    }
    if (hasFlashEnded(job)) return <Note>Questo Flash è terminato.</Note>;
    if (eligibility.status === 'idle' || eligibility.status === 'loading') {
      return (
        <p role="status" className="py-3 text-center text-muted">
          Verifica della candidatura…
        </p>
      );
    }
    if (!eligibility.value || sent.phase === 'stale') {
      return (
        <>
          <p className="text-muted">Disponibilità da verificare con il profilo attivo.</p>
          <Button icon={RetryIcon} busy={isReloading} onClick={() => void reload()}>
            Aggiorna disponibilità
          </Button>
        </>
      );
    }
    if (!eligibility.value.canSend) {
      return <Note>Non puoi inviare una proposta a questo annuncio con il profilo attivo.</Note>;
    }
    const applyLabel =
      scope.context_type === 'company' ? 'Proponi collaborazione' : 'Invia candidatura';
    return (
      <form
        className="flex flex-col gap-3"
        onSubmit={(event) => {
          event.preventDefault();
          void sent.send({ opportunity_scope, expected_revision, ...form.values });
        }}
      >
        <p className="text-xs text-muted">
          {recipientId
            ? 'Il lavoratore riceverà questa opportunità e il messaggio dell’azienda. Potrà accettare o rifiutare la proposta.'
            : 'Invierai il nome del profilo attivo e il tuo messaggio a chi ha pubblicato l’annuncio.'}
        </p>
        <TextArea
          label="Messaggio facoltativo"
          rows={2}
          maxLength={applicationMessageLimit}
          {...form.field('message')}
        />
        <Button type="submit" variant="filled" icon={SendIcon}>
          {recipientId ? 'Invia proposta' : applyLabel}
        </Button>
      </form>
    );
  }

  return (
    <section
      aria-label={recipientId ? 'Proponi lavoro' : 'Invia candidatura'}
      className="flex w-full flex-col gap-3"
    >
      {sent.message && <ErrorBox>{sent.message}</ErrorBox>}
      {nextStep()}
    </section>
  );
}
