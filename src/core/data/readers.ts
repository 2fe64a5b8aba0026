/*
 * Builds readers for records, lists and maps out of the readers of their parts. They give back the
 * same value when all of it fits, a copy when something was converted or left out, and `misfit`
 * when it is refused; the value passed in stays untouched. A refusal travels outwards, and the
 * levels that call `fault` put their own place in front of `path`. Where a misfit is merely left
 * out, the path is emptied again.
 */
import { isRecord } from './guards.ts';
import { asItStands, misfit, type Reader, type Reading } from './rule.ts';

/* How the rules of exact.ts read values that are made of others. */

/** A member that does not fit refuses the record, unless it is `optional` and the record a reply. */
export type MemberKind = 'needed' | 'optional' | 'ifGiven';
export interface Member {
  name: string;
  read: Reader;
  kind: MemberKind;
}

export function fieldsReader(members: readonly Member[], isOpen: boolean): Reader {
  const names = new Set(members.map(({ name }) => name));
  return (value, reading) => {
    if (!isRecord(value)) return misfit;
    let result = value;
    let present = 0;
    for (const { name, read, kind } of members) {
      const isHeld = Object.hasOwn(value, name);
      if (isHeld) present += 1;
      else if (kind !== 'needed') continue;
      let member = isHeld ? read(value[name], reading) : misfit;
      if (member === misfit && reading.isReply && kind === 'optional') {
        // Replies may carry a number as text: "12.50" is read once more as 12.5. The path is
        // emptied then, since the first try may have noted a fault.
        member = numberIn(value[name], read, reading);
        if (!reading.isWhole) forgive(reading);
      }
      if (member === misfit && (reading.isWhole || kind !== 'optional')) {
        return fault(reading, isHeld ? name : `${name} (missing)`);
      }
      if (member === value[name]) continue;
      // The copy is made at the first change only, so callers can compare by identity.
      if (result === value) result = { ...value };
      if (member === misfit) delete result[name];
      else result[name] = member;
    }
    // This counts the keys of `value`, not of `result`, so optional members deleted above still
    // count as known.
    if (isOpen || Object.keys(value).length === present) return result;
    return fault(reading, `${Object.keys(value).find((name) => !names.has(name))} (unexpected)`);
  };
}

/** The database writes exact numbers as text. */
export function readDecimal(value: unknown): number | null {
  return typeof value === 'string' && /^\s*[+-]?\d+(?:\.\d+)?\s*$/.test(value)
    ? Number(value)
    : null;
}

/**
 * Hands on no `path`, so a failed second try notes nothing.
 */
function numberIn(value: unknown, read: Reader, { isReply, isWhole }: Reading): unknown {
  const number = readDecimal(value);
  return number === null ? misfit : read(number, { isReply, isWhole });
}

interface Rows {
  max: number;
  min: number;
  /** None may be left out. */
  isWhole: boolean;
}

/** Readers of lists of which no row may be left out. */
const wholeReaders = new WeakSet<Reader>();

export function rowsReader(readRow: Reader, { max, min, isWhole }: Rows): Reader {
  const read: Reader = (value, reading) => {
    if (!Array.isArray(value) || value.length > max || value.length < min) return misfit;
    let rows: unknown[] = value;
    for (let i = 0; i < value.length; i += 1) {
      const row = readRow(value[i], reading);
      if (row === misfit && (isWhole || reading.isWhole)) return fault(reading, String(i));
      // At the first difference the rows so far are copied: of [a, bad, c] this keeps [a], and c
      // is pushed later.
      if (rows === value && row !== value[i]) rows = value.slice(0, i);
      if (row === misfit) forgive(reading);
      else if (rows !== value) rows.push(row);
    }
    // Rows left out count against `min` too: two rows, one of them bad, are refused when `min` is
    // 2.
    return rows.length < min ? misfit : rows;
  };
  if (isWhole) wholeReaders.add(read);
  return read;
}

export function distinctReader(readList: Reader, keyOf: (item: unknown) => unknown): Reader {
  const isWhole = wholeReaders.has(readList);
  const read: Reader = (value, reading) => {
    const items = readList(value, reading);
    if (items === misfit) return misfit;
    const seen = new Set<unknown>();
    const first = (items as unknown[]).filter((item) => {
      // The set grows only for a new key, so the first item of each key stays.
      const { size } = seen;
      return seen.add(keyOf(item)).size > size;
    });
    if (first.length === (items as unknown[]).length) return items;
    return isWhole || reading.isWhole ? misfit : first;
  };
  // The mark is handed on to the wrapping reader; otherwise a further `distinctReader` around it
  // would drop duplicates instead of refusing the list.
  if (isWhole) wholeReaders.add(read);
  return read;
}

export function entriesReader(readEntry: Reader, key?: RegExp): Reader {
  return (value, reading) => {
    if (!isRecord(value)) return misfit;
    let result = value;
    for (const name of Object.keys(value)) {
      const entry = key && !key.test(name) ? misfit : readEntry(value[name], reading);
      // The names of a map are values too, which no report may hold.
      if (entry === misfit && reading.isWhole) return fault(reading, '*');
      if (entry === value[name]) continue;
      if (result === value) result = { ...value };
      if (entry !== misfit) {
        result[name] = entry;
        continue;
      }
      delete result[name];
      forgive(reading);
    }
    return result;
  };
}

export function testedReader(read: Reader, test: (value: unknown) => boolean): Reader {
  const tested: Reader = (value, reading) => {
    // The test sees what was read, after any conversion, and not the raw value.
    const result = read(value, reading);
    return result !== misfit && test(result) ? result : misfit;
  };
  if (wholeReaders.has(read)) wholeReaders.add(tested);
  return tested;
}

export function eitherReader(first: Reader, second: Reader): Reader {
  return (value, reading) => {
    // What fits the second as it stands is not mended until it fits the first.
    const fitting = [first, second].find((read) => read(value, asItStands) !== misfit);
    if (fitting || !reading.isReply) return (fitting ?? second)(value, reading);
    const { isReply, isWhole } = reading;
    // Tried without a path, so that only the faults of `second` are noted when neither fits.
    const mended = first(value, { isReply, isWhole });
    return mended === misfit ? second(value, reading) : mended;
  };
}

function fault({ path }: Reading, place: string): typeof misfit {
  // The innermost place comes first and ends up last: `name`, then 2, then `items` gives items, 2,
  // name.
  path?.unshift(place);
  return misfit;
}

/** What was left out is no fault of the whole. */
function forgive({ path }: Reading) {
  path?.splice(0);
}
