/*
 * Shows one agreement with the steps its reader may take. A redacted one gets a bare receipt, any
 * other the full sheet. A step is first chosen, then confirmed in the footer, and only then handed
 * to onAction. News from others is taken over at once, unless the reader is in the middle of
 * confirming something; then it waits behind a button. Choices are tied to the revision they were
 * made on, so none outlives a change of the agreement.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { entryOf } from '#features/job-publication/rules/values.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  type AgreementAction,
  agreementActionLabels,
  announcementMoved,
  type WorkAgreement,
} from './agreement.records.ts';
import type { AgreementDetail, PaymentDeclaration } from './agreementCalls.records.ts';
import { AgreementDocument } from './AgreementDocument.tsx';
import { AgreementStatusPill } from './AgreementResults.tsx';
import {
  confirmTextOf,
  matchesAgreementFilter,
  paymentMethodLabels,
  paymentMethodsFor,
  scopeLabel,
} from './labels.records.ts';

/**
 * Generic because the outer dialog takes any detail, while the inner one needs an agreement that
 * is not redacted.
 */
interface AgreementDialogProps<Agreement> {
  agreement: Agreement;
  /** What others have made of it since. */
  news: AgreementDetail | null;
  /** Names what is declared of its payment. */
  formKey: string;
  open: boolean;
  /**
   * Holds back printing; the steps are held back by blocked.
   */
  busy: boolean;
  /** No step can be taken now. */
  blocked: boolean;
  /** What became of the last step. */
  notice: ReactNode;
  onClose(): void;
  /** Shows the news in place of what was read. */
  onNews(): void;
  onAction(action: AgreementAction, payment?: PaymentDeclaration): void;
  /** For whoever may draft the terms again that the worker refused. */
  onCorrect?(refused: WorkAgreement): void;
}

/**
 * The check on redacted also narrows the type, which is why the agreement is passed again after
 * the other props.
 */
export function AgreementDialog({ agreement, ...props }: AgreementDialogProps<AgreementDetail>) {
  if (!agreement.redacted) return <AgreementDetailDialog {...props} agreement={agreement} />;
  return (
    <Dialog
      open={props.open}
      onClose={props.onClose}
      title={agreement.title}
      description="I dati personali e il documento non sono più disponibili. Resta solo una ricevuta minima di archivio. Non è una copia dell’accordo originale e non certifica firme o validità legale."
    />
  );
}

const longestReference = 120;
/**
 * Blanks around it do not count towards the four characters: ' ab1 ' has three and is refused.
 */
const isReference = (written: string) =>
  written.trim().length >= 4 && !isTooLong(written, longestReference);

/** Why terms went back to whoever drafted them. A colleague is the worker, in the company's name. */
const correctionTexts = {
  dispute: {
    worker: 'Hai contestato i termini. Il committente può correggerli, poi potrai confermarli.',
    employer: 'Il lavoratore ha contestato i termini. Dopo la correzione dovrà confermarli.',
    colleague:
      'Hai contestato i termini del tuo lavoro. Può correggerli un’altra persona del team, poi potrai confermarli.',
  },
  [announcementMoved]: {
    worker:
      'L’annuncio è cambiato. Il committente può correggere i termini, poi potrai confermarli.',
    employer:
      'L’annuncio è cambiato prima della conferma. Dopo la correzione il lavoratore dovrà confermare i termini.',
    colleague:
      'L’annuncio del tuo lavoro è cambiato. Può correggere i termini un’altra persona del team, poi potrai confermarli.',
  },
};

function AgreementDetailDialog(props: AgreementDialogProps<WorkAgreement>) {
  const { agreement, news, formKey, open, busy, blocked, notice } = props;
  const { onClose, onNews, onAction, onCorrect } = props;
  const { actions, revision, role, status, is_own_work: isOwnWork } = agreement;
  // The legal path decides what may be declared. The first method is the one preselected, and a
  // single one locks the choice.
  const methods = paymentMethodsFor(agreement.terms.legal_path);
  // Keeps the revision along with the action, so that a choice can be recognised as outdated.
  const [choice, setChoice] = useState<{ action: AgreementAction; revision: number } | null>(null);
  // Somebody looks the reference up in another application, and may find this one started anew.
  const form = useKeptForm(formKey, { method: methods[0]!, reference: '' });
  const { method, reference } = form.values;
  const isPayable = actions.includes('report_payment');
  // Once payment can no longer be reported, the draft of it is dropped, or it would turn up again
  // under the same key.
  useEffect(() => {
    if (!isPayable) keptForms.close(formKey);
  }, [isPayable, formKey]);
  // A step chosen at revision 2 lapses when revision 3 is shown, even if that still offers it. The
  // reader has to choose again with the new text in view.
  const isOffered = choice?.revision === revision && actions.includes(choice.action);
  const chosen = isOffered ? choice.action : null;
  const isPayment = chosen === 'report_payment';
  const payment = { payment_method: method, payment_reference: reference.trim() };

  // What somebody confirms stays as they read it, until they ask for the news.
  const isUnconfirmed =
    actions.includes('confirm_terms') && news && matchesAgreementFilter(news.status, 'confirm');
  // News waits while a step is chosen, or while terms are open to confirmation both here and in
  // the news. If the news has left that state, there is nothing left to confirm and it need not
  // wait.
  const isHeld = news !== null && (chosen !== null || isUnconfirmed);
  const isOvertaken = news !== null && !isHeld;
  // Without a dependency list this runs after each render, so onNews has to lead to news being
  // null, or it would be called again.
  useEffect(() => {
    if (isOvertaken) onNews();
  });

  // Stays null when nothing is chosen, which the ?? in the footer relies on to show the steps
  // instead. False would leave the footer without buttons.
  const confirmation = chosen && (
    <div role="group" aria-label="Conferma operazione" className="flex flex-col gap-3">
      <p role="status">{confirmTextOf(chosen, agreement)}</p>
      {isPayment && (
        <>
          <Select label="Metodo usato" disabled={methods.length === 1} {...form.field('method')}>
            {methods.map((value) => (
              <option key={value} value={value}>
                {paymentMethodLabels[value]}
              </option>
            ))}
          </Select>
          <Field
            label="Riferimento del pagamento"
            hint="Da 4 a 120 caratteri. Non inserire IBAN, numeri di carta o dati bancari."
            maxLength={longestReference}
            {...form.field('reference')}
          />
        </>
      )}
      <div className="flex flex-wrap gap-2">
        <Button onClick={() => setChoice(null)}>Annulla</Button>
        <Button
          variant="filled"
          tone={chosen === 'dispute' ? 'red' : 'sky'}
          className="grow"
          disabled={blocked || (isPayment && !isReference(reference))}
          onClick={() => {
            // When offline the choice and the reference stay in place, so the same button can be
            // pressed again later.
            if (tellOffline()) return;
            onAction(chosen, isPayment ? payment : undefined);
            setChoice(null);
          }}
        >
          Conferma dichiarazione
        </Button>
      </div>
    </div>
  );
  const steps = actions.map((action) => (
    <Button
      key={action}
      {...(action === 'dispute' ? { variant: 'plain', tone: 'red' } : { variant: 'filled' })}
      disabled={blocked}
      onClick={() => setChoice({ action, revision })}
    >
      {agreementActionLabels[action]}
    </Button>
  ));

  // A completed agreement needs nothing more from the employer, so the departure is not mentioned
  // there.
  const isLeft = agreement.has_employer_left === true && status !== 'completed';
  // Somebody who works for their own company reads as its employer, but must not be told to
  // correct their own terms.
  const reader = role === 'employer' && isOwnWork ? 'colleague' : role;
  // The last event tells why the terms are back with the employer. Only a dispute or a moved
  // announcement has a text; after another event, or with none at all, no note appears. Nor does
  // it once the employer has left, as nobody is there to correct anything.
  const reason = !isLeft && status === 'pending_employer' && agreement.events.at(-1)?.action;
  const correctionText = reason && entryOf(correctionTexts, reason)?.[reader];
  // The worker's own side sees the note alone. The button hands over this agreement as the refused
  // one, from which the new draft starts.
  const correction = correctionText && (
    <>
      <Note role="status" tone="amber">
        {correctionText}
      </Note>
      {role === 'employer' && !isOwnWork && onCorrect && (
        <Button variant="filled" disabled={blocked} onClick={() => onCorrect(agreement)}>
          Correggi i termini
        </Button>
      )}
    </>
  );

  // Its only button would else be the one for disputes.
  const isAhead = status === 'accepted' && actions.join() === 'dispute';

  // The footer appears when there is a step, a correction or a departed employer to tell of. The
  // confirmation takes the place of the steps, so no second step can be chosen beside it.
  return (
    <Sheet
      editor
      {...{ open, onClose }}
      className="ql-agreements-sheet"
      height={92}
      title="Scheda d’incarico"
      description={
        <>
          <span className="mb-2 block">
            {agreement.title} · {scopeLabel(agreement.opportunity_scope)}
          </span>
          <AgreementStatusPill status={agreement.status} />
        </>
      }
      footer={
        (actions.length > 0 || correction || isLeft) && (
          <div className="flex w-full flex-col gap-2">
            {notice}
            {correction}
            {isLeft && (
              <Note tone="amber">
                Chi ti ha affidato il lavoro ha lasciato Quillorant: sentitevi direttamente.
                {actions.includes('confirm_payment') && ' Quando ricevi la somma, confermala qui.'}
              </Note>
            )}
            {isHeld && (
              <Note
                role="status"
                tone="amber"
                actions={
                  <Button size="sm" variant="outline" disabled={blocked} onClick={onNews}>
                    Aggiorna accordo
                  </Button>
                }
              >
                L’accordo è cambiato mentre lo leggevi.
              </Note>
            )}
            {isAhead && <Note>Potrai dichiarare concluso il lavoro da quando sarà iniziato.</Note>}
            {confirmation ?? steps}
          </div>
        )
      }
    >
      <AgreementDocument agreement={agreement} canPrint={!busy} />
    </Sheet>
  );
}
