/*
 * Lets a user report one message to moderation, with the draft and the sent command kept under the
 * same key. Edits go to the kept form; sending hands a snapshot of it to the held command, whose
 * status then drives the lock, the progress line, the retry notice and the error box. A finished
 * command stores the reply, closes the kept form and swaps the fields for a confirmation.
 */
import { useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { keptForms } from '#core/data/keptForms.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { ReportIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { ChatReportReason } from '../sync/replies.records.ts';
import type { ChatService } from '../sync/services.records.ts';
import type { ActionBinding } from './messageCommands.controller.ts';

const longestDetails = 1000;
/**
 * Object.entries turns this map into the select options, in this order. `satisfies` rejects a key
 * that is not a ChatReportReason, while Partial lets the list offer fewer reasons than the type
 * has. Keep 'other' here: the form starts with it.
 */
const reasons = {
  spam: 'Spam o truffa',
  harassment: 'Molestie o minacce',
  hate_or_abuse: 'Contenuto offensivo',
  privacy: 'Privacy o dati personali',
  other: 'Altro',
} satisfies Partial<Record<ChatReportReason, string>>;

interface ReportDialogProps {
  service: Pick<ChatService, 'reportContent'>;
  binding: ActionBinding;
  messageId: string;
  /**
   * While false, the fields and the send button are disabled; closing still works.
   */
  ready: boolean;
  open: boolean;
  onClose(): void;
}

/** One for each message: closed and opened again, it still holds an unconfirmed report. */
export function MessageReportDialog({ ready, open, onClose, ...about }: ReportDialogProps) {
  const { service, binding, messageId } = about;
  const { accountId, chat } = binding;
  // Account, context and message are all part of the key, so a draft for one message does not turn
  // up under another message or account. JSON keeps the parts apart: ["a b","c"] and ["a","b c"]
  // give different keys, which a plain join with spaces would not.
  const key = JSON.stringify(['message report', accountId, chat.context_id, messageId]);
  const form = useKeptForm(key, { reason: 'other' as ChatReportReason, details: '' });
  const { reason, details } = form.values;
  // Null until a report is done. Once set, the fields and the send button are no longer rendered,
  // and the reply decides which of the two confirmations appears.
  const [received, setReceived] = useState<{ already_reported: boolean } | null>(null);
  const report = useHeldCommand({
    keptAs: key,
    outlivesPage: true,
    send: (command: Parameters<typeof service.reportContent>[0]) =>
      service.reportContent(command, { expectedAccountId: accountId }),
    onSettled(outcome) {
      // Every other end returns before the kept form is closed, so the chosen reason and the text
      // are still there for another attempt.
      if (outcome.end !== 'done') return;
      setReceived(outcome.reply);
      keptForms.close(key);
    },
  });
  // Blocks both ways of closing, the sheet's own and the footer button, until the status moves on.
  const isSending = report.status === 'sending';
  const isLocked = !ready || report.isLocked;
  // While a command is held, the fields show its content and not the form's, so the screen matches
  // what was given to send. Held details are trimmed: a typed "  insulti " then reads "insulti".
  const shown = report.held ?? { reason, details };
  // Takes the text as typed, before send() trims it, and counts with the same function as the text
  // area, so the counter and the disabled button follow one measure.
  const isLong = isTooLong(details, longestDetails, characterCount);

  function send(): void {
    // Stops before a command is given, so nothing is held and the form stays as it was.
    if (tellOffline()) return;
    const content = { content_type: 'message', content_id: messageId } as const;
    void report.give({ ...chat, ...content, reason, details: details.trim() });
  }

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
          {!received && (
            <Button variant="filled" disabled={isLocked || isLong} onClick={send}>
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
        {received ? (
          <Note role="status" tone="green">
            {received.already_reported
              ? 'Questo profilo ha già segnalato il messaggio.'
              : 'Segnalazione inviata alla moderazione.'}
          </Note>
        ) : (
          <>
            <Select
              label="Motivo"
              aria-label="Motivo segnalazione"
              value={shown.reason}
              disabled={isLocked}
              onChange={({ target }) => form.change({ reason: target.value as ChatReportReason })}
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
              maxLength={longestDetails}
              countOf={characterCount}
              value={shown.details ?? ''}
              disabled={isLocked}
              onChange={({ target }) => form.change({ details: target.value })}
            />
          </>
        )}
        {isSending && <output className="text-muted">Invio della segnalazione…</output>}
        {report.status === 'unknown' && (
          <CommandNotice retryLabel="Riprova segnalazione" onRetry={report.repeat}>
            Invio non confermato.
          </CommandNotice>
        )}
        {report.status === 'refused' && (
          <ErrorBox>Segnalazione non accettata: il messaggio potrebbe non esserci più.</ErrorBox>
        )}
      </section>
    </Sheet>
  );
}
