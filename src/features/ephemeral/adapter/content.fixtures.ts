/*
 * Makes ids and content rows for tests, numbered so that a failure shows which row it concerns.
 * Every row starts as a story, and the Reel is that story with other values on top.
 */
import type { ContentRow } from './content.records.ts';

/**
 * `idOf(7)` ends in `000000000007`, so equal numbers give equal ids.
 */
export const idOf = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

export const acting = {
  context_type: 'worker',
  context_id: 'me',
  expected_account_id: idOf(999),
} as const;

/** A published story of one's own; its files have the ids 100 + n and 200 + n. */
export const storyRow = (n: number, more: Partial<ContentRow> = {}): ContentRow => ({
  id: idOf(n),
  revision: 1,
  kind: 'story',
  state: 'published',
  author_context_type: 'worker',
  author_context_id: 'me',
  media_ids: [idOf(100 + n)],
  media_type: 'image',
  lifetime: '24h',
  expires_at: new Date(Date.now() + 3_600_000).toISOString(),
  can_edit: true,
  ...more,
});

/**
 * `more` is spread last, so what a test passes wins over the Reel's values too.
 */
export const reelRow = (n: number, more: Partial<ContentRow> = {}) =>
  storyRow(n, {
    kind: 'reel',
    privacy: 'public',
    media_ids: [idOf(100 + n), idOf(200 + n)],
    media_type: 'video',
    lifetime: 'permanent',
    expires_at: null,
    ...more,
  });
