/*
 * Shows when a record counts as holding what was sent: members of its own and tidied texts do no
 * harm, while the length of a list, capitals, and 0 in place of null do.
 */
import { expect, it } from 'vitest';
import { reflects } from './reflects.ts';

it.each([
  [true, { name: 'Sara', id: '1' }, { name: ' Sara ' }],
  [true, { site: 'https://example.com/' }, { site: 'example.com' }],
  [true, { bio: null }, { bio: '', tags: [] }],
  [true, { rights: { a: true, b: false } }, { rights: { b: false } }],
  [true, { items: [{ id: 1, title: 'Uno' }] }, { items: [{ title: 'Uno' }] }],
  [false, { items: [{ title: 'Uno' }, { title: 'Due' }] }, { items: [{ title: 'Uno' }] }],
  [false, { name: 'sara' }, { name: 'Sara' }],
  [false, { budget: 0 }, { budget: null }],
  [false, null, { name: 'Sara' }],
])('%s: %o holds %o', (expected, record, sent) => {
  expect(reflects(record, sent)).toBe(expected);
});
