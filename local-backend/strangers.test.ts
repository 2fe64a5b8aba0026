/*
 * Knocks at each procedure, server function and page that the backend registers, first without the
 * right to enter and then with junk. The list of entrances is read from the backend itself, so a
 * new one is tested without being added here. All cases share one backend and three sessions that
 * are set up while the file loads. Refusals are told apart by status: 401 for no valid session,
 * 403 for a lack of rights, and nothing from 500 up.
 */
import { describe, expect, it } from 'vitest';
import { localPublishableKey } from './core/project.ts';
import { contextsOf } from './domain/contexts.ts';
import { demoAccountId } from './seed/people.ts';
import { openTestBackend } from './testing.ts';

// One backend serves all cases: what is refused changes nothing.
const backend = await openTestBackend();
const { auth, db } = backend;

const tokenOf = (login: string) =>
  auth.startSession(auth.byEmail(`${login}@example.com`)!).access_token;
/**
 * luca's session starts before his erasure is recorded, so his token is valid while his account is
 * frozen.
 */
const [sara, admin, erased] = [tokenOf('sara'), tokenOf('admin'), tokenOf('luca')];
db.insert('erasure_job', {
  id: crypto.randomUUID(),
  account_id: demoAccountId('luca'),
  stage: 'frozen',
  changed_at: backend.clock.now(),
});

/** Names the person's contexts, each as the one who acts and as the one who looks on. */
const contextsNamed = (login: string) =>
  contextsOf(db, demoAccountId(login)).map(({ type, id }) => ({
    context_type: type,
    context_id: id,
    viewer_context_type: type,
    viewer_context_id: id,
  }));

/**
 * Among them are a number near the largest double, a quote with a NUL and half a surrogate pair,
 * and an object whose toString cannot be called.
 */
const junk = [null, -1, 1e308, '', "'; --\u0000\ud800", [[]], { toString: 1, length: -1 }];
const usualMembers = ['action', 'id', 'limit', 'cursor', 'mutation_id', 'request_id', '__proto__'];
/**
 * Object.fromEntries makes __proto__ an ordinary member, so JSON.stringify sends it. An assignment
 * would set the prototype instead, and nothing would arrive.
 */
const filledWith = (value: unknown, names: readonly string[]) =>
  Object.fromEntries(names.map((name) => [name, value]));

const entrances = [
  ...[...backend.procedures.values()].map((one) => ({ ...one, root: '/rest/v1/rpc/' })),
  ...[...backend.functions.values()].map((one) => ({ ...one, root: '/functions/v1/' })),
];
/** What somebody needs to start the application and see their erasure through. */
const openDuringErasure = [
  'get_current_account',
  'get_context_bootstrap',
  'manage_account_erasure',
];

describe.each(entrances)('$name', ({ name, root, actor }) => {
  const post = (token: string, body: string | FormData) =>
    backend.fetch(`http://127.0.0.1${root}${name}`, {
      method: 'POST',
      headers: { apikey: localPublishableKey, authorization: `Bearer ${token}` },
      body,
    });
  // Procedures expect their input wrapped in a payload member; server functions take it bare.
  const send = (token: string, payload: unknown) =>
    post(token, JSON.stringify(root === '/rest/v1/rpc/' ? { payload } : payload));
  const statusOf = async (token: string, payload: unknown) => (await send(token, payload)).status;

  it('refuses whoever has no right to it', async () => {
    // One more character spoils the token, and even entrances open to anyone must refuse it.
    expect(await statusOf(`${sara}x`, {})).toBe(401);
    if (actor === 'anyone') return;
    // Not 400: the body is never looked at.
    expect((await post(localPublishableKey, '[')).status).toBe(401);
    if (actor === 'admin') expect(await statusOf(sara, {})).toBe(403);
    else if (!openDuringErasure.includes(name)) {
      const reply = await send(erased, contextsNamed('luca')[0]);
      expect(await reply.text()).toContain('account_erasure_pending');
    }
    for (const foreign of contextsNamed('giulia')) {
      // An entrance for an account as such may also find fault with the payload or find nothing.
      // The others must refuse the foreign context itself.
      const refusals = actor === 'account' ? [400, 403, 404] : [403];
      expect(refusals).toContain(await statusOf(sara, foreign));
    }
  });

  it('refuses junk, and does not break on it', async () => {
    const [own] = contextsNamed('admin');
    const { context_type, context_id } = own!;
    const form = new FormData();
    form.append('file', new Blob(['junk']));
    const replies = [await post(admin, '{"payload":'), await send(admin, [own])];
    // Each value is sent twice, first beside a valid context and then in place of it too. With the
    // two replies above, seven values make 16.
    for (const value of junk) {
      replies.push(await send(admin, { ...own, ...filledWith(value, usualMembers) }));
      replies.push(await send(admin, filledWith(value, [...Object.keys(own!), ...usualMembers])));
    }
    const statuses = replies.map(({ status }) => status);
    // Each reply must be a 4xx. Filtering shows the offending statuses when the test fails.
    expect(statuses.filter((status) => status < 400 || status >= 500)).toEqual([]);

    // These may be all that it asks for.
    expect((await post(admin, form)).status).toBeLessThan(500);
    for (const token of [admin, localPublishableKey]) {
      expect(await statusOf(token, {})).toBeLessThan(500);
      expect(await statusOf(token, { context_type, context_id })).toBeLessThan(500);
    }
  });
});

it('no page breaks on junk', async () => {
  // Holds an encoded NUL, a byte that is not valid UTF-8 and a quote.
  const fields = 'state=%00&code=%ff&redirect_uri=x&id=%27';
  const broken: string[] = [];
  for (const { path } of backend.pages) {
    // A path that ends in a slash gets one more segment, which cannot be decoded as UTF-8.
    const url = `http://127.0.0.1${path}${path.endsWith('/') ? '%ff' : ''}`;
    // Four requests for each page: GET and POST, both with and without the query.
    for (const init of [{}, { method: 'POST', body: fields }]) {
      for (const address of [url, `${url}?${fields}`]) {
        if ((await backend.fetch(address, init)).status >= 500) broken.push(address);
      }
    }
  }
  expect(broken).toEqual([]);
});
