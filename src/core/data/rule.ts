/**
 * A rule says whether a value is a `T`, exactly as it stands: so commands, drafts, snapshots and kept
 * records are checked. `readReply` reads a reply by the same rule, but leaves out what does not fit
 * wherever the rule can do without it. Rules are plain functions, so a reply of twenty posts is read
 * in well under a millisecond.
 */
export type Rule<T> = (value: unknown) => value is T;
export type Checked<R> = R extends Rule<infer T> ? T : never;

/** How a value is looked at. */
export interface Reading {
  /** It may be mended. */
  readonly isReply: boolean;
  /** But nothing may be left out of it. */
  readonly isWhole: boolean;
  /** Where the value broke its rule, for whoever asks. */
  readonly path?: string[];
}

/** What a reader gives in place of a value that does not fit. */
export const misfit = Symbol('misfit');
/** Gives the value, a mended copy, or `misfit`. It never changes the value, which others may hold. */
export type Reader = (value: unknown, reading: Reading) => unknown;

export const asItStands: Reading = { isReply: false, isWhole: true };
export const asReply: Reading = { isReply: true, isWhole: false };
const readers = new WeakMap<object, Reader>();

/** A rule that can mend replies. Whatever `read` gives must fit the rule as it stands. */
export function readingRule<T>(read: Reader): Rule<T> {
  const rule = ((value: unknown) => read(value, asItStands) !== misfit) as Rule<T>;
  readers.set(rule, read);
  return rule;
}

/** How a rule reads, to be asked for once when a rule is made of others. Plain functions mend nothing. */
export const readerOf = (rule: Rule<unknown>): Reader =>
  readers.get(rule) ?? ((value) => (rule(value) ? value : misfit));

/** Names the place where a value breaks its rule; empty when it fits. */
export function faultOf(rule: Rule<unknown>, value: unknown, isReply = false): string {
  const path: string[] = [];
  const reading = { ...(isReply ? asReply : asItStands), path };
  const fits = readerOf(rule)(value, reading) !== misfit;
  return fits ? '' : path.join('.') || '(the value itself)';
}
