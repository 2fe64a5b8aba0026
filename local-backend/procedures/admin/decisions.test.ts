import { expect, it } from 'vitest';
import { reviewModerationCalls } from '#features/admin/reviews/reviews.records.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

async function openReviews() {
  const world = await openPeople();
  const admin = await world.person('admin');
  const scope = { ...admin.acting, expected_account_id: admin.account.id };
  const moderate = (payload: object) =>
    admin.call('manage_profile_review_moderation', { ...scope, ...payload });
  return { ...world, admin, scope, moderate };
}

it('lists reviews in pages that the client accepts, each for one status', async () => {
  const { scope, moderate } = await openReviews();
  const asked = { ...scope, status: 'approved', limit: 5 } as const;
  const read = async (cursor: object | null) =>
    reviewModerationCalls.listReviews.read(
      await moderate({ action: 'list', ...asked, cursor }),
      asked,
    );
  const first = await read(null);
  const second = await read(first.next_cursor);
  expect(new Set([...first.items, ...second.items].map(({ id }) => id)).size).toBe(10);
  expect(await moderate({ action: 'list', status: 'pending', cursor: first.next_cursor })).toBe(
    400,
  );
});

it('decides a review once, and records who did and why', async () => {
  const { db, admin, moderate } = await openReviews();
  const [{ id, revision }] = (await moderate({ action: 'list' })).items;
  const decision = {
    action: 'decide',
    review_id: id,
    expected_revision: revision,
    command_id: crypto.randomUUID(),
    status: 'rejected',
    reason: 'offensive',
  };
  expect(await moderate({ ...decision, status: 'approved' })).toBe(400);
  expect(await moderate({ ...decision, context_id: 'foreign' })).toBe(403);
  const saved = await moderate(decision);
  expect(saved.items).toMatchObject([{ status: 'rejected', reason: 'offensive' }]);
  expect(await moderate(decision)).toEqual(saved);
  const anew = { command_id: crypto.randomUUID(), expected_revision: saved.items[0].revision };
  expect(await moderate({ ...decision, ...anew })).toBe(409);
  expect(db.all('SELECT * FROM admin_decision')).toMatchObject([
    { admin_id: admin.account.id, subject_id: id, decision: 'rejected', reason: 'offensive' },
  ]);
});
