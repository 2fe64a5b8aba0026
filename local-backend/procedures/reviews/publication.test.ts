/*
 * Exercises the store behind an author's list of written reviews, together with the checks on its
 * replies, against a backend filled with demo people. `open` signs in an author and a reviewed
 * company, adds further reviews when asked, and hands over a store that has finished its first
 * read. The tests then act through the store or straight through the procedure with `who.act`,
 * which yields a bare status number when the call is refused. Going both ways shows that a rule
 * holds in the procedure and not just in the store.
 */
import { expect, it } from 'vitest';
import { createOperations } from '#backend/operations.ts';
import { companyCalls } from '#features/company-management/adapter/companyCalls.records.ts';
import { createReviewPublicationStore } from '#features/worker-editor/reviews/publication.controller.ts';
import {
  checkPublicationReceipt,
  checkReviewPublicationPacket,
} from '#features/profile/reviews/publication.records.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';
import { addReview, reviewsSummaryOf } from '../../domain/reviews.ts';

const name = 'manage_profile_review_publication';

async function open(login: string, more = 0) {
  const world = await openPeople();
  const [who, company] = await Promise.all([
    world.person(login),
    world.person('giulia', 'ferrerolegno'),
  ]);
  const sides = { author: who.party, recipient: company.party };
  for (let made = 0; made < more; made += 1) {
    world.command((tools) => addReview(tools, { ...sides, rating: 4, review_text: 'Bene.' }));
  }
  const author = { ...who.acting, expected_account_id: who.account.id };
  const store = createReviewPublicationStore(createOperations(who.client, companyCalls), author);
  store.setActive(true);
  // `setActive` only starts the first read, so without this wait a test could look at an empty
  // snapshot.
  await expect.poll(() => store.getSnapshot().status).toBe('ready');
  return { ...world, who, company, author, store };
}

it('lists what its author wrote page by page, and takes a change of the revision seen', async () => {
  const { store, db, who, company, person } = await open('marco', 21);
  await store.load({ append: true });
  const { items, hasMore } = store.getSnapshot();
  // The 21 added reviews join two that Marco already has in the demo data, which makes 23, and one
  // appended page must reach the end.
  expect([items.length, hasMore]).toEqual([23, false]);

  const published = items.find((review) => review.publication_selected)!;
  expect(await store.choose(published.id, false)).toBe(true);
  // Two reviews of this company are public at the start, so withdrawing one leaves 1; the 21 added
  // here do not count.
  expect(reviewsSummaryOf(db, company.party.id, null).count).toBe(1);
  // `published` was taken from the snapshot before the change, so its revision is now out of date
  // and its own author gets 409. Sara gets 404 for the same command: whose review it is counts
  // before its revision does.
  const stale = {
    action: 'publish',
    review_id: published.id,
    expected_revision: published.revision,
  };
  expect(await who.act(name, stale)).toBe(409);
  expect(await (await person('sara')).act(name, stale)).toBe(404);
});

it('does not publish a rejected review', async () => {
  const { store, who } = await open('luca');
  const { id, revision } = store.getSnapshot().items.find((review) => !review.can_publish)!;
  expect(await store.choose(id, true)).toBe(false);
  const command = { action: 'publish', review_id: id, expected_revision: revision };
  // The revision is current here, so the 403 comes from the review's state and not from a
  // conflict.
  expect(await who.act(name, command)).toBe(403);
});

it('reads again after being left during a change, and only then', async () => {
  const { store } = await open('sara');
  // Leaving and returning with no change under way keeps the list as it is, without another read.
  store.setActive(false);
  store.setActive(true);
  expect(store.getSnapshot().status).toBe('ready');
  // Not awaited on purpose: the store has to be left while the change is still pending. Its
  // outcome is then unknown to the store, so `choose` gives false and the list is read anew.
  const change = store.choose(store.getSnapshot().items[0]!.id, false);
  store.setActive(false);
  store.setActive(true);
  expect(await change).toBe(false);
  expect(store.getSnapshot().status).toBe('loading');
  await expect.poll(store.getSnapshot).toMatchObject({ status: 'ready', pendingId: null });
});

it('refuses replies that cannot be trusted', async () => {
  const { who, author } = await open('marco', 21);
  const page = await who.act(name, { action: 'list' });
  const [first, second] = page.items;
  // Each case alters one thing in a genuine first page. Where only `items` is cut down, the page
  // keeps its old cursor, which no longer fits the rows.
  for (const [change, code] of [
    [{ scope: { ...page.scope, account_id: 'another' } }, 'PACKET'],
    [{ has_more: false }, 'PACKET'],
    [{ items: [first, first] }, 'ROW'],
    [{ items: [{ ...first, target: { ...first.target, context_id: 'a.b' } }] }, 'ROW'],
    [{ items: [second, first] }, 'ORDER'],
    [{ items: [first] }, 'CURSOR'],
    [{ items: [] }, 'CURSOR'],
  ] as const) {
    expect(() => checkReviewPublicationPacket({ ...page, ...change }, author)).toThrow(
      `INVALID_REVIEW_PUBLICATION_${code}`,
    );
  }
  // The row is the one listed before the command, with the same revision, so this receipt cannot
  // prove that anything was retracted.
  const receipt = {
    ...page,
    action: 'retract',
    items: [first],
    has_more: false,
    next_cursor: null,
  };
  const command = { ...author, review_id: first.id, publication_selected: false };
  expect(() =>
    checkPublicationReceipt(receipt, { ...command, expected_revision: first.revision }),
  ).toThrow('INVALID_REVIEW_PUBLICATION_RECEIPT');
});
