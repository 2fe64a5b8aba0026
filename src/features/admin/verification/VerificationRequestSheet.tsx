/*
 * Shows one verification request in full and lets an administrator decide on it. Starting a review
 * and approving go out at one press; refusing and asking for changes first open a form for the
 * reason, which swaps the footer for confirm and cancel. The typed reason is held by the kept form
 * under a key of the request, while the pending action and the error come from the parent, which
 * sends the decision.
 */
import { isTooLong } from '#core/data/textLength.ts';
import { formatDate } from '#core/display/format.ts';
import {
  maxReviewNoteLength,
  type VerificationDecision,
  type VerificationReviewRequest,
} from '#features/company-management/verification/review.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { legalTitle, publicNameLine, VerificationStatusChip } from './VerificationCards.tsx';

/**
 * Its keys are the decisions that need a reason; `Reason` and `asks` take their types from it.
 */
const placeholders = {
  reject: 'Motivo del rifiuto…',
  needs_changes: "Cosa deve aggiornare l'azienda…",
};

interface Reason {
  mode: keyof typeof placeholders;
  reason: string;
}

interface SheetProps {
  request: VerificationReviewRequest;
  /** The decision that is on its way. */
  pendingAction: string | undefined;
  error: string;
  onDecide(action: VerificationDecision['action'], reason?: string): void;
  onClose(): void;
}

export function VerificationRequestSheet(props: SheetProps) {
  const { request, pendingAction, error, onDecide, onClose } = props;
  // The review leaves the screen with the app, and a reason is often written after a look elsewhere.
  // It was written for the request as it was: a changed one begins without.
  const form = useOpenForm(`verification ${request.id} ${request.updated_date}`);
  const { values, change, field } = useKeptForm<Reason>(form.key, { mode: 'reject', reason: '' });
  // Null while the form is closed, and so the one switch for both the footer and the text area.
  const asked = form.isOpen ? values : null;
  const busy = pendingAction !== undefined;
  // The button of the pending action turns busy and the other is disabled: while `approve` is on
  // its way, `in_review` gets `disabled`.
  const decides = (action: 'in_review' | 'approve') => ({
    busy: pendingAction === action,
    disabled: busy && pendingAction !== action,
    onClick: () => onDecide(action),
  });
  // Sends nothing yet; it sets which decision the reason is for, and the confirm button passes
  // both on.
  const asks = (mode: keyof typeof placeholders) => ({
    disabled: busy,
    onClick: () => change({ mode }),
  });

  // The sheet stays while a decision is on its way. A reason with more than blanks in it hands
  // `onClose` to `form.leave` and does not close at once; otherwise the form is closed before the
  // sheet.
  function close(): void {
    if (busy) return;
    if (values.reason.trim()) return form.leave(onClose);
    form.close();
    onClose();
  }

  // Confirming needs a reason that is neither blank nor too long; it is passed as typed and
  // trimmed when the command is built. With the form closed, a request already in review has three
  // buttons, so approve is both first and third from last and spans the two columns; with four
  // buttons the grid fills two by two.
  const footer = asked ? (
    <div className="grid w-full grid-cols-2 gap-2">
      <Button
        variant="filled"
        tone={asked.mode === 'reject' ? 'red' : 'sky'}
        busy={busy}
        disabled={!asked.reason.trim() || isTooLong(asked.reason, maxReviewNoteLength)}
        onClick={() => onDecide(asked.mode, asked.reason)}
      >
        Conferma
      </Button>
      <Button disabled={busy} onClick={form.close}>
        Annulla
      </Button>
    </div>
  ) : (
    <div className="grid w-full grid-cols-2 gap-2">
      {request.status !== 'in_review' && <Button {...decides('in_review')}>Avvia revisione</Button>}
      <Button variant="filled" className="nth-last-3:first:col-span-2" {...decides('approve')}>
        Approva
      </Button>
      <Button variant="outline" {...asks('needs_changes')}>
        Modifiche
      </Button>
      <Button variant="outline" tone="red" {...asks('reject')}>
        Rifiuta
      </Button>
    </div>
  );

  return (
    <Sheet
      editor
      title={legalTitle(request)}
      description={publicNameLine(request)}
      footer={footer}
      onClose={close}
    >
      <div className="flex flex-col gap-4">
        <div className="flex items-center justify-between gap-3">
          <p className="text-muted">Richiesta del {formatDate(request.created_date)}</p>
          <VerificationStatusChip status={request.status} />
        </div>
        <LegalDetails request={request} />
        {request.notes && (
          <div>
            <h3 className="font-semibold">Note</h3>
            <p className="break-words whitespace-pre-line">{request.notes}</p>
          </div>
        )}
        {request.rejection_reason && (
          <Note tone="amber">Nota precedente: {request.rejection_reason}</Note>
        )}
        {asked && (
          <TextArea
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- it appears at a press, below the fold
            autoFocus
            label="Motivazione"
            rows={3}
            maxLength={maxReviewNoteLength}
            placeholder={placeholders[asked.mode]}
            disabled={busy}
            {...field('reason')}
          />
        )}
        {error && <ErrorBox>{error}</ErrorBox>}
      </div>
    </Sheet>
  );
}

/**
 * Skips empty parts, so no separator is left hanging: `joined(', ', 'Via Roma 1', '', 'Milano')`
 * gives `Via Roma 1, Milano`, and nothing but empty parts gives an empty string.
 */
const joined = (between: string, ...parts: string[]) => parts.filter(Boolean).join(between);

function LegalDetails({ request: data }: { request: VerificationReviewRequest }) {
  const { legal_address, legal_zip, legal_city, legal_province, legal_country } = data;
  // The labels double as React keys, and their order here is the order on screen.
  const details = {
    'Ragione sociale': joined(' · ', data.legal_name, data.legal_form),
    'P.IVA': data.vat_number,
    PEC: data.pec,
    SDI: data.sdi_code,
    ATECO: data.ateco_code,
    'Sede legale': joined(
      ', ',
      legal_address,
      legal_zip,
      legal_city,
      legal_province,
      legal_country,
    ),
    Rappresentante: joined(' — ', data.legal_representative_name, data.legal_representative_role),
  };
  return (
    <div>
      <h3 className="font-semibold">Dati fiscali / legali</h3>
      <dl className="divide-y divide-line">
        {Object.entries(details).map(([label, value]) => (
          <LegalDetailRow key={label} label={label} value={value} />
        ))}
      </dl>
    </div>
  );
}

function LegalDetailRow({ label, value }: { label: string; value: string }) {
  // Leaves out a row with nothing to show, such as an address whose parts are all empty.
  if (!value) return null;
  return (
    <div className="flex gap-3 py-2">
      <dt className="w-30 shrink-0 text-muted">{label}: </dt>
      <dd className="min-w-0 break-words select-text">{value}</dd>
    </div>
  );
}
