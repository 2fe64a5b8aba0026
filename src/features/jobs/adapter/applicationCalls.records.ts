/*
 * Ties each application request to a reader that checks the reply against the command that asked
 * for it. A reply passes the receipt check first, then the check of its application or page, and
 * where needed a last comparison with the command. So a well-formed reply about another job,
 * worker or decision is refused instead of shown. The types at the end give each consumer only the
 * calls it uses.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { checkReply, flag, having, oneOf, text } from '#core/data/exact.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import {
  type ApplicationDecision,
  type ApplicationPage,
  checkApplicationPage,
  checkApplicationReceipt,
  checkJobApplication,
  isParty,
  type JobApplication,
} from '../applications/jobApplication.records.ts';
import type { OpportunityScope } from '../discovery/workPaths.records.ts';
import { applicationRequests as requests } from './applications.records.ts';

export interface ApplicationFilters {
  direction: 'all' | 'received' | 'sent';
  opportunity_scope: 'all' | OpportunityScope;
}

type OfJob = ProfileTarget & { job_request_id: string; opportunity_scope: OpportunityScope };
type OfOffer = OfJob & { worker_profile_id: string };
type OfApplication = ProfileTarget & { application_id: string };
type Submission = { message: string; submission_id: string; expected_revision: number };
/**
 * The cursor is the `next_cursor` of an earlier page, handed back unchanged.
 */
type Listing = ProfileTarget &
  Partial<ApplicationFilters> & { limit?: number; cursor?: ApplicationPage['next_cursor'] };

export type ApplyCommand = OfJob & Submission;
export type OfferCommand = OfOffer & Submission;
export type DecideCommand = OfApplication & {
  status: ApplicationDecision;
  mutation_id: string;
  expected_revision: number;
};

export interface ApplicationEligibility {
  /** `can_apply` or `can_offer`. */
  canSend: boolean;
  /**
   * Null when the reply holds no application for this job yet.
   */
  application: JobApplication | null;
}

const refusal = 'INVALID_APPLICATION_RESPONSE';

/**
 * Bound by `id` when the command names an application, and by `jobId` when it names only the job
 * and the id is first learnt from the reply.
 */
const detailOf = (data: unknown, scope: ProfileTarget, bound: { id: string } | { jobId: string }) =>
  checkJobApplication(checkApplicationReceipt(data, scope).application, scope, {
    ...bound,
    detail: true,
  });

function readEligibility(
  data: unknown,
  command: OfJob,
  right: 'can_apply' | 'can_offer',
): ApplicationEligibility {
  const body = checkApplicationReceipt(data, command);
  // The cast lets the worker be read from either command. It is undefined for `can_apply`, where
  // the rule below does not use it.
  const { job_request_id: jobId, opportunity_scope, worker_profile_id } = command as OfOffer;
  // Each `oneOf` with a single value demands that the reply repeat what was asked. Spreading
  // `false` adds no member, so the worker is compared only for an offer.
  const rule = having({
    job_request_id: oneOf(jobId),
    opportunity_scope: oneOf(opportunity_scope),
    [right]: flag,
    ...(right === 'can_offer' && { worker_profile_id: oneOf(worker_profile_id) }),
  });
  checkReply(rule, body, 'INVALID_APPLICATION_ELIGIBILITY');
  // Missing and null both mean no application. Otherwise the whole reply is passed on, since
  // `detailOf` checks the receipt itself.
  const application = body.application == null ? null : detailOf(data, command, { jobId });
  return { canSend: body[right] === true, application };
}

/**
 * Needed beside `detailOf`, which is bound to the job and not to the chosen worker.
 */
const isOfferTo = ({ applicant }: JobApplication, command: OfOffer) =>
  isParty(applicant, 'worker', command.worker_profile_id);

/**
 * What applying and offering have in common: job and scope must match. Who the applicant must be
 * differs, so each call adds that condition: the acting context for `apply`, the chosen worker for
 * `offer`, whose actor must also own the job.
 */
const submitted = <Command extends ApplyCommand>(request: typeof requests.apply) =>
  call<Command>(request)
    .readsWith((data, command) => detailOf(data, command, { jobId: command.job_request_id }))
    .where((app, command) => app.opportunity_scope === command.opportunity_scope, refusal);

/**
 * A decision counts as confirmed only with the wanted status at revision 2 exactly; the same
 * status at revision 3 is refused. In `applications` the mere presence of the key `application_id`
 * selects the single detail, so a listing must leave it out rather than set it to undefined.
 */
export const applicationCalls = {
  existingApplication: call<OfJob>(requests.existingApplication).readsWith((data, command) =>
    readEligibility(data, command, 'can_apply'),
  ),
  existingOffer: call<OfOffer>(requests.existingOffer)
    .readsWith((data, command) => readEligibility(data, command, 'can_offer'))
    .where(
      ({ application }, command) => !application || isOfferTo(application, command),
      'INVALID_OFFER_RECIPIENT',
    ),
  apply: submitted<ApplyCommand>(requests.apply).where(
    ({ applicant }, command) => isSameContext(applicant, command),
    refusal,
  ),
  offer: submitted<OfferCommand>(requests.offer).where(
    (app, command) => app.actor_is_job_owner && isOfferTo(app, command),
    refusal,
  ),
  updateApplication: call<DecideCommand>(requests.updateApplication)
    .readsWith((data, command) => detailOf(data, command, { id: command.application_id }))
    .where(({ status, revision }, command) => status === command.status && revision === 2, refusal),
  /** A page; with `application_id`, a page that holds only the detail of that one. */
  applications: call<Listing | OfApplication>(requests.applications).readsWith(
    (data, command): ApplicationPage =>
      'application_id' in command
        ? {
            items: [detailOf(data, command, { id: command.application_id })],
            has_more: false,
            next_cursor: null,
          }
        : checkApplicationPage(data, command),
  ),
  applicationsForJob: call<Listing & { job_request_id: string }>(
    requests.applicationsForJob,
  ).readsWith(checkApplicationPage),
  applicationConversation: call<OfApplication>(requests.applicationConversation).readsWith(
    (data, command) =>
      checkReply(
        having({
          application_id: oneOf(command.application_id),
          conversation_id: text(1, Infinity, /\S/),
        }),
        checkApplicationReceipt(data, command),
        'INVALID_APPLICATION_CHAT',
      ),
  ),
};

/**
 * Derived from the calls, so a changed command or reader reaches every service type without a
 * second edit.
 */
type Calls = Operations<typeof applicationCalls>;
export type ApplyService = Pick<Calls, 'existingApplication' | 'apply'>;
export type OfferService = Pick<Calls, 'existingOffer' | 'offer'>;
export type ApplicationsService = Pick<Calls, 'applications' | 'updateApplication'>;
export type JobApplicationsService = Pick<Calls, 'applicationsForJob'>;
export type ApplicationChatService = Pick<Calls, 'applicationConversation'>;
