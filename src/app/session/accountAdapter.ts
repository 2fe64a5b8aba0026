import { createBackendCaller } from '#backend/caller.ts';
import type { SessionClient } from '#backend/client.records.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { also, checkReply, count, exact, oneOf, type Rule, text } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { createReceiptCommands, readSession } from './linkReceipts.ts';

const parsedDate = also(text(), (value) => !Number.isNaN(Date.parse(value)));
const linkReceipt = exact({
  operation_id: text(),
  status: oneOf(
    'pending',
    'verified',
    'linked',
    'rolled_back',
    'cancelled',
    'expired',
    'proof_expired',
  ),
  revision: count,
  issued_at: parsedDate,
  expires_at: parsedDate,
});

const accountOf =
  (accountId: string): Rule<AccountRecord> =>
  (value): value is AccountRecord =>
    isRecord(value) && value.id === accountId;

/**
 * The signed-in account's own record. It follows the auth events, so that an answer which arrives
 * after the account changed is never handed out.
 */
export function createAccountAdapter(
  client: SessionClient,
  {
    isLegacyLinkCurrent = () => true,
    getLegacyLinkGeneration = () => 0,
  }: { isLegacyLinkCurrent?: () => boolean; getLegacyLinkGeneration?: () => number } = {},
) {
  const caller = createBackendCaller(client);
  let active = true;
  let loggingOut = false;
  let knownAccountId: string | null | undefined;
  let generation = 0;
  let latestRequest = 0;
  let snapshot: AccountRecord | null = null;

  function invalidate() {
    generation += 1;
    latestRequest += 1;
    snapshot = null;
  }

  function observe(accountId: string | null, resets = false) {
    if (resets || accountId !== knownAccountId) invalidate();
    knownAccountId = accountId;
  }

  const events = client.auth.onAuthStateChange((event, session) => {
    const accountId = session?.user?.id ?? null;
    if (event === 'INITIAL_SESSION' && knownAccountId === undefined) knownAccountId = accountId;
    else observe(accountId, event === 'SIGNED_OUT' || event === 'USER_UPDATED');
  });

  function assertActive() {
    if (!active) throw createBackendError(409, 'AUTH_ADAPTER_DISPOSED');
  }

  function assertUnchanged(since: number) {
    assertActive();
    if (generation !== since) throw createBackendError(409, 'ACCOUNT_CHANGED');
  }

  async function readAccount(procedure: string, patch?: object): Promise<AccountRecord> {
    assertActive();
    if (loggingOut) throw createBackendError(409, 'AUTH_LOGOUT_IN_PROGRESS');
    const before = generation;
    const session = await readSession(client).catch((error: unknown) => {
      invalidate();
      throw error;
    });
    assertUnchanged(before);
    observe(session.user.id);
    const since = generation;
    const request = ++latestRequest;
    try {
      const { data } = await caller.rpc(procedure, patch);
      assertUnchanged(since);
      if (request !== latestRequest) throw createBackendError(409, 'AUTH_REQUEST_SUPERSEDED');
      const account = checkReply(accountOf(session.user.id), data, 'INVALID_ACCOUNT_RESPONSE');
      snapshot = structuredClone(account);
      return structuredClone(account);
    } catch (error) {
      if (request === latestRequest) snapshot = null;
      throw error;
    }
  }

  async function logout(scope?: unknown): Promise<void> {
    assertActive();
    if (scope) throw notMigrated();
    if (loggingOut) throw createBackendError(409, 'AUTH_LOGOUT_IN_PROGRESS');
    loggingOut = true;
    invalidate();
    try {
      const { error } = await client.auth.signOut({ scope: 'local' });
      if (error) throw error;
    } catch (error) {
      throw createBackendError(errorStatus(error) ?? 503, 'AUTH_LOGOUT_FAILED');
    } finally {
      loggingOut = false;
    }
  }

  const receipts = createReceiptCommands(client, {
    procedure: 'manage_legacy_account_link',
    receipt: linkReceipt,
    invalidCommand: 'INVALID_LINK_COMMAND',
    invalidReceipt: 'INVALID_LINK_RECEIPT',
    assertUsable: assertActive,
    isBusy: () => loggingOut,
    epoch: () =>
      active && !loggingOut && isLegacyLinkCurrent()
        ? `${generation}:${getLegacyLinkGeneration()}`
        : null,
  });

  const unsupported = async () => {
    throw notMigrated();
  };
  const retired = async () => {
    throw createBackendError(410, 'LEGACY_OPERATIONS_RETIRED');
  };

  return Object.freeze({
    getCurrentUser: () => readAccount('get_current_account'),
    updateCurrentUser: (patch: object) => readAccount('update_current_account', patch),
    getAuthenticatedUserSnapshot: () => structuredClone(snapshot),
    setAuthenticatedUserSnapshot(value: null) {
      if (value !== null) throw notMigrated();
      snapshot = null;
    },
    logout,
    legacyAccountLinkReady: false,
    legacyAccountReceiptReady: true,
    linkLegacyAccount: retired,
    rollbackLegacyAccountLink: retired,
    getLegacyAccountLink: receipts.status,
    cancelLegacyAccountLink: receipts.cancel,
    dispose() {
      if (!active) return;
      active = false;
      invalidate();
      events.data.subscription.unsubscribe();
    },
    getCurrentAccessToken: unsupported,
    clearStoredAccessTokens: unsupported,
    setAuthToken: unsupported,
    setSessionToken: unsupported,
    getPublicSettings: unsupported,
    redirectToLogin: unsupported,
  });
}

const notMigrated = () => createBackendError(501, 'AUTH_CAPABILITY_NOT_MIGRATED');

export type AccountAdapter = ReturnType<typeof createAccountAdapter>;
