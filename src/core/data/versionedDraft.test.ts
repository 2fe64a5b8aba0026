/*
 * Runs the draft functions against the test environment's real `localStorage`, so the keys and
 * JSON text that remain there are what is checked, from a round trip through to removal by
 * account.
 */
import { expect, it, vi } from 'vitest';
import {
  forgetDrafts,
  getLocalStore,
  readVersionedDraft,
  writeVersionedDraft,
} from './versionedDraft.ts';

it('gives back what it stored, as version 1, and says when it could not store', () => {
  const store = getLocalStore();
  // The version given here is overwritten: `version: 1` is spread last, so 7 is stored as 1.
  expect(writeVersionedDraft(store, 'k', { version: 7, values: { a: 1 } })).toBe(true);
  expect(readVersionedDraft(store, 'k')).toEqual({ version: 1, values: { a: 1 } });
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  expect(writeVersionedDraft(store, 'k', { values: {} })).toBe(false);
  expect(writeVersionedDraft(null, 'k', { values: {} })).toBe(false);
});

// In order: broken JSON, no record, another version, and an envelope whose `values` is no record.
it.each(['{', 'null', '{"version":2,"values":{}}', '{"version":1,"values":null}'])(
  'takes %s for no draft',
  (text) => {
    localStorage.setItem('k', text);
    expect(readVersionedDraft(localStorage, 'k')).toBeNull();
  },
);

it('forgets what one account typed, and its unanswered commands only with the account', () => {
  localStorage.clear();
  const typed = { values: { title: 'Cuoca' }, attempt: null };
  const records = {
    'draft:a1': typed,
    'draft:a2': typed,
    'held:a1': { ...typed, attempt: { id: '1' } },
    'sent:["a1"]': { payload: { message: 'Eccomi' } },
    theme: 'dark',
  };
  for (const [key, record] of Object.entries(records)) {
    localStorage.setItem(key, JSON.stringify(record));
  }
  // `attempt: null` without a `payload` counts as answered, so `draft:a1` goes; the other two `a1`
  // keys hold an attempt or a payload and stay.
  forgetDrafts(localStorage, 'a1');
  // Sorted because storage promises no order of keys.
  expect(Object.keys(localStorage).sort()).toEqual(['draft:a2', 'held:a1', 'sent:["a1"]', 'theme']);
  forgetDrafts(localStorage, 'a1', { isErased: true });
  expect(Object.keys(localStorage).sort()).toEqual(['draft:a2', 'theme']);
});
