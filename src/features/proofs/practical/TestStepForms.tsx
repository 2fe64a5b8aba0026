/*
 * Holds the forms that move a practical test on: the worker's answer, the worker's submission and
 * the company's review. Each goes through `useStep`, which keeps the draft, works out the lock and
 * sends the step with the id of the test. Submission and review spread the shared `frame` into a
 * `KeptForm`. The answer has several buttons with different meanings, so it builds its own
 * fieldset and sends on click.
 */
import { isTooLong } from '#core/data/textLength.ts';
import { formatEuro } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { useProofForm } from '../workflow/useProofForm.ts';
import {
  type PracticalOutcome,
  practicalOutcomeLabels,
  type PracticalTest,
  practicalTestOutcomes,
} from './practicalTest.records.ts';
import { hasLostItsSource, restOf, type TestStep } from './testCommands.records.ts';
import type { PracticalTests } from './usePracticalTests.ts';

interface StepProps {
  test: PracticalTest;
  tests: PracticalTests;
}

const longestNote = 1000;
const look = 'border-t border-line pt-3';

/** The form of the test's next step, emptied only when that step was confirmed. */
function useStep<V extends object>({ test, tests }: StepProps, blank: V) {
  // The status is part of the key, so each step has its own draft: a note begun on a 'proposed'
  // test does not turn up once the test is 'accepted'.
  const form = useProofForm(`${tests.formKey} ${test.id} ${test.status}`, blank);
  // A proposal still awaiting confirmation locks the steps of every test in the list, not just its
  // own.
  const locked = tests.isLocked || tests.pendingProposal;
  async function take(step: TestStep): Promise<void> {
    if (await tests.mutate({ ...step, id: test.id })) form.close();
  }
  return { form, take, locked, frame: { form, locked, busy: tests.isBusy, className: look } };
}

const declining = {
  title: 'Rifiutare questa prova?',
  text: 'L’azienda lo saprà, e non potrai più accettarla.',
  confirm: 'Rifiuta',
  tone: 'red',
} as const;

export function ResponseForm(props: StepProps) {
  const { test } = props;
  const { form, take, locked } = useStep(props, { note: '' });
  // Consent to commercial use is false unless a button passes it, so a plain acceptance or a
  // refusal never grants it.
  const respond = (accepted: boolean, commercial_use_consent = false) =>
    take({ action: 'respond', accepted, commercial_use_consent, note: form.values.note });
  // These buttons do not submit a form, so the length of the note is checked here: one that is too
  // long disables all the answers.
  const answers = (accepted: boolean, commercial_use_consent = false) => ({
    final: true,
    disabled: locked || isTooLong(form.values.note, longestNote),
    onClick: () => void respond(accepted, commercial_use_consent),
  });
  // Nothing is sent unless the dialog is confirmed. On the button this handler must stay after the
  // spread of `answers(false)`, whose own `onClick` would refuse the test without asking.
  const decline = async () => (await confirm(declining)) && respond(false);
  // A lost source removes both ways to accept, but the worker can still decline.
  const mayAccept = !hasLostItsSource(test);
  return (
    <fieldset disabled={props.tests.saving} className={`flex min-w-0 flex-col gap-2 ${look}`}>
      <TextArea
        label="Nota di risposta"
        aria-label={`Nota di risposta ${test.title}`}
        placeholder="Facoltativa"
        rows={2}
        maxLength={longestNote}
        className="mb-1"
        {...form.field('note')}
      />
      {mayAccept && (
        <Button variant="filled" {...answers(true)}>
          Accetta senza uso commerciale
        </Button>
      )}
      {mayAccept && test.commercial_use_policy === 'paid_use_proposed' && (
        <Button {...answers(true, true)}>
          Accetta anche l’uso commerciale per {formatEuro(test.commercial_use_compensation)}
        </Button>
      )}
      <Button variant="plain" tone="red" {...answers(false)} onClick={() => void decline()}>
        Rifiuta prova
      </Button>
    </fieldset>
  );
}

export function SubmissionForm(props: StepProps) {
  const { test } = props;
  const { form, take, locked, frame } = useStep(props, { submission_text: '' });
  const { submission_text: written } = form.values;
  // Null while the work may be handed in. Otherwise it is the text of the notice, and it also
  // disables the send button while the draft stays on view.
  const rest = restOf(test);
  const notice = rest && (
    <Note role="status" tone="amber">
      {rest} {written && 'Quello che hai scritto resta qui: puoi copiarlo.'}
    </Note>
  );
  // Nobody should begin to write for a company that is gone.
  if (test.company_state === 'closed' && !written) return notice;
  // Blanks alone do not enable the button, though the text itself is passed on untrimmed.
  return (
    <KeptForm {...frame} onSubmit={(values) => void take({ action: 'submit', ...values })}>
      {notice}
      <TextArea
        required
        counter
        label="Consegna"
        aria-label={`Consegna ${test.title}`}
        hint={
          !rest &&
          'Invia una risposta testuale. Dopo l’invio la consegna attende la revisione dell’azienda.'
        }
        rows={6}
        maxLength={5000}
        {...form.field('submission_text')}
      />
      <Button type="submit" variant="filled" disabled={locked || rest !== null || !written.trim()}>
        Invia consegna
      </Button>
    </KeptForm>
  );
}

export function ReviewForm(props: StepProps) {
  const { title } = props.test;
  // The outcome starts on 'demonstrated' but the confirmation starts unticked, so a review cannot
  // go out on the defaults. The cast widens the type so that the select may hold the other
  // outcomes too.
  const { form, take, locked, frame } = useStep(props, {
    review_note: '',
    review_outcome: 'demonstrated' as PracticalOutcome,
    human_review_confirmed: false,
  });
  // The outcome needs no check, since the select starts with one. A note made of blanks counts as
  // empty.
  const isComplete = form.values.human_review_confirmed && form.values.review_note.trim() !== '';
  return (
    <KeptForm {...frame} onSubmit={(values) => void take({ action: 'review', ...values })}>
      <TextArea
        required
        label="Valutazione"
        aria-label={`Valutazione ${title}`}
        maxLength={2000}
        {...form.field('review_note')}
      />
      <Select label="Esito" aria-label={`Esito ${title}`} {...form.field('review_outcome')}>
        {practicalTestOutcomes.map((outcome) => (
          <option key={outcome} value={outcome}>
            {practicalOutcomeLabels[outcome]}
          </option>
        ))}
      </Select>
      <Check
        label="Confermo la revisione umana della consegna"
        {...form.check('human_review_confirmed')}
      />
      <Button type="submit" variant="filled" disabled={locked || !isComplete}>
        Conferma valutazione
      </Button>
    </KeptForm>
  );
}
