/*
 * Runs `spared` once on a reply that mixes nulls, two kinds of time and a portrait's id, and
 * compares the whole result.
 */
import { expect, it } from 'vitest';
import { exact, maybe, nullable, text, timestamp, zonedTimestamp } from '#core/data/exact.ts';
import { spared } from './sparing.ts';

it('leaves out and rewrites whatever a client must do without, and nothing that it was promised', () => {
  const at = '2026-03-05T10:00:00.000Z';
  const card = exact({ name: text(), avatar: maybe(text()), avatar_asset_id: maybe(text()) });
  const check = exact({
    note: maybe(text()),
    next_cursor: nullable(text()),
    created_date: timestamp,
    expires_at: zonedTimestamp,
    author: card,
  });
  const reply = {
    note: null,
    next_cursor: null,
    created_date: at,
    expires_at: at,
    author: { name: 'Sara', avatar: null, avatar_asset_id: '7' },
  };
  // The null avatar goes first, then the address made from '7' takes its place. `expires_at` keeps
  // its Z because its rule asks for a zone, so the change falls back to `created_date` alone.
  expect(spared({ name: 'get_thing', check }, reply, (id) => `https://host/${id}`)).toEqual({
    next_cursor: null,
    created_date: '2026-03-05T10:00:00.000',
    expires_at: at,
    author: { name: 'Sara', avatar: 'https://host/7' },
  });
});
