/*
 * Checks what the service replies about a company's verification, and derives from it which
 * actions are allowed and whether a command took effect. The projection rule fixes the shape of
 * the parts and demands that they agree with each other; the validator adds that the requests
 * belong to the company asked for. Later code can rely on those relations without testing them
 * again.
 */
import {
  also,
  type Checked,
  checkReply,
  distinct,
  either,
  exact,
  flag,
  having,
  maybe,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { reflects } from '#core/data/reflects.ts';
import { allOfCompany, isManagerRole, sectionRole } from '../section/section.records.ts';
import { type CompanyLegalData, legalDataMembers } from './legalData.records.ts';

export const maxVerificationRequests = 20;

const state = {
  id: text(1),
  company_id: text(1),
  request_type: oneOf('initial', 'update'),
  status: oneOf('draft', 'submitted', 'in_review', 'needs_changes', 'rejected', 'approved'),
  created_date: text(),
  updated_date: text(),
  reviewed_at: nullable(text()),
};
/** Only managers get the legal data. */
const request = either(
  exact(state),
  exact({ ...state, ...legalDataMembers, company_name: text(), rejection_reason: text() }),
);
export type VerificationRequest = Checked<typeof request>;

/**
 * Management rights must follow from the role, a company is verified exactly when its badge status
 * is not none, and requests carry legal data exactly when the user can manage. The latest request
 * is the first of the list, or null for an empty one. A reply with already_open must hold a
 * request in review.
 */
export const verificationProjection = also(
  having({
    ok: oneOf(true),
    role: sectionRole,
    can_manage: flag,
    company_verified: flag,
    badge_status: oneOf('none', 'active', 'suspended'),
    /** A new name suspends the badge until the papers are approved. */
    badge_waits_for_papers: maybe(flag),
    already_open: flag,
    requests: distinct(wholeList(request, maxVerificationRequests), ({ id }) => id),
    latest: nullable(request),
  }),
  ({ role, can_manage, company_verified, badge_status, already_open, requests, latest }) =>
    can_manage === isManagerRole(role) &&
    company_verified === (badge_status !== 'none') &&
    requests.every((one) => Object.hasOwn(one, 'legal_name') === can_manage) &&
    JSON.stringify(latest) === JSON.stringify(requests[0] ?? null) &&
    (!already_open || requests.some(({ status }) => status === 'in_review')),
);
export type VerificationProjection = Checked<typeof verificationProjection>;

export const validateVerificationProjection = (data: unknown, companyId: string) =>
  checkReply(
    also(verificationProjection, ({ requests }) => allOfCompany(requests, companyId)),
    data,
    'INVALID_COMPANY_VERIFICATION_PROJECTION',
  );

export type VerificationCommand =
  { action: 'submit'; verification: CompanyLegalData } | { action: 'cancel'; requestId: string };

/** Whether the requests show that a command was carried out. */
export function showsVerificationCommand(
  { requests, latest }: VerificationProjection,
  command: VerificationCommand,
  before: VerificationProjection | null,
): boolean {
  if (command.action === 'submit') {
    // The date tells a resend of unchanged data from the request that was there before. With no
    // request before or after, both sides are undefined and the command does not count as carried
    // out.
    const isNew = latest?.updated_date !== before?.latest?.updated_date;
    return isNew && reflects(latest, command.verification);
  }
  const request = requests.find(({ id }) => id === command.requestId);
  // A request that is gone from the list has no status here and so counts as cancelled. The two
  // statuses are those of canCancel and must change together with them.
  return request?.status !== 'submitted' && request?.status !== 'needs_changes';
}

export const verificationRequestActions = ({ can_manage, latest }: VerificationProjection) => ({
  canSubmit: can_manage && latest?.status !== 'in_review',
  canCancel: can_manage && (latest?.status === 'submitted' || latest?.status === 'needs_changes'),
});
