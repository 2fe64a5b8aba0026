/*
 * Exercises the market procedure through the fixtures' accounts: first who may see which signals,
 * then the path from a memory to a revoked simulation. Refusals come back as bare status numbers,
 * so they are compared directly.
 */
import { expect, it } from 'vitest';
import { newId } from '../../core/tools.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

/**
 * `ask` speaks as the administrator unless told otherwise, and fills in the account id that every
 * payload must carry.
 */
async function openMarket() {
  const { person, db } = await openPeople();
  const admin = await person('admin');
  const ask = (payload: object, who = admin) =>
    who.act('manage_market_intelligence', { expected_account_id: who.account.id, ...payload });
  return { person, db, ask, read: () => ask({ action: 'dashboard' }) };
}

it('shows no group that is small enough to name somebody', async () => {
  const { db, ask, read, person } = await openMarket();
  expect(await ask({ action: 'dashboard' }, await person('sara'))).toBe(403);
  const { signals } = await read();
  expect(signals).toMatchObject([{ opportunity_scope: 'career' }, { opportunity_scope: 'flash' }]);

  // The remainder is 0 or 1, so all career jobs now belong to at most two authors.
  db.run(
    `UPDATE job_request SET author_id = 'p' || (rowid % 2) WHERE opportunity_scope = 'career'`,
  );
  // `LIMIT -1` means no limit in SQLite, so all flash jobs but four are cancelled.
  db.run(`UPDATE job_request SET status = 'cancellata' WHERE id IN
    (SELECT id FROM job_request WHERE opportunity_scope = 'flash' LIMIT -1 OFFSET 4)`);
  expect((await read()).signals).toEqual([]);
  const { source_key } = signals[0];
  // The key was valid when read, but its signal is no longer among those observed.
  expect(await ask({ action: 'remember', source_key, request_id: newId() })).toBe(409);
});

it('takes each step once, and records who decided why', async () => {
  const { ask, read } = await openMarket();
  // A new `request_id` each time means that the equal replies below come from the source key, not
  // from a remembered request.
  const command = (payload: object) => ask({ request_id: newId(), ...payload });
  const { source_key, opportunities } = (await read()).signals[1];
  const memory = await command({ action: 'remember', source_key });
  expect(await command({ action: 'remember', source_key })).toEqual(memory);

  // Here the `request_id` stays fixed: the refused attempt does not use it up, and the second
  // identical one returns the first draft.
  const plan = { action: 'simulate', id: memory.id, expected_revision: 1, request_id: newId() };
  expect(await ask({ ...plan, planned_count: opportunities + 1 })).toBe(400);
  const draft = await ask({ ...plan, planned_count: 1 });
  expect(await ask({ ...plan, planned_count: 1 })).toEqual(draft);

  const decide = (action: string, expected_revision: number) =>
    command({ action, id: draft.id, expected_revision, reason: 'withdrawn' });
  // A draft cannot be revoked, and once approved it cannot be rejected.
  expect(await decide('revoke', 1)).toBe(409);
  expect(await decide('approve', 1)).toMatchObject({ status: 'approved', revision: 2 });
  expect(await decide('reject', 2)).toBe(409);
  expect(await decide('revoke', 2)).toMatchObject({ status: 'revoked' });
  expect((await ask({ action: 'export_audit' })).events.at(-1)).toMatchObject({
    admin_id: expect.any(String),
    subject_id: draft.id,
    reason: 'withdrawn',
  });
});
