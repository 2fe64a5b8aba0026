/*
 * Checks which reviews reach the owner of a profile and how a second page is joined to the first.
 * Reviews are written straight through the domain functions, then read through the adapter or the
 * procedure, so approval and the author's consent can be set independently.
 */
import { expect, it } from 'vitest';
import { createProfileReviewsAdapter } from '#features/profile/reviews/reviews.adapter.ts';
import { withNextPage } from '#features/profile/reviews/reviews.records.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';
import { addReview, changeReview } from '../../domain/reviews.ts';

it('gives the owner what is both approved and authorised, page by page', async () => {
  const { person, command } = await openPeople();
  const [chiara, marco] = await Promise.all([person('chiara'), person('marco')]);
  const review = (rating: number, change: Parameters<typeof changeReview>[2]) =>
    command((tools) => {
      const sides = { author: marco.party, recipient: chiara.party };
      changeReview(tools, addReview(tools, { ...sides, rating, review_text: 'Bene.' }), change);
    });
  // Ratings alternate between 4 and 5, eleven of each, so the average is (44 + 55) / 22 = 4.5.
  for (let made = 0; made < 22; made += 1) {
    review(4 + (made % 2), { status: 'approved', publication_selected: true });
  }
  // Each of these two meets just one of the two conditions. If one slipped in, the count would be
  // 23 and the average would fall to about 4.35.
  review(1, { status: 'approved' });
  review(1, { publication_selected: true });

  const { getProfileReviews } = createProfileReviewsAdapter(chiara.client);
  const asked = { ...chiara.acting, expected_account_id: chiara.account.id };
  const first = await getProfileReviews(asked);
  expect(first.items).toHaveLength(20);
  const next = await getProfileReviews({ ...asked, cursor: first.next_cursor });
  // The summary speaks of all 22 reviews, not of the 20 or 2 on a page, so joining the pages must
  // not add the counts up.
  expect(withNextPage(first, next)).toMatchObject({
    items: { length: 22 },
    summary: { count: 22, average: 4.5 },
    has_more: false,
  });
});

it('refuses a company’s other roles', async () => {
  const { person, db } = await openPeople();
  const company = await person('giulia', 'ferrerolegno');
  expect(await company.act('get_profile_reviews', {})).toMatchObject({ summary: { count: 2 } });
  // The role changes after the client was opened, so the 403 shows that it is looked up at the
  // call and not remembered from signing in.
  db.run("UPDATE company_member SET role = 'admin' WHERE company_id = ?", company.party.id);
  expect(await company.act('get_profile_reviews', {})).toBe(403);
});
