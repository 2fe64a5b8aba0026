export interface SavedAccount {
  accountId: string;
  fullName?: string | null;
  email?: string | null;
}

/** The accounts kept on this device and what can be done with them. */
export interface AccountActions {
  /** The account these belong to: they count only while it is signed in. */
  accountId: string;
  accounts?: readonly SavedAccount[];
  pendingAccountId?: string | null;
  isAdding?: boolean;
  onOpen?: () => void;
  onSwitchAccount?: (accountId: string) => void;
  onAddAccount?: () => void;
}

export function offersSavedAccounts(actions: AccountActions | null, userId: string): boolean {
  if (actions?.accountId !== userId) return false;
  const others = actions.accounts?.some(({ accountId }) => accountId !== userId) ?? false;
  return Boolean(actions.onAddAccount ?? (actions.onSwitchAccount && others));
}
