import type { AuthClient, AuthError } from '#backend/client.records.ts';
import { isAuthOutage } from '#backend/session.ts';
import { isStrongPassword } from '#core/identity/password.ts';
import type { CodeKind } from './session.records.ts';

interface PasswordAuth {
  register(email: string, password: string): Promise<true>;
  resendConfirmation(email: string): Promise<true>;
  requestRecovery(email: string): Promise<true>;
  verify(email: string, code: string, type: CodeKind): Promise<{ readonly accountId: string }>;
  /** Of a registration that was begun earlier, and whose password was typed again on this page. */
  noteChosen(email: string, password: string): void;
  /** Gives a confirmed account the password that was chosen on this page; false when it has to be asked for. */
  settlePassword(email: string): Promise<boolean>;
  /** `isCurrent` says whether the recovery that allows the change still goes on. */
  updatePassword(password: string, accountId: string, isCurrent: () => boolean): Promise<true>;
}

/**
 * Every failure reads the same, and an address that exists answers like a new one: nobody learns
 * here who has an account.
 */
export function createPasswordAuth(auth: AuthClient): PasswordAuth {
  /** What was typed last for a registration that waits for its code on this page. */
  let chosen: { email: string; password: string } | null = null;

  /** A new password whose fate is unknown, because the answer was lost. */
  let unconfirmed: string | null = null;

  return Object.freeze<PasswordAuth>({
    async register(email, password) {
      const credentials = { email: checkedEmail(email), password: checkedPassword(password) };
      // Also when the answer is lost or a refusal: the code of an earlier letter may follow.
      chosen = credentials;
      const { data, error } = await auth.signUp(credentials);
      if (data?.session) {
        await auth.signOut({ scope: 'local' });
        throw failure();
      }
      allow(error, ['user_already_exists', 'email_exists']);
      return true;
    },
    async resendConfirmation(email) {
      const { error } = await auth.resend({ type: 'signup', email: checkedEmail(email) });
      allow(error, ['user_already_exists', 'email_exists', 'email_not_confirmed']);
      return true;
    },
    async requestRecovery(email) {
      const { error } = await auth.resetPasswordForEmail(checkedEmail(email));
      allow(error, []);
      return true;
    },
    async verify(email, code, type) {
      const address = checkedEmail(email);
      const known = type === 'signup' || type === 'recovery';
      if (!known || typeof code !== 'string' || !/^\d{6,10}$/.test(code)) throw failure();
      // The code only proves whose the address is: somebody else may have registered it too. With `email`
      // the local backend lets no password count until this page has set one. The hosted one knows the same
      // codes by that name, but keeps the password of whoever came first until then.
      const { data, error } = await auth.verifyOtp({
        email: address,
        token: code,
        type: type === 'signup' ? 'email' : type,
      });
      const accountId = data?.session?.user?.id;
      if (error || !accountId) throw failure(refusalCode(error));
      return Object.freeze({ accountId });
    },
    noteChosen(email, password) {
      chosen = { email, password };
    },
    async settlePassword(email) {
      const own = chosen?.email.toLowerCase() === checkedEmail(email).toLowerCase() ? chosen : null;
      if (!own) return false;
      const { error } = await auth.updateUser({ password: own.password });
      // One that counts already is refused: nothing is left to do then.
      if (error && error.code !== 'same_password') return false;
      chosen = null;
      return true;
    },
    async updatePassword(password, accountId, isCurrent) {
      checkedPassword(password);
      const signedIn = await auth.getUser();
      if (signedIn.error || signedIn.data.user?.id !== accountId || !isCurrent()) throw failure();
      const { data, error } = await auth.updateUser({ password });
      if (!isCurrent()) throw failure();
      const isSaved = error?.code === 'same_password' && unconfirmed === password;
      unconfirmed = isAuthOutage(error) ? password : null;
      if (isSaved) return true;
      if (error?.code === 'same_password') throw failure('AUTH_PASSWORD_UNCHANGED');
      if (error || data.user?.id !== accountId) throw failure(refusalCode(error));
      return true;
    },
  });
}

function checkedEmail(value: string): string {
  if (typeof value !== 'string' || value.length > 254) throw failure();
  const email = value.trim();
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw failure();
  return email;
}

function checkedPassword(value: string): string {
  if (typeof value !== 'string' || !isStrongPassword(value)) throw failure('AUTH_PASSWORD_WEAK');
  return value;
}

function allow(error: AuthError | null, harmless: readonly string[]): void {
  if (error && !harmless.includes(error.code ?? '')) throw failure(refusalCode(error));
}

export function refusalCode(error: AuthError | null): string | undefined {
  // The backend also knows the passwords that have been leaked.
  if (error?.code === 'weak_password') return 'AUTH_PASSWORD_WEAK';
  // After too many attempts it looks at no password and no code: either may be right.
  return error?.status === 429 ? 'AUTH_TOO_OFTEN' : undefined;
}

export function failure(code?: string): Error & { code?: string } {
  const error = new Error('Operazione non riuscita. Riprova tra poco.');
  return code ? Object.assign(error, { code }) : error;
}
