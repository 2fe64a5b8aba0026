/*
 * Lays out one agreement for reading and printing: the snapshot's notice, a grid of facts, longer
 * texts, the history of events and a foldable panel with version, hash and print button. `factsOf`
 * turns the agreement into label and value pairs, which `AgreementDocument` renders in that order,
 * followed by the further terms. It holds no state and sends nothing: what is shown follows from
 * the `agreement` passed in, and `canPrint` merely enables the button.
 */
import { formatDate, formatEuro } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { DocumentIcon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { DetailField } from '../applications/DetailField.tsx';
import {
  agreementActionLabels,
  announcementMoved,
  type WorkAgreement,
} from './agreement.records.ts';
import {
  labelOf,
  legalPathLabels,
  paymentMethodLabels,
  periodUnitLabels,
  sumFacts,
} from './labels.records.ts';

/**
 * Events are named by the action that caused them, so the action labels are reused and two names
 * are added. A new kind of event needs its label here or in `agreementActionLabels`.
 */
const eventLabels = {
  create: 'Scheda creata',
  [announcementMoved]: 'Annuncio cambiato',
  ...agreementActionLabels,
};

/**
 * Writes a value unless it is null, undefined or an empty string. The test is explicit because 0
 * must pass: a `unit_amount` of 0 is still written as an amount, where a truthiness test would
 * drop it.
 */
const given = <T,>(value: T | null | undefined, write: (value: T) => string) =>
  value === null || value === undefined || value === '' ? null : write(value);

/**
 * The order of these keys is the order on screen. Times are joined after empty ones are filtered
 * out: '08:00' and '12:00' give '08:00 – 12:00', while '08:00' alone gives '08:00' without a
 * dangling dash. Names fall back with `||`, so an empty name also gets the generic text.
 */
function factsOf({ terms, worker, employer, document_snapshot: { ccnl } }: WorkAgreement) {
  const unit = labelOf(periodUnitLabels, terms.compensation_period);
  return Object.entries({
    Lavoratore: worker?.name || 'Profilo lavoratore',
    Committente: employer?.name || 'Profilo committente',
    Data: given(terms.date, (day) => formatDate(day, 'long')),
    'Fine periodo': given(terms.date_end, (day) => formatDate(day, 'long')),
    Orario: [terms.time_start, terms.time_end].filter(Boolean).join(' – '),
    Luogo: terms.location,
    'Importo di riferimento': given(terms.unit_amount, (sum) =>
      [formatEuro(sum), unit].filter(Boolean).join(' / '),
    ),
    ...sumFacts(terms),
    Percorso: labelOf(legalPathLabels, terms.legal_path),
    CCNL: ccnl?.name,
    Livello: ccnl?.level,
  });
}

/**
 * `whitespace-pre-line` keeps the line breaks that people typed, and `wrap-anywhere` stops a long
 * unbroken string from widening the sheet.
 */
function Prose({ title, text }: { title: string; text: string | null | undefined }) {
  return (
    <section className="flex flex-col gap-1">
      <SectionHeading level={3}>{title}</SectionHeading>
      <p className="whitespace-pre-line wrap-anywhere">{text}</p>
    </section>
  );
}

interface AgreementDocumentProps {
  agreement: WorkAgreement;
  canPrint: boolean;
}

/** The part of an agreement that is printed. */
export function AgreementDocument({ agreement, canPrint }: AgreementDocumentProps) {
  // An event has no id, so its list key is built from revision, time and action. Further terms are
  // keyed by label, which must therefore differ within one agreement.
  const { terms, notes, events, document_snapshot: snapshot, payment_reference } = agreement;
  return (
    <article className="flex flex-col gap-5">
      {snapshot.notice && <Note>{snapshot.notice}</Note>}
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
        {factsOf(agreement).map(([label, value]) => (
          <DetailField key={label} label={label} value={value} />
        ))}
        {terms.further_terms?.map(({ label, text }) => (
          <DetailField key={label} label={label} value={text} />
        ))}
      </dl>
      {terms.work_description && (
        <Prose title="Descrizione del lavoro" text={terms.work_description} />
      )}
      {notes && <Prose title="Note condivise" text={notes} />}
      <section className="flex flex-col gap-3">
        <SectionHeading
          level={3}
          text="Le date indicano azioni in app. Non certificano firme o movimenti bancari."
        >
          Conferme e dichiarazioni registrate
        </SectionHeading>
        <ol className="flex flex-col gap-2 border-l-2 border-line pl-3">
          {events.map(({ action, at, revision }) => (
            <li key={`${revision} ${at} ${action}`}>
              <b className="font-semibold">{labelOf(eventLabels, action)}</b>{' '}
              <span className="text-muted">· {formatDate(at, 'dateTime')}</span>
            </li>
          ))}
        </ol>
        {payment_reference && (
          <p className="wrap-anywhere">
            Riferimento dichiarato: {payment_reference} ·{' '}
            {labelOf(paymentMethodLabels, agreement.payment_method)}
          </p>
        )}
      </section>
      <Card flush>
        <Disclosure title="Versione della scheda e copia">
          <div className="flex flex-col items-start gap-3 text-xs text-muted">
            <p className="wrap-anywhere">
              {snapshot.version && `Versione: ${snapshot.version} · `}SHA256:{' '}
              {agreement.document_sha256}
            </p>
            <p>
              La copia contiene i termini condivisi e le dichiarazioni delle parti. Non è una
              ricevuta fiscale.
            </p>
            <Button icon={DocumentIcon} disabled={!canPrint} onClick={() => window.print()}>
              Stampa o salva PDF
            </Button>
          </div>
        </Disclosure>
      </Card>
    </article>
  );
}
