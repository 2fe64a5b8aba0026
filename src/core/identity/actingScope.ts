import type { QueryKey } from '@tanstack/react-query';
import type { AccountRecord } from './auth.ts';
import { toActiveIdentity } from './identity.ts';
import type { ActiveContext, ContextType, ScopeRef } from './scope.ts';

/** The members of a command or read that say who acts. Screens get them as `acting` of their runtime. */
export interface Acting {
  context_type: ContextType;
  context_id: string;
  expected_account_id: string;
}

interface Binding {
  accountId?: string | null | undefined;
  scope: Pick<ScopeRef, 'context_type' | 'context_id'>;
}

/** For whoever holds account and context apart. Both must be there, as they are behind the gate. */
export const actingOf = ({ accountId, scope }: Binding): Acting => ({
  context_type: scope.context_type!,
  context_id: scope.context_id!,
  expected_account_id: accountId!,
});

/** The account and the context whose posts are on screen. */
export interface PostScope {
  readonly accountId: string;
  readonly contextType: ContextType;
  readonly contextId: string;
}

/** Null while nobody can act: no account, no ready context, or the context of another account. */
export function buildPostScope(
  user: Pick<AccountRecord, 'id'> | null | undefined,
  context: ActiveContext,
  identity = toActiveIdentity(context),
): PostScope | null {
  if (!user?.id || !context.isReady || !identity) return null;
  if (context.userId && context.userId !== user.id) return null;
  const { context_type: contextType, context_id: contextId } = identity;
  return Object.freeze({ accountId: user.id, contextType, contextId });
}

export function isSamePostScope(one: PostScope | null, other: PostScope | null): boolean {
  return one !== null && other !== null && postScopeKey(one, '') === postScopeKey(other, '');
}

/** Names what belongs to one post as this account and context see it. */
export function postScopeKey(scope: PostScope | null, id: string): string {
  return JSON.stringify([scope?.accountId, scope?.contextType, scope?.contextId, id]);
}

export function scopedQueryKey(root: string, scope: PostScope | null): QueryKey {
  const { accountId = null, contextType = null, contextId = null } = scope ?? {};
  return [root, accountId, contextType, contextId];
}

export const actingAs = ({ accountId, contextType, contextId }: PostScope): Acting => ({
  context_type: contextType,
  context_id: contextId,
  expected_account_id: accountId,
});

/** The members of a read that say for whom it is made, where others name what is read. */
export const asViewer = ({ context_type, context_id, expected_account_id }: Acting) => ({
  viewer_context_type: context_type,
  viewer_context_id: context_id,
  expected_account_id,
});

export const viewingAs = (scope: PostScope) => asViewer(actingAs(scope));
