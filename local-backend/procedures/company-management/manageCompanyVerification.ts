/*
 * Handles company verification from both sides. Company actions go to apply, which checks the
 * caller's right in that company, makes the change and answers with the current verification. The
 * remaining actions need the admin role and go to review, which decides requests or switches
 * badges, records the decision and answers with a list. The checkers ofCompany and ofReviewer
 * define this split, and the handler uses the first to choose the path.
 */
import { type Checked, either, exact, mapOf, oneOf, optional, text } from '#core/data/exact.ts';
import {
  maxReviewNoteLength,
  pendingReviewList,
  verifiedReviewList,
} from '#features/company-management/verification/review.records.ts';
import { verificationProjection } from '#features/company-management/verification/verification.records.ts';
import { admit } from '../../core/actors.ts';
import { defineProcedure } from '../../core/procedure.ts';
import type { Account, Tools } from '../../core/tools.ts';
import { recordDecision } from '../../domain/admin/decisions.ts';
import { switchBadge } from '../../domain/companies/badge.ts';
import { changeCompany, requireCompanyRight } from '../../domain/companies/rights.ts';
import {
  cancelVerification,
  decideVerification,
  pendingVerifications,
  submitVerification,
  verificationOf,
  verifiedCompanies,
} from '../../domain/companies/verification.ts';

const id = text(1, 120);
const ofCompany = either(
  exact({ action: oneOf('latest'), companyId: id }),
  either(
    exact({ action: oneOf('submit', 'request'), companyId: id, verification: mapOf(text()) }),
    exact({ action: oneOf('cancel'), companyId: id, requestId: id }),
  ),
);
/**
 * Decisions and badge switches carry the state the reviewer last saw, as expected_updated_date or
 * expected_badge_status, and it is passed on with the change.
 */
const ofReviewer = either(
  exact({ action: oneOf('list_pending', 'list_verified') }),
  either(
    exact({
      action: oneOf('in_review', 'approve', 'needs_changes', 'reject'),
      requestId: id,
      companyId: optional(id),
      expected_updated_date: text(1, 80),
      rejection_reason: optional(text(0, maxReviewNoteLength)),
    }),
    exact({
      action: oneOf('suspend_badge', 'reactivate_badge'),
      companyId: id,
      expected_badge_status: oneOf('active', 'suspended'),
    }),
  ),
);
const command = either(ofCompany, ofReviewer);
const reply = either(verificationProjection, either(pendingReviewList, verifiedReviewList));

function apply(tools: Tools, accountId: string, sent: Checked<typeof ofCompany>) {
  const { companyId } = sent;
  const right = sent.action === 'latest' ? 'can_view' : 'can_manage_identity';
  const rights = requireCompanyRight(tools.db, accountId, companyId, right);
  if (sent.action !== 'latest') {
    changeCompany(tools, companyId, () => {
      // Both 'submit' and 'request' end in submitVerification; nothing here tells them apart.
      if (sent.action === 'cancel') cancelVerification(tools, companyId, sent.requestId);
      else submitVerification(tools, companyId, sent.verification);
    });
  }
  // The rights were read before the change, the verification is read after it.
  return verificationOf(tools.db, companyId, rights);
}

/** Answers with the list in which the decision was made. */
function review(tools: Tools & { account: Account }, sent: Checked<typeof ofReviewer>) {
  if ('requestId' in sent) {
    decideVerification(tools, tools.account.id, sent);
    // The action name itself becomes the decision, such as 'approve', and the reason stays
    // undefined when no rejection_reason was sent.
    const { requestId: subject_id, action: decision, rejection_reason: reason } = sent;
    recordDecision(tools, { subject_type: 'verification', subject_id, decision, reason });
  }
  if ('expected_badge_status' in sent) {
    // Here the resulting state is recorded, not the action: suspend_badge with 'active' expected
    // asks for a switch from active to suspended and records 'suspended'.
    const to = sent.action === 'suspend_badge' ? 'suspended' : 'active';
    switchBadge(tools, sent.companyId, sent.expected_badge_status, to);
    recordDecision(tools, { subject_type: 'company', subject_id: sent.companyId, decision: to });
  }
  // The two list actions match neither block above and land here directly, so a plain listing and
  // a decision get the same reply shape.
  return 'requestId' in sent || sent.action === 'list_pending'
    ? { ok: true as const, requests: pendingVerifications(tools.db, tools.account.id) }
    : { ok: true as const, companies: verifiedCompanies(tools.db, tools.account.id) };
}

export default defineProcedure({
  name: 'manage_company_verification',
  actor: 'account',
  accepts: command,
  check: reply,
  handler(call) {
    const { account, payload } = call;
    // Must come before admit, as company actions rest on rights in the company and not on the
    // admin role.
    if (ofCompany(payload)) return apply(call, account.id, payload);
    admit('admin', account);
    return review(call, payload);
  },
});
