import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import type { Account, Tools } from '../../core/tools.ts';
import { contextsOf, type Party } from '../contexts.ts';
import { notify } from '../notifications.ts';
import { findCompany } from './profiles.ts';

export interface OwnershipRequest {
  id: string;
  company_id: string;
  state: 'pending' | 'approved';
  account_id: string;
  target_account_id: string | null;
}

export const requestTable = 'company_ownership_request';

/**
 * Where somebody reads of a company's ownership: as a person, else in that company, or in another one
 * once they have left it. Whoever has none of these cannot be told.
 */
function inboxOf(db: Database, accountId: string, companyId: string): Party | undefined {
  const own = contextsOf(db, accountId);
  return own.find(({ type, id }) => type === 'worker' || id === companyId) ?? own[0];
}

/** With the id of a request, the notice asks for an answer, and leaves the inbox once that has ended. */
export function tell(
  tools: Tools,
  { account_id, company_id }: Pick<OwnershipRequest, 'account_id' | 'company_id'>,
  title: string,
  message: string,
  requestId?: string,
): void {
  const to = inboxOf(tools.db, account_id, company_id);
  if (!to) return;
  notify(tools, {
    to,
    onlyFor: account_id,
    type: 'company_ownership',
    title,
    message,
    entity: requestId ? { type: requestTable, id: requestId } : undefined,
  });
}

/** Whoever was asked for an answer is asked no more. */
export function end(
  tools: Tools,
  asked: OwnershipRequest,
  state: 'accepted' | 'rejected' | 'cancelled',
): void {
  tools.db.update(requestTable, asked.id, { state });
  const inbox = inboxOf(tools.db, asked.target_account_id ?? asked.account_id, asked.company_id);
  if (inbox) tools.hint(notifications, inbox.id);
}

/** Called before somebody leaves this company, or all of theirs: nobody else can answer an offer to them. */
export function endOffersTo(
  tools: Tools & { account?: Pick<Account, 'id'> },
  accountId: string,
  companyId: string | null = null,
): void {
  const { db, account } = tools;
  const offers = db.all<OwnershipRequest>(
    `SELECT * FROM ${requestTable} WHERE kind = 'transfer' AND state = 'pending'
       AND target_account_id = ? AND company_id = ifnull(?, company_id)`,
    accountId,
    companyId,
  );
  for (const offer of offers) {
    end(tools, offer, 'cancelled');
    // An owner who takes somebody off the team knows whom.
    if (account?.id === offer.account_id) continue;
    const { name } = findCompany(db, offer.company_id)!;
    const message = `La persona a cui l’hai proposto non è più nel team: ${name} resta tua.`;
    tell(tools, offer, 'Trasferimento decaduto', message);
  }
}
