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

/** Changes with the administrator, the sign-in and the context; null for anybody else. */
export function adminScopeKey(binding: AdminBinding): string | null {
  const { accountId, authGeneration, scope, isPlatformAdmin } = binding;
  if (!isPlatformAdmin || !contextScopeKey(accountId, scope)) return null;
  return JSON.stringify([accountId, authGeneration, scope.context_type, scope.context_id]);
}
