/*
 * Declares the backend calls for practical tests and the descriptor through which the shared proof
 * workflow lists, writes and confirms them. A command is built by buildPracticalTestCommand, sent
 * through manage, and its reply read by the checker for its action. A reply counts as success if
 * the returned test shows what was sent, not merely because it says success. The same two
 * comparisons, confirmsProposal and confirmsStep, also search a list for a command's effect.
 * Changing how commands are trimmed or normalised therefore affects both routes.
 */
import { call, type CallGuard, type Operations } from '#backend/call.records.ts';
import { anyId, passed } from '#backend/commandParts.records.ts';
import { needed, part, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  anything,
  checkReply,
  contextType,
  having,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { profileRequests } from '#features/company-management/adapter/profileRequests.records.ts';
import { sectionRole } from '#features/company-management/section/section.records.ts';
import type {
  EvidenceVisibility,
  LiveService,
  ProofKindDescriptor,
} from '../workflow/workflow.records.ts';
import {
  checkPracticalTest,
  checkPracticalTestList,
  invalidPracticalReceipt as code,
  type PracticalTest,
  type PracticalTestList,
  statusAfterReview,
  taskMembers,
  type TestQuestion,
} from './practicalTest.records.ts';
import {
  buildPracticalTestCommand,
  type PracticalTestCommand,
  type Proposal,
  type StepCommand,
  type TestChoice,
  type TestOpportunity,
} from './testCommands.records.ts';

/** Who may see a verified test, and whether the Radar may use it. */
export interface TestConsent {
  action: 'consent_matching';
  practical_test_id: string;
  /**
   * The revision the consent was based on; checkConsentAck expects the reply to carry this number
   * plus one.
   */
  expected_revision: number;
  visibility: EvidenceVisibility;
  use_for_matching: boolean;
}

/**
 * Decides whether a test is the one that was proposed. Commercial terms are compared while it is
 * still 'proposed', since an answer may turn 'paid_use_proposed' into 'paid_use_agreed'.
 */
function confirmsProposal(test: PracticalTest, sent: Proposal, isRepeated: boolean): boolean {
  // Taken from taskMembers, so a member added there is compared here as well.
  const names = Object.keys(taskMembers) as (keyof typeof taskMembers)[];
  // The sources are compared as JSON text, which depends on key order. That works because both
  // sides are built by opportunityTargetRef.
  const isSameTask =
    names.every((name) => test[name] === sent[name]) &&
    JSON.stringify(test.source_reference) === JSON.stringify(sent.source ?? null) &&
    test.opportunity_scope === (sent.opportunity_scope ?? null);
  // One that is sent again may have been answered since, which changes its terms.
  if (test.status !== 'proposed') return isSameTask && isRepeated;
  // An unpaid proposal sends no compensation, which becomes null here and matches the null that
  // checkPracticalTest sets. A paid one compares numbers, 50 with 50.
  return (
    isSameTask &&
    test.commercial_use_policy === sent.commercial_use_policy &&
    test.commercial_use_compensation === (sent.commercial_use_compensation ?? null)
  );
}

/**
 * A step must have raised the revision by exactly one: sent with 3, it is confirmed by 4, while 3
 * or 5 is not. Without an expected revision that comparison is skipped and the status and contents
 * decide.
 */
function confirmsStep(test: PracticalTest, sent: StepCommand): boolean {
  const { practical_test_id, expected_revision: before } = sent;
  if (test.id !== practical_test_id || (before && test.revision !== before + 1)) return false;
  switch (sent.action) {
    // Consent must match in both directions: true needs 'paid_use_agreed', false needs another
    // policy. A paid offer accepted without consent is thus confirmed only if the agreement was
    // not recorded.
    case 'respond':
      return (
        test.status === (sent.accepted ? 'accepted' : 'declined') &&
        (test.commercial_use_policy === 'paid_use_agreed') === sent.commercial_use_consent
      );
    case 'submit':
      return test.status === 'submitted' && test.submission_text === sent.submission_text;
    case 'review':
      return (
        test.status === statusAfterReview(sent.review_outcome) &&
        test.review_outcome === sent.review_outcome &&
        test.review_note === sent.review_note
      );
  }
}

/** The reply to a consent says little more than the consent. */
function checkConsentAck(data: unknown, sent: TestConsent & ProfileTarget) {
  // The rule is made from the sent values, so each member must echo the consent: expected revision
  // 7 demands 8. The sender's context_id is compared as the worker's id.
  const rule = having({
    success: oneOf(true),
    item: having({
      id: oneOf(sent.practical_test_id),
      worker_context_type: oneOf('worker'),
      worker_context_id: oneOf(sent.context_id),
      visibility: oneOf(sent.visibility),
      use_for_matching: oneOf(sent.use_for_matching),
      revision: oneOf(sent.expected_revision + 1),
    }),
  });
  return checkReply(rule, data, code);
}

type Sent = PracticalTestCommand & ProfileTarget;

/**
 * First checks that the test is sound and belongs to the sender, then that it reflects the
 * command. A proposal also carries worker_context_id, so there the check covers both the company
 * and the chosen worker.
 */
function checkPracticalTestAck(data: unknown, sent: Sent): PracticalTest {
  const rule = having({ success: oneOf(true), item: anything, duplicate: optional(anything) });
  // The duplicate member may hold anything, so it counts as a repeat only when it is exactly true.
  // That lets a test answered in the meantime confirm its own proposal.
  const { item, duplicate } = checkReply(rule, data, code);
  const test = checkPracticalTest(item, sent);
  const isConfirmed =
    sent.action === 'propose'
      ? confirmsProposal(test, sent, duplicate === true)
      : confirmsStep(test, sent);
  // A sound test that does not match is an error, so the caller does not take some other state for
  // the result of its command.
  if (!isConfirmed) throw createBackendError(503, code);
  return test;
}

/** Whether the list shows that a command was carried out. */
const showsTestCommand = (
  { items }: PracticalTestList,
  sent: PracticalTestCommand,
  before: PracticalTestList | undefined,
): boolean =>
  items.some((test) =>
    sent.action === 'propose'
      ? confirmsProposal(test, sent, true) && !before?.items.some(({ id }) => id === test.id)
      : confirmsStep(test, sent),
  );

/**
 * The action defaults to 'list'. A proposal keeps the request_id it came with, so sending the same
 * command again carries the same id; a new one is made just when none was given. The other actions
 * carry no request_id from here.
 */
const request = rpc(
  'manage_practical_test_result',
  'INVALID_CONTEXT',
  [
    needed('context_type', contextType, 'INVALID_CONTEXT'),
    anyId('context_id', 'INVALID_CONTEXT'),
    part(['action', 'request_id'], ({ action = 'list', request_id }) => ({
      action,
      ...(action === 'propose' && { request_id: request_id ?? crypto.randomUUID() }),
    })),
    passed('worker_context_id', 'worker_profile_id', 'practical_test_id', 'id'),
    passed(...Object.keys(taskMembers), 'commercial_use_policy', 'commercial_use_compensation'),
    passed('accepted', 'commercial_use_consent', 'note', 'submission_text'),
    passed('review_outcome', 'review_note', 'use_for_matching', 'visibility'),
    passed('related_job_request_id', 'related_pipeline_id', 'source', 'opportunity_scope'),
    passed('expected_revision', 'expected_source_revision', 'human_review_confirmed'),
  ],
  { members: 'any' },
);

/** Of a company's management no more than who may act on its tests. */
const companyAccess = having({
  ok: oneOf(true),
  company: having({ id: text(1) }),
  permissions: having({ can_view: oneOf(true), role: sectionRole }),
});

/**
 * Each action of manage has its own reader, so a new action needs an entry here beside its type.
 * getCompanyManagement also demands that the company in the reply be the one asked for.
 */
export const practicalTestCalls = {
  getCompanyManagement: call<Acting & { companyId: string }>(profileRequests.getManagement)
    .replies(companyAccess, code)
    .where(({ company }, { companyId }) => company.id === companyId),
  manage: call<Sent | (TestConsent & ProfileTarget) | (TestQuestion & { action: 'list' })>(
    request,
  ).readsByAction({
    list: checkPracticalTestList,
    propose: checkPracticalTestAck,
    respond: checkPracticalTestAck,
    submit: checkPracticalTestAck,
    review: checkPracticalTestAck,
    consent_matching: checkConsentAck,
  }),
};

type Calls = Operations<typeof practicalTestCalls>;
export interface PracticalService extends LiveService {
  managePracticalTest: Calls['manage'];
  /** Needed where a company acts. */
  getCompanyManagement?: Calls['getCompanyManagement'];
}

/** Which tests a dialog is about. */
export interface TestSelection {
  /** A company then works on this worker's tests, and may propose one. */
  workerId?: string | undefined;
  source?: TestOpportunity | null;
  initialTestId?: string | undefined;
  initialPath?: RadarPath | null | undefined;
}

/**
 * A worker may act without a further call. For a company the answer depends on its management
 * role, every accepted role but 'viewer' counting as able to manage; a service without that call
 * is refused with 400.
 */
async function mayManage(service: PracticalService, acting: Acting, guard: CallGuard) {
  if (acting.context_type === 'worker') return true;
  if (!service.getCompanyManagement) throw createBackendError(400, 'INVALID_PRACTICAL_RUNTIME');
  const companyId = acting.context_id;
  const management = await service.getCompanyManagement({ ...acting, companyId }, guard);
  return management.permissions.role !== 'viewer';
}

/**
 * Binds one selection to the workflow's steps. The opportunity in selection is used when a
 * proposal is built and has no part in listing.
 */
export function practicalTestDescriptor(
  selection: TestSelection,
): ProofKindDescriptor<PracticalService, PracticalTestList, TestChoice, PracticalTestCommand> {
  const { workerId, initialTestId, initialPath } = selection;
  // The key covers the worker, test and path but not source. Absent values become null in the JSON
  // array, so an empty selection also gives a stable key.
  return {
    key: JSON.stringify(['practical-tests', workerId, initialTestId, initialPath]),
    async list(service, { acting, guard }) {
      // Conditional spreads leave out members that do not apply. A workerId narrows the question
      // for a company alone, and a path is sent only together with a test id, as the list check
      // compares the two together.
      const asked = {
        ...acting,
        ...(acting.context_type === 'company' && workerId && { worker_context_id: workerId }),
        ...(initialTestId && { practical_test_id: initialTestId }),
        ...(initialTestId && initialPath && { opportunity_scope: initialPath }),
      };
      // Both requests start at once and both must succeed: a list without a known permission is
      // not returned.
      const [tests, canManage] = await Promise.all([
        service.managePracticalTest({ ...asked, action: 'list' }, guard),
        mayManage(service, acting, guard),
      ]);
      // canManage travels with the list because buildPracticalTestCommand reads it from there
      // before building anything.
      return { ...tests, canManage };
    },
    operation: (list, choice, acting) => buildPracticalTestCommand(list, choice, acting, selection),
    write: (service, command, acting) => service.managePracticalTest({ ...acting, ...command }),
    // The earlier list goes along so that a proposal is matched to a test that was not there
    // before, not to an older one with identical contents.
    shows: (list, command, _acting, before) => showsTestCommand(list, command, before),
    // True for proposals alone, the one command that carries a request_id.
    hasId: ({ action }) => action === 'propose',
  };
}
