import type { Acting } from '#core/identity/actingScope.ts';
import { type ActiveContext, contextScopeKey } from '#core/identity/scope.ts';

/** Who stands before an administration screen. */
export interface AdminBinding {
  acting: Acting;
  accountId: string;
  authGeneration: number;
  scope: ActiveContext;
  isPlatformAdmin: boolean;
}

/** Changes with the administrator, the sign-in, the context and its rights; null for anybody else. */
export function adminScopeKey(binding: AdminBinding): string | null {
  const { accountId, authGeneration, scope, isPlatformAdmin } = binding;
  if (!isPlatformAdmin || !contextScopeKey(accountId, scope)) return null;
  const { context_type, context_id, role, authority_version } = scope;
  const rights = [role, authority_version];
  return JSON.stringify([accountId, authGeneration, context_type, context_id, ...rights]);
}
