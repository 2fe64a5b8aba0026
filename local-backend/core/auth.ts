import { createHash, randomBytes, randomInt } from 'node:crypto';
import { isStrongPassword } from '#core/identity/password.ts';
import { AuthFault, noSession, openTries } from './authTries.ts';
import { day, minute, type Clock } from './clock.ts';
import type { Database } from './database.ts';
import type { Outbox } from './outbox.ts';
import { hashPassword, isPassword, sameText, type Signer } from './signing.ts';
import type { Account } from './tools.ts';

interface AccountRow {
  id: string;
  email: string;
  password: string | null;
  role: string;
  confirmed_at: string | null;
  created_at: string;
}

type CodeKind = 'signup' | 'recovery' | 'oauth';
type LetterKind = Exclude<CodeKind, 'oauth'>;
/** What a page may call the codes of letters. `email` is one of a registration whose password it will choose. */
const letterKinds = new Map<string, LetterKind>([
  ['signup', 'signup'],
  ['email', 'signup'],
  ['recovery', 'recovery'],
]);

const emailForm = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const accessSeconds = 3600;
/** With the tries that are left to an address (`authTries.ts`), nobody guesses one. */
const codeDigits = 10;
/** A session that no device has renewed for so long has been forgotten somewhere. */
const unusedLife = 60 * day;

export type Auth = ReturnType<typeof openAuth>;

interface AuthParts {
  db: Database;
  clock: Clock;
  signer: Signer;
  outbox: Outbox;
}

/** Accounts, sessions and codes; every operation throws an `AuthFault` when it refuses. */
export function openAuth({ db, clock, signer, outbox }: AuthParts) {
  const tries = openTries({ db, clock, signer });
  const byEmail = (email: string) =>
    db.get<AccountRow>('SELECT * FROM auth_account WHERE email = ?', email.trim());
  const byId = (id: string) => db.get<AccountRow>('SELECT * FROM auth_account WHERE id = ?', id)!;

  type Told = Pick<AccountRow, 'id' | 'email' | 'confirmed_at' | 'created_at'>;
  function userOf({ id, email, confirmed_at, created_at }: Told) {
    const marks = { app_metadata: {}, user_metadata: {}, created_at };
    return { id, aud: 'authenticated', email, email_confirmed_at: confirmed_at, ...marks };
  }

  /** The refresh token is made from the session and its turn, so none has to be kept. */
  const refreshToken = (session: string, turn: number) =>
    `${session}.${turn}.${signer.mac('refresh', session, turn)}`;

  function sessionReply(account: AccountRow, session: string, turn: number) {
    const seconds = Math.floor(clock.ms() / 1000);
    return {
      access_token: signer.token({
        sub: account.id,
        role: 'authenticated',
        aud: 'authenticated',
        email: account.email,
        session_id: session,
        iat: seconds,
        exp: seconds + accessSeconds,
      }),
      token_type: 'bearer',
      expires_in: accessSeconds,
      refresh_token: refreshToken(session, turn),
      user: userOf(account),
    };
  }

  function startSession(account: AccountRow) {
    const id = crypto.randomUUID();
    const now = clock.now();
    db.insert('auth_session', { id, account_id: account.id, created_at: now, used_at: now });
    return sessionReply(account, id, 0);
  }

  function checkEmail(email: string) {
    if (email.length <= 254 && emailForm.test(email.trim())) return;
    throw new AuthFault(400, 'email_address_invalid', 'Email address is invalid');
  }

  function checkPassword(password: unknown): asserts password is string {
    if (typeof password === 'string' && isStrongPassword(password)) return;
    throw new AuthFault(422, 'weak_password', 'Password should be 12 to 128 characters');
  }

  function issueCode(
    { id: account_id }: AccountRow,
    kind: CodeKind,
    code: string,
    challenge?: string,
  ) {
    const hash = signer.mac('code', kind, kind === 'oauth' ? '' : account_id, code);
    const expires_at = clock.after(kind === 'oauth' ? 5 * minute : 60 * minute);
    db.run('DELETE FROM auth_code WHERE hash = ?', hash);
    db.insert('auth_code', { hash, account_id, kind, challenge, expires_at });
  }

  const dropCodes = (accountId: string, kind: CodeKind) =>
    db.run('DELETE FROM auth_code WHERE account_id = ? AND kind = ?', accountId, kind);

  /** Also one that nobody gets counts. */
  function takeLetter(kind: 'signup' | 'resend' | 'recovery', email: string) {
    tries.assertLeft(kind, email);
    tries.count(kind, email);
  }

  function mailCode(account: AccountRow, kind: LetterKind) {
    const code = String(randomInt(10 ** codeDigits)).padStart(codeDigits, '0');
    issueCode(account, kind, code);
    const subject = kind === 'signup' ? 'Conferma la tua email' : 'Recupera la tua password';
    outbox.send({ to: account.email, subject, code, at: clock.now() });
  }

  /** Only now is it known whose address it is: no password counts but the one that is given here. */
  function confirm(accountId: string, password: string | null) {
    db.update('auth_account', accountId, { confirmed_at: clock.now(), password });
    dropCodes(accountId, 'signup');
  }

  /** Also after a confirmation whose answer was lost on its way to the page that had the password. */
  const lacksPassword = ({ confirmed_at, password }: AccountRow) => !confirmed_at || !password;

  return {
    byEmail,
    startSession,
    userOf,

    createAccount(
      email: string,
      password: string | null,
      confirmed: boolean,
      { role, id = crypto.randomUUID() }: { role?: string; id?: string } = {},
    ) {
      const now = clock.now();
      const confirmed_at = confirmed ? now : null;
      const row = { id, email: email.trim(), password, confirmed_at, created_at: now };
      db.insert('auth_account', { ...row, role });
      return byId(id);
    },

    /** The account of a bearer token, while the session that it belongs to lasts. */
    accountOf(token: string): Account | null {
      const claims = signer.claims(token);
      if (!claims || Number(claims.exp) * 1000 <= clock.ms()) return null;
      return (
        db.get<Account>(
          `SELECT a.id, a.email, a.role, s.id AS sessionId
           FROM auth_session s JOIN auth_account a ON a.id = s.account_id WHERE s.id = ?`,
          String(claims.session_id),
        ) ?? null
      );
    },

    /**
     * An address that is already registered is answered like a new one. While nobody has confirmed it, the
     * last registration counts and ends the codes of those before: each letter is about one password.
     */
    async signUp(email: string, password: string) {
      checkEmail(email);
      checkPassword(password);
      takeLetter('signup', email);
      const hash = await hashPassword(password);
      const account = byEmail(email) ?? this.createAccount(email, hash, false);
      if (!account.confirmed_at) {
        db.update('auth_account', account.id, { password: hash });
        dropCodes(account.id, 'signup');
      }
      if (lacksPassword(account)) mailCode(account, 'signup');
      // Whoever asks twice must not learn from an id or a time that stays whether there is an account.
      const [id, created_at] = [crypto.randomUUID(), clock.now()];
      return userOf({ id, email: email.trim(), confirmed_at: null, created_at });
    },

    async signIn(email: string, password: string) {
      tries.assertLeft('password', email);
      const hash = byEmail(email)?.password ?? null;
      const isRight = await isPassword(password, hash);
      // Guesses that came all at once learn nothing either.
      tries.assertLeft('password', email);
      const account = byEmail(email);
      if (!isRight || account?.password !== hash) {
        tries.count('password', email);
        throw new AuthFault(400, 'invalid_credentials', 'Invalid login credentials');
      }
      tries.forget('password', email);
      if (!account.confirmed_at) {
        throw new AuthFault(400, 'email_not_confirmed', 'Email not confirmed');
      }
      return startSession(account);
    },

    resend(email: string) {
      takeLetter('resend', email);
      const account = byEmail(email);
      if (account && lacksPassword(account)) mailCode(account, 'signup');
    },

    recover(email: string) {
      takeLetter('recovery', email);
      const account = byEmail(email);
      if (account) mailCode(account, 'recovery');
    },

    /**
     * A registration is confirmed with its password, unless the page says that it will choose one
     * (`email`): the letter may be about a stranger's, which must not count for a moment then.
     */
    verify(email: string, code: string, type: string) {
      tries.assertLeft('code', email);
      const account = byEmail(email);
      const kind = letterKinds.get(type);
      const isOpen =
        account &&
        kind &&
        db.get(
          'SELECT 1 FROM auth_code WHERE hash = ? AND expires_at > ?',
          signer.mac('code', kind, account.id, code),
          clock.now(),
        );
      if (!isOpen) {
        tries.count('code', email);
        throw new AuthFault(403, 'otp_expired', 'Token has expired or is invalid');
      }
      tries.forgetAll(email);
      return db.transaction(() => {
        dropCodes(account.id, kind);
        if (!account.confirmed_at) confirm(account.id, type === 'signup' ? account.password : null);
        return startSession(byId(account.id));
      });
    },

    /**
     * A reply may get lost and two tabs may ask at once: the token of the turn before gives the
     * current one again. An older token means that somebody copied it, and ends the session.
     */
    refresh(token: string) {
      const [session = '', turnText = '', mac = ''] = token.split('.');
      const turn = Number(turnText);
      const row = db.get<{ account_id: string; turn: number }>(
        'SELECT * FROM auth_session WHERE id = ? AND used_at > ?',
        session,
        clock.after(-unusedLife),
      );
      if (!row || !sameText(mac, signer.mac('refresh', session, turn))) {
        throw new AuthFault(400, 'refresh_token_not_found', 'Invalid Refresh Token');
      }
      if (turn < row.turn - 1) {
        db.run('DELETE FROM auth_session WHERE id = ?', session);
        throw new AuthFault(400, 'refresh_token_already_used', 'Invalid Refresh Token');
      }
      db.update('auth_session', session, { turn: turn + 1, used_at: clock.now() });
      return sessionReply(byId(row.account_id), session, turn + 1);
    },

    /** Who comes from an outside sign-in has proved the address there; a new one gets an account. */
    outsideAccount(email: string) {
      checkEmail(email);
      const known = byEmail(email);
      if (known && !known.confirmed_at) {
        // Whoever registered it first never proved that it was theirs: their password goes.
        confirm(known.id, null);
      }
      return known ?? this.createAccount(email, null, true);
    },

    /** The accounts that the demonstration page offers. */
    demoAccounts: () =>
      db.all<{ email: string }>(
        `SELECT email FROM auth_account WHERE confirmed_at IS NOT NULL ORDER BY rowid LIMIT 4`,
      ),

    /** A code for the page that asked for it: only who knows the challenge's secret can use it. */
    issueOAuthCode(account: AccountRow, challenge: string): string {
      const code = randomBytes(24).toString('base64url');
      issueCode(account, 'oauth', code, challenge);
      return code;
    },

    exchange(code: string, verifier: string) {
      const open = db.get<{ account_id: string; challenge: string; expires_at: string }>(
        'DELETE FROM auth_code WHERE hash = ? RETURNING *',
        signer.mac('code', 'oauth', '', code),
      );
      if (!open || open.expires_at <= clock.now()) {
        throw new AuthFault(404, 'flow_state_not_found', 'Invalid flow state');
      }
      if (createHash('sha256').update(verifier).digest('base64url') !== open.challenge) {
        throw new AuthFault(400, 'bad_code_verifier', 'Code challenge does not match the verifier');
      }
      return startSession(byId(open.account_id));
    },

    async changePassword(account: Account, password: unknown) {
      checkPassword(password);
      if (await isPassword(password, byId(account.id).password)) {
        throw new AuthFault(422, 'same_password', 'New password should be different');
      }
      const hash = await hashPassword(password);
      // Another change may have ended this session meanwhile.
      if (!db.get('SELECT 1 FROM auth_session WHERE id = ?', account.sessionId)) throw noSession();
      db.update('auth_account', account.id, { password: hash });
      // Strangers may have gone on guessing since the code was checked.
      tries.forget('password', account.email);
      this.signOut(account, 'others');
      return userOf(byId(account.id));
    },

    /** Codes, tries and sessions whose time has passed. */
    clearPassed() {
      db.run('DELETE FROM auth_code WHERE expires_at <= ?', clock.now());
      db.run('DELETE FROM auth_tries WHERE until <= ?', clock.now());
      db.run('DELETE FROM auth_session WHERE used_at <= ?', clock.after(-unusedLife));
    },

    signOut({ id, sessionId }: Account, scope: string) {
      if (scope === 'local') db.run('DELETE FROM auth_session WHERE id = ?', sessionId);
      else {
        const kept = scope === 'others' ? sessionId : '';
        db.run('DELETE FROM auth_session WHERE account_id = ? AND id <> ?', id, kept);
      }
    },
  };
}
