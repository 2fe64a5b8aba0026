/*
 * Checks the text limit, the link rule and the removal of the viewer's own rows with plain values,
 * without a service or a screen.
 */
import { describe, expect, it } from 'vitest';
import {
  isNullableTextWithin,
  isSafeHttpUrl,
  withoutOwnIdentities,
} from './directoryRow.records.ts';

describe('directory rows', () => {
  it('counts an emoji once', () => {
    // Each of these emoji takes two UTF-16 units, so the string has a `length` of 240 and fits the
    // limit of 120 only if characters are counted.
    expect(isNullableTextWithin('👩'.repeat(120), 120)).toBe(true);
    expect(isNullableTextWithin('a'.repeat(121), 120)).toBe(false);
    expect(isNullableTextWithin(null, 0)).toBe(true);
    expect(isNullableTextWithin(undefined, 9)).toBe(false);
  });

  it.each([
    [null, true],
    ['https://example.com/a?b=c', true],
    ['http://example.com', true],
    ['', false],
    ['example.com', false],
    ['javascript:alert(1)', false],
    ['https://user@example.com', false],
    ['https://:secret@example.com', false],
    ['https://example.com/a b', false],
    ['https://example.com\\a', false],
    ['java\nscript:alert(1)', false],
    [7, false],
  ])('address %j: %s', (value, safe) => {
    expect(isSafeHttpUrl(value)).toBe(safe);
  });

  it('leaves the viewer out, but not another kind of identity with the same id', () => {
    const rows = [
      { context_type: 'worker', context_id: 'a' },
      { context_type: 'company', context_id: 'a' },
      { context_type: 'worker', context_id: 'b' },
    ];
    // Encoded twice on purpose: the key is a JSON list whose entries are themselves JSON texts, as
    // `withoutOwnIdentities` expects.
    const ownKey = JSON.stringify([JSON.stringify(['worker', 'a'])]);
    expect(withoutOwnIdentities(rows, ownKey)).toEqual(rows.slice(1));
  });
});
