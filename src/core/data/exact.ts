import { createBackendError } from './errors.ts';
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
import { isStrictTimestamp } from './time.ts';

/**
 * A rule says whether a value is a `T`. Rules are plain functions, so a reply of twenty posts is
 * checked in well under a millisecond. With `fault` a rule also notes the path of what was wrong.
 */
export interface Rule<T> {
  (value: unknown, fault?: Fault): value is T;
}
export type Checked<R> = R extends Rule<infer T> ? T : never;

interface Fault {
  path: string[];
}

const optionalMark = Symbol('optional');
type OptionalRule<T> = Rule<T> & { [optionalMark]: true };

type Fields = Record<string, Rule<unknown>>;
type OptionalKeys<F extends Fields> = {
  [K in keyof F]: F[K] extends { [optionalMark]: true } ? K : never;
}[keyof F];
type Shape<F extends Fields> = { [K in Exclude<keyof F, OptionalKeys<F>>]: Checked<F[K]> } & {
  [K in OptionalKeys<F>]?: Checked<F[K]>;
} extends infer S
  ? { [K in keyof S]: S[K] }
  : never;

/** A record with exactly these members: one more or one less refuses it. */
export function exact<F extends Fields>(fields: F): Rule<Shape<F>> {
  return fieldsRule(fields, false);
}

/** A record that holds these members and may hold others, for replies that are allowed to grow. */
export function having<F extends Fields>(fields: F): Rule<Shape<F>> {
  return fieldsRule(fields, true);
}

function fieldsRule<F extends Fields>(fields: F, open: boolean): Rule<Shape<F>> {
  const names = Object.keys(fields);
  const rules = names.map((name) => fields[name]!);
  return ((value: unknown, fault?: Fault) => {
    if (!isRecord(value)) return false;
    let present = 0;
    for (let i = 0; i < names.length; i += 1) {
      const name = names[i]!;
      const rule = rules[i]!;
      const held = Object.hasOwn(value, name);
      if (held) present += 1;
      else if (optionalMark in rule) continue;
      if (!held || !rule(value[name], fault)) {
        fault?.path.unshift(held ? name : `${name} (missing)`);
        return false;
      }
    }
    if (open || Object.keys(value).length === present) return true;
    fault?.path.unshift(`${Object.keys(value).find((name) => !(name in fields))} (unexpected)`);
    return false;
  }) as Rule<Shape<F>>;
}

/** The member may be absent; when it is there, even as `undefined`, it must fit. */
export function optional<T>(rule: Rule<T>): OptionalRule<T> {
  const same = (value: unknown, fault?: Fault) => rule(value, fault);
  return Object.assign(same, { [optionalMark]: true as const }) as OptionalRule<T>;
}

export function nullable<T>(rule: Rule<T>): Rule<T | null> {
  return ((value: unknown, fault?: Fault) =>
    value === null || rule(value, fault)) as Rule<T | null>;
}

/** The member may be absent or null: the backend writes either for "nothing". */
export const maybe = <T>(rule: Rule<T>) => optional(nullable(rule));

export function list<T>(rule: Rule<T>, max = Number.POSITIVE_INFINITY, min = 0): Rule<T[]> {
  return ((value: unknown, fault?: Fault) => {
    if (!Array.isArray(value) || value.length > max || value.length < min) return false;
    for (let i = 0; i < value.length; i += 1) {
      if (!rule(value[i], fault)) {
        fault?.path.unshift(String(i));
        return false;
      }
    }
    return true;
  }) as Rule<T[]>;
}

/** No two items may have the same key. */
export const distinct = <T>(rule: Rule<T[]>, keyOf: (item: T) => unknown = (item) => item) =>
  also(rule, (items) => new Set(items.map(keyOf)).size === items.length);

/** A record used as a map: every value fits, and every key when a pattern is given. */
export function mapOf<T>(rule: Rule<T>, key?: RegExp): Rule<Record<string, T>> {
  return ((value: unknown, fault?: Fault) => {
    if (!isRecord(value)) return false;
    for (const name of Object.keys(value)) {
      if ((key && !key.test(name)) || !rule(value[name], fault)) {
        fault?.path.unshift(name);
        return false;
      }
    }
    return true;
  }) as Rule<Record<string, T>>;
}

export function oneOf<const V extends readonly (string | number | boolean | null)[]>(
  ...values: V
): Rule<V[number]> {
  const known = new Set<unknown>(values);
  return ((value: unknown) => known.has(value)) as Rule<V[number]>;
}

export function either<A, B>(first: Rule<A>, second: Rule<B>): Rule<A | B> {
  return ((value: unknown, fault?: Fault) => first(value) || second(value, fault)) as Rule<A | B>;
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

/** Adds a condition that spans several members. */
export function also<T>(rule: Rule<T>, test: (value: T) => boolean): Rule<T> {
  return ((value: unknown, fault?: Fault) => rule(value, fault) && test(value)) as Rule<T>;
}

export const flag = ((value: unknown) => typeof value === 'boolean') as Rule<boolean>;
export const finite = ((value: unknown) => Number.isFinite(value)) as Rule<number>;
export const count = isCount as Rule<number>;
export const uuid = isUuid as Rule<string>;
/** In either letter case. */
export const uuidString = isUuidString as Rule<string>;
export const ephemeralId = isEphemeralId as Rule<string>;
export const contextIdText = isContextIdText as Rule<string>;
export const hash = isHex64 as Rule<string>;
/** By which the backend knows a command that is sent again, where it takes more than UUIDs. */
export const attemptId = text(16, 160, /^[A-Za-z0-9_-]+$/);
export const timestamp = isStrictTimestamp as Rule<string>;
export const anything = ((_value: unknown) => true) as Rule<unknown>;
export const contextType = oneOf('worker', 'company');
export const contextRole = oneOf(...contextRoles);
export const opportunityScope = oneOf('career', 'flash');
export const record = isRecord as Rule<Record<string, unknown>>;

/** The value as its type, or the error of a reply that cannot be trusted. */
export function checkReply<T>(rule: Rule<T>, value: unknown, code: string, status = 503): T {
  if (rule(value)) return value;
  if (!import.meta.env?.PROD) console.warn(`${code}: ${faultOf(rule, value)}`);
  throw createBackendError(status, code);
}

/** Names the place where a value breaks its rule; empty when it fits. */
export function faultOf(rule: Rule<unknown>, value: unknown): string {
  const fault: Fault = { path: [] };
  return rule(value, fault) ? '' : fault.path.join('.') || '(the value itself)';
}
