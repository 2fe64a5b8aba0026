import { useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { ReportIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { ChatReportReason } from '../sync/replies.records.ts';
import {
  createMessageReportController,
  type ReportOptions,
  type ReportState,
} from './report.controller.ts';

const reasons = {
  spam: 'Spam o truffa',
  harassment: 'Molestie o minacce',
  hate_or_abuse: 'Contenuto offensivo',
  privacy: 'Privacy o dati personali',
  other: 'Altro',
} satisfies Partial<Record<ChatReportReason, string>>;

interface ReportDialogProps extends ReportOptions {
  ready: boolean;
  open: boolean;
  onClose(): void;
}

/** One for each message: closed and opened again, it still holds an unconfirmed report. */
export function MessageReportDialog({ ready, open, onClose, ...options }: ReportDialogProps) {
  const [{ phase, already }, report] = useController<
    ReportState,
    ReturnType<typeof createMessageReportController>
  >(() => createMessageReportController(options), options.messageId);
  const [reason, setReason] = useState<ChatReportReason>('other');
  const [details, setDetails] = useState('');
  const isLocked = !ready || phase !== 'idle';
  const isSending = phase === 'sending';

  return (
    <Sheet
      editor
      open={open}
      onClose={() => !isSending && onClose()}
      title={
        <span className="flex items-center gap-2">
          <ReportIcon className="text-danger" />
          Segnala messaggio
        </span>
      }
      description="La segnalazione viene inviata alla moderazione."
      footer={
        <>
          <Button disabled={isSending} onClick={onClose}>
            Chiudi segnalazione
          </Button>
          {phase !== 'success' && (
            <Button
              variant="filled"
              disabled={isLocked}
              onClick={() => void report.send(reason, details)}
            >
              Invia segnalazione
            </Button>
          )}
        </>
      }
    >
      <section aria-label="Segnalazione messaggio" className="flex flex-col gap-4">
        <Note>
          La moderazione potrà esaminare questo messaggio. Non inviare altri dati personali nei
          dettagli.
        </Note>
        {phase === 'success' ? (
          <Note role="status" tone="green">
            {already
              ? 'Questo profilo ha già segnalato il messaggio.'
              : 'Segnalazione inviata alla moderazione.'}
          </Note>
        ) : (
          <>
            <Select
              label="Motivo"
              aria-label="Motivo segnalazione"
              value={reason}
              disabled={isLocked}
              onChange={({ target }) => setReason(target.value as ChatReportReason)}
            >
              {Object.entries(reasons).map(([value, label]) => (
                <option key={value} value={value}>
                  {label}
                </option>
              ))}
            </Select>
            <TextArea
              label="Dettagli facoltativi"
              aria-label="Dettagli segnalazione"
              maxLength={1000}
              value={details}
              disabled={isLocked}
              onChange={({ target }) => setDetails(target.value)}
            />
          </>
        )}
        {isSending && <output className="text-muted">Invio della segnalazione…</output>}
        {phase === 'error' && (
          <ErrorBox retryLabel="Riprova segnalazione" onRetry={() => void report.retry()}>
            Invio non confermato.
          </ErrorBox>
        )}
      </section>
    </Sheet>
  );
}
