import { contextScopeKey, type ScopeBinding, type ScopeRef } from '#core/identity/scope.ts';
import type { Acting } from './inbox/inbox.records.ts';

/** The members of a command that say who acts; null while no context is ready. */
export function actingOf({ accountId, scope }: ScopeBinding<ScopeRef>): Acting | null {
  if (!contextScopeKey(accountId, scope)) return null;
  return {
    context_type: scope.context_type!,
    context_id: scope.context_id!,
    expected_account_id: accountId,
  };
}
