import { errorCode, errorStatus } from '#core/data/errors.ts';
import { failure } from './passwordAuth.ts';
import { isBusy, type Lifecycle, type RuntimeState, takeTurn } from './runtimeState.ts';
import { cleanUpOAuth } from './signOut.ts';

interface CommandOptions {
  /** Runs although an outside sign-in is under way: the command that completes it. */
  allowOAuth?: boolean;
  /** Keeps the status of a refused receipt, which its reader tells apart. */
  receiptErrors?: boolean;
}

const messages: Readonly<Record<string, string>> = {
  AUTH_CREDENTIALS_REQUIRED: 'Inserisci email e password.',
  AUTH_PASSWORD_INVALID: 'Accesso non riuscito. Verifica le credenziali.',
  AUTH_PASSWORD_TRANSPORT: 'Accesso non riuscito. Riprova.',
};
const toldCodes = new Set([
  'AUTH_EMAIL_UNCONFIRMED',
  'AUTH_PASSWORD_TRANSPORT',
  'AUTH_PASSWORD_UNCHANGED',
  'AUTH_PASSWORD_WEAK',
  'AUTH_TOO_OFTEN',
]);
const receiptStatuses = new Set([400, 401, 403, 404, 409, 410, 413, 429, 503]);

export function refuse(): never {
  throw new Error('AUTH_COMMAND_UNAVAILABLE');
}

/** Sign-in commands are for somebody who is not signed in and does not recover a password. */
export function assertSignedOut(lifecycle: Lifecycle | null): void {
  if (lifecycle?.phase === 'ready' || lifecycle?.recoveryAccountId) refuse();
}

/** Whether the command's result has nowhere to go any more. */
export function isAbandoned(runtime: RuntimeState, lifecycle: Lifecycle | null): boolean {
  return lifecycle !== null && (lifecycle.stopped || runtime.signOut !== null);
}

/** Runs the only command of its time; afterwards the session is checked with what it left. */
export function runAlone<T>(runtime: RuntimeState, run: () => Promise<T>): Promise<T> {
  runtime.commandRunning = true;
  return takeTurn(runtime, async () => {
    try {
      return await run();
    } finally {
      runtime.commandRunning = false;
      runtime.lifecycle?.resume();
    }
  });
}

export async function runAuthCommand<T>(
  runtime: RuntimeState,
  command: (lifecycle: Lifecycle) => Promise<T>,
  options?: CommandOptions,
): Promise<T> {
  const { lifecycle } = runtime;
  if (!lifecycle) refuse();
  return admit(runtime, lifecycle, () => command(lifecycle), options);
}

/** For the commands that make sense before any screen follows the session. */
export async function runWithoutOwner<T>(
  runtime: RuntimeState,
  command: (lifecycle: Lifecycle | null) => Promise<T>,
): Promise<T> {
  const { lifecycle } = runtime;
  return admit(runtime, lifecycle, () => command(lifecycle));
}

function admit<T>(
  runtime: RuntimeState,
  lifecycle: Lifecycle | null,
  command: () => Promise<T>,
  { allowOAuth = false, receiptErrors = false }: CommandOptions = {},
): Promise<T> {
  const { oauthFlow, records } = runtime;
  if (lifecycle?.stopped || lifecycle?.hibernation || isBusy(runtime)) refuse();
  return runAlone(runtime, async () => {
    try {
      if (oauthFlow && !allowOAuth) {
        const pending =
          lifecycle?.oauthPending ||
          (await oauthFlow.hasPending()) ||
          (await records.hasReturnMark());
        if (pending) refuse();
      }
      if (lifecycle?.stopped) refuse();
      const result = await command();
      if (oauthFlow && isAbandoned(runtime, lifecycle)) refuse();
      return result;
    } catch (error) {
      // A session that nobody waits for must not be found by the next check.
      if (oauthFlow && isAbandoned(runtime, lifecycle)) await attemptCleanUp(runtime);
      throw commandError(error, receiptErrors);
    }
  });
}

export async function attemptCleanUp(runtime: RuntimeState): Promise<void> {
  try {
    await cleanUpOAuth(runtime);
  } catch {
    runtime.cleanUpRequired = true;
  }
}

function commandError(error: unknown, receiptErrors: boolean): Error {
  const code = errorCode(error) ?? '';
  const message = messages[code];
  if (message) return Object.assign(new Error(message), toldCodes.has(code) && { code });
  const status = errorStatus(error);
  if (receiptErrors && status !== undefined && receiptStatuses.has(status)) {
    return Object.assign(failure('ACCOUNT_LINK_FAILED'), { status });
  }
  return failure(toldCodes.has(code) ? code : undefined);
}
