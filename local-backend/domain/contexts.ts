import type { ContextRole, ContextType } from '#core/scope.ts';
import type { Database } from '../core/database.ts';
import { refuse } from '../core/refusal.ts';

/** A worker or company that an account may act through now. */
export interface Context {
  type: ContextType;
  id: string;
  role: ContextRole;
  authorityVersion: string;
}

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

/** The named context with today's rights, or a refusal: a payload's claim alone proves nothing. */
export function actingContext(db: Database, accountId: string, type: unknown, id: unknown) {
  if (typeof type !== 'string' || typeof id !== 'string') refuse(400, 'context_required');
  const found = contextsOf(db, accountId).find((one) => one.type === type && one.id === id);
  return found ?? refuse(403, 'context_not_allowed');
}

/** Whether the role may publish, comment, connect and work for its context; others only read. */
export function mayAct({ role }: Context): boolean {
  return role === 'owner' || role === 'admin' || role === 'recruiter';
}

/** Whether the role may change the context itself and who belongs to it. */
export function mayAdminister({ role }: Context): boolean {
  return role === 'owner' || role === 'admin';
}
