/*
 * Keeps one pending chat message for each post key in memory, until it is confirmed, discarded or
 * cleared with its account. A dialog reserves an attempt, claims it with an object of its own,
 * then releases it or ends it. The steps on an attempt compare it by identity with the one stored,
 * so whoever still holds an ended attempt changes nothing and gets false.
 */
import { codeError } from '#core/data/errors.ts';
import { createListeners } from '#core/data/listeners.ts';
import type { ChatSendCommand } from '#features/chat/sync/chatCalls.records.ts';

export interface PostShareAttempt {
  readonly command: Readonly<ChatSendCommand>;
  /** Held by the one dialog that is sending it now. */
  lease: object | null;
  /** It may have left this device, also before the application was ended. */
  dispatched: boolean;
}

type ShareOutcome = 'confirmed' | 'discarded' | undefined;

const capacity = 64;

/**
 * Shares whose outcome is not known, under the `postScopeKey` of their post. They outlive their
 * dialog, so that whichever opens next can only repeat the same message.
 */
export function createPostShareRegistry() {
  const attempts = new Map<string, PostShareAttempt>();
  const listeners = createListeners<{ key: string; outcome?: ShareOutcome }>('post shares');

  function end(key: string, attempt: PostShareAttempt, outcome?: ShareOutcome): boolean {
    if (attempts.get(key) !== attempt) return false;
    attempts.delete(key);
    listeners.tell({ key, outcome });
    return true;
  }

  // Compare and set: a claim goes from null to the dialog's object, a release from that same
  // object back to null. A second claim fails while the first is held, and no dialog can release
  // the lease of another.
  function passLease(key: string, attempt: PostShareAttempt, from: object | null, to: typeof from) {
    if (attempts.get(key) !== attempt || attempt.lease !== from) return false;
    attempt.lease = to;
    listeners.tell({ key });
    return true;
  }

  return Object.freeze({
    get: (key: string) => attempts.get(key) ?? null,
    reserve(key: string, command: ChatSendCommand, dispatched = false): PostShareAttempt {
      const pending = attempts.get(key);
      // The first reservation wins: a later one for the same key gets the stored attempt, and its
      // own command and flag are ignored.
      if (pending) return pending;
      // Comes after the lookup, so with 64 attempts pending a known key is still served and only a
      // new one is refused.
      if (attempts.size >= capacity) throw codeError('SHARE_PENDING_LIMIT');
      const attempt = { command: Object.freeze({ ...command }), lease: null, dispatched };
      attempts.set(key, attempt);
      listeners.tell({ key });
      return attempt;
    },
    claim: (key: string, attempt: PostShareAttempt, lease: object) =>
      passLease(key, attempt, null, lease),
    release: (key: string, attempt: PostShareAttempt, lease: object) =>
      passLease(key, attempt, lease, null),
    discardUnsent: (key: string, attempt: PostShareAttempt) =>
      !attempt.dispatched && end(key, attempt, 'discarded'),
    confirm: (key: string, attempt: PostShareAttempt) => end(key, attempt, 'confirmed'),
    clearAccount(accountId: string): void {
      for (const [key, attempt] of attempts) {
        // For the account `a1` the prefix is `["a1",`, whose closing quote keeps `a12` out.
        // Listeners hear undefined as the outcome, as they do for a change of lease.
        if (key.startsWith(`[${JSON.stringify(accountId)},`)) end(key, attempt);
      }
    },
    subscribe: (key: string, listener: (outcome: ShareOutcome) => void) =>
      listeners.subscribe((change) => {
        if (change.key === key) listener(change.outcome);
      }),
  });
}

export type PostShareRegistry = ReturnType<typeof createPostShareRegistry>;
