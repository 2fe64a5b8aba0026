import { createBackendError, errorCode, errorStatus } from './errors.ts';
import { asReply, faultOf, misfit, readerOf, type Rule } from './rule.ts';

/** The operation whose reply is being read; reading never waits. */
let current: { name: string; isReported: boolean } | null = null;

/**
 * For whoever looks after an installation: which reply was refused, and at which member. Never the
 * value, which may be anybody's message or address.
 */
function report(reason: string) {
  console.warn(`Refused reply${current ? ` of ${current.name}` : ''}: ${reason}`);
  if (current) current.isReported = true;
}

/** The reply as a `T`, or nothing when it breaks its rule. */
export function readReply<T>(rule: Rule<T>, reply: unknown, code?: string): T | undefined {
  const value = readerOf(rule)(reply, asReply);
  if (value !== misfit) return value as T;
  report(`${code ? `${code} ` : ''}at ${faultOf(rule, reply, true)}`);
  return undefined;
}

/** The reply as its type, or the error of one that cannot be trusted. */
export function checkReply<T>(rule: Rule<T>, reply: unknown, code: string, status = 503): T {
  const value = readReply(rule, reply, code);
  if (value === undefined) throw createBackendError(status, code);
  return value;
}

/** Reads the reply of an operation, which a report names. */
export function readingReplyOf<T>(name: string, read: () => T): T {
  const outer = current;
  current = { name, isReported: false };
  try {
    return read();
  } catch (error) {
    // Other statuses are answers, such as "you may not see this picture".
    const isRefused = (errorStatus(error) ?? 503) === 503;
    if (isRefused && !current.isReported) report(errorCode(error) ?? 'a condition is not met');
    throw error;
  } finally {
    current = outer;
  }
}
