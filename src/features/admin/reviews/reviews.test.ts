/*
 * Exercises the reading of moderation replies and the controller that acts on them. The list cases
 * call the reader alone; the other tests start from `openDetail` and talk to one mocked backend.
 * Its answers are queued and taken in order, so a test must queue them in the sequence in which
 * the controller will ask.
 */
import { expect, it, vi } from 'vitest';
import { replying } from '#backend/operation.fixtures.ts';
import { createBackendError } from '#core/data/errors.ts';
import { createReviewModerationController } from './reviews.controller.ts';
import { reviewModerationCalls as calls } from './reviews.records.ts';

/**
 * Takes one digit only, as the last group of a UUID has twelve; a greater number also sorts as a
 * greater id.
 */
const idOf = (number: number) => `00000000-0000-4000-8000-00000000000${number}`;
const context = { context_type: 'worker', context_id: 'w1' } as const;
const acting = { ...context, expected_account_id: idOf(0) };
const scope = { account_id: idOf(0), ...context, grant_id: idOf(9), grant_version: 'a'.repeat(64) };
const row = (number: number, fraction = '000') => ({
  id: idOf(number),
  status: 'pending',
  rating: 4,
  reviewed_at: `2026-03-01T10:00:00.${fraction}Z`,
  author_type: 'worker',
  recipient_type: 'company',
  revision: 'b'.repeat(64),
});
const detail = {
  ...row(2),
  review_text: 'Puntuali',
  public_eligible: true,
  publication_selected: false,
  reason: null,
  moderated_at: null,
};
/**
 * Has a new revision besides the new status, as the reader demands of a saved decision.
 */
const decided = { ...detail, status: 'rejected', reason: 'offensive', revision: 'c'.repeat(64) };
const packet = (action: string, items: object[], more = {}) => ({
  ok: true,
  version: 'review-moderation-v1',
  action,
  scope,
  items,
  has_more: false,
  next_cursor: null,
  ...more,
});
/**
 * Points at row 2, so it fits only a page that ends with that row.
 */
const leadingOn = (of: object) => ({
  has_more: true,
  next_cursor: { scope: of, status: 'pending', reviewed_at: row(2).reviewed_at, id: idOf(2) },
});

/**
 * Leaves the controller with row 2 listed, its detail open and a next page announced. Backend
 * calls 0 and 1 are spent here, so the first decision sent is call 2.
 */
async function openDetail() {
  const backend = vi.fn<(command: object) => Promise<{ data: unknown }>>();
  const answer = (data: object) => backend.mockResolvedValueOnce({ data });
  const reviews = createReviewModerationController(
    {
      listReviews: replying(calls.listReviews, backend),
      getReview: replying(calls.getReview, backend),
      decideReview: replying(calls.decideReview, backend),
    },
    acting,
  );
  answer(packet('list', [row(2)], leadingOn(scope)));
  reviews.activate();
  await vi.waitUntil(() => reviews.getSnapshot().phase === 'ready');
  answer(packet('detail', [detail]));
  await reviews.detail(idOf(2));
  return { reviews, backend, answer };
}

// In the first case both times fall in one millisecond and differ by 1 microsecond; by
// milliseconds they would tie, and id 1 before id 2 would be refused. The second case swaps the
// rows, which only the microseconds show to be wrong.
it.each<[string, object[], object, boolean]>([
  ['ordered by microseconds', [row(1, '000002'), row(2, '000001')], {}, true],
  ['against the microseconds', [row(2, '000001'), row(1, '000002')], {}, false],
  ['with the smaller id first', [row(1), row(2)], {}, false],
  ['of another status', [{ ...row(1), status: 'approved' }], {}, false],
  ['of another account', [], { scope: { ...scope, account_id: idOf(5) } }, false],
  ['with a cursor of another row', [row(3)], leadingOn(scope), false],
])('a list %s', (_what, items, more, isAccepted) => {
  const read = () => calls.listReviews.read(packet('list', items, more), acting);
  if (isAccepted) expect(read).not.toThrow();
  else expect(read).toThrow(expect.objectContaining({ status: 503 }));
});

it('refuses a next page that is not older, and can ask for it again', async () => {
  const { reviews, answer } = await openDetail();
  // Row 3 has the time of row 2 but a greater id, so it belongs before it and not on a later page;
  // row 1 may follow.
  answer(packet('list', [row(3)]));
  await reviews.more();
  expect(reviews.getSnapshot()).toMatchObject({ phase: 'error', items: [{ id: idOf(2) }] });
  answer(packet('list', [row(1)]));
  await reviews.more();
  expect(reviews.getSnapshot()).toMatchObject({ phase: 'ready', items: { length: 2 } });
});

it('takes an unchanged revision for no confirmation, and sends the same decision again', async () => {
  const { reviews, backend, answer } = await openDetail();
  // Sends nothing, and neither does the refresh further down: the comparison of calls 2 and 3
  // holds only if those are the rejection and its retry.
  await reviews.decide('approved', 'offensive');
  answer(packet('decide', [{ ...decided, revision: detail.revision }]));
  await reviews.decide('rejected', 'offensive');
  await reviews.refresh();
  reviews.pause({ redactDetail: true });
  expect(reviews.getSnapshot()).toMatchObject({ phase: 'uncertain', detail: null });
  expect(reviews.canPark()).toBe(true);
  reviews.activate();
  answer(packet('decide', [decided]));
  await reviews.retry();
  expect(backend.mock.calls[3]![0]).toEqual(backend.mock.calls[2]![0]);
  expect(reviews.getSnapshot()).toMatchObject({ phase: 'ready', items: [], detail: decided });
});

it('shows nothing more once the right has changed', async () => {
  const { reviews, answer } = await openDetail();
  // The reader compares account and context, and `acting` names no grant, so this reply gets past
  // it; the controller has to notice the other `grant_version`.
  answer(packet('decide', [decided], { scope: { ...scope, grant_version: 'd'.repeat(64) } }));
  await reviews.decide('rejected', 'offensive');
  expect(reviews.getSnapshot()).toMatchObject({ phase: 'denied', items: [], detail: null });
});

it.each([
  [409, 'error'],
  [404, 'error'],
  [422, 'uncertain'],
  [401, 'denied'],
])('takes a decision that fails with %i as %s', async (status, phase) => {
  const { reviews, backend } = await openDetail();
  backend.mockRejectedValueOnce(createBackendError(status));
  await reviews.decide('rejected', 'offensive');
  expect(reviews.getSnapshot().phase).toBe(phase);
});
