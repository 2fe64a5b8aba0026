import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { assetIdOf, cutText, isSnapshotId } from './fields.ts';

export type PlainValue = string | number | boolean;

/** Gives a value as it is saved. `undefined` leaves the member out. */
type Keep<T> = (value: unknown, record: PlainRecord) => T;

type Fields = Record<string, Keep<unknown>>;
type OptionalKeys<F extends Fields> = {
  [K in keyof F]: undefined extends ReturnType<F[K]> ? K : never;
}[keyof F];
type Row<F extends Fields> = {
  [K in Exclude<keyof F, OptionalKeys<F>>]: ReturnType<F[K]>;
} & {
  [K in OptionalKeys<F>]?: Exclude<ReturnType<F[K]>, undefined>;
} extends infer S
  ? { [K in keyof S]: S[K] }
  : never;
export type SavedRow<R> = R extends (record: unknown) => infer T ? NonNullable<T> : never;

/** For `satisfies`: a copy keeps only what its row has, or had under an older name. */
export type FieldsOf<T, Older extends string = never> = { [K in keyof T | Older]?: Keep<unknown> };

const unsaved = Symbol('unsaved');

/** Without this member the row is not saved at all. */
export const needed =
  <T>(keep: Keep<T>): Keep<NonNullable<T>> =>
  (value, record) =>
    (keep(value, record) ?? unsaved) as NonNullable<T>;

/**
 * Declares what a saved page keeps of a row, beside the rule by which the row is read. A saved row is
 * proved by making it again from itself, so other members, or the same in another order, drop the copies
 * of the old form.
 */
export function savedRow<F extends Fields>(fields: F): (record: unknown) => Row<F> | null {
  const members = Object.entries(fields);
  return (record) => {
    if (!isRecord(record)) return null;
    const row: PlainRecord = {};
    for (const [name, keep] of members) {
      const value = keep(record[name], record);
      if (value === unsaved) return null;
      if (value !== undefined) row[name] = value;
    }
    return row as Row<F>;
  };
}

/** Empty where there is no text. */
export const cutTo =
  (max: number): Keep<string> =>
  (value) =>
    cutText(value, max);

/** Left out where it says nothing. */
export const wordsTo =
  (max: number): Keep<string | undefined> =>
  (value) => {
    const text = cutText(value, max);
    return text.trim() ? text : undefined;
  };

/** Numbers and yes or no stay what they are. */
export const plainTo = (max: number): Keep<PlainValue | undefined> => {
  const words = wordsTo(max);
  return (value, record) =>
    Number.isFinite(value) || typeof value === 'boolean'
      ? (value as PlainValue)
      : words(value, record);
};

export const pictureId: Keep<string | undefined> = (value) => assetIdOf(value) ?? undefined;

/** The first rows, without those of which nothing is kept. */
export const rowsTo =
  <T extends object>(max: number, row: (record: unknown) => T | null): Keep<T[] | undefined> =>
  (rows) => {
    if (!Array.isArray(rows)) return undefined;
    const kept = rows.slice(0, max).map(row);
    return kept.filter((one) => one !== null).filter((one) => Object.keys(one).length > 0);
  };

export const isTrue: Keep<boolean> = (value) => value === true;

export const snapshotId: Keep<string | undefined> = (value) =>
  isSnapshotId(value) ? value : undefined;

export const oneFrom =
  <const V extends readonly string[]>(...values: V): Keep<V[number] | undefined> =>
  (value) =>
    values.find((one) => one === value);
