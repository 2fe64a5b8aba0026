/*
 * Checks that a failed request for further reviews leaves the loaded ones in place and can be
 * repeated. The three queued answers are used up in order, a first page, a 503 and a last page, so
 * the calls on the store must follow that order too.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { createReviewPublicationStore } from './publication.controller.ts';
import type {
  AuthoredReviewsRequest,
  ReviewPublicationPacket,
} from '#features/profile/reviews/publication.records.ts';

/**
 * The cursor agrees with `has_more`: it carries the id of the page's single item when true and is
 * null when false.
 */
const pageOf = (id: string, has_more: boolean) =>
  ({
    scope: { account_id: 'me' },
    items: [{ id, reviewed_at: '2026-03-05T12:00:00.000Z' }],
    has_more,
    next_cursor: has_more ? { id } : null,
  }) as ReviewPublicationPacket;

it('keeps the reviews that were read when the next ones do not come', async () => {
  const getAuthoredReviews = vi
    .fn<(command: AuthoredReviewsRequest) => Promise<ReviewPublicationPacket>>()
    .mockResolvedValueOnce(pageOf('b', true))
    .mockRejectedValueOnce(createBackendError(503))
    .mockResolvedValueOnce(pageOf('a', false));
  const store = createReviewPublicationStore(
    { getAuthoredReviews, setReviewPublication: vi.fn() },
    { context_type: 'worker', context_id: 'w1', expected_account_id: 'me' },
  );
  const shown = () => store.getSnapshot().items.map(({ id }) => id);
  // No explicit load precedes the first page: activation starts it, and the poll waits for 'b'.
  store.setActive(true);
  await expect.poll(shown).toEqual(['b']);
  await store.load({ append: true });
  // The failure shows in `moreFailed` alone, so the list stays usable and the append can be tried
  // again.
  expect(store.getSnapshot()).toMatchObject({ status: 'ready', hasMore: true, moreFailed: true });
  expect(shown()).toEqual(['b']);
  await store.load({ append: true });
  expect(store.getSnapshot().moreFailed).toBe(false);
  expect(shown()).toEqual(['b', 'a']);
});
