/*
 * Defines the shape of agreements, archived receipts, candidates and pages, and checks replies
 * against it before the controller and the screens use them. `checkAgreementPage` first checks the
 * envelope with `checkAgreementResponse`, then the paging, then the items one by one, with
 * `checkAgreement` for agreements. The types are derived from the same rules, so a changed rule
 * changes its type too. Besides the shape, the checks compare a reply with the acting profile, so
 * data of another context is refused. `isCandidate` and `isArchived` later tell the kinds of item
 * apart.
 */
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  contextType,
  distinct,
  exact,
  finite,
  flag,
  hash,
  having,
  ifGiven,
  integer,
  list,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  text,
  wholeList,
  zonedTimestamp,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import { draftedJob } from '../announcement/job.records.ts';
import { isParty, partyMembers, receiptMembers } from '../applications/jobApplication.records.ts';

/**
 * Used both as the limit that is asked for and in the rule for a page's items, so the two cannot
 * drift apart.
 */
export const agreementPageSize = 20;

export const agreementStatusLabels = {
  pending_worker: 'Conferma del lavoratore',
  pending_employer: 'Conferma del committente',
  accepted: 'Attivo',
  completion_requested: 'Conclusione da confermare',
  payment_due: 'Pagamento da dichiarare',
  payment_reported: 'Ricezione da confermare',
  completed: 'Concluso',
  disputed: 'Contestato',
  archived_redacted: 'Accordo archiviato',
} as const;
export type AgreementStatus = keyof typeof agreementStatusLabels;
export type LiveAgreementStatus = Exclude<AgreementStatus, 'archived_redacted'>;

export const agreementActionLabels = {
  confirm_terms: 'Conferma i termini',
  request_completion: 'Dichiara lavoro concluso',
  confirm_completion: 'Conferma lavoro concluso',
  report_payment: 'Dichiara pagamento eseguito',
  confirm_payment: 'Conferma somma ricevuta',
  dispute: 'Segnala una contestazione',
} as const;
export type AgreementAction = keyof typeof agreementActionLabels;
/**
 * Doubles as the list of actions that a reply may offer: one without a label here fails the check.
 */
export const agreementActions = Object.keys(agreementActionLabels) as AgreementAction[];

const words = maybe(text());
const amount = maybe(finite);
const named = maybe(having({ name: words }));

/**
 * Shared by the summary and the full agreement, so a row in the list and the opened sheet agree on
 * these members. The cast of `status` drops `archived_redacted` from the type alone;
 * `checkAgreement` sends that status to the receipt's rule before this one is applied. `redacted`
 * may be absent or false, which lets the type tell a live agreement from a receipt.
 */
const summaryMembers = {
  id: text(1),
  worker_context_type: oneOf('worker'),
  worker_context_id: text(1),
  employer_context_type: contextType,
  employer_context_id: text(1),
  role: oneOf('worker', 'employer'),
  revision: integer(1),
  status: oneOf(...(Object.keys(agreementStatusLabels) as LiveAgreementStatus[])),
  opportunity_scope: opportunityScope,
  title: text(),
  actions: wholeList(oneOf(...agreementActions)),
  redacted: ifGiven(oneOf(false)),
  counterpart: named,
  application_id: words,
};
export const agreementSummary = having(summaryMembers);
export type AgreementSummary = Checked<typeof agreementSummary>;

/** How the history names that an announcement left the terms that the worker should confirm. */
export const announcementMoved = 'announcement_moved';

/**
 * The members are optional because a reply may lack them, so whoever shows or reuses terms has to
 * cope with null and undefined.
 */
const terms = having({
  date: words,
  date_end: words,
  time_start: words,
  time_end: words,
  location: words,
  unit_amount: amount,
  compensation_period: words,
  unit_count: amount,
  total_amount: amount,
  legal_path: words,
  work_description: words,
  /** What else the announcement promised when it was accepted, by its name on screen. */
  further_terms: maybe(list(having({ label: text(1), text: text(1) }))),
});

/**
 * Adds to the summary what just the opened sheet needs. Lists are checked with the summary rule,
 * so these members cannot be relied on there.
 */
export const workAgreement = having({
  ...summaryMembers,
  terms,
  document_snapshot: having({
    notice: words,
    version: words,
    ccnl: maybe(having({ name: words, level: words })),
  }),
  document_sha256: hash,
  events: list(having({ action: text(), at: words, revision: amount })),
  worker: named,
  employer: named,
  notes: words,
  payment_method: words,
  payment_reference: words,
  /** Nobody is left to confirm or declare anything to the worker. */
  has_employer_left: maybe(flag),
  /** The reader is the worker, also where they act for the employer: others draft its terms. */
  is_own_work: maybe(flag),
});
export type WorkAgreement = Checked<typeof workAgreement>;

/** All that stays when one of the parties is erased. */
export const archivedAgreement = exact({
  id: text(1),
  title: oneOf('Accordo archiviato'),
  status: oneOf('archived_redacted'),
  revision: integer(1),
  created_at: zonedTimestamp,
  updated_at: zonedTimestamp,
  redacted: oneOf(true),
  actions: wholeList(oneOf(...agreementActions), 0),
});
export type ArchivedAgreement = Checked<typeof archivedAgreement>;

/** An accepted application, of which its job's author can make an agreement. */
export const agreementCandidate = having({
  id: text(1),
  revision: integer(1),
  opportunity_scope: words,
  title: words,
  worker: having({ context_type: oneOf('worker'), name: words }),
  /** As it was accepted. */
  job: draftedJob,
  /** The announcement as it is now, where its terms are no longer the accepted ones. */
  changed_job: maybe(draftedJob),
});
export type AgreementCandidate = Checked<typeof agreementCandidate>;

export const checkArchivedAgreement = (record: unknown) =>
  checkReply(archivedAgreement, record, 'INVALID_REDACTED_AGREEMENT');

/**
 * Checks one agreement for the profile in `scope`. `detail` picks the rule at run time and,
 * through the generic, the return type: true gives a `WorkAgreement`, false an `AgreementSummary`,
 * and a receipt is possible in both cases.
 */
export function checkAgreement<Detail extends boolean>(
  record: unknown,
  scope: ProfileTarget,
  detail: Detail,
) {
  // Either mark is enough to treat the record as a receipt. It has to branch off here, because a
  // receipt names no parties and could not pass the comparison below.
  if (isRecord(record) && (record.redacted === true || record.status === 'archived_redacted'))
    return checkArchivedAgreement(record);
  const live = checkReply(detail ? workAgreement : agreementSummary, record, 'INVALID_AGREEMENT');
  const isWorker = isParty(scope, 'worker', live.worker_context_id);
  const isEmployer = isParty(scope, live.employer_context_type, live.employer_context_id);
  // The profile must be one of the two parties, and `role` must say which. If both comparisons
  // hold, the worker's side decides: `role` then has to be 'worker'.
  if (!(isWorker || isEmployer) || live.role !== (isWorker ? 'worker' : 'employer'))
    throw createBackendError(503, 'INVALID_AGREEMENT');
  return live as Detail extends true ? WorkAgreement : AgreementSummary;
}

/**
 * The envelope of lists, single agreements and writes alike. It must name the context that asked,
 * so a reply meant for another profile is refused before its content is read.
 */
export function checkAgreementResponse(reply: unknown, scope: ProfileTarget) {
  const rule = also(having(receiptMembers), (body) => isSameContext(body, scope));
  return checkReply(rule, reply, 'INVALID_AGREEMENT_RESPONSE') as Record<string, unknown>;
}

/**
 * Tolerates items that are not records, because it runs while a page's items are still unchecked.
 */
const idOf = (item: unknown) => (isRecord(item) ? item.id : undefined);
const page = having({
  items: distinct(wholeList(anything, agreementPageSize), idOf),
  has_more: flag,
  can_create: flag,
  next_cursor: nullable(having({ ...partyMembers, action: text(), id: text(1) })),
});

export type AgreementsMode = 'list' | 'eligible';
export type AgreementItem = AgreementSummary | ArchivedAgreement | AgreementCandidate;
/**
 * The rule leaves items open as `anything`; this type replaces them with what `checkAgreementPage`
 * has made of them.
 */
export type AgreementPage = Omit<Checked<typeof page>, 'items'> & { items: AgreementItem[] };

/**
 * A candidate is recognised by having no `actions`, which agreements and receipts both carry. A
 * member of that name in `agreementCandidate` would break this.
 */
export const isCandidate = (item: AgreementItem): item is AgreementCandidate =>
  !('actions' in item);
/**
 * Takes null as well, so the selected agreement can be passed without a check of its own.
 */
export const isArchived = (item: AgreementItem | null): item is ArchivedAgreement =>
  item !== null && 'redacted' in item && item.redacted === true;

export function checkAgreementPage(
  reply: unknown,
  scope: ProfileTarget,
  mode: AgreementsMode = 'list',
): AgreementPage {
  // A cursor and `has_more` must agree, and the cursor must continue this very list: same context,
  // same mode, and the id of the last item. If the last of 20 items has the id 'a20', `next.id`
  // must be 'a20' too. An empty page cannot carry a cursor, as it has no last id to match.
  const rule = also(page, ({ items, has_more, next_cursor: next }) =>
    next
      ? has_more &&
        isSameContext(next, scope) &&
        next.action === mode &&
        next.id === idOf(items.at(-1))
      : !has_more,
  );
  const body = checkReply(rule, checkAgreementResponse(reply, scope), 'INVALID_AGREEMENT_PAGE');
  // A candidate is accepted only for the profile that published the job, since that is the side
  // which drafts the agreement.
  const ownCandidate = also(agreementCandidate, ({ job }) =>
    isParty(scope, job.author_context_type, job.author_context_id),
  );
  // One item that fails its check fails the whole page, so no shortened list is passed off as
  // complete.
  const items = body.items.map((item) =>
    mode === 'list'
      ? checkAgreement(item, scope, false)
      : checkReply(ownCandidate, item, 'INVALID_AGREEMENT_CANDIDATE'),
  );
  return { ...body, items };
}
