/*
 * Checks what the backend says about applications before it is used. Each record passes three
 * stages: its members one by one, then how they fit together, then whether it is what the acting
 * context asked for. A page goes through the receipt check and its own paging rule before each
 * item takes that same path. The types are derived from the rules, so a changed rule changes the
 * type with it.
 */
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  contextType,
  distinct,
  finite,
  flag,
  having,
  ifGiven,
  list,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import { jobCopy } from '../announcement/job.records.ts';

export const applicationPageSize = 20;
export const applicationMessageLimit = 2000;

/**
 * Both parts must match, as the same id could occur under another context type.
 */
export const isParty = (party: ProfileTarget, type: string, id: string) =>
  party.context_type === type && party.context_id === id;

export const partyMembers = { context_type: contextType, context_id: text(1) };
const words = maybe(text());

const identity = having({
  ...partyMembers,
  name: words,
  alias: words,
  label: words,
  avatar_asset_id: words,
  avatar: words,
  photo: words,
  profile_path: words,
  professional_summary: maybe(
    having({
      role: words,
      location: words,
      experience_years: maybe(finite),
      availability_label: words,
      skills: maybe(list(text())),
      value_proposition: words,
    }),
  ),
});
export type ApplicationIdentity = Checked<typeof identity>;

/**
 * The two statuses that an answer can set. `payloadRule` uses this too, so a stored answer is held
 * to the same values.
 */
export const applicationDecision = oneOf('accettata', 'rifiutata');
export type ApplicationDecision = Checked<typeof applicationDecision>;

const members = having({
  id: text(1),
  revision: oneOf(1, 2),
  opportunity_scope: opportunityScope,
  status: oneOf('in_attesa', 'accettata', 'rifiutata', 'scaduta', 'annullata'),
  application_type: oneOf('application', 'collaboration_offer', 'job_offer'),
  job_request_id: text(1),
  applicant_context_type: contextType,
  applicant_context_id: text(1),
  job_author_context_type: contextType,
  job_author_context_id: text(1),
  author_context_type: contextType,
  author_context_id: text(1),
  actor_is_job_owner: flag,
  direction: oneOf('received', 'sent'),
  can_decide: flag,
  can_accept: flag,
  chat_available: flag,
  can_open_chat: flag,
  can_create_agreement: oneOf(false),
  can_view_agreements: oneOf(false),
  /** Of an accepted one, as it was accepted. */
  job: jobCopy,
  /** The announcement as it is now, where its terms are no longer the accepted ones. */
  changed_job: maybe(jobCopy),
  applicant: identity,
  job_owner: identity,
  /** Only in the detail. */
  message: ifGiven(text()),
  created_date: words,
  status_updated_at: words,
  history_reason: words,
  contact_available: maybe(flag),
  is_historical: maybe(flag),
});
export type JobApplication = Checked<typeof members>;

/**
 * Works out from the type who must be who. A job offer is written by the owner, who must be a
 * company; the other types are written by the applicant. The applicant is a company only in a
 * collaboration offer. The direction follows: an owner with a job offer (true and true) has sent
 * it, an owner with a plain application (true and false) has received it, and an applicant with
 * one (false and false) has sent it.
 */
function hasFittingParties(app: JobApplication): boolean {
  const { applicant, job_owner: owner, application_type: type } = app;
  const isOffer = type === 'job_offer';
  return (
    isParty(applicant, app.applicant_context_type, app.applicant_context_id) &&
    isParty(owner, app.job_author_context_type, app.job_author_context_id) &&
    isParty(isOffer ? owner : applicant, app.author_context_type, app.author_context_id) &&
    applicant.context_type === (type === 'collaboration_offer' ? 'company' : 'worker') &&
    (!isOffer || owner.context_type === 'company') &&
    app.direction === (app.actor_is_job_owner === isOffer ? 'sent' : 'received')
  );
}

/**
 * Each line reads as "if the right is given, then this must hold". Deciding needs a received
 * application that still waits, accepting needs the right to decide, and opening the chat needs an
 * accepted one. Somebody may be able to decide without being able to accept.
 */
const hasFittingRights = (app: JobApplication) =>
  (!app.can_decide || (app.direction === 'received' && app.status === 'in_attesa')) &&
  (!app.can_accept || app.can_decide) &&
  (!app.can_open_chat || (app.chat_available && app.status === 'accettata'));

export const jobApplication = also(
  members,
  (app) => app.job.id === app.job_request_id && hasFittingParties(app) && hasFittingRights(app),
);

export const receiptMembers = { ok: oneOf(true), ...partyMembers };
const receipt = having(receiptMembers);
const refusal = 'INVALID_APPLICATION_RESPONSE';

/**
 * The reply must name the context that asked. Its other members come back as `unknown`, so the
 * caller still has to check them.
 */
export function checkApplicationReceipt(reply: unknown, scope: ProfileTarget) {
  const rule = also(receipt, (body) => isSameContext(body, scope));
  return checkReply(rule, reply, refusal) as Checked<typeof receipt> & Record<string, unknown>;
}

export function checkJobApplication(
  record: unknown,
  scope: ProfileTarget,
  { id, jobId, detail = false }: { id?: string; jobId?: string; detail?: boolean } = {},
): JobApplication {
  const app = checkReply(jobApplication, record, refusal);
  // Ownership is worked out again from the scope and compared below with what the record claims.
  const isOwner = isSameContext(app.job_owner, scope);
  // An id is compared only if the caller gave one. A detail must have a message, perhaps an empty
  // one, while a list item must not have the member at all.
  const isAsked =
    (id === undefined || app.id === id) &&
    (jobId === undefined || app.job_request_id === jobId) &&
    (isOwner || isSameContext(app.applicant, scope)) &&
    app.actor_is_job_owner === isOwner &&
    (detail ? typeof app.message === 'string' : !('message' in app));
  // Under this 503 a send counts as uncertain, not refused, so the stored command is kept and can
  // be repeated.
  if (!isAsked) throw createBackendError(503, refusal);
  return app;
}

/**
 * The items are looked at only for distinct ids here; `checkApplicationPage` checks their content
 * afterwards.
 */
const page = having({
  items: distinct(
    wholeList(anything, applicationPageSize),
    (item) => (item as { id?: unknown })?.id,
  ),
  has_more: flag,
  next_cursor: nullable(having({ ...partyMembers, id: text(1) })),
});
export type ApplicationPage = Omit<Checked<typeof page>, 'items'> & { items: JobApplication[] };

export function checkApplicationPage(reply: unknown, scope: ProfileTarget): ApplicationPage {
  // A cursor and `has_more` must come together, and the cursor must point at the last item: after
  // a page that ends with p20 its id has to be p20. An empty page therefore cannot carry a cursor.
  const rule = also(page, ({ items, has_more, next_cursor: next }) =>
    next
      ? has_more && isSameContext(next, scope) && next.id === (items.at(-1) as { id?: unknown })?.id
      : !has_more,
  );
  // The receipt comes first, then the paging, then the items. One item that fails refuses the
  // whole page rather than being dropped from it.
  const body = checkReply(rule, checkApplicationReceipt(reply, scope), 'INVALID_APPLICATION_PAGE');
  return { ...body, items: body.items.map((item) => checkJobApplication(item, scope)) };
}
