import { contextType, optional, text } from '#core/data/exact.ts';
import { type ContextRole, type ContextType, isActingRole } from '#core/identity/scope.ts';
import type { Database } from '../core/database.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf } from '../core/signing.ts';
import type { Account } from '../core/tools.ts';

/** The members of a payload that name who acts, and those that may name who looks on. */
export const actingMembers = { context_type: contextType, context_id: text(1, 120) };
export const viewingMembers = {
  viewer_context_type: optional(contextType),
  viewer_context_id: optional(text(1, 120)),
};

/** A worker or company that an account may act through now. */
export interface Context {
  type: ContextType;
  id: string;
  role: ContextRole;
  authorityVersion: string;
}

/** A worker or company, whoever acts for it. */
export type Party = Pick<Context, 'type' | 'id'>;

/** How replies name the context that they are for. */
export const named = ({ type, id }: Party) => ({ context_type: type, context_id: id });
export const answerTo = (party: Party) => ({ ok: true as const, ...named(party) });

/** The account's own worker profile first, then its companies from the oldest grant on. */
export function contextsOf(db: Database, accountId: string): Context[] {
  return db.all<Context>(
    `SELECT type, id, role, authorityVersion FROM (
       SELECT 'worker' AS type, id, 'owner' AS role, authority AS authorityVersion, created_at
         FROM worker WHERE account_id = ?1
       UNION ALL
       SELECT 'company', company_id, role, authority, created_at
         FROM company_member WHERE account_id = ?1)
     ORDER BY type = 'company', created_at, id`,
    accountId,
  );
}

/** Whether the account belongs to it today, in whatever role. */
export const isOwnContext = (db: Database, account: { id: string }, contextId: string): boolean =>
  contextsOf(db, account.id).some(({ id }) => id === contextId);

/** The named context with today's rights, or a refusal: a payload's claim alone proves nothing. */
export function actingContext(db: Database, accountId: string, type: unknown, id: unknown) {
  if (typeof type !== 'string' || typeof id !== 'string') refuse(400, 'context_required');
  const found = contextsOf(db, accountId).find((one) => one.type === type && one.id === id);
  return found ?? refuse(403, 'context_not_allowed');
}

/** The same for administrators. One without any profile names the account itself, and acts for nobody. */
export function administeringContext(
  db: Database,
  account: Pick<Account, 'id' | 'role'>,
  { context_type: type, context_id: id }: { context_type: unknown; context_id: unknown },
): Context {
  const isAlone = account.role === 'admin' && contextsOf(db, account.id).length === 0;
  if (!isAlone || type !== 'worker' || id !== account.id) {
    return actingContext(db, account.id, type, id);
  }
  return { type, id, role: 'owner', authorityVersion: digestOf(account.id) };
}

/** Whether the account may do more for it today than look on. */
export const answersFor = (db: Database, accountId: string, contextId: string): boolean =>
  contextsOf(db, accountId).some((one) => one.id === contextId && mayAct(one));

/** Whether one person may answer in the name of both: they would deal with themselves. */
export const answersForBoth = (db: Database, accountId: string, one: Party, other: Party) =>
  answersFor(db, accountId, one.id) && answersFor(db, accountId, other.id);

/** From now on the company is their own affair, even if others put them into its team. */
export const noteActing = (db: Database, accountId: string, companyId: string) =>
  db.run(
    'UPDATE company_member SET has_acted = 1 WHERE company_id = ? AND account_id = ? AND NOT has_acted',
    companyId,
    accountId,
  );

interface MayNameViewer {
  viewer_context_type?: unknown;
  viewer_context_id?: unknown;
}

/**
 * Whoever looks at something: a context, or an account that names none. Under the account's id there
 * are no connections and nothing of its own, only the blocks of all its contexts.
 */
export type Reader = Context | { id: string; type?: undefined; role?: undefined };

/** What `actor: 'reader'` gives, for a handler that serves other actors too. */
export function readerOf(
  db: Database,
  { id }: { id: string },
  { viewer_context_type: type, viewer_context_id: contextId }: MayNameViewer,
): Reader {
  return type || contextId ? actingContext(db, id, type, contextId) : { id };
}

/** For flags such as `can_edit`. Writes of a context are refused to the other roles by themselves. */
export function mayAct({ role }: Reader): boolean {
  return role !== undefined && isActingRole(role);
}
