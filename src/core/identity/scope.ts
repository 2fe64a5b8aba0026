import { isContextId } from '#core/data/guards.ts';

export type ContextType = 'worker' | 'company';
export const contextRoles = ['owner', 'admin', 'recruiter', 'member', 'viewer'] as const;
export type ContextRole = (typeof contextRoles)[number];

export function isContextType(value: unknown): value is ContextType {
  return value === 'worker' || value === 'company';
}

/** Whether the role publishes, answers and works for its context; members and viewers only read. */
export function isActingRole(role: ContextRole | null | undefined): boolean {
  return role === 'owner' || role === 'admin' || role === 'recruiter';
}

/** The worker profile or company through which the account acts now. */
export interface ActiveContext {
  type: ContextType | null;
  context_type: ContextType | null;
  context_id: string | null;
  id: string | null;
  userId: string | null;
  role?: ContextRole | null;
  workerProfileId: string | null;
  worker_profile_id: string | null;
  profileId: string | null;
  profile_id: string | null;
  companyId: string | null;
  company_id: string | null;
  companyName: string | null;
  companyLogo: string | null;
  displayName: string | null;
  avatar_asset_id?: string | null;
  imageUrl: string | null;
  isReady: boolean;
  /** Changes only when the account's rights over the context change. */
  authority_version: string | null;
}

/** What an action, a like or a comment is signed with. */
export interface ActiveIdentity {
  type: ContextType;
  id: string;
  context_type: ContextType;
  context_id: string;
  user_id: string | null;
  name: string;
  display_name: string;
  photo: string | null;
  avatar: string | null;
  image_url: string | null;
  avatar_asset_id?: string;
}

/** The least of a context that keys and guards are built from. */
export interface ScopeRef {
  isReady: boolean;
  context_type: ContextType | null;
  context_id: string | null;
}

export interface ScopeBinding<S extends ScopeRef = ActiveContext> {
  accountId: string;
  scope: S;
}

export function emptyActiveContext(userId: string | null = null): ActiveContext {
  return {
    type: null,
    context_type: null,
    context_id: null,
    id: null,
    userId,
    workerProfileId: null,
    worker_profile_id: null,
    profileId: null,
    profile_id: null,
    companyId: null,
    company_id: null,
    companyName: null,
    companyLogo: null,
    displayName: null,
    imageUrl: null,
    isReady: false,
    authority_version: null,
  };
}

/** Handed to public profile pages that nobody signed in to. */
export const notReadyScope: ScopeRef = Object.freeze({
  isReady: false,
  context_type: null,
  context_id: null,
});

/** The text that names account and context in every key; null while there is no ready context. */
export function contextScopeKey(
  accountId: string | null | undefined,
  scope: ScopeRef | null | undefined,
): string | null {
  if (!accountId || scope?.isReady !== true || !isContextId(scope.context_id)) return null;
  if (!isContextType(scope.context_type)) return null;
  return JSON.stringify([accountId, scope.context_type, scope.context_id]);
}
