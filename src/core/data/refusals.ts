import { codeError, errorCode, errorStatus } from './errors.ts';

export type ErrorTest = (error: unknown) => boolean;

/** To tell failures apart by what they say; whether a command was refused is for `isRefusedWrite`. */
export const hasStatus =
  (...statuses: number[]): ErrorTest =>
  (error) =>
    statuses.includes(errorStatus(error) ?? 0);

const isAccountChanged: ErrorTest = (error) => errorCode(error) === 'ACCOUNT_CHANGED';

/** The client stopped by itself, possibly after the backend had carried out the command. */
const isGivenUp: ErrorTest = (error) =>
  isAccountChanged(error) || (error as { isGivenUp?: boolean } | null)?.isGivenUp === true;

/** Not 408, 422 and 429: what stands in between may answer so for a command that arrived, or still can. */
const refusingStatuses = [400, 401, 403, 404, 409, 410, 413, 501];

/** `isRefusedWrite` with other statuses, as in `refusedWrite({ also: [429] })`. */
export function refusedWrite(change: { also?: number[]; except?: number[] } = {}): ErrorTest {
  const { also = [], except = [] } = change;
  const statuses = [...refusingStatuses, ...also].filter((status) => !except.includes(status));
  return (error) => hasStatus(...statuses)(error) && !isGivenUp(error);
}

/** A sure no: nothing was changed. After any other failure the command may have been carried out. */
export const isRefusedWrite = refusedWrite();

/** For a procedure that itself answers 422 for what it does not take, before it changes anything. */
export const isRefusedOrInvalid = refusedWrite({ also: [422] });

/** For a command that did not leave an offline device, or does not show in the record read after it. */
export const notArrived = (message: string) => codeError('COMMAND_NOT_ARRIVED', { message });

/** Screens take it away by themselves once the network is back (`ErrorBox`). */
export const offlineText = 'Sei offline. Riprova quando torni online.';

/** For a command that somebody may change or give up as long as it was not sent. */
export function assertOnline(message = offlineText): void {
  if (!navigator.onLine) throw notArrived(message);
}

/** Nothing was changed, and the message can be shown. */
export const isNotArrived: ErrorTest = (error) => errorCode(error) === 'COMMAND_NOT_ARRIVED';

/** Somebody else changed it first: only a fresh read leads on. */
export const isConflict: ErrorTest = (error) => errorStatus(error) === 409 && !isGivenUp(error);

/** The session or the acting context no longer has the right. */
export const isAccessLost: ErrorTest = (error) =>
  hasStatus(401, 403)(error) || isAccountChanged(error);

/**
 * The backend will not show this to the person, or has it no more: what is on screen of it must go.
 * After any other failure it can stay until it was read again.
 */
export const isRefusedRead: ErrorTest = (error) =>
  isAccessLost(error) || errorStatus(error) === 404;

/** For media, 409 says that the file was replaced: asking for the same one again changes nothing. */
export const isRefusedMedia = hasStatus(401, 403, 404, 409);

const definitiveCode = /ACCOUNT_CHANGED|DENIED|FORBIDDEN|INVALID|MALFORMED|REVOKED/;
const definitiveMessage = /Invalid|INVALID|UNAVAILABLE_RECEIPT/;
const passingCode = /^(?:BACKEND_UNAVAILABLE|NETWORK_ERROR|TIMEOUT|ETIMEDOUT|OFFLINE)$/;
const passingName = /^(?:NetworkError|TimeoutError)$/;
const passingMessage = /Failed to fetch|Network request failed|Load failed|Risposta non arrivata/;

/**
 * Stricter than `isRefusedRead`: what is on screen may stay only after a failure that is known to be
 * temporary, such as a lost connection. A reply that fails its check removes it too.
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

/** For screens as strict as that, as the option of the same name of resources and long lists. */
export const isPassing: ErrorTest = (error) => !isDefinitiveError(error);
