/*
 * Carries a company's verification request from submission to a verdict, and shapes it for the
 * company and for reviewers. The newest request is the one that a company can resend or cancel,
 * while reviewers decide on an open one by its id. Changes to a stored request pass through
 * `move`, which gives it a new `updated_at`. `decideVerification` compares that time with the one
 * the reviewer last saw, so a verdict on outdated papers is refused.
 */
import { plain } from '#core/data/plain.ts';
import {
  type CompanyLegalData,
  normalizeCompanyLegalData,
  validateCompanyLegalData,
} from '#features/company-management/verification/legalData.records.ts';
import {
  reviewListLimits,
  type VerificationDecision,
  type VerificationReviewRequest,
  type VerifiedCompanyRow,
} from '#features/company-management/verification/review.records.ts';
import {
  maxVerificationRequests,
  type VerificationProjection,
  type VerificationRequest,
} from '#features/company-management/verification/verification.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { ownAffairs } from '../admin/decisions.ts';
import { notify } from '../notifications.ts';
import { awardBadge, followName, settleVerificationNotices, waitsForPapers } from './badge.ts';
import { type Company, findCompany } from './profiles.ts';
import { type CompanyRights, nextRevisionTime } from './rights.ts';

/**
 * `legal` holds JSON text. Rows from the plain `SELECT *` queries further down carry no
 * `company_name`, so they suit `move` but not `withLegalData`.
 */
interface Row extends Pick<VerificationRequest, 'id' | 'company_id' | 'request_type' | 'status'> {
  company_name: string;
  legal: string;
  rejection_reason: string;
  reviewed_at: string | null;
  reviewed_by: string | null;
  created_at: string;
  updated_at: string;
}

/**
 * The inner join drops the requests of closed companies, so these can be neither listed, cancelled
 * nor decided.
 */
const requests = `SELECT v.*, name AS company_name
  FROM company_verification v JOIN company c ON c.id = company_id AND lifecycle_state <> 'closed'`;
/**
 * A draft is not open: a request that its company took back leaves the reviewers' list and can get
 * no verdict.
 */
const isOpen = "status IN ('submitted', 'in_review', 'needs_changes')";

/**
 * Callers take the first row as the latest request. The order is that of insertion, so it stays
 * definite even if two rows share a `created_at`.
 */
const requestsOf = (db: Database, companyId: string) =>
  db.all<Row>(
    `${requests} WHERE company_id = ? ORDER BY v.rowid DESC LIMIT ${maxVerificationRequests}`,
    companyId,
  );

/**
 * Picks its fields one by one, because this is what members without `can_manage` receive. The
 * note, the reviewer and the legal data stay out, and a new column stays out too until it is named
 * here.
 */
const stateOf = ({ id, company_id, request_type, status, reviewed_at, ...row }: Row) => ({
  id,
  company_id,
  request_type,
  status,
  created_date: row.created_at,
  updated_date: row.updated_at,
  reviewed_at,
});

/**
 * The company's current name comes after the parsed papers, so it wins over a field of that name
 * in them. `reviewed_by` is left out here, and `pendingVerifications` adds it for reviewers.
 */
const withLegalData = (row: Row) => ({
  ...stateOf(row),
  ...(JSON.parse(row.legal) as CompanyLegalData),
  company_name: row.company_name,
  rejection_reason: row.rejection_reason,
});

/** The legal data reach only those who may change them. */
export function verificationOf(
  db: Database,
  companyId: string,
  { role, can_manage_identity: can_manage }: CompanyRights,
): VerificationProjection {
  // The company must exist, since a missing one would throw here instead of being refused.
  const badge_status = findCompany(db, companyId)!.verification_badge_status;
  const listed = requestsOf(db, companyId).map(can_manage ? withLegalData : stateOf);
  return {
    ok: true,
    role,
    can_manage,
    company_verified: badge_status !== 'none',
    badge_status,
    badge_waits_for_papers: waitsForPapers(db, companyId),
    already_open: listed[0]?.status === 'in_review',
    requests: listed,
    latest: listed[0] ?? null,
  };
}

/**
 * `updated_at` serves as the revision of the row. It is written last, so `change` cannot set it,
 * and even an empty `change` renews it.
 */
function move({ db, now }: Tools, row: Row, change: Partial<Row>): void {
  const updated_at = nextRevisionTime(now, row.updated_at);
  db.update('company_verification', row.id, { ...change, updated_at });
}

/** A request that has no verdict yet is rewritten, so that a company never has two open ones. */
export function submitVerification(tools: Tools, company_id: string, data: object): void {
  const { db, now } = tools;
  // Both refusals come before the notices are settled, so a rejected submission changes nothing.
  if (Object.keys(validateCompanyLegalData(data)).length > 0) refuse(400, 'invalid_legal_data');
  const [latest] = requestsOf(db, company_id);
  if (latest?.status === 'in_review') refuse(409, 'verification_in_review');
  settleVerificationNotices(tools, company_id);
  const isVerified = findCompany(db, company_id)!.verification_badge_status !== 'none';
  const sent = {
    request_type: isVerified ? 'update' : 'initial',
    status: 'submitted',
    legal: JSON.stringify(normalizeCompanyLegalData(data)),
  } as const;
  // With `in_review` refused above, this leaves drafts, submitted requests and those sent back for
  // changes. They keep their id and `created_at`, so a company that answers a `needs_changes`
  // regains its old place among the pending ones. After a verdict a new row is inserted, and the
  // decided one stays as history.
  if (latest && latest.status !== 'approved' && latest.status !== 'rejected') {
    return move(tools, latest, sent);
  }
  const times = { created_at: now, updated_at: now };
  db.insert('company_verification', { id: newId(), company_id, ...sent, ...times });
}

/**
 * Works only on the latest request, and only while no reviewer has it in hand. The row becomes a
 * draft instead of being deleted, and the next submission fills it again.
 */
export function cancelVerification(tools: Tools, companyId: string, requestId: string): void {
  const [latest] = requestsOf(tools.db, companyId);
  const isWaiting = latest?.status === 'submitted' || latest?.status === 'needs_changes';
  if (!isWaiting || latest.id !== requestId) refuse(409, 'verification_changed');
  settleVerificationNotices(tools, companyId);
  move(tools, latest, { status: 'draft' });
}

/** The longest waiting first. Those that wait for their company would in time fill the whole list. */
export const pendingVerifications = (db: Database, reviewerId: string) =>
  db
    .all<Row & Pick<VerificationReviewRequest, 'status'>>(
      `${requests} WHERE ${isOpen} AND v.id NOT IN (${ownAffairs})
       ORDER BY status = 'needs_changes', v.created_at, v.id LIMIT ${reviewListLimits.pending}`,
      reviewerId,
    )
    .map((row) => ({ ...withLegalData(row), status: row.status, reviewed_by: row.reviewed_by }));

/**
 * The legal data come from the last approved request, not the latest: if an update is pending, the
 * figures approved before it still show. A company with a badge but no approved request stays in
 * the list through the left joins, with the `vat_number` column, an empty legal name and no
 * `last_verified_at`.
 */
export const verifiedCompanies = (db: Database, reviewerId: string) =>
  db.all<VerifiedCompanyRow>(
    `SELECT c.id AS company_id, name AS company_name, alias AS company_alias,
       ifnull(legal ->> 'vat_number', vat_number) AS vat_number,
       ifnull(legal ->> 'legal_name', '') AS legal_name,
       verification_badge_status AS badge_status, reviewed_at AS last_verified_at
     FROM company c LEFT JOIN alias ON context_type = 'company' AND context_id = c.id
     LEFT JOIN company_verification v ON v.rowid = (
       SELECT max(rowid) FROM company_verification WHERE company_id = c.id AND status = 'approved')
     WHERE verification_badge_status <> 'none' AND lifecycle_state <> 'closed'
       AND c.id NOT IN (${ownAffairs})
     ORDER BY name, c.id LIMIT ${reviewListLimits.verified}`,
    reviewerId,
  );

/**
 * Maps the reviewer's action to the stored status and the notice to the company. The two words can
 * differ: `approve` is stored as `approved`.
 */
const verdicts = {
  in_review: ['in_review', 'Verifica in revisione', 'Stiamo controllando i dati dell’azienda.'],
  approve: ['approved', 'Verifica approvata', 'I dati dell’azienda sono stati verificati.'],
  needs_changes: ['needs_changes', 'Verifica da aggiornare', 'Leggi la nota e reinvia i dati.'],
  reject: ['rejected', 'Verifica respinta', 'Leggi la nota del revisore per riprovare.'],
} as const;

export function decideVerification(tools: Tools, reviewerId: string, sent: VerificationDecision) {
  const { db, now } = tools;
  const row = db.get<Row>(`${requests} WHERE v.id = ? AND ${isOpen}`, sent.requestId);
  // A request that is gone, decided, withdrawn or of a closed company gives no row, and gets the
  // same refusal as one that changed since the reviewer loaded it.
  if (row?.updated_at !== sent.expected_updated_date) refuse(409, 'verification_changed');
  const { company_id: id } = row;
  if ((sent.companyId ?? id) !== id) refuse(400, 'other_company');
  // A note of nothing but spaces counts as missing.
  const reason = sent.rejection_reason?.trim() ?? '';
  const needsReason = sent.action === 'reject' || sent.action === 'needs_changes';
  if (needsReason && !reason) refuse(400, 'reason_required');
  // Whoever represented the company may have erased their account since.
  const isWhole = Object.keys(validateCompanyLegalData(JSON.parse(row.legal))).length === 0;
  // Only an approval needs complete papers. Incomplete ones can still be sent back or rejected.
  if (sent.action === 'approve' && !isWhole) refuse(400, 'invalid_legal_data');

  const [status, title, message] = verdicts[sent.action];
  // Taking a request into review keeps the earlier note. Any other verdict replaces it, so an
  // approval without a note clears what an earlier `needs_changes` said.
  move(tools, row, {
    status,
    rejection_reason: status === 'in_review' ? row.rejection_reason : reason,
    reviewed_at: now,
    reviewed_by: reviewerId,
  });
  if (status === 'approved') awardBadge(tools, id);
  notify(tools, { to: { type: 'company', id }, type: 'company_verification', title, message });
}

/** Reviewers see the papers beside the public name. Under a new one they look again at those that are open. */
export function followNewName(tools: Tools, company: Company, name: string): void {
  if (plain(name) === plain(company.name)) return;
  const open = `SELECT * FROM company_verification WHERE company_id = ? AND ${isOpen}`;
  // The empty change only renews `updated_at`. A verdict that a reviewer prepared under the old
  // name then fails with `verification_changed`.
  for (const row of tools.db.all<Row>(open, company.id)) move(tools, row, {});
  followName(tools, company, name);
}

/**
 * Makes names comparable whatever the order of their words: `B A` and ` A  B` both give the same
 * text. Repeated words are kept, so `A A B` differs from `A B`.
 */
const sortedWords = (name: string) => plain(name).split(/\s+/).filter(Boolean).sort().join(' ');

/**
 * Takes a worker's name out of the papers of the companies where they work or worked. Elsewhere
 * somebody else has the same name.
 */
export function forgetRepresentative(tools: Tools, accountId: string, fullName: string): void {
  // Reads requests in every status, those of closed companies included. They are found through the
  // membership tables, so this must run while these still list the account.
  const papers = tools.db.all<Row>(
    `SELECT * FROM company_verification WHERE company_id IN (
       SELECT company_id FROM company_member WHERE account_id = ?1
       UNION SELECT company_id FROM company_former_member WHERE account_id = ?1)`,
    accountId,
  );
  for (const row of papers) {
    const data = JSON.parse(row.legal) as CompanyLegalData;
    // Papers often put the surname first.
    if (sortedWords(data.legal_representative_name) !== sortedWords(fullName)) continue;
    move(tools, row, { legal: JSON.stringify({ ...data, legal_representative_name: '' }) });
  }
}
