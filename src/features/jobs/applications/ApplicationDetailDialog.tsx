import { type ReactNode, useState } from 'react';
import { backendNow } from '#core/data/backendClock.ts';
import { Button } from '#ui/commands/Button.tsx';
import { MessagesIcon } from '#ui/icons.ts';
import { FullScreen, FullScreenBar } from '#ui/overlays/FullScreen.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { describeTerms } from '../announcement/terms.records.ts';
import { onDaysLeft } from '../announcement/workDays.records.ts';
import {
  applicationStatusLabels,
  applicationStatusText,
  applicationTypeLabel,
  formatApplicationDate,
} from './application.records.ts';
import { ApplicationCounterpartCard } from './ApplicationCounterpartCard.tsx';
import { ApplicationJobSections } from './ApplicationJobSections.tsx';
import { DetailField } from './DetailField.tsx';
import type { ApplicationDecision, JobApplication } from './jobApplication.records.ts';
import { CardSkeletons } from './pieces.tsx';

interface ApplicationDetailDialogProps {
  /** Null while it is being read, and after an error. */
  app: JobApplication | null;
  error: string | null;
  /** A command is on its way. */
  busy: boolean;
  /** An earlier answer must be settled first. */
  locked: boolean;
  commandNotice: ReactNode;
  onClose(): void;
  onRetry(): void;
  onDecision(status: ApplicationDecision): void;
  onChat(): void;
  onProfile?(path: string): void;
}

const subtitles = { sent: 'Inviata dal tuo profilo', received: 'Ricevuta dal tuo profilo' };
const column = 'mx-auto flex w-full max-w-162 flex-col';

export function ApplicationDetailDialog(props: ApplicationDetailDialogProps) {
  const { app, error, commandNotice, onClose, onRetry, onProfile } = props;
  const title = app ? applicationTypeLabel(app) : 'Dettaglio candidatura';
  const subtitle = app ? subtitles[app.direction] : 'Dettagli e prossimi passi';
  const header = <FullScreenBar title={title} text={subtitle} backLabel="Torna alle candidature" />;
  const footer = app && !error && (
    <div className={`${column} gap-2`}>
      {commandNotice}
      <NextStep {...props} app={app} />
    </div>
  );
  return (
    <FullScreen {...{ title, header, footer, onClose }} description={subtitle}>
      <div className={`${column} gap-6 pt-4`}>
        {error && <ErrorBox onRetry={onRetry}>{error}</ErrorBox>}
        {!error && !app && <CardSkeletons label="Caricamento candidatura…" />}
        {!error && app && (
          <>
            <ApplicationCounterpartCard app={app} onProfile={onProfile} />
            <ApplicationJobSections app={app} />
            <Note role="status" tone={app.status === 'accettata' ? 'green' : 'grey'}>
              {applicationStatusText(app)}
            </Note>
            <Activity app={app} />
          </>
        )}
      </div>
    </FullScreen>
  );
}

function Activity({ app }: { app: JobApplication }) {
  const lapsedAt = app.status === 'scaduta' ? app.job.activity_confirmation?.due_at : null;
  const created = formatApplicationDate(app.created_date);
  const changed = formatApplicationDate(app.status_updated_at ?? lapsedAt);
  if (!created && !changed) return null;
  const change = applicationStatusLabels[app.status]?.label ?? 'Stato aggiornato';
  return (
    <section className="flex flex-col gap-3">
      <SectionHeading level={3}>Attività</SectionHeading>
      <dl className="grid grid-cols-2 gap-4">
        <DetailField label="Proposta inviata" value={created} />
        {app.status !== 'in_attesa' && <DetailField label={change} value={changed} />}
      </dl>
    </section>
  );
}

function questionFor(decision: ApplicationDecision, app: JobApplication): string {
  if (decision === 'rifiutata')
    return 'Non accogliere questa proposta? Il destinatario riceverà la risposta. Questa decisione non è reversibile.';
  const consequence = app.chat_available
    ? 'Accettare la proposta? Il destinatario riceverà una notifica e potrete aprire la chat.'
    : 'Accettare la proposta? Il destinatario riceverà la risposta. Non equivale a firmare un accordo.';
  const left = onDaysLeft(app.job, backendNow());
  return left.date === app.job.date
    ? consequence
    : `${consequence} Vale per i giorni che restano: ${describeTerms(left)}.`;
}

function NextStep(props: ApplicationDetailDialogProps & { app: JobApplication }) {
  const { app, busy, locked, onClose, onDecision, onChat } = props;
  const [pending, setPending] = useState<ApplicationDecision | null>(null);
  const isHeld = busy || locked;
  if (app.can_decide && pending) {
    return (
      <div role="group" aria-label="Conferma risposta" className="grid grid-cols-2 gap-2">
        <p role="status" className="col-span-2">
          {questionFor(pending, app)}
        </p>
        <Button disabled={isHeld} onClick={() => setPending(null)}>
          Annulla
        </Button>
        <Button
          variant="filled"
          tone={pending === 'rifiutata' ? 'red' : 'sky'}
          busy={busy}
          disabled={isHeld || (pending === 'accettata' && !app.can_accept)}
          onClick={() => onDecision(pending)}
        >
          Conferma
        </Button>
      </div>
    );
  }
  if (app.can_decide) {
    return (
      <div className="grid grid-cols-2 gap-2">
        <Button disabled={isHeld} onClick={() => setPending('rifiutata')}>
          Rifiuta
        </Button>
        <Button
          variant="filled"
          disabled={isHeld || !app.can_accept}
          onClick={() => setPending('accettata')}
        >
          Accetta
        </Button>
      </div>
    );
  }
  if (app.status !== 'accettata') return <Button onClick={onClose}>Torna alle candidature</Button>;
  return (
    app.can_open_chat && (
      <Button variant="filled" icon={MessagesIcon} busy={busy} disabled={locked} onClick={onChat}>
        Apri chat
      </Button>
    )
  );
}
