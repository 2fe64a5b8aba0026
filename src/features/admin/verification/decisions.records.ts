/*
 * Turns a choice of the administrator into the command to send, and a failed decision into the
 * phase to show. `decisionCommand` works on the list as last read and throws a displayable message
 * when the choice no longer fits it, before anything is sent. `phaseAfterFailedDecision` comes in
 * afterwards and sorts the failure by its status.
 */
import { errorStatus } from '#core/data/errors.ts';
import {
  type BadgeCommand,
  maxReviewNoteLength,
  type VerificationDecision,
  type VerificationReviewList,
} from '#features/company-management/verification/review.records.ts';

export type DecisionCommand = VerificationDecision | BadgeCommand;

/** What the administrator chose: `id` names a request, or for a badge its company. */
export interface DecisionIntent {
  action: DecisionCommand['action'];
  id: string;
  reason?: string;
}

export const staleReviewText = 'Account o profilo cambiato. Riapri la revisione.';

/** The command for the row as it was read, so that the backend refuses it after any change. */
export function decisionCommand(
  list: VerificationReviewList,
  { action, id, reason = '' }: DecisionIntent,
): DecisionCommand {
  if (action === 'suspend_badge' || action === 'reactivate_badge') {
    if (!('companies' in list)) throw new Error('Operazione non disponibile.');
    // Suspending expects an active badge and reactivating a suspended one. A company missing from
    // the list yields undefined and fails the same comparison.
    const expected_badge_status = action === 'suspend_badge' ? 'active' : 'suspended';
    const company = list.companies.find(({ company_id }) => company_id === id);
    if (company?.badge_status !== expected_badge_status) throw new Error(staleReviewText);
    return { action, companyId: id, expected_badge_status };
  }
  if (!('requests' in list)) throw new Error('Operazione non disponibile.');
  const request = list.requests.find((one) => one.id === id);
  if (!request) throw new Error(staleReviewText);
  if (action === 'in_review' && request.status === 'in_review') {
    throw new Error('Richiesta già in revisione.');
  }
  const { company_id: companyId, updated_date: expected_updated_date } = request;
  const command = { action, requestId: id, companyId, expected_updated_date };
  // These two carry no reason, even if the intent has one.
  if (action === 'in_review' || action === 'approve') return command;
  // Trimmed before it is counted and sent, so blanks alone are no reason.
  const rejection_reason = reason.trim();
  if (!rejection_reason || rejection_reason.length > maxReviewNoteLength) {
    throw new Error(`Inserisci una motivazione da 1 a ${maxReviewNoteLength} caratteri.`);
  }
  return { ...command, rejection_reason };
}

/** Only a refusal of the data leaves the list trustworthy. */
export function phaseAfterFailedDecision(error: unknown) {
  const status = errorStatus(error);
  // The list stays on screen and the input can be corrected. A status not named here, such as 500,
  // ends as `uncertain`, since the change may have been made all the same.
  if (status === 400) return 'ready';
  if (status === 401 || status === 403) return 'forbidden';
  return status === 404 || status === 409 ? 'conflict' : 'uncertain';
}
