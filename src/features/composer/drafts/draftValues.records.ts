import { isPlainDataObject } from '#core/data/guards.ts';

/** A copy that nobody can change any more. Files and dates stay the very objects they are. */
export function freezeDraftValue<T>(value: T): T {
  if (Array.isArray(value)) return Object.freeze(value.map(freezeDraftValue)) as T;
  if (!isPlainDataObject(value)) return value;
  const members = Object.entries(value).map(([name, member]) => [name, freezeDraftValue(member)]);
  return Object.freeze(Object.fromEntries(members)) as T;
}

/** Whether two values say the same, whatever the order of their members. */
export function sameDraftValue(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, i) => sameDraftValue(item, other[i]));
  }
  if (!isPlainDataObject(one) || !isPlainDataObject(other)) return false;
  const names = Object.keys(one);
  return (
    names.length === Object.keys(other).length &&
    names.every((name) => Object.hasOwn(other, name) && sameDraftValue(one[name], other[name]))
  );
}
