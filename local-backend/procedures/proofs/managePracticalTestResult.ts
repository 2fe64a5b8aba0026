/*
 * Carries a practical test between a company and a worker, from proposal to the consent that lets
 * its result be used for matching. The handler sends a proposal to propose and every later step to
 * take, and answers a list itself. For a step, take finds in a table who may act and from which
 * status, has changeOf work out the columns and stores them under the next revision. Both writing
 * paths read the test back before they tell the other side, so the reply and the notice carry the
 * stored state.
 */
import {
  also,
  type Checked,
  either,
  exact,
  finite,
  flag,
  having,
  integer,
  list,
  oneOf,
  opportunityScope,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import {
  opportunityTarget,
  opportunityTargetRef,
} from '#features/network/signals/signal.records.ts';
import {
  isPayment,
  practicalOutcome,
  rawPracticalTest,
  type RawPracticalTest,
  statusAfterReview,
  taskMembers,
  testListLimit,
} from '#features/proofs/practical/practicalTest.records.ts';
import { testSteps } from '#features/proofs/practical/testCommands.records.ts';
import { evidenceVisibility, filledText } from '#features/proofs/workflow/workflow.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { isResting } from '../../domain/companies/profiles.ts';
import { actingMembers, type Context } from '../../domain/contexts.ts';
import { announceEvidence, narrowLinksOfTest } from '../../domain/proofs/evidence.ts';
import { announceProof, refuseSelfProof } from '../../domain/proofs/parties.ts';
import { tellOfTest, testsOf } from '../../domain/proofs/practicalTests.ts';
import { requireOpportunity } from '../../domain/radar/opportunities.ts';
import { reachableTalent } from '../../domain/radar/talents.ts';
import { asTitle } from '../../domain/texts.ts';
import { sightOf } from '../../domain/workers/sight.ts';

const id = text(1, 120);
const question = exact({
  ...actingMembers,
  action: oneOf('list'),
  practical_test_id: optional(id),
  opportunity_scope: optional(opportunityScope),
  worker_context_id: optional(id),
});
/**
 * Members that depend on each other are checked here: 'prohibited' must come without compensation
 * and 'paid_use_proposed' with one, and source and opportunity_scope come together or not at all.
 * Because of the second rule, propose can use opportunity_scope as present once it has a source.
 */
const proposal = also(
  exact({
    ...actingMembers,
    ...taskMembers,
    action: oneOf('propose'),
    worker_context_id: id,
    request_id: uuid,
    commercial_use_policy: oneOf('prohibited', 'paid_use_proposed'),
    commercial_use_compensation: optional(also(finite, isPayment)),
    source: optional(opportunityTarget),
    opportunity_scope: optional(opportunityScope),
  }),
  (sent) =>
    (sent.commercial_use_policy === 'prohibited') === !sent.commercial_use_compensation &&
    !sent.source === !sent.opportunity_scope,
);
/**
 * Every step names the revision its sender last saw, which take compares with the stored one.
 */
const onTest = { ...actingMembers, practical_test_id: id, expected_revision: integer(1) };
/**
 * expected_source_revision is optional in shape only: answered demands the current one when a test
 * with a source is accepted.
 */
const response = exact({
  ...onTest,
  action: oneOf('respond'),
  accepted: flag,
  commercial_use_consent: flag,
  note: optional(text(0, 1000)),
  expected_source_revision: optional(text(1, 40)),
});
const submission = exact({ ...onTest, action: oneOf('submit'), submission_text: filledText(5000) });
/**
 * human_review_confirmed takes no value but true, so a review without that confirmation already
 * fails on its shape.
 */
const review = exact({
  ...onTest,
  action: oneOf('review'),
  human_review_confirmed: oneOf(true),
  review_outcome: practicalOutcome,
  review_note: filledText(2000),
});
const consent = exact({
  ...onTest,
  action: oneOf('consent_matching'),
  visibility: evidenceVisibility,
  use_for_matching: flag,
});
const step = either(either(response, submission), either(review, consent));
const command = either(question, either(proposal, step));
const reply = having({
  success: oneOf(true),
  items: optional(list(rawPracticalTest)),
  item: optional(rawPracticalTest),
});

type Call = Tools & { context: Context; account: Account };

/** A company reaches a worker through the skills on their page, or through the Radar. */
function mayPropose({ db, context }: Call, workerId: string): boolean {
  // One open way is enough: the skills section as this company sees it, or the worker being within
  // reach on either path.
  const paths = ['career', 'flash'] as const;
  return (
    sightOf(db, context, workerId)?.sections.technical_skills ||
    paths.some((path) => reachableTalent(db, context.id, workerId, path))
  );
}

/**
 * A request_id makes the proposal repeatable. The lookup comes before the other checks, so a
 * company that sends the same request again after it began resting still gets its earlier test
 * back, and neither a second row nor a second notice arises.
 */
function propose(call: Call, sent: Checked<typeof proposal>) {
  const { db, now, context, account } = call;
  const { worker_context_id: worker_id, request_id, source, opportunity_scope } = sent;
  if (context.type !== 'company') refuse(403, 'companies_only');
  // The texts are brought into their stored form before the comparison below, so a repeat that
  // differs just in spaces around the objective still counts as the same.
  const task = {
    skill_name: asTitle(sent.skill_name),
    title: asTitle(sent.title),
    objective: sent.objective.trim(),
    instructions: sent.instructions.trim(),
    expected_duration_minutes: sent.expected_duration_minutes,
  };
  const find = () => testsOf(call, context, { requestId: request_id })[0];
  const earlier = find();
  if (earlier) {
    const same = Object.entries({ ...task, worker_context_id: worker_id });
    // The same request_id with another worker or another task text is refused, since the earlier
    // test would be a wrong answer to it.
    if (same.some(([name, value]) => earlier[name as keyof typeof task] !== value)) {
      refuse(409, 'request_changed');
    }
    return { item: earlier, duplicate: true };
  }

  if (isResting(db, context.id)) refuse(403, 'not_allowed');
  if (!mayPropose(call, worker_id)) refuse(404, 'profile_not_found');
  refuseSelfProof(db, account, worker_id);
  if (source) requireOpportunity(call, context.id, opportunity_scope!, source, 'isPublic');
  db.insert('proof_practical_test', {
    ...task,
    ...{ id: newId(), company_id: context.id, worker_id, request_id, opportunity_scope },
    commercial_use_policy: sent.commercial_use_policy,
    commercial_use_compensation: sent.commercial_use_compensation,
    source_reference: opportunityTargetRef(source),
    proposed_at: now,
  });
  // The row is found again by its request_id, which the insert has just stored, so the item has
  // the same form as one that was listed.
  const item = find()!;
  tellOfTest(call, context, item, 'practical_test_proposed');
  announceProof(call, worker_id, context.id, false);
  return { item, duplicate: false };
}

function answered(test: RawPracticalTest, sent: Checked<typeof response>, now: string) {
  const { accepted, commercial_use_consent: isAgreed } = sent;
  // Consent to commercial use counts only on an accepted test for which paid use was proposed.
  // Consent sent with a decline, or on a 'prohibited' test, gives 400.
  if (isAgreed && !(accepted && test.commercial_use_policy === 'paid_use_proposed')) {
    refuse(400, 'invalid_payload');
  }
  // Whoever accepts a test drawn from an opportunity must have seen its current revision. If the
  // source now stands at another revision, or can no longer be read while source_reference
  // remains, accepting gives 409. Declining is not held to this.
  const hasSeenSource = test.source && test.source.revision === sent.expected_source_revision;
  if (accepted && test.source_reference && !hasSeenSource) refuse(409, 'opportunity_changed');
  // A worker may accept the test and still turn down the paid use: without consent the policy
  // falls back to 'prohibited' and the proposed compensation is cleared.
  return {
    status: accepted ? 'accepted' : 'declined',
    worker_response_note: sent.note?.trim(),
    ...(isAgreed
      ? { commercial_use_policy: 'paid_use_agreed', commercial_use_consent_at: now }
      : { commercial_use_policy: 'prohibited', commercial_use_compensation: null }),
  };
}

/**
 * Gives just the columns that the step changes; take adds the revision. Consent leaves status out,
 * so the test stays 'verified' and the worker can change the consent again later.
 */
function changeOf(test: RawPracticalTest, sent: Checked<typeof step>, now: string) {
  switch (sent.action) {
    case 'respond':
      return answered(test, sent, now);
    case 'submit':
      return { status: 'submitted', submission_text: sent.submission_text.trim() };
    case 'review':
      return {
        status: statusAfterReview(sent.review_outcome),
        review_outcome: sent.review_outcome,
        review_note: sent.review_note.trim(),
      };
    case 'consent_matching':
      return { visibility: sent.visibility, use_for_matching: sent.use_for_matching };
  }
}

const steps = { ...testSteps, consent_matching: { by: 'worker', from: 'verified' } };
/**
 * consent_matching has no notice here, because take announces the evidence instead.
 */
const notices = {
  respond: 'practical_test_response',
  submit: 'practical_test_submitted',
  review: 'practical_test_reviewed',
} as const;

function take(call: Call, sent: Checked<typeof step>) {
  const { db, now, context, account } = call;
  const find = () => testsOf(call, context, { id: sent.practical_test_id })[0];
  const test = find() ?? refuse(404, 'test_not_found');
  const { by, from } = steps[sent.action];
  const workerId = test.worker_context_id;
  // The side is checked before status and revision, so the wrong side gets 403 whatever state the
  // test is in.
  if (context.type !== by) refuse(403, 'not_allowed');
  if (by === 'company') refuseSelfProof(db, account, workerId);
  // Work cannot be handed in to a company that is not active.
  if (sent.action === 'submit' && test.company_state !== 'active') refuse(404, 'company_resting');
  // Of two steps built on revision 3, the first stores 4 and the second then meets 4 where it
  // expected 3, which gives 409.
  if (test.status !== from || test.revision !== sent.expected_revision) refuse(409, 'test_changed');

  const revision = sent.expected_revision + 1;
  db.update('proof_practical_test', test.id, { ...changeOf(test, sent, now), revision });
  const item = find()!;
  // narrowLinksOfTest is given ids and not the new consent, so it has to run after the update that
  // stored it.
  if (sent.action === 'consent_matching') {
    narrowLinksOfTest(db, workerId, test.id);
    announceEvidence(call, workerId);
  } else tellOfTest(call, context, item, notices[sent.action]);
  announceProof(call, workerId, test.company_context_id, false);
  return { item };
}

export default defineProcedure({
  name: 'manage_practical_test_result',
  actor: 'context',
  // True for reading alone; no step that writes gets this leave.
  anyRole: ({ action }) => action === 'list',
  accepts: command,
  check: reply,
  handler(call) {
    const { context, payload } = call;
    const success = true as const;
    if (payload.action === 'propose') return { success, ...propose(call, payload) };
    if (payload.action !== 'list') return { success, ...take(call, payload) };
    const { practical_test_id: id, worker_context_id: workerId, opportunity_scope } = payload;
    const found = testsOf(call, context, { id, workerId, limit: testListLimit(payload) });
    // A test asked for by id must also lie on the path named. A missing scope counts as null, so a
    // test that has a scope is not returned when none was sent. Without an id the path is not
    // compared here.
    const isOnPath = (test: RawPracticalTest) =>
      test.opportunity_scope === (opportunity_scope ?? null);
    return { success, items: id ? found.filter(isOnPath) : found };
  },
});
