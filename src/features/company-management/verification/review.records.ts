/*
 * Describes the replies and commands of the verification review, and checks a list before a caller
 * gets it. The tab picks the rule, the rule gives the type of the list, and a reply that cannot be
 * read ends in an error for the user. The commands are types alone; a decision carries the update
 * date it expects, a badge command the badge status.
 */
import {
  type Checked,
  distinct,
  exact,
  nullable,
  oneOf,
  readReply,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { legalDataMembers } from './legalData.records.ts';

/* The platform's side of a verification: what its reviewers read and decide. */

export const reviewListLimits = { pending: 100, verified: 200 };
export const maxReviewNoteLength = 2000;

const identifier = text(1, 120, /^[A-Za-z0-9_-]+$/);

/**
 * Draft, rejected and approved are not among the statuses here, so a request in one of them does
 * not match. The legal fields are spread in from the shared list, so a field added there is
 * expected here too.
 */
const reviewRequest = exact({
  id: identifier,
  company_id: identifier,
  request_type: oneOf('initial', 'update'),
  status: oneOf('submitted', 'in_review', 'needs_changes'),
  company_name: text(),
  ...legalDataMembers,
  rejection_reason: text(),
  created_date: text(),
  updated_date: text(1, 80),
  reviewed_at: nullable(text()),
  reviewed_by: nullable(text()),
});
export type VerificationReviewRequest = Checked<typeof reviewRequest>;

const verifiedCompany = exact({
  company_id: identifier,
  company_name: text(),
  company_alias: nullable(text()),
  vat_number: text(),
  legal_name: text(),
  badge_status: oneOf('active', 'suspended'),
  last_verified_at: nullable(text()),
});
export type VerifiedCompanyRow = Checked<typeof verifiedCompany>;

export const pendingReviewList = exact({
  ok: oneOf(true),
  requests: distinct(wholeList(reviewRequest, reviewListLimits.pending), ({ id }) => id),
});
/**
 * Rows are told apart by company here, but by request id in the pending list.
 */
export const verifiedReviewList = exact({
  ok: oneOf(true),
  companies: distinct(
    wholeList(verifiedCompany, reviewListLimits.verified),
    (row) => row.company_id,
  ),
});

const lists = { pending: pendingReviewList, verified: verifiedReviewList };
export type VerificationReviewTab = keyof typeof lists;
export type VerificationReviewList<Tab extends VerificationReviewTab = VerificationReviewTab> =
  Checked<(typeof lists)[Tab]>;

export function checkVerificationReviewList<Tab extends VerificationReviewTab>(
  reply: unknown,
  tab: Tab,
) {
  // Indexing with a generic key gives TypeScript a union it cannot tie to Tab, hence the cast. It
  // holds because the list type is derived from this same table.
  const list = readReply(lists[tab] as Rule<VerificationReviewList<Tab>>, reply);
  if (!list) throw new Error('Dati di revisione non disponibili. Aggiorna e riprova.');
  return list;
}

export interface VerificationDecision {
  action: 'in_review' | 'approve' | 'needs_changes' | 'reject';
  requestId: string;
  companyId?: string;
  expected_updated_date: string;
  /** Needed to ask for changes and to reject. */
  rejection_reason?: string;
}

export interface BadgeCommand {
  action: 'suspend_badge' | 'reactivate_badge';
  companyId: string;
  expected_badge_status: VerifiedCompanyRow['badge_status'];
}

export type VerificationReviewCommand =
  { action: 'list_pending' | 'list_verified' } | VerificationDecision | BadgeCommand;
