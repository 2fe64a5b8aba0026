/*
 * Turns what is typed or pressed in a practical-test dialog into a command, or refuses it before
 * anything is sent. buildPracticalTestCommand is the entry: it checks permission, then builds a
 * proposal or finds the test and checks that the step fits the side and status. Texts pass through
 * trimmedTexts first, so length and blank checks see the values that will be sent. The code after
 * each refuseChoice relies on that call not returning.
 */
import { having, text } from '#core/data/exact.ts';
import { trimmedTexts } from '#core/data/textLength.ts';
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import {
  type OpportunityTarget,
  opportunityTargetRef,
} from '#features/network/signals/signal.records.ts';
import { cannotAct, filledText, refuseChoice } from '../workflow/workflow.records.ts';
import {
  invalidPracticalReceipt as code,
  isPayment,
  practicalOutcome,
  type PracticalOutcome,
  type PracticalTest,
  type PracticalTestList,
  taskMembers,
} from './practicalTest.records.ts';

/** The opportunity for which the dialog was opened. */
export interface TestOpportunity extends OpportunityTarget {
  opportunity_scope: RadarPath;
  title: string;
}

/** As it is typed. */
export const blankProposal = {
  skill_name: '',
  title: '',
  objective: '',
  instructions: '',
  expected_duration_minutes: '30',
  commercial_use_policy: 'prohibited',
  commercial_use_compensation: '',
  link_source: false,
};
/**
 * The form keeps duration and compensation as strings; buildProposal converts them to the numbers
 * of Proposal.
 */
export type ProposalInput = typeof blankProposal;

export interface Proposal {
  action: 'propose';
  worker_context_id: string;
  request_id: string;
  skill_name: string;
  title: string;
  objective: string;
  instructions: string;
  expected_duration_minutes: number;
  commercial_use_policy: 'prohibited' | 'paid_use_proposed';
  commercial_use_compensation?: number;
  source?: OpportunityTarget;
  opportunity_scope?: RadarPath;
}

export type TestStep =
  | { action: 'respond'; accepted: boolean; commercial_use_consent: boolean; note: string }
  | { action: 'submit'; submission_text: string }
  | {
      action: 'review';
      review_outcome: PracticalOutcome;
      review_note: string;
      human_review_confirmed: boolean;
    };

export type TestChoice = ({ action: 'propose' } & ProposalInput) | (TestStep & { id: string });

export type StepCommand = TestStep & {
  practical_test_id: string;
  /**
   * Left out when the test has no revision; confirmsStep then does not compare revisions.
   */
  expected_revision?: number;
  expected_source_revision?: string;
};
export type PracticalTestCommand = Proposal | StepCommand;

/** Who takes each step, and from which status. */
export const testSteps = {
  respond: { by: 'worker', from: 'proposed' },
  submit: { by: 'worker', from: 'accepted' },
  review: { by: 'company', from: 'submitted' },
} as const;

/**
 * Duration is split off because the form holds a string such as '30' while its rule takes a
 * number. The remaining rules can be applied to the typed input directly.
 */
const { expected_duration_minutes: duration, ...taskTexts } = taskMembers;
/**
 * The title alone may be empty, as buildProposal fills it from the skill. The prefix adds 16
 * characters, so a skill name of 120 gives 136, within the 180 allowed for a title.
 */
const typedTexts = having({ ...taskTexts, title: text(0, 180) });

function buildProposal(
  input: ProposalInput,
  workerId: string,
  source: TestOpportunity | null | undefined,
): Proposal {
  const { commercial_use_policy: policy, link_source } = input;
  // An empty field becomes 0 and words become NaN, and both fail the range of 5 to 120. '30'
  // passes as 30, '30.5' is not whole.
  const minutes = Number(input.expected_duration_minutes);
  const compensation = Number(input.commercial_use_compensation);
  // Asking to link without an opportunity at hand is refused rather than sent as an unlinked
  // proposal.
  if (!typedTexts(input) || (link_source && !source)) refuseChoice(code);
  if (!duration(minutes) || (policy !== 'prohibited' && policy !== 'paid_use_proposed')) {
    refuseChoice(code, 'Indica una durata intera fra 5 e 120 minuti.');
  }
  // Compensation is checked and sent just for a paid proposal, so an amount left in the field
  // after switching back to 'prohibited' has no effect.
  const isPaid = policy === 'paid_use_proposed';
  if (isPaid && !isPayment(compensation)) {
    refuseChoice(code, 'Indica un compenso positivo per proporre l’uso commerciale.');
  }
  const { skill_name, title, objective, instructions } = input;
  const linked = link_source ? source : null;
  // Each build makes a new request_id, so a retry must send this same object again; building anew
  // would make a different request. Source and scope are added together or not at all, as
  // hasSoundSource demands of the reply.
  return {
    action: 'propose',
    worker_context_id: workerId,
    request_id: crypto.randomUUID(),
    skill_name,
    title: title || `Prova pratica · ${skill_name}`,
    objective,
    instructions,
    expected_duration_minutes: minutes,
    commercial_use_policy: policy,
    ...(isPaid && { commercial_use_compensation: compensation }),
    ...(linked && {
      source: opportunityTargetRef(linked)!,
      opportunity_scope: linked.opportunity_scope,
    }),
  };
}

/**
 * A test that was never linked has a null reference and so has lost nothing.
 */
export const hasLostItsSource = (test: PracticalTest) =>
  test.source_reference !== null && !test.source;

/** Why an accepted test cannot be handed in now. */
export function restOf({ company_state: state }: Pick<PracticalTest, 'company_state'>) {
  if (state === 'closed') return 'L’azienda ha chiuso: la consegna non si può più inviare.';
  return state === 'paused'
    ? 'L’azienda è in pausa: potrai inviare la consegna quando riprende.'
    : null;
}

/**
 * Checks the contents of one step against its test; side and status were settled by the caller. A
 * response comes last, after the two branches that return early.
 */
function stepMembers(test: PracticalTest, step: TestStep) {
  if (step.action === 'submit') {
    const rest = restOf(test);
    if (rest) refuseChoice(code, rest);
    if (!filledText(5000)(step.submission_text)) refuseChoice(code);
    return step;
  }
  if (step.action === 'review') {
    const isComplete = practicalOutcome(step.review_outcome) && filledText(2000)(step.review_note);
    // The confirmation of a human review is required on top of a valid outcome and a filled note.
    if (!isComplete || !step.human_review_confirmed) refuseChoice(code);
    return step;
  }
  const { accepted, commercial_use_consent, note } = step;
  // Consent is possible just when accepting a paid offer. Accepting such an offer without consent
  // is allowed; declining with consent, or consenting on a 'prohibited' test, is refused.
  const mayConsent = accepted && test.commercial_use_policy === 'paid_use_proposed';
  if ((commercial_use_consent && !mayConsent) || note.length > 1000) refuseChoice(code);
  // This blocks acceptance alone: a worker can still decline after the opportunity has gone.
  if (accepted && hasLostItsSource(test)) {
    refuseChoice(code, 'L’opportunità non è disponibile. Aggiorna prima di rispondere.');
  }
  // On acceptance the revision of the opportunity seen by the worker goes along, provided the test
  // has a source.
  return {
    ...step,
    ...(accepted && test.source && { expected_source_revision: test.source.revision }),
  };
}

export function buildPracticalTestCommand(
  { items, canManage }: PracticalTestList,
  choice: TestChoice,
  { context_type: side }: ProfileTarget,
  { workerId, source }: { workerId?: string | undefined; source?: TestOpportunity | null },
): PracticalTestCommand {
  if (!canManage) refuseChoice(code, cannotAct);
  if (choice.action === 'propose') {
    if (side !== 'company' || !workerId) refuseChoice(code);
    return buildProposal(trimmedTexts(choice), workerId, source);
  }
  // The id is taken off the step and returns as practical_test_id in the command.
  const { id, ...step } = choice;
  const test = items.find((one) => one.id === id);
  const { by, from } = testSteps[step.action];
  if (!test) refuseChoice(code, 'Questa prova non è più disponibile.');
  if (side !== by) refuseChoice(code, cannotAct);
  // Each step has one starting status, so pressing 'submit' on a test already 'submitted' ends
  // here. The list may be older than the backend's state, hence the expected revision sent below.
  if (test.status !== from) {
    refuseChoice(code, 'Questa prova è già stata aggiornata, forse da un altro dispositivo.');
  }
  return {
    ...stepMembers(test, trimmedTexts(step)),
    practical_test_id: id,
    ...(test.revision && { expected_revision: test.revision }),
  };
}
