import { hour, type Clock } from './clock.ts';
import type { Database } from './database.ts';
import type { Signer } from './signing.ts';

/** Answered with the code that the auth client turns into its own error. */
export class AuthFault extends Error {
  readonly status: number;
  readonly code: string;
  constructor(status: number, code: string, message: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export const noSession = () =>
  new AuthFault(403, 'session_not_found', 'Session from session_id claim does not exist');

/**
 * For one address within an hour. Letters count each, passwords and codes when they are wrong. A stranger can
 * use them up: whoever is locked out then comes in with a code, so codes must not run out as passwords do. With
 * six digits ten tries would be too many already. With ten digits, ten thousand tries at the forty codes that
 * can be open at most succeed once in 25,000 hours.
 *
 * Letters of one kind leave those of another: asked to register an account that exists, nobody gets any, and
 * its owner must still get one for a new password.
 */
const limits = { code: 10_000, password: 30, signup: 10, resend: 10, recovery: 10 } as const;
type Tried = keyof typeof limits;

interface TriesParts {
  db: Database;
  clock: Clock;
  signer: Signer;
}

/** Counts also for addresses without an account: a limit that they lack would tell them apart. */
export function openTries({ db, clock, signer }: TriesParts) {
  const subjectOf = (what: Tried, email: string) =>
    signer.mac('tries', what, email.trim().toLowerCase());
  return {
    assertLeft(what: Tried, email: string): void {
      const spent = db.get<{ count: number }>(
        'SELECT count FROM auth_tries WHERE subject = ? AND until > ?',
        subjectOf(what, email),
        clock.now(),
      );
      if (!spent || spent.count < limits[what]) return;
      throw new AuthFault(429, 'over_request_rate_limit', 'Request rate limit reached');
    },
    count(what: Tried, email: string): void {
      const now = clock.now();
      db.run(
        `INSERT INTO auth_tries VALUES (?, 1, ?) ON CONFLICT DO UPDATE SET
           count = iif(until > ?, count + 1, 1), until = iif(until > ?, until, excluded.until)`,
        subjectOf(what, email),
        clock.after(hour),
        now,
        now,
      );
    },
    forget(what: Tried, email: string): void {
      db.run('DELETE FROM auth_tries WHERE subject = ?', subjectOf(what, email));
    },
    /** Whoever had a letter is the owner, who may need another one at once. */
    forgetAll(email: string): void {
      for (const what of Object.keys(limits) as Tried[]) this.forget(what, email);
    },
  };
}
