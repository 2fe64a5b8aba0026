/*
 * Tests the way of a pay table from draft to approval: a draft is made against a source document,
 * approved under the revision that was read, and the resulting periods are then checked in the
 * database. `openTables` builds the command bodies from one reply to the next, and its `send`
 * turns a refusal into the bare status number, so the same `expect` can take either outcome.
 */
import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { newId } from '../../core/tools.ts';
import { sampleDocument, samplePath } from '../../domain/economics/sampleDocuments.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

const cook = { level_code: '4', level_name: 'Cuoco', minimum_monthly_gross: 1700 };

async function openTables() {
  const world = await openPeople();
  const admin = await world.person('admin');
  async function send(body: object, { client } = admin) {
    const { data, error } = await client.functions.invoke('cnel-economics', { body });
    return error ? error.context.status : data;
  }
  // The drafts borrow the address of the first batch listed, so the seed must hold at least one.
  const [{ source_url }] = (await send({ action: 'list' })).batches;
  // Each call makes a new command_id; to repeat a command, a test has to send the same object
  // again.
  const draft = (...levels: object[]) => ({
    action: 'create',
    command_id: newId(),
    agreement_catalog_key: 'demo:DM07',
    source_url,
    levels,
  });
  const approval = ({ batch }: { batch: { batch_key: string; revision: number } }) => ({
    action: 'approve',
    command_id: newId(),
    batch_key: batch.batch_key,
    expected_revision: batch.revision,
    review_notes: 'Confrontata',
    confirmation: 'APPROVA',
  });
  return { ...world, admin, send, draft, approval };
}

it('drafts a table once, from a document of its own, for administrators only', async () => {
  const { send, draft, person, admin } = await openTables();
  const command = draft({ ...cook, valid_from: '2020-01-01' });
  const sara = await person('sara');
  expect(await send(command, sara)).toBe(403);
  expect(await sara.call('get_cnel_catalog_admin_status', {})).toBe(403);
  // The path is that of a real sample and only the host differs, so this shows that the host
  // counts too.
  expect(await send({ ...command, source_url: `https://a.example${samplePath('DM07')}` })).toBe(
    400,
  );
  expect(await send({ ...command, agreement_catalog_key: 'altro' })).toBe(400);

  const { batch } = await send(command);
  const document = sampleDocument(samplePath('DM07'))!;
  expect(batch.source_sha256).toBe(createHash('sha256').update(document).digest('hex'));
  // The same command sent again returns the first batch; the same command_id with other contents
  // is a conflict.
  expect(await send(command)).toEqual({ ok: true, batch, already_applied: true });
  expect(await send({ ...command, notes: 'altre' })).toBe(409);

  const first = await send({ action: 'list', limit: 3 });
  expect(first.batches[0]).toEqual(batch);
  expect(await send({ action: 'list', limit: 3, cursor: first.next_cursor })).toMatchObject({
    batches: [{ status: 'discarded' }],
    next_cursor: null,
  });
  expect((await admin.call('get_cnel_catalog_admin_status', {})).levels.pending_review).toBe(2);
});

it('approves only what was read, and leaves one minimum for each day', async () => {
  const { send, draft, approval, db } = await openTables();
  const cooks = () =>
    db.all(
      `SELECT minimum_monthly_gross AS pay, minimum_hourly_gross AS hourly, v.valid_from, v.valid_to
       FROM ccnl_level v JOIN ccnl_agreement a ON a.id = collective_agreement_id
       WHERE cnel_code = 'DM07' AND verification_status = 'verified_manual' ORDER BY v.valid_from`,
    );
  const drafted = await send(draft({ ...cook, valid_from: '2020-01-01' }));
  expect(cooks()).toEqual([]);
  expect(await send({ ...approval(drafted), expected_revision: 2 })).toBe(409);
  const approved = await send(approval(drafted));
  // The revision is the current one here, so the refusal shows that a batch cannot be approved
  // twice.
  expect(await send(approval(approved))).toBe(409);
  expect(cooks()).toEqual([{ pay: 1700, hourly: null, valid_from: '2020-01-01', valid_to: null }]);

  const raise = { ...cook, minimum_monthly_gross: 1750, valid_from: '2025-03-01' };
  await send(approval(await send(draft(raise))));
  // The raise begins on 1 March 2025, so the open period before it is closed on the day before, 28
  // February.
  expect(cooks()).toMatchObject([{ valid_to: '2025-02-28' }, { pay: 1750, valid_to: null }]);
  // An older table that comes late, with and without an end, leaves what holds today.
  const late = { ...cook, minimum_monthly_gross: 1200 };
  for (const period of [
    { valid_from: '2018-01-01' },
    { valid_from: '2025-01-01', valid_to: '2026-12-31' },
  ]) {
    await send(approval(await send(draft({ ...late, ...period }))));
  }
  // The table from 2018 has no end of its own and stops on the day before 2020-01-01. The one from
  // 2025-01-01 cuts the 1700 period short at 2024-12-31 and, though it asks for the time up to the
  // end of 2026, gives way on 2025-02-28 to the 1750 that holds from March.
  expect(cooks()).toMatchObject([
    { pay: 1200, valid_to: '2019-12-31' },
    { pay: 1700, valid_to: '2024-12-31' },
    { pay: 1200, valid_to: '2025-02-28' },
    { pay: 1750, valid_to: null },
  ]);

  // A table without levels can be drafted but not approved: had the draft been refused, `approval`
  // would already fail on the missing batch.
  expect(await send(approval(await send(draft())))).toBe(400);
  const outdated = await send(draft(raise));
  // The batch keeps the revision that was read and only the agreement changes, so the 409 comes
  // from the agreement's version.
  db.run('UPDATE ccnl_agreement SET record_version = record_version + 1');
  expect(await send(approval(outdated))).toBe(409);
});
