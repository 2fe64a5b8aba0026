/*
 * Passes a company to a new owner in one of two ways. An owner offers it to somebody on the team,
 * who accepts or rejects; or somebody asks to recover a closed company, and may accept it once a
 * reviewer has approved. Both are rows of one table, told apart by kind, and every answer, review
 * or withdrawal first goes through requireOpen. Only an acceptance touches the company or its
 * members.
 */
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { forgetLink } from '../agenda/calendarLink.ts';
import { ownerOfAlias } from '../aliases.ts';
import { openErasure } from '../erasure.ts';
import { addMember } from '../spaces.ts';
import { setLifecycleState } from './lifecycle.ts';
import { end, type OwnershipRequest, requestTable, tell } from './ownershipRequests.ts';
import { type Company, findCompany, isOfTeam } from './profiles.ts';

/**
 * The same two states that requireOpen tests in code. If the two lists differed, a request could
 * block new ones and yet be refused as ended.
 */
export const isOpenRequest = "state IN ('pending', 'approved')";

/** A request that still waits. To whom it does not concern, it does not exist. */
function requireOpen(
  db: Database,
  kind: string,
  id: string,
  concerns: (one: OwnershipRequest) => boolean,
) {
  // The kind is part of the search, so the id of a recovery cannot be answered as a transfer.
  const found = db.get<OwnershipRequest>(
    `SELECT * FROM ${requestTable} WHERE id = ? AND kind = ?`,
    id,
    kind,
  );
  if (!found || !concerns(found)) refuse(404, 'request_not_found');
  return found.state === 'pending' || found.state === 'approved'
    ? found
    : refuse(409, 'request_ended');
}

const whereToAnswer = 'Rispondi da Impostazioni, in «Le mie aziende».';

/**
 * Takes ownerId as the owner without checking it, so the caller must have done so, as
 * requireOwnCompany does.
 */
export function offerTransfer(tools: Tools, company: Company, ownerId: string, targetId: string) {
  const { db, now } = tools;
  if (company.lifecycle_state !== 'active') refuse(409, 'company_paused');
  if (targetId === ownerId || !isOfTeam(db, company.id, targetId) || openErasure(db, targetId)) {
    refuse(409, 'member_not_found');
  }
  // One open request of either kind is enough to block an offer, whoever made it.
  const waiting = `SELECT 1 FROM ${requestTable} WHERE company_id = ? AND ${isOpenRequest}`;
  if (db.get(waiting, company.id)) refuse(409, 'transfer_pending');
  const id = newId();
  db.insert(requestTable, {
    id,
    company_id: company.id,
    kind: 'transfer',
    account_id: ownerId,
    target_account_id: targetId,
    created_at: now,
  });
  // tell writes to account_id, which in the stored request is the owner, so the person invited
  // needs a pair of their own.
  const target = { account_id: targetId, company_id: company.id };
  tell(tools, target, `Ti è stata proposta la proprietà di ${company.name}`, whereToAnswer, id);
}

export function answerTransfer(tools: Tools, accountId: string, id: string, accept: boolean): void {
  const { db } = tools;
  const offer = requireOpen(db, 'transfer', id, (one) => one.target_account_id === accountId);
  const { company_id, account_id: ownerId } = offer;
  end(tools, offer, accept ? 'accepted' : 'rejected');
  const { name } = findCompany(db, company_id)!;
  if (!accept) return tell(tools, offer, 'Trasferimento rifiutato', `${name} resta tua.`);
  const setRole = 'UPDATE company_member SET role = ? WHERE company_id = ? AND account_id = ?';
  // The former owner steps down first, so the two do not hold the role at once. The second update
  // needs a member row for the new owner; endOffersTo cancels the offers of those who leave.
  db.run(setRole, 'admin', company_id, ownerId);
  db.run(setRole, 'owner', company_id, accountId);
  // Only an owner can remove it, and the calendar is the former one's.
  forgetLink(db, company_id);
  db.run('UPDATE company SET revision = revision + 1 WHERE id = ?', company_id);
  tools.hint(notifications, company_id);
  tell(tools, offer, 'Trasferimento accettato', `Resti in ${name} come amministratore.`);
}

export function cancelRequest(tools: Tools, accountId: string, kind: string, id: string): void {
  const { db } = tools;
  const asked = requireOpen(db, kind, id, (one) => one.account_id === accountId);
  end(tools, asked, 'cancelled');
  // A recovery names no target, so nobody else has to hear that it was withdrawn.
  if (!asked.target_account_id) return;
  const { name } = findCompany(db, asked.company_id)!;
  const target = { ...asked, account_id: asked.target_account_id };
  tell(tools, target, 'Proposta ritirata', `La proprietà di ${name} non cambia.`);
}

export function requestRecovery(tools: Tools, accountId: string, key: string, evidence: string) {
  const { db, now } = tools;
  const named = ownerOfAlias(db, key.replace(/^@/, '').toLowerCase())?.context_id ?? key;
  if (findCompany(db, named)?.lifecycle_state !== 'closed') refuse(404, 'company_not_found');
  // Limited to this account, so several people may ask for the same company; acceptRecovery
  // rejects those left over.
  const waiting = `SELECT 1 FROM ${requestTable} WHERE company_id = ? AND account_id = ? AND ${isOpenRequest}`;
  if (db.get(waiting, named, accountId)) refuse(409, 'recovery_pending');
  db.insert(requestTable, {
    id: newId(),
    company_id: named,
    kind: 'recovery',
    account_id: accountId,
    requested_company_key: key,
    evidence_reference: evidence,
    created_at: now,
  });
}

export function reviewRecovery(
  tools: Tools,
  adminId: string,
  review: { request_id: string; decision: 'approve' | 'reject'; review_reference: string },
): void {
  const { request_id, decision, review_reference } = review;
  const asked = requireOpen(tools.db, 'recovery', request_id, () => true);
  // requireOpen also lets 'approved' through, so a second review has to be stopped here.
  if (asked.state !== 'pending') refuse(409, 'request_reviewed');
  const state = decision === 'approve' ? 'approved' : 'rejected';
  // Approval is not an end: the request stays open until the person who asked accepts or cancels
  // it.
  tools.db.update(requestTable, request_id, { state, review_reference, reviewed_by: adminId });
  const { name } = findCompany(tools.db, asked.company_id)!;
  if (state === 'approved') {
    // Only the approval carries the request's id, since only it waits for an answer.
    tell(tools, asked, `Recupero di ${name} approvato`, whereToAnswer, request_id);
  } else {
    const reason = 'I riferimenti non hanno confermato la proprietà.';
    tell(tools, asked, `Recupero di ${name} non approvato`, reason);
  }
}

/** Whoever closed the company, and all who still hope to get it, learn that it is somebody else's. */
function tellOfNewOwner(tools: Tools, companyId: string, newOwnerId: string): void {
  const { db } = tools;
  const { name } = findCompany(db, companyId)!;
  // UNION drops duplicates, so somebody who both closed the company and asked for it back gets one
  // notice.
  const others = db.all<{ account_id: string }>(
    `SELECT closed_by AS account_id FROM company WHERE id = ?1 AND closed_by IS NOT NULL
     UNION SELECT account_id FROM ${requestTable} WHERE company_id = ?1 AND ${isOpenRequest}`,
    companyId,
  );
  for (const { account_id } of others) {
    // The new owner may be the very person who closed the company.
    if (account_id === newOwnerId) continue;
    const message =
      'L’ha recuperata chi ha dimostrato di averne i poteri. Le altre richieste di recupero sono chiuse.';
    const other = { account_id, company_id: companyId };
    tell(tools, other, `${name} ha un nuovo proprietario`, message);
  }
}

/** The company comes back paused, with its new owner as its only member. */
export function acceptRecovery(tools: Tools, accountId: string, id: string): void {
  const { db } = tools;
  const asked = requireOpen(db, 'recovery', id, (one) => one.account_id === accountId);
  const { state, company_id } = asked;
  if (state !== 'approved') refuse(409, 'not_approved');
  end(tools, asked, 'accepted');
  // Must come after end, which takes the accepted request out of the open ones, and before the
  // updates below, which wipe the closed_by and open states that the recipients are read from.
  tellOfNewOwner(tools, company_id, accountId);
  db.run(
    `UPDATE ${requestTable} SET state = 'rejected' WHERE company_id = ? AND ${isOpenRequest}`,
    company_id,
  );
  addMember(tools, company_id, accountId, 'owner');
  db.update('company', company_id, { closed_by: null });
  setLifecycleState(tools, company_id, 'paused');
}
