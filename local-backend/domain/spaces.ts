/*
 * Creates the two kinds of context, worker and company, each with its row and its alias. A company
 * also gets its first member here.
 */
import type { ContextRole } from '#core/identity/scope.ts';
import { newId, type Tools } from '../core/tools.ts';
import { takeAlias } from './aliases.ts';

/**
 * Whatever is spread as `rest` reaches the insert under these very names, so they must match the
 * columns.
 */
interface Space {
  name: string;
  alias: string;
  city: string;
  headline?: string;
}

/** The worker profile of an account: one each. */
export function createWorker(
  tools: Tools,
  accountId: string,
  { name, alias, ...rest }: Space & { professional_mode?: string },
): string {
  const id = newId();
  tools.db.insert('worker', {
    id,
    account_id: accountId,
    full_name: name,
    created_at: tools.now,
    ...rest,
  });
  takeAlias(tools, 'worker', id, alias);
  return id;
}

export function createCompany(tools: Tools, ownerId: string, { alias, ...rest }: Space): string {
  const id = newId();
  tools.db.insert('company', { id, created_at: tools.now, ...rest });
  // The company row names no owner: this membership alone ties the account to it.
  addMember(tools, id, ownerId, 'owner');
  takeAlias(tools, 'company', id, alias);
  return id;
}

export function addMember(tools: Tools, companyId: string, accountId: string, role: ContextRole) {
  const row = { company_id: companyId, account_id: accountId, role, created_at: tools.now };
  tools.db.insert('company_member', row);
}
