/*
 * Checks the practical tests a backend replies with and turns them into the shape used on screen
 * and in commands. A raw test first passes the member rules, then three cross-member rules on
 * terms, source and review; checkPracticalTest adds ownership and normalises texts, compensation
 * and absent values. The list check runs that same path for each item, after a rule on the reply
 * as a whole. Label records double as the source of the status and outcome unions, so adding a key
 * there widens what a reply may contain.
 */
import {
  also,
  anything,
  type Checked,
  checkReply,
  distinct,
  flag,
  having,
  ifGiven,
  integer,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import {
  opportunityTarget,
  opportunityTargetRef,
  testSource,
} from '#features/network/signals/signal.records.ts';
import { evidenceVisibility, filledText } from '../workflow/workflow.records.ts';

export const invalidPracticalReceipt = 'INVALID_PRACTICAL_RECEIPT';

export const practicalTestStatusLabels = {
  proposed: 'In attesa di risposta',
  accepted: 'Accettata',
  declined: 'Rifiutata',
  submitted: 'Da valutare',
  reviewed: 'Valutata',
  verified: 'Competenza dimostrata',
};
export type PracticalTestStatus = keyof typeof practicalTestStatusLabels;
/**
 * Derived from the labels, so a status without a label is refused by the status rule in
 * testMembers.
 */
const practicalTestStatuses = Object.keys(practicalTestStatusLabels) as PracticalTestStatus[];

export const practicalOutcomeLabels = {
  demonstrated: 'Dimostrata',
  partially_demonstrated: 'Parzialmente dimostrata',
  not_demonstrated: 'Non dimostrata',
};
export type PracticalOutcome = keyof typeof practicalOutcomeLabels;
export const practicalTestOutcomes = Object.keys(practicalOutcomeLabels) as PracticalOutcome[];
export const practicalOutcome = oneOf(...practicalTestOutcomes);

/**
 * Both the check of a stored review and the confirmation of a sent one use this mapping. Only
 * 'demonstrated' gives 'verified'; 'partially_demonstrated' and 'not_demonstrated' both end as
 * 'reviewed'.
 */
export const statusAfterReview = (outcome: PracticalOutcome) =>
  outcome === 'demonstrated' ? 'verified' : 'reviewed';

/** What a company writes into a proposal. */
export const taskMembers = {
  skill_name: filledText(120),
  title: filledText(180),
  objective: filledText(1000),
  instructions: filledText(3000),
  expected_duration_minutes: integer(5, 120),
};

const note = (max: number) => ifGiven(nullable(text(0, max)));
const testMembers = having({
  ...taskMembers,
  id: text(1),
  revision: ifGiven(nullable(integer(1))),
  company_context_type: oneOf('company'),
  company_context_id: text(1),
  company_name: maybe(text()),
  /** Only an active one takes what is handed in. */
  company_state: maybe(oneOf('active', 'paused', 'closed')),
  worker_context_type: oneOf('worker'),
  worker_context_id: text(1),
  worker_name: maybe(text()),
  status: oneOf(...practicalTestStatuses),
  /** The opportunity as it was at the proposal, and as it is now while it can still be seen. */
  source_reference: ifGiven(nullable(opportunityTarget)),
  source: ifGiven(nullable(testSource)),
  opportunity_scope: ifGiven(nullable(opportunityScope)),
  commercial_use_policy: oneOf('prohibited', 'paid_use_proposed', 'paid_use_agreed'),
  commercial_use_compensation: optional(anything),
  commercial_use_consent_at: maybe(text()),
  worker_response_note: note(1000),
  submission_text: note(5000),
  review_note: note(2000),
  review_outcome: maybe(text()),
  visibility: evidenceVisibility,
  use_for_matching: flag,
});
export type RawPracticalTest = Checked<typeof testMembers>;

/**
 * Zero, negative amounts, NaN and Infinity are refused. An absent compensation fails too once
 * converted: Number(null) is 0 and Number(undefined) is NaN.
 */
export const isPayment = (amount: number) => Number.isFinite(amount) && amount > 0;

/**
 * Ties the commercial policy to the status. Under 'prohibited' any compensation is ignored, and
 * checkPracticalTest later turns it into null.
 */
function hasSoundTerms(test: RawPracticalTest): boolean {
  const { commercial_use_policy: policy, status } = test;
  if (policy === 'prohibited') return true;
  if (!isPayment(Number(test.commercial_use_compensation))) return false;
  // A paid offer stays 'paid_use_proposed' just while the test is unanswered. After acceptance the
  // policy must be 'paid_use_agreed' with a consent time, or 'prohibited'; a declined test passes
  // with 'prohibited' alone.
  if (policy === 'paid_use_proposed') return status === 'proposed';
  return Boolean(test.commercial_use_consent_at) && status !== 'proposed' && status !== 'declined';
}

/**
 * Reference, scope and revision belong together: a linked test needs all three, an unlinked one
 * may have neither scope nor source. The source itself may be missing on a linked test, which
 * hasLostItsSource later reads as an opportunity that is gone.
 */
function hasSoundSource(test: RawPracticalTest): boolean {
  const { source_reference: reference, source, opportunity_scope: path } = test;
  if (!reference) return !source && !path;
  if (!path || !test.revision) return false;
  return (
    !source ||
    (source.type === reference.type &&
      source.id === reference.id &&
      source.opportunity_scope === path)
  );
}

/**
 * Before a review the review members are not looked at. Afterwards the outcome must lead to the
 * very status: 'verified' with 'partially_demonstrated' fails, and so does a note of spaces.
 */
function hasSoundReview({ status, review_outcome, review_note }: RawPracticalTest): boolean {
  if (status !== 'reviewed' && status !== 'verified') return true;
  return (
    practicalOutcome(review_outcome) &&
    status === statusAfterReview(review_outcome) &&
    Boolean(review_note?.trim())
  );
}

export const rawPracticalTest = also(
  testMembers,
  (test) => hasSoundTerms(test) && hasSoundSource(test) && hasSoundReview(test),
);

/** Who asks, and the one worker to whom a company has narrowed its question. */
export interface TestParty extends ProfileTarget {
  worker_context_id?: string;
}

/**
 * The side that asks picks the member to compare, company_context_id or worker_context_id. Without
 * a narrowed worker the second comparison sets the test's worker against itself and so passes.
 */
const isOwnedBy = (test: RawPracticalTest, party: TestParty) =>
  test[`${party.context_type}_context_id`] === party.context_id &&
  test.worker_context_id === (party.worker_context_id ?? test.worker_context_id);

/**
 * Ownership is part of the rule, so a well-formed test of another party counts as an invalid
 * reply. Texts are trimmed here because confirmsProposal and confirmsStep compare them strictly
 * with texts that went through trimmedTexts before sending.
 */
export function checkPracticalTest(value: unknown, party: TestParty) {
  const rule = also(rawPracticalTest, (one) => isOwnedBy(one, party));
  const test = checkReply(rule, value, invalidPracticalReceipt);
  // Computed from the policy, not the amount, so a leftover amount on a 'prohibited' test does not
  // reach the screen. A paid '50' becomes the number 50.
  const isPaid = test.commercial_use_policy !== 'prohibited';
  return {
    ...test,
    source_reference: opportunityTargetRef(test.source_reference),
    opportunity_scope: test.opportunity_scope ?? null,
    skill_name: test.skill_name.trim(),
    title: test.title.trim(),
    objective: test.objective.trim(),
    instructions: test.instructions.trim(),
    commercial_use_compensation: isPaid ? Number(test.commercial_use_compensation) : null,
    worker_response_note: test.worker_response_note?.trim() ?? '',
    submission_text: test.submission_text?.trim() ?? '',
    review_note: test.review_note?.trim() ?? '',
  };
}
export type PracticalTest = ReturnType<typeof checkPracticalTest>;

/**
 * A company looking at one worker gets 60, every other question 200. The number serves both as the
 * bound handed to wholeList and as the mark for reachedLimit.
 */
export const testListLimit = (party: TestParty) =>
  party.context_type === 'company' && party.worker_context_id ? 60 : 200;

export interface TestQuestion extends TestParty {
  practical_test_id?: string;
  opportunity_scope?: 'career' | 'flash';
}

export function checkPracticalTestList(data: unknown, asked: TestQuestion) {
  const limit = testListLimit(asked);
  // Without a test id each item passes. With one, id and scope must both match, absent and null
  // scopes counting as equal, so a test tied to 'flash' matches only if 'flash' was asked for.
  const isAskedFor = ({ id, opportunity_scope }: RawPracticalTest) =>
    !asked.practical_test_id ||
    (id === asked.practical_test_id &&
      (opportunity_scope ?? null) === (asked.opportunity_scope ?? null));
  const tests = distinct(wholeList(also(rawPracticalTest, isAskedFor), limit), ({ id }) => id);
  const reply = having({ success: oneOf(true), items: tests });
  const { items } = checkReply(reply, data, invalidPracticalReceipt);
  // The list rule does not look at ownership, so each item passes through checkPracticalTest with
  // the asker. reachedLimit is true at exactly the limit, for instance 200 of 200, which leaves
  // open whether more exist.
  return {
    items: items.map((item) => checkPracticalTest(item, asked)),
    limit,
    reachedLimit: items.length === limit,
  };
}
export type PracticalTestList = ReturnType<typeof checkPracticalTestList> & { canManage: boolean };
