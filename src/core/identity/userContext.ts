import { createContext, use } from 'react';
import type { AccountRecord } from './auth.ts';
import type { ActiveContext, ContextType } from './scope.ts';

export type Visibility = 'public' | 'followers' | 'private';

export interface WorkerProfileRecord {
  id: string;
  full_name?: string | null;
  name?: string | null;
  alias?: string | null;
  profile_image_asset_id?: string | null;
  profile_image_url?: string | null;
  profile_image?: string | null;
  avatar_url?: string | null;
  visibility?: Record<string, Visibility>;
  is_public?: boolean;
  [field: string]: unknown;
}

export interface CompanyRecord {
  id: string;
  name?: string | null;
  alias?: string | null;
  logo_asset_id?: string | null;
  visibility?: Record<string, Visibility>;
  [field: string]: unknown;
}

export interface UserContextValue {
  user: AccountRecord | null;
  workerProfile: WorkerProfileRecord | null;
  companies: readonly CompanyRecord[];
  activeContext: ActiveContext;
  loading: boolean;
  error: unknown;
  /** Never rejects; false when the previous context stays, null when the person was also told why. */
  switchContext(type: ContextType, companyId?: string | null): Promise<boolean | null>;
  refresh(): Promise<void> | undefined;
  /** The same in case something has changed: whatever fails, the screens stay. */
  recheck(): Promise<void>;
  /** Merges a confirmed privacy save into the loaded records; false when it was refused. */
  onConfirmedProfilePolicy(
    result: unknown,
    options: { visibilityKeys: readonly string[]; isPublic: boolean },
  ): boolean;
}

/** Whether the account has more than one profile to act as: its own and companies, or companies alone. */
export const hasProfileChoice = ({
  workerProfile,
  companies,
}: Pick<UserContextValue, 'workerProfile' | 'companies'>): boolean =>
  companies.length > (workerProfile ? 0 : 1);

export const UserContext = createContext<UserContextValue | null>(null);

export function useUserContext(): UserContextValue {
  const value = use(UserContext);
  if (!value) throw new Error('useUserContext must be used inside UserProvider');
  return value;
}
