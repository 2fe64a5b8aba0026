/*
 * Tests the check of a reviews page directly, and the list on screen through
 * `OwnerPublishedReviews` with a mocked read. Small builders make valid replies that a test then
 * breaks in one place. The screen tests queue replies in the order the component asks for them, so
 * one extra or missing read shifts all later ones.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { OwnerPublishedReviews } from '#features/worker-editor/reviews/OwnerPublishedReviews.tsx';
import { checkProfileReviewsPacket } from './reviews.records.ts';

const context = { context_type: 'worker', context_id: 'giulia' } as const;
const scope = {
  account_id: 'account',
  ...context,
  mode: 'owner_published',
  grant_id: crypto.randomUUID(),
  grant_version: 'a'.repeat(64),
  selection_version: 'b'.repeat(64),
};
/**
 * Ids are random, so two reviews of one instant would be in random order. Reviews that share a
 * list get different fractions for this reason.
 */
const review = (fraction: string, review_text = 'Brava') => ({
  id: crypto.randomUUID(),
  rating: 5,
  review_text,
  reviewed_at: `2026-03-05T12:00:00.${fraction}Z`,
  provenance: 'native_receipt',
  author: { context_type: 'company', context_id: 'forno', name: 'Forno' },
});
/**
 * Valid for a first page with more to come; `change` replaces whole top-level fields, not parts of
 * them.
 */
const packet = (items: object[], change: object = {}) => ({
  success: true,
  function_version: 'supabase-profile-reviews-owner-v1',
  mode: 'owner_published',
  scope,
  items,
  summary: { count: 3, average: 4.5 },
  has_more: true,
  next_cursor: { scope },
  ...change,
});
type Service = ComponentProps<typeof OwnerPublishedReviews>['service'];
/**
 * Rerendering under the same `QueryClient` keeps what was read, so `setActive` imitates leaving
 * the page and coming back.
 */
function showReviews(getProfileReviews: Service['getProfileReviews']) {
  const client = new QueryClient();
  const list = (active: boolean) => (
    <QueryClientProvider client={client}>
      <OwnerPublishedReviews
        service={{ getProfileReviews }}
        acting={{ ...context, expected_account_id: 'account' }}
        scope={{ isReady: true, role: 'owner' }}
        active={active}
      />
    </QueryClientProvider>
  );
  const { rerender } = render(list(true));
  return { setActive: (active: boolean) => rerender(list(active)) };
}
const check = (reply: object) =>
  checkProfileReviewsPacket(reply, { ...context, expected_account_id: 'account' });

// Both times share millisecond 123. The fractions then give 460 and 450 microseconds, so the first
// is newer by 10.
it('accepts inner line breaks, and an order that only microseconds tell', () => {
  expect(check(packet([review('123460', 'Sì\n\tSì'), review('12345')])).items).toHaveLength(2);
});

// The fourth case has a cursor scope with equal values but its context fields moved to the front,
// which changes the JSON. The last one is consistent in itself and fails only for its account.
it.each([
  ['ORDER', packet([review('123450'), review('123460')])],
  ['PACKET', packet([review('1', 'Sì\u202eno')])],
  ['PACKET', packet([], { summary: { count: 0, average: 4 } })],
  ['PACKET', packet([], { next_cursor: { scope: { ...context, ...scope } } })],
  [
    'PACKET',
    packet([], { scope: { ...scope, account_id: 'x' }, has_more: false, next_cursor: null }),
  ],
])('refuses a broken reply (%#)', (code, reply) => {
  expect(() => check(reply)).toThrow(`INVALID_PROFILE_REVIEWS_${code}`);
});

// The first two replies fill the list with two pages. Later ones stand for a repeat of both, a
// failure, and a page with another `selection_version`.
it('keeps the list while the page is away, and follows what was published meanwhile', async () => {
  const newer = { ...scope, selection_version: 'c'.repeat(64) };
  const getProfileReviews = vi
    .fn()
    .mockResolvedValueOnce(packet([review('3', 'Prima')]))
    .mockResolvedValueOnce(packet([review('2', 'Seconda')], { has_more: false }))
    .mockResolvedValueOnce(packet([review('3', 'Prima')]))
    .mockResolvedValueOnce(packet([review('2', 'Seconda')], { has_more: false }))
    .mockRejectedValueOnce(createBackendError())
    .mockResolvedValueOnce(packet([review('4', 'Nuova')], { scope: newer, has_more: false }));
  const { setActive } = showReviews(getProfileReviews);
  fireEvent.click(await screen.findByRole('button', { name: 'Carica altre recensioni' }));
  await screen.findByText('Seconda');
  // The first return reads both pages again, making four calls. The second stops at the rejected
  // first page, making five, and the two reviews remain.
  for (const reads of [4, 5]) {
    setActive(false);
    expect(screen.getAllByRole('article')).toHaveLength(2);
    setActive(true);
    await waitFor(() => expect(getProfileReviews).toHaveBeenCalledTimes(reads));
    // Lets the settled read reach the screen; otherwise the count could be taken before a wrong
    // update shows.
    await act(async () => {});
    expect(screen.getAllByRole('article')).toHaveLength(2);
  }
  setActive(false);
  setActive(true);
  await screen.findByText('Nuova');
  // The old second page isn't kept beside a first page of a newer selection.
  expect(screen.getAllByRole('article')).toHaveLength(1);
});

// The retried page has a count of 4 where the list shown has 3, so it can't be appended. The
// fourth reply then replaces the list.
it('keeps the list through a failed next page, but joins no pages of different moments', async () => {
  const getProfileReviews = vi
    .fn()
    .mockResolvedValueOnce(packet([review('3')]))
    .mockRejectedValueOnce(createBackendError())
    .mockResolvedValueOnce(packet([review('2')], { summary: { count: 4, average: 4 } }))
    .mockResolvedValueOnce(packet([review('4', 'Nuova')], { summary: { count: 4, average: 4 } }));
  showReviews(getProfileReviews);
  fireEvent.click(await screen.findByRole('button', { name: 'Carica altre recensioni' }));
  const again = await screen.findByRole('button', { name: 'Riprova caricamento' });
  // The failed page leaves the summary and the first review in place.
  expect(screen.getByLabelText('4,5 su 5')).toBeTruthy();
  expect(screen.getByRole('article').textContent).toContain('5 marzo 2026');
  fireEvent.click(again);
  await screen.findByText('Nuova');
  expect(screen.getAllByRole('article')).toHaveLength(1);
});
