import { expect, it, vi } from 'vitest';
import { getLocalStore, readVersionedDraft, writeVersionedDraft } from './versionedDraft.ts';

it('gives back what it stored, as version 1, and says when it could not store', () => {
  const store = getLocalStore();
  expect(writeVersionedDraft(store, 'k', { version: 7, values: { a: 1 } })).toBe(true);
  expect(readVersionedDraft(store, 'k')).toEqual({ version: 1, values: { a: 1 } });
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  expect(writeVersionedDraft(store, 'k', { values: {} })).toBe(false);
  expect(writeVersionedDraft(null, 'k', { values: {} })).toBe(false);
});

it.each(['{', 'null', '{"version":2,"values":{}}', '{"version":1,"values":null}'])(
  'takes %s for no draft',
  (text) => {
    localStorage.setItem('k', text);
    expect(readVersionedDraft(localStorage, 'k')).toBeNull();
  },
);
