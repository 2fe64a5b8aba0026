/*
 * Checks what a command goes through from payload to reply, with a made-up `rename_company` on a
 * fresh backend. `send` runs it inside `backend.command`, so a test can compare the reply, the
 * company's row and the hints after success and after refusal. The second group goes through
 * clients and HTTP instead, and checks statuses, the shape of errors, the chosen context and
 * authority versions.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { exact, integer, text, uuid } from '#core/data/exact.ts';
import notifications from '../channels/notifications.ts';
import { openTestBackend } from '../testing.ts';
import { defineProcedure } from './procedure.ts';
import { openReceipt } from './receipts.ts';
import { failureOf, refuse } from './refusal.ts';
import { newId } from './tools.ts';

/**
 * The headline has no upper length here, while `check` stops the reply at 20. That lets 21 letters
 * reach the handler and fail only on the way out.
 */
const rename = exact({
  context_type: text(),
  context_id: text(),
  mutation_id: uuid,
  headline: text(1),
  expected_revision: integer(1),
});

/** A command as features write them: with an id, a revision to compare, and a hint. */
const command = defineProcedure({
  name: 'rename_company',
  actor: 'context',
  accepts: rename,
  idempotency: (payload) => payload.mutation_id,
  check: exact({ revision: integer(1), headline: text(1, 20) }),
  handler({ db, context, payload, hint }) {
    const { headline, expected_revision } = payload;
    // Given before the revision is compared, so a refusal has to drop it again.
    hint(notifications, context.id);
    db.run(
      'UPDATE company SET headline = ?, revision = revision + 1 WHERE id = ?',
      headline,
      context.id,
    );
    const row = db.get<{ revision: number }>('SELECT * FROM company WHERE id = ?', context.id)!;
    // The row is already raised when it is compared: from 1 to 2, which fits an expected 1. With
    // an expected 7 it would have to be 8, and the refusal undoes the update.
    if (row.revision !== expected_revision + 1) refuse(409, 'revision_changed');
    return { revision: row.revision, headline };
  },
  // The headline is somebody's own text and must not be kept, so only the number is remembered.
  remember: ({ revision }) => ({ revision }),
  // The headline can come from the repeated payload, because the same id with other content is
  // refused before this.
  again: ({ first, payload }) => ({ ...first, headline: payload.headline }),
});

let backend: Awaited<ReturnType<typeof openTestBackend>>;
let companyId: string;
/**
 * Shared by all calls of `send`, so a second one by the same account counts as a repeat unless a
 * test changes the id.
 */
const mutation_id = 'd0c1b7a4-5d1e-4f5e-9a52-0d6f1f0f7a11';

beforeEach(async () => {
  backend = await openTestBackend();
  companyId = backend.db.get<{ id: string }>(
    "SELECT id FROM company WHERE name = 'Ferrero Legno'",
  )!.id;
});

/**
 * Returns the parsed reply, or the bare status number when the command fails. A null `as` stands
 * for a visitor without an account.
 */
function send(as: string | null, change: object = {}) {
  const account = as ? { ...backend.auth.byEmail(`${as}@example.com`)!, sessionId: '' } : null;
  const payload = {
    context_type: 'company',
    context_id: companyId,
    mutation_id,
    headline: 'Legno vivo',
    expected_revision: 1,
    ...change,
  };
  try {
    return JSON.parse(backend.command((tools) => command.run(tools, account, payload)));
  } catch (error) {
    return failureOf(error).status;
  }
}
const company = () => backend.db.get('SELECT * FROM company WHERE id = ?', companyId);

describe('a command', () => {
  it('answers a repeated id with the first reply, before any revision is compared', () => {
    const first = send('giulia');
    expect(first).toEqual({ revision: 2, headline: 'Legno vivo' });
    // The payload still expects revision 1 while the row is at 2. If the handler ran again, this
    // would be a 409, and a second hint would follow.
    expect(send('giulia')).toEqual(first);
    expect(company()).toMatchObject({ revision: 2 });
    expect(backend.hints).toHaveLength(1);
  });

  it('refuses the same id with another content, and lets another account use it', () => {
    send('giulia');
    expect(send('giulia', { headline: 'Altro' })).toBe(409);
    // For Marco the id is new, so the command really runs: the row is at 2, he expects 2 and gets
    // 3.
    expect(send('marco', { expected_revision: 2 })).toMatchObject({ revision: 3 });
  });

  it('leaves nothing behind when it is refused: no row, no hint, no remembered id', () => {
    expect(send('giulia', { expected_revision: 7 })).toBe(409);
    expect(company()).toMatchObject({ revision: 1 });
    expect(backend.hints).toEqual([]);
    // Had the refused call left its id behind, this other content under the same id would get 409.
    expect(send('giulia')).toMatchObject({ revision: 2 });
  });

  it('never sends a reply that the client would refuse', () => {
    // Keeps the expected error out of the test output and holds its arguments for the check below.
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    expect(send('giulia', { headline: 'x'.repeat(21) })).toBe(500);
    expect(String(log.mock.calls[0]![1])).toContain('at headline');
    // The reply is checked before the transaction is committed, so a bad one takes the update back
    // too.
    expect(company()).toMatchObject({ revision: 1 });
  });

  it.each([
    ['nobody', null, {}, 401],
    ['somebody else', 'sara', {}, 403],
    ['a member, for another type of the same id', 'giulia', { context_type: 'worker' }, 403],
    ['a page that somebody else had opened', 'giulia', { expected_account_id: newId() }, 403],
    ['a payload without a context', 'giulia', { context_id: null }, 400],
    ['a payload with a member more', 'giulia', { revision: 1 }, 400],
  ])('refuses %s', (_who, as, change, status) => {
    // `expected_account_id` is no member of `rename`, yet it brings 403 and not the 400 of a
    // member more: it is compared with the sender's account.
    expect(send(as, change)).toBe(status);
  });

  it('is refused to a role that only reads', () => {
    // Marco is a recruiter of this company, so he remains a member and loses only the right to
    // write.
    backend.db.run("UPDATE company_member SET role = 'viewer' WHERE role = 'recruiter'");
    expect(send('marco')).toBe(403);
  });

  it('fails rather than keep what somebody wrote', () => {
    // Returns a function, since `toThrow` has to call it itself. Each receipt gets a fresh id, so
    // none meets an earlier one.
    const keep = (receipt: object) => () =>
      backend.command((tools) => openReceipt(tools, ['', 'test', newId()], {}).keep(receipt));
    expect(keep({ ids: [mutation_id], status: 'on_hold', at: backend.clock.now() })).not.toThrow();
    // Text is found at any depth shown here, inside a list inside an object, and a single word
    // such as the alias below is refused as well.
    expect(keep({ item: { words: ['Buongiorno'] } })).toThrow('remember()');
    expect(keep({ alias: 'saraconti' })).toThrow('remember()');
  });

  it('follows a lost right at once', () => {
    // The membership is read when the command runs, so nothing has to sign Giulia out first.
    backend.db.run('DELETE FROM company_member WHERE company_id = ?', companyId);
    expect(send('giulia')).toBe(403);
  });
});

describe('over the wire', () => {
  // One field of a multipart form with the boundary `x`. The empty line between its header and the
  // value `45` belongs to the format.
  const part = (name: string) => `--x\r\ncontent-disposition: form-data; ${name}\r\n\r\n45\r\n`;

  it('refuses in the shape that clients read', async () => {
    const client = await backend.clientFor('sara');
    const payload = { context_type: 'company', context_id: companyId };
    const refused = await client.rpc('get_context_bootstrap', { payload });
    // `code` is the status with `PT` before it, and the members without a value are null, not left
    // out.
    expect(refused).toMatchObject({
      status: 403,
      error: { code: 'PT403', message: 'context_not_allowed', details: null, hint: null },
    });
    expect((await client.rpc('manage_nothing', { payload: {} })).status).toBe(501);
    expect((await (await backend.clientFor()).rpc('get_current_account', {})).status).toBe(401);
  });

  // Some of these are well formed and refused all the same: a list where an object is expected,
  // lists nested 60 deep, 10,000 fields, and two files under one name.
  it.each([
    ['application/json', '['],
    ['application/json', '[]'],
    ['application/json', `{"a":${'['.repeat(60)}${']'.repeat(60)}}`],
    ['multipart/form-data; boundary=x', 'no form'],
    ['multipart/form-data; boundary=x', `${part('name="lat"').repeat(10_000)}--x--`],
    ['multipart/form-data; boundary=x', `${part('name="a"; filename="a"').repeat(2)}--x--`],
  ])('refuses a body that does not hold what it says: %s', async (type, body) => {
    const headers = { 'content-type': type };
    const url = 'http://127.0.0.1/functions/v1/geocoding/reverse';
    expect((await backend.fetch(url, { method: 'POST', headers, body })).status).toBe(400);
  });

  it('keeps the chosen context for the device that chose it', async () => {
    // Two sign-ins of one account, to tell a choice kept for the device from one kept for the
    // account.
    const [one, other] = [await backend.clientFor('giulia'), await backend.clientFor('giulia')];
    const read = async (client: typeof one, payload = {}) =>
      (await client.rpc('get_context_bootstrap', { payload })).data;
    await read(one, { context_type: 'company', context_id: companyId });
    // Sent without a context, so the answer comes from the choice made in the call before.
    expect((await read(one)).active_context.context_id).toBe(companyId);
    expect((await read(other)).active_context.context_type).toBe('worker');
  });

  it('changes an authority version only with the right itself', async () => {
    const client = await backend.clientFor('marco');
    const versions = async () =>
      (await client.rpc('get_context_bootstrap', { payload: {} })).data.contexts.map(
        (context: { authority_version: string }) => context.authority_version,
      );
    const before = await versions();
    backend.db.run("UPDATE company_member SET role = 'recruiter' WHERE company_id = ?", companyId);
    // The role written is the one Marco already had, so a write alone must not change the version.
    expect(await versions()).toEqual(before);
    backend.db.run("UPDATE company_member SET role = 'admin' WHERE company_id = ?", companyId);
    const after = await versions();
    // The first context does not depend on this membership and keeps its version; the second is
    // the company, where the role has changed.
    expect(after[0]).toBe(before[0]);
    expect(after[1]).not.toBe(before[1]);
  });
});
