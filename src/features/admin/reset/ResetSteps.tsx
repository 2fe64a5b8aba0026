import { type ReactNode, useState } from 'react';
import { formatDate, formatNumber } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { DeleteIcon, SuccessIcon } from '#ui/icons.ts';
import { useInSight } from '#ui/states/useInSight.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import type { AccountResetController, ResetSnapshot } from './reset.controller.ts';
import { hasEnded, type ResetJob, resetPhrase, type ResetPreview } from './reset.records.ts';

/** For fields whose text must match to the letter. */
export const exactTyping = { autoComplete: 'off', autoCapitalize: 'none', spellCheck: false };

interface StepProps {
  reset: AccountResetController;
  phase: ResetSnapshot['phase'];
  usable: boolean;
}

function Step(props: { title: string; isDone?: boolean; children: ReactNode }) {
  const heading = useInSight<HTMLHeadingElement>(true);
  return (
    <Card as="section" aria-label={props.title} className="flex flex-col gap-3">
      <h2 ref={heading} className="flex items-center gap-2 text-lg font-semibold">
        {props.isDone && <SuccessIcon className="text-green-ink" />}
        {props.title}
      </h2>
      {props.children}
    </Card>
  );
}

export function PlanStep({ plan, reset, phase, usable }: StepProps & { plan: ResetPreview }) {
  const [repeatedId, setRepeatedId] = useState('');
  const [phrase, setPhrase] = useState('');
  const isTyped = repeatedId === plan.target_account_id && phrase === resetPhrase;
  const figures = {
    'Profili lavoratore': plan.workers,
    'File personali': plan.files,
    'Post personali': plan.posts,
    'Collegamenti del profilo': plan.grants,
  };
  return (
    <Step title="Controlla il piano">
      <p className="text-xs break-all text-muted select-text">Account: {plan.target_account_id}</p>
      <div className="grid grid-cols-2 gap-2 md:grid-cols-4">
        {Object.entries(figures).map(([label, value]) => (
          <StatTile
            key={label}
            label={<span className="whitespace-normal">{label}</span>}
            value={formatNumber(value)}
            className="justify-between"
          />
        ))}
      </div>
      <p>
        Saranno rimossi il profilo, i file e gli altri dati personali previsti dalla cancellazione
        dell’account. I dati delle altre persone resteranno protetti. Tutte le sessioni aperte
        dell’account saranno chiuse.
      </p>
      <p className="font-semibold">Conferma entro le {formatDate(plan.expires_at, 'time')}.</p>
      <p className="text-muted">
        Confermando il piano, le modifiche ai dati di questo account verranno bloccate fino alla
        conclusione della procedura.
      </p>
      <Field
        {...exactTyping}
        label="Ripeti l’ID dell’account"
        disabled={!usable}
        value={repeatedId}
        onChange={({ target }) => setRepeatedId(target.value)}
      />
      <Field
        {...exactTyping}
        autoCapitalize="characters"
        label={`Scrivi ${resetPhrase}`}
        disabled={!usable}
        value={phrase}
        onChange={({ target }) => setPhrase(target.value)}
      />
      <Button
        variant="filled"
        tone="red"
        className="sm:self-start"
        disabled={!usable || phase !== 'preview' || !isTyped}
        onClick={() => reset.confirm(repeatedId, phrase)}
      >
        Conferma il piano di reset
      </Button>
    </Step>
  );
}

export function PendingStep({ reset, usable }: StepProps) {
  return (
    <Step title="Reset già richiesto">
      <p>
        Questo account ha una procedura aperta. Riprendi quella esistente per evitare una seconda
        cancellazione.
      </p>
      <Button variant="filled" className="sm:self-start" disabled={!usable} onClick={reset.recover}>
        Riprendi la procedura esistente
      </Button>
    </Step>
  );
}

const jobTexts = {
  complete: [
    'Reset completato',
    'L’accesso è stato conservato. Al prossimo ingresso l’account potrà creare il nuovo profilo.',
  ],
  cancelled: [
    'Reset annullato',
    'La procedura è stata annullata prima della cancellazione. Per azzerare l’account serve una nuova verifica.',
  ],
  open: [
    'Piano confermato',
    'La cancellazione non è ancora completata. Avviala o continua lo stesso lavoro.',
  ],
} as const;

export function JobStep({ job, reset, phase, usable }: StepProps & { job: ResetJob }) {
  const { stage } = job;
  const isOpen = !hasEnded(job);
  const [title, text] = jobTexts[stage === 'complete' || stage === 'cancelled' ? stage : 'open'];
  return (
    <Step title={title} isDone={stage === 'complete'}>
      <p>{text}</p>
      <p className="text-xs text-muted select-text">Riferimento procedura: {job.job_id}</p>
      <div className="flex flex-col gap-2 sm:flex-row sm:flex-wrap">
        {isOpen && (
          <Button
            variant="filled"
            tone="red"
            icon={DeleteIcon}
            disabled={!usable || phase !== 'job'}
            onClick={reset.resume}
          >
            Elimina i dati e completa il reset
          </Button>
        )}
        <Button data-retry variant="outline" disabled={!usable} onClick={reset.status}>
          Verifica il risultato
        </Button>
        {isOpen && (
          <Button data-retry variant="plain" disabled={!usable} onClick={reset.recover}>
            Verifica di nuovo l’autorizzazione
          </Button>
        )}
      </div>
    </Step>
  );
}
