import { createBackendError } from '#core/data/errors.ts';
import { contextIdText, contextType, hash, type Rule, uuid } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { needed, type Part, part, unsent } from './operation.records.ts';

/* What the commands of many features have in common. */

/** The account is compared with the one that is signed in, never sent. */
export const account = (code: string, rule: Rule<string> = contextIdText) =>
  unsent(needed('expected_account_id', rule, code));

/** The worker or company that acts, for a backend that takes ids only as it wrote them. */
export const context = (code: string, ids: Rule<string> = contextIdText) => [
  needed('context_type', contextType, code),
  needed('context_id', ids, code),
];

/** The same, with the account behind it. */
export const actor = (code: string, ids: Rule<string> = contextIdText) => [
  ...context(code, ids),
  account(code, ids),
];

/** Text that says something, without the white space around it. */
export function requireText(value: unknown, code: string, max = Number.POSITIVE_INFINITY): string {
  if (typeof value !== 'string' || !value.trim() || value.length > max) {
    throw createBackendError(400, code);
  }
  return value.trim();
}

/** The one value that a command gives under several names; names that disagree are refused. */
export function pickAlias(command: PlainRecord, names: readonly string[], code: string): unknown {
  const values = new Set(names.map((name) => command[name]));
  values.delete(undefined);
  if (values.size > 1) throw createBackendError(400, code);
  return [...values][0];
}

/** An id of any form. */
export const anyId = (name: string, code: string) =>
  part([name], (command) => ({ [name]: requireText(command[name], code) }));

/** Carried out only while what was read still holds; sent again, it is known by its id. */
export const unchanged = (code: string, revision: Rule<number>) => [
  needed('mutation_id', uuid, code),
  needed('expected_write_version', hash, code),
  needed('expected_revision', revision, code),
];

/** Those of some members that a record has; null is a value. */
export const pick = (record: PlainRecord, names: readonly string[]): PlainRecord =>
  Object.fromEntries(
    names.flatMap((name) => (record[name] === undefined ? [] : [[name, record[name]]])),
  );

/** Members that only the backend judges. */
export const passed = (...names: readonly string[]): Part => ({
  members: names,
  optional: true,
  read: (command) => pick(command, names),
});
