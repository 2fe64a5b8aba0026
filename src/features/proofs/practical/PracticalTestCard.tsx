/*
 * Shows one practical test with its terms, texts and state, and offers the step that the viewer
 * may take now. Side and status choose the form: a worker answers a proposed test and hands in an
 * accepted one, while a company manager judges a submitted one. The card sends nothing itself. It
 * passes `tests` on to the forms, which send their commands through it.
 */
import type { ReactNode } from 'react';
import { formatEuro } from '#core/display/format.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { JobsIcon, PayIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  practicalOutcome,
  practicalOutcomeLabels,
  type PracticalTest,
  practicalTestStatusLabels,
} from './practicalTest.records.ts';
import { restOf } from './testCommands.records.ts';
import { ResponseForm, ReviewForm, SubmissionForm } from './TestStepForms.tsx';
import type { PracticalTests } from './usePracticalTests.ts';

/**
 * Amber marks the two states in which someone has to act: the worker on a proposal, the company on
 * a submission.
 */
const tones = {
  proposed: 'amber',
  accepted: 'sky',
  declined: 'grey',
  submitted: 'amber',
  reviewed: 'grey',
  verified: 'green',
} as const;

const sourceHeadings = {
  need: 'Ricerca collegata',
  job: 'Annuncio collegato',
  project: 'Progetto collegato',
};

/**
 * A prohibited use returns before any amount is formatted, so no compensation is shown for it.
 * Every policy other than 'prohibited' and 'paid_use_agreed' reads as proposed, with its amount.
 */
function commercialTerms(test: PracticalTest): string {
  const { commercial_use_policy: policy, commercial_use_compensation: amount } = test;
  if (policy === 'prohibited') return 'Uso commerciale vietato';
  const use =
    policy === 'paid_use_agreed' ? 'Uso commerciale accettato' : 'Uso commerciale proposto';
  return `${use} · compenso ${formatEuro(amount)}`;
}

interface PracticalTestCardProps {
  test: PracticalTest;
  tests: PracticalTests;
  side: ContextType;
  canManage: boolean;
  /** The person's own, who may look at it for their company but not judge it. */
  isOwn: boolean;
}

export function PracticalTestCard({ test, tests, side, canManage, isOwn }: PracticalTestCardProps) {
  const { status, review_outcome } = test;
  const isWorker = side === 'worker';
  // This alone does not open the review form. The markup below also looks at `isOwn`, and shows a
  // note instead of the form to a person whose own work would be judged.
  const mayReview = !isWorker && canManage && status === 'submitted';
  // True when `SubmissionForm` will show a notice and refuse to send. If the source is gone as
  // well, the box about it is left out, because it would say that accepted work remains available
  // right above a form that cannot be sent.
  const isStopped = isWorker && status === 'accepted' && restOf(test) !== null;
  // The outcome is tested before the lookup, so a missing or unknown one gives an empty label and
  // not 'undefined' in the heading of the review.
  const outcome = practicalOutcome(review_outcome) ? practicalOutcomeLabels[review_outcome] : '';
  return (
    <Card as="article" aria-label={test.title} className="flex flex-col gap-3 wrap-anywhere">
      <header className="flex flex-col gap-1">
        <div className="flex items-center justify-between gap-3">
          <p className="truncate text-xs font-semibold text-muted">
            {isWorker ? test.company_name || 'Azienda' : test.worker_name || 'Professionista'}
          </p>
          <StatusPill tone={tones[status]}>{practicalTestStatusLabels[status]}</StatusPill>
        </div>
        <h3 className="text-base font-semibold">{test.title}</h3>
        <p className="text-muted">
          {test.skill_name} · {test.expected_duration_minutes} minuti
        </p>
      </header>
      <Passage title="Obiettivo">{test.objective}</Passage>
      <Passage title="Istruzioni">{test.instructions}</Passage>
      {test.source_reference && (test.source || !isStopped) && <Opportunity source={test.source} />}
      <p className="flex items-center gap-2 text-muted">
        <PayIcon className="size-4 shrink-0" />
        {commercialTerms(test)}
      </p>
      {test.worker_response_note && (
        <Passage title="Risposta del lavoratore: ">{test.worker_response_note}</Passage>
      )}
      {isWorker && status === 'proposed' && <ResponseForm test={test} tests={tests} />}
      {isWorker && status === 'accepted' && <SubmissionForm test={test} tests={tests} />}
      {test.submission_text && <Passage title="Consegna ricevuta">{test.submission_text}</Passage>}
      {mayReview && !isOwn && <ReviewForm test={test} tests={tests} />}
      {mayReview && isOwn && <Note>La consegna è tua: può valutarla un altro del team.</Note>}
      {test.review_note && (
        <Passage title={`Revisione umana: ${outcome}`}>{test.review_note}</Passage>
      )}
      {status === 'verified' && (
        <Note tone="green">
          Prova verificata. Il lavoratore può collegarla alle competenze e scegliere i consensi in
          Prove delle competenze. La verifica non autorizza automaticamente il Radar.
        </Note>
      )}
    </Card>
  );
}

/**
 * The `whitespace-pre-line` class keeps the line breaks that people typed, which HTML would
 * otherwise fold into spaces.
 */
function Passage({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div>
      <h4 className="text-xs font-semibold text-muted">{title}</h4>
      <p className="whitespace-pre-line">{children}</p>
    </div>
  );
}

/**
 * The card renders this only for a test with a `source_reference`, so a missing source means that
 * the linked opportunity can no longer be shown, not that there never was one. A changed source
 * still appears, in amber and with a request to check it.
 */
function Opportunity({ source }: Pick<PracticalTest, 'source'>) {
  return (
    <section aria-label="Opportunità della prova">
      {source ? (
        <Note
          tone={source.changed ? 'amber' : 'grey'}
          icon={JobsIcon}
          title={`${sourceHeadings[source.type]} · ${source.title}`}
        >
          <p className="whitespace-pre-line">{source.description}</p>
          {source.changed && (
            <p className="mt-2 font-semibold">
              Opportunità aggiornata. Verifica i dati correnti prima di rispondere.
            </p>
          )}
        </Note>
      ) : (
        <Note>
          Opportunità non più disponibile. Il lavoro già accettato, la consegna e la revisione della
          prova restano disponibili ai partecipanti.
        </Note>
      )}
    </section>
  );
}
