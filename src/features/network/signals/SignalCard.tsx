/*
 * Draws one signal as a card: the other side's name, the status, the times it went through, the
 * linked opportunity, and a button for each step it is given. The caller decides which steps there
 * are and carries them out through `onStep`; the card only puts a question before those that end a
 * signal for good. The tables are keyed by status, stamp, step and opportunity type, so a new
 * value in one of these needs an entry here.
 */
import type { Ref } from 'react';
import { formatDate } from '#core/display/format.ts';
import type { Tone } from '#core/display/tone.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { ArchiveIcon, CloseIcon, SendIcon, ShowIcon, SuccessIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  type OpportunitySignal,
  signalKindLabels,
  type SignalSource,
  type SignalStatus,
  signalStatusLabels,
  signalTimeline,
} from './signal.records.ts';
import { awaitsAnswer, type SignalStep } from './signalCommands.records.ts';

const tones: Record<SignalStatus, Tone> = {
  sent: 'sky',
  viewed: 'amber',
  accepted: 'green',
  declined: 'red',
  archived: 'grey',
};

const signalTimestampIcons = {
  sent_at: [SendIcon, 'text-accent'],
  viewed_at: [ShowIcon, 'text-accent'],
  accepted_at: [SuccessIcon, 'text-green-ink'],
  declined_at: [CloseIcon, 'text-red-ink'],
  archived_at: [ArchiveIcon, 'text-accent'],
} as const;

/**
 * Keyed by step, not by status: the step is 'archive' where the status is 'archived'. The entries
 * are spread onto `Button`, and the questions below take their confirm label from here, so both
 * read the same.
 */
const stepButtons = {
  viewed: { children: 'Segna visualizzato', variant: 'outline' },
  accepted: { children: 'Accetta interesse', variant: 'filled' },
  declined: { children: 'Rifiuta interesse', variant: 'outline', tone: 'red' },
  archive: { children: 'Archivia segnale', variant: 'outline' },
} as const;

/** Before what ends a signal for good. One that was answered is only put away. */
function questionBefore(step: SignalStep, { status, worker }: OpportunitySignal) {
  // Declining is asked about whatever the status, unlike archiving below.
  if (step === 'declined') {
    return {
      title: 'Rifiutare l’interesse?',
      text: 'L’azienda lo saprà, e non potrai più accettarlo.',
      confirm: stepButtons.declined.children,
      tone: 'red',
    } as const;
  }
  if (step !== 'archive' || !awaitsAnswer(status)) return null;
  // `worker` is set when a company is looking, so the text says that the named talent will be
  // told. Without it the reader is the talent, and the text speaks of the answer they give up.
  return {
    title: 'Chiudere il segnale senza una risposta?',
    text: worker
      ? `${worker.full_name} lo saprà, e non potrà più rispondere.`
      : 'Non potrai più accettarlo né rifiutarlo, e l’azienda lo vedrà archiviato.',
    confirm: stepButtons.archive.children,
    tone: 'red',
  } as const;
}

interface SignalCardProps {
  ref?: Ref<HTMLDivElement>;
  signal: OpportunitySignal;
  steps: readonly SignalStep[];
  disabled: boolean;
  onStep(step: SignalStep): void;
}

export function SignalCard({ ref, signal, steps, disabled, onStep }: SignalCardProps) {
  // `readSignal` sets either `worker` or `company`, so the heading finds the name of the other
  // side in one of the two.
  const { signal_type, status, worker, company, source } = signal;
  async function take(step: SignalStep): Promise<void> {
    const question = questionBefore(step, signal);
    // A 'viewed' step has no question and goes out at once. A 'declined' one waits for `confirm`,
    // and unless that is agreed to, `onStep` is not called and the signal stays as it was.
    if (!question || (await confirm(question))) onStep(step);
  }
  return (
    <Card ref={ref} as="article" className="flex flex-col gap-3">
      <div className="flex items-start justify-between gap-3">
        <h3 className="min-w-0 font-semibold wrap-break-word">
          {signalKindLabels[signal_type]} · {worker?.full_name ?? company?.name}
        </h3>
        <StatusPill tone={tones[status]}>{signalStatusLabels[status]}</StatusPill>
      </div>
      <ol aria-label="Cronologia del segnale" className="flex flex-col gap-1.5">
        {signalTimeline(signal).map(({ key, label, at }) => {
          const [Icon, colour] = signalTimestampIcons[key];
          return (
            <li key={key} className="flex items-center gap-2">
              <Icon className={cx('size-4 shrink-0', colour)} />
              <span className="grow">{label}</span>
              <time dateTime={at} className="text-xs text-muted tabular-nums">
                {formatDate(at, 'dateTime')}
              </time>
            </li>
          );
        })}
      </ol>
      {source && <LinkedOpportunity {...source} />}
      {steps.length > 0 && (
        <div className="grid gap-2 xs:grid-cols-2">
          {steps.map((step) => (
            <Button
              key={step}
              size="sm"
              {...stepButtons[step]}
              disabled={disabled}
              onClick={() => void take(step)}
            />
          ))}
        </div>
      )}
    </Card>
  );
}

const linkedLabels = {
  need: 'Ricerca collegata',
  project: 'Progetto collegato',
  job: 'Annuncio collegato',
};

/**
 * `changed` does not alter the text: title and description are shown as received and the notice is
 * added below them. Line breaks in the description are kept.
 */
function LinkedOpportunity({ type, title, description, changed }: SignalSource) {
  return (
    <section
      aria-label="Opportunità collegata"
      className="flex flex-col gap-1 rounded-md bg-sunken p-3 wrap-break-word"
    >
      <h4 className="font-semibold">
        {linkedLabels[type]} · {title}
      </h4>
      <p className="whitespace-pre-line">{description}</p>
      {changed && (
        <Note tone="amber">
          Opportunità aggiornata dall’invio. Verifica i dati attuali prima di rispondere.
        </Note>
      )}
    </section>
  );
}
