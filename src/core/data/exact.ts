import {
  characterCount,
  isContextIdText,
  isCount,
  isEphemeralId,
  isHex64,
  isRecord,
  isUuid,
  isUuidString,
} from './guards.ts';
import { contextRoles } from '#core/identity/scope.ts';
import {
  distinctReader,
  eitherReader,
  entriesReader,
  fieldsReader,
  type Member,
  type MemberKind,
  readDecimal,
  rowsReader,
  testedReader,
} from './readers.ts';
import { type Checked, misfit, readerOf, readingRule, type Rule } from './rule.ts';
import { isStrictTimestamp, readTimestamp } from './time.ts';

export { checkReply, readReply } from './refusedReply.ts';
export { type Checked, faultOf, type Rule } from './rule.ts';

/*
 * What a reply may get wrong without being refused: `optional` and `maybe` members that do not fit
 * count as missing, while `ifGiven` members must fit; a `list` loses its odd rows, a `wholeList` none;
 * nothing is left out of what is `whole`.
 */

const optionalMark = Symbol('optional');
type OptionalRule<T> = Rule<T> & { [optionalMark]: MemberKind };

type Fields = Record<string, Rule<unknown>>;
type OptionalKeys<F extends Fields> = {
  [K in keyof F]: F[K] extends { [optionalMark]: MemberKind } ? K : never;
}[keyof F];
type Shape<F extends Fields> = { [K in Exclude<keyof F, OptionalKeys<F>>]: Checked<F[K]> } & {
  [K in OptionalKeys<F>]?: Checked<F[K]>;
} extends infer S
  ? { [K in keyof S]: S[K] }
  : never;

/** A record with exactly these members: one more or one less refuses it. */
export const exact = <F extends Fields>(fields: F): Rule<Shape<F>> =>
  readingRule(fieldsReader(membersOf(fields), false));

/** A record that holds these members and may hold others, for replies that are allowed to grow. */
export const having = <F extends Fields>(fields: F): Rule<Shape<F>> =>
  readingRule(fieldsReader(membersOf(fields), true));

const membersOf = (fields: Fields): Member[] =>
  Object.entries(fields).map(([name, rule]) => ({
    name,
    read: readerOf(rule),
    kind: (rule as Partial<OptionalRule<unknown>>)[optionalMark] ?? 'needed',
  }));

const optionalRule = <T>(rule: Rule<T>, kind: MemberKind) =>
  Object.assign(readingRule<T>(readerOf(rule)), { [optionalMark]: kind }) as OptionalRule<T>;

/**
 * The member may be absent; when it is there, even as `undefined`, it must fit. In a reply one that
 * does not fit counts as absent.
 */
export const optional = <T>(rule: Rule<T>) => optionalRule(rule, 'optional');

/** The member may be absent; one that is there and does not fit refuses a reply too. */
export const ifGiven = <T>(rule: Rule<T>) => optionalRule(rule, 'ifGiven');

export function nullable<T>(rule: Rule<T>): Rule<T | null> {
  const read = readerOf(rule);
  return readingRule((value, reading) => (value === null ? null : read(value, reading)));
}

/** The member may be absent or null: the backend writes either for "nothing". */
export const maybe = <T>(rule: Rule<T>) => optional(nullable(rule));

/**
 * Nothing inside is left out of a reply: for what a form saves again, and for reports whose figures
 * must agree. One odd member or row refuses it all.
 */
export function whole<T>(rule: Rule<T>): Rule<T> {
  const read = readerOf(rule);
  return readingRule((value, reading) => read(value, { ...reading, isWhole: true }));
}

/** In a reply, rows that do not fit are left out. */
export const list = <T>(rule: Rule<T>, max = Number.POSITIVE_INFINITY, min = 0): Rule<T[]> =>
  readingRule(rowsReader(readerOf(rule), { max, min, isWhole: false }));

/**
 * A row that does not fit refuses a reply too: for lists in which the place of a row counts, or
 * without which a total or a page would be wrong.
 */
export const wholeList = <T>(rule: Rule<T>, max = Number.POSITIVE_INFINITY, min = 0): Rule<T[]> =>
  readingRule(rowsReader(readerOf(rule), { max, min, isWhole: true }));

/** No two items may have the same key. A `list` in a reply keeps the first, a `wholeList` refuses. */
export const distinct = <T>(
  rule: Rule<T[]>,
  keyOf: (item: T) => unknown = (item) => item,
): Rule<T[]> => readingRule(distinctReader(readerOf(rule), keyOf as (item: unknown) => unknown));

/** A record used as a map: every value fits, and every key when a pattern is given. */
export const mapOf = <T>(rule: Rule<T>, key?: RegExp): Rule<Record<string, T>> =>
  readingRule(entriesReader(readerOf(rule), key));

export function oneOf<const V extends readonly (string | number | boolean | null)[]>(
  ...values: V
): Rule<V[number]> {
  const known = new Set<unknown>(values);
  return ((value: unknown) => known.has(value)) as Rule<V[number]>;
}

export const either = <A, B>(first: Rule<A>, second: Rule<B>): Rule<A | B> =>
  readingRule(eitherReader(readerOf(first), readerOf(second)));

/** A value that fits both. */
export function both<A, B>(first: Rule<A>, second: Rule<B>): Rule<A & B> {
  const [readFirst, readSecond] = [readerOf(first), readerOf(second)];
  return readingRule((value, reading) => {
    const result = readFirst(value, reading);
    return result === misfit ? misfit : readSecond(result, reading);
  });
}

/** Lengths count UTF-16 units, as the backend does. */
export function text(min = 0, max = Number.POSITIVE_INFINITY, pattern?: RegExp): Rule<string> {
  return ((value: unknown) =>
    typeof value === 'string' &&
    value.length >= min &&
    value.length <= max &&
    (!pattern || pattern.test(value))) as Rule<string>;
}

/** Text without white space around it. */
export const trimmed = (min: number, max: number): Rule<string> =>
  also(text(min, max), (value) => value === value.trim());

/** Text whose length counts as people do: most emoji are one character. */
export const characters = (min: number, max: number): Rule<string> =>
  also(text(min), (value) => characterCount(value) <= max);

export function integer(min: number, max = Number.MAX_SAFE_INTEGER): Rule<number> {
  return ((value: unknown) =>
    Number.isSafeInteger(value) &&
    (value as number) >= min &&
    (value as number) <= max) as Rule<number>;
}

export const between = (min: number, max: number): Rule<number> =>
  also(finite, (value) => value >= min && value <= max);

/** In a reply, `arrange` first gives the record the form that the rule knows: older names, missing texts. */
export function arranged<T extends object>(
  rule: Rule<T>,
  arrange: (reply: Record<string, unknown>) => object,
): Rule<T> {
  const read = readerOf(rule);
  return readingRule((value, reading) =>
    read(reading.isReply && isRecord(value) ? arrange(value) : value, reading),
  );
}

/** In a reply, a text alone stands for the record that has it as this member. */
export function orText<T extends object>(rule: Rule<T>, name: keyof T & string): Rule<T> {
  const read = readerOf(rule);
  return readingRule((value, reading) =>
    read(reading.isReply && typeof value === 'string' ? { [name]: value } : value, reading),
  );
}

/** Adds a condition that spans several members. In a reply it sees what is left of it. */
export const also = <T>(rule: Rule<T>, test: (value: T) => boolean): Rule<T> =>
  readingRule(testedReader(readerOf(rule), test as (value: unknown) => boolean));

/** Of a reply, this member counts as missing where it does not agree with the others. */
export function agreeing<T extends object>(
  rule: Rule<T>,
  name: keyof T & string,
  test: (value: T) => boolean,
): Rule<T> {
  const read = readerOf(rule);
  return readingRule((value, reading) => {
    const result = read(value, reading);
    if (result === misfit || test(result as T)) return result;
    if (!reading.isReply || reading.isWhole) return misfit;
    return Object.fromEntries(Object.entries(result as T).filter(([member]) => member !== name));
  });
}

export const flag = ((value: unknown) => typeof value === 'boolean') as Rule<boolean>;
export const finite = ((value: unknown) => Number.isFinite(value)) as Rule<number>;
/** A number that a reply may write as text, as the database does with exact ones. */
export const decimal: Rule<number> = readingRule((value, { isReply }) =>
  Number.isFinite(value) ? value : ((isReply ? readDecimal(value) : null) ?? misfit),
);
/** Text that a reply may write as a number, such as a year. */
export const writtenText: Rule<string> = readingRule((value, { isReply }) => {
  if (typeof value === 'string') return value;
  return isReply && Number.isFinite(value) ? String(value) : misfit;
});
export const count = isCount as Rule<number>;
export const uuid = isUuid as Rule<string>;
/** In either letter case. */
export const uuidString = isUuidString as Rule<string>;
export const ephemeralId = isEphemeralId as Rule<string>;
export const contextIdText = isContextIdText as Rule<string>;
export const hash = isHex64 as Rule<string>;
/** By which the backend knows a command that is sent again, where it takes more than UUIDs. */
export const attemptId = text(16, 160, /^[A-Za-z0-9_-]+$/);
/** Date, time and zone. In a reply a missing zone means UTC, and a missing time midnight. */
export const timestamp: Rule<string> = readingRule((value, { isReply }) =>
  isStrictTimestamp(value) ? value : (isReply && readTimestamp(value)) || misfit,
);
/** Any text that says a date. In a reply it gets the form of a `timestamp` where it can. */
export const dateTime: Rule<string> = readingRule((value, { isReply }) => {
  const isDate = typeof value === 'string' && !Number.isNaN(Date.parse(value));
  return (isReply && readTimestamp(value)) || (isDate ? value : misfit);
});
/** For a reply that must name the zone itself. */
export const zonedTimestamp = isStrictTimestamp as Rule<string>;
export const anything = ((_value: unknown) => true) as Rule<unknown>;
export const contextType = oneOf('worker', 'company');
export const contextRole = oneOf(...contextRoles);
export const opportunityScope = oneOf('career', 'flash');
export const record = isRecord as Rule<Record<string, unknown>>;
