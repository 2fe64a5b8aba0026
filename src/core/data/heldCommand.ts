import { createLatest, type IsCurrent } from './currency.ts';
import { errorCode, errorStatus } from './errors.ts';
import { withWriteTimeout } from './writeTimeout.ts';

export type Outcome<R> =
  | { readonly end: 'done'; readonly reply: R }
  /** The backend said no, so nothing changed and the command is gone. */
  | { readonly end: 'refused'; readonly error: unknown }
  /** It may have been carried out. The command is kept, to be sent again as it is. */
  | { readonly end: 'unknown'; readonly error: unknown }
  /** It was not sent, or nobody waits for its answer any more. */
  | { readonly end: 'dropped' };

interface HeldCommandOptions<C, R> {
  /** Sends and checks the reply: a reply that cannot be trusted leaves the outcome unknown. */
  send(command: Readonly<C>, isCurrent: IsCurrent): Promise<R>;
  isCurrent?: IsCurrent;
  /** Which failures prove that nothing was changed. */
  isRefusal?(error: unknown): boolean;
}

export interface HeldCommand<C, R> {
  /** What is on its way or may have arrived; null when the next command can be given. */
  readonly held: Readonly<C> | null;
  readonly sending: boolean;
  /** Sends a new command; dropped while another is held. */
  give(command: C): Promise<Outcome<R>>;
  /** Sends the held command again, unchanged, so that the backend knows it by its id. */
  repeat(): Promise<Outcome<R>>;
  /** The answer on its way no longer counts, but the command stays. */
  lose(): void;
  /** Forgets everything. */
  release(): void;
}

const dropped = Object.freeze({ end: 'dropped' });

/**
 * One command at a time, for a change that must happen once: whoever makes it puts its id into the
 * command, and it is sent unchanged until a sure answer releases it.
 */
export function createHeldCommand<C extends object, R>({
  send,
  isCurrent = () => true,
  isRefusal = (error) => (errorStatus(error) ?? 500) < 500,
}: HeldCommandOptions<C, R>): HeldCommand<C, R> {
  const latest = createLatest(isCurrent);
  let held: Readonly<C> | null = null;
  let flight: object | null = null;

  async function repeat(): Promise<Outcome<R>> {
    const command = held;
    if (!command || flight || !isCurrent()) return dropped;
    const isLatest = latest.begin();
    const mine = {};
    flight = mine;
    try {
      const reply = await withWriteTimeout(() => send(command, isLatest));
      if (!isLatest()) return dropped;
      held = null;
      return { end: 'done', reply };
    } catch (error) {
      if (!isLatest()) return dropped;
      if (!isRefusal(error)) return { end: 'unknown', error };
      held = null;
      return { end: 'refused', error };
    } finally {
      if (flight === mine) flight = null;
    }
  }

  return Object.freeze({
    get held() {
      return held;
    },
    get sending() {
      return flight !== null;
    },
    async give(command: C) {
      if (held || flight) return dropped;
      held = Object.freeze(command);
      return repeat();
    },
    repeat,
    lose: latest.retire,
    release() {
      latest.retire();
      held = null;
      flight = null;
    },
  });
}

const definitiveCode = /ACCOUNT_CHANGED|DENIED|FORBIDDEN|INVALID|MALFORMED|REVOKED/;
const definitiveMessage = /Invalid|INVALID|UNAVAILABLE_RECEIPT/;
const passingCode = /^(?:BACKEND_UNAVAILABLE|NETWORK_ERROR|TIMEOUT|ETIMEDOUT|OFFLINE)$/;
const passingName = /^(?:NetworkError|TimeoutError)$/;
const passingMessage = /Failed to fetch|Network request failed|Load failed|Risposta non arrivata/;

/**
 * Whether a failed read proves that what is still on screen must go. After a passing failure, such
 * as a lost connection, it may stay until a later read.
 */
export function isDefinitiveError(failure: unknown): boolean {
  const { name = '', message = '' } = (failure ?? {}) as Partial<Error>;
  const status = errorStatus(failure) ?? 0;
  const code = errorCode(failure) ?? '';
  if ([401, 403, 404].includes(status) || definitiveCode.test(code)) return true;
  if (definitiveMessage.test(message)) return true;
  const passing =
    (status >= 500 && status < 600) ||
    status === 408 ||
    status === 429 ||
    passingCode.test(code) ||
    passingName.test(name) ||
    passingMessage.test(message);
  return !passing;
}
