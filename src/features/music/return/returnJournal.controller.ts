import { backendNow } from '#core/data/backendClock.ts';
import { isUtcTimestamp } from '#core/data/time.ts';
import { isSameContext } from '#core/routing/paths.ts';
import {
  isBeginReceipt,
  isReadableReturn,
  isSpotifyOAuthReturnRecord,
  isSpotifyOAuthScope,
  isStatusReceipt,
  type SpotifyOAuthReturnRecord,
} from './return.records.ts';

const storageKey = 'supabase.spotify.oauth.return.v1';
const longestRecord = 4096;
const longestWait = 600_000;
const settled = ['connected', 'disconnected', 'reauthorization_required'];

interface JournalClock {
  now?(): number;
  randomUUID?(): string;
}

/**
 * Remembers one authorisation while the browser is away at the music service, so that only the
 * return of that very attempt counts. Storage that fails makes an empty journal, never an error.
 */
export function createSpotifyReturnJournal(
  storage: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> | null | undefined,
  { now = backendNow, randomUUID = () => crypto.randomUUID() }: JournalClock = {},
) {
  const isValid = (value: unknown): value is SpotifyOAuthReturnRecord => {
    if (!isSpotifyOAuthReturnRecord(value)) return false;
    const end = Date.parse(value.expires_at);
    // Either clock will do: this device's may have been put right since it was compared.
    return [now(), Date.now()].some((time) => time < end && end <= time + longestWait);
  };

  function clear(): void {
    try {
      storage?.removeItem(storageKey);
    } catch {
      // What cannot be removed is refused by the next read once it has expired.
    }
  }

  function read(): Readonly<SpotifyOAuthReturnRecord> | null {
    try {
      const stored = storage?.getItem(storageKey);
      const entry: unknown = stored && stored.length <= longestRecord ? JSON.parse(stored) : null;
      if (isValid(entry)) return Object.freeze(entry);
    } catch {
      // Unreadable: the same as missing.
    }
    clear();
    return null;
  }

  function store(receipt: unknown, scope: unknown): Readonly<SpotifyOAuthReturnRecord> | null {
    clear();
    if (!isSpotifyOAuthScope(scope) || !isBeginReceipt(receipt)) return null;
    const { connection, oauth } = receipt;
    const attempt = connection.pending_attempt;
    if (
      !isSameContext(receipt, scope) ||
      attempt.id !== oauth.attempt_id ||
      attempt.expires_at !== oauth.expires_at
    ) {
      return null;
    }
    try {
      const entry = {
        format: 'spotify-oauth-return',
        version: 1,
        provider: scope.provider,
        service_contract: scope.service_contract,
        account_id: scope.account_id,
        context_type: scope.context_type,
        context_id: scope.context_id,
        session_version: receipt.session_version,
        ownership_version: receipt.ownership_version,
        connection_version: connection.connection_version,
        begin_revision: connection.revision,
        attempt_id: oauth.attempt_id,
        expires_at: oauth.expires_at,
        flow_id: randomUUID(),
        ...('authorized_at' in connection && { authorized_at_before: connection.authorized_at }),
      };
      if (!isValid(entry)) return null;
      storage?.setItem(storageKey, JSON.stringify(entry));
      const kept = read();
      if (kept?.flow_id === entry.flow_id) return kept;
    } catch {
      // A half-written entry must not be matched later.
    }
    clear();
    return null;
  }

  function match(returned: unknown, receipt: unknown, scope: unknown): boolean {
    const entry = read();
    if (!entry) return false;
    const belongs =
      isSpotifyOAuthScope(scope) &&
      scope.account_id === entry.account_id &&
      isSameContext(scope, entry) &&
      isReadableReturn(returned) &&
      returned.attempt_id === entry.attempt_id &&
      returned.result !== 'superseded' &&
      isStatusReceipt(receipt) &&
      isSameContext(receipt, entry) &&
      receipt.session_version === entry.session_version &&
      receipt.ownership_version === entry.ownership_version &&
      receipt.connection.connection_version === entry.connection_version;
    if (!belongs) {
      clear();
      return false;
    }
    const { revision, pending_attempt: pending, status } = receipt.connection;
    const exchanging = revision === entry.begin_revision && pending?.id === entry.attempt_id;
    if (exchanging) return false;
    clear();
    return (
      revision === entry.begin_revision + 1 &&
      pending === null &&
      settled.includes(status) &&
      (returned.result !== 'success' || status === 'connected')
    );
  }

  /** Inside the shell no address comes back: a newer authorisation date says the same. */
  function matchCompletedNative(receipt: unknown, scope: unknown): boolean {
    const entry = read();
    const before = entry?.authorized_at_before;
    if (!entry || before === undefined || !isStatusReceipt(receipt)) return false;
    const { status, pending_attempt: pending, authorized_at: authorized } = receipt.connection;
    if (status !== 'connected' || pending !== null || !isUtcTimestamp(authorized)) return false;
    if (before !== null && Date.parse(authorized) <= Date.parse(before)) return false;
    return match(
      { callback: true, result: 'success', attempt_id: entry.attempt_id },
      receipt,
      scope,
    );
  }

  return Object.freeze({ store, read, clear, match, matchCompletedNative });
}

export type SpotifyReturnJournal = ReturnType<typeof createSpotifyReturnJournal>;
