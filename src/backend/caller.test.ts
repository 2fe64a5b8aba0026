/*
 * Pins down what the backend caller sends, when it refuses to send, and which error comes out of
 * each failure. Most tests give `fakeClient` an answer, wrap its client in `createBackendCaller`
 * and compare the outcome with the recorded requests. The answer runs between the two proofs of
 * the session, so it is also the place where a test changes the session or moves the gate during a
 * call. The gate tests attach a real request gate to the same client.
 */
import { describe, expect, it, vi } from 'vitest';
import { isPostMentionUnavailableError } from '#core/data/errors.ts';
import { positionIn, samples } from '#core/files/samples.fixtures.ts';
import { fakeClient } from './caller.fixtures.ts';
import { createBackendCaller } from './caller.ts';
import type { BackendReply } from './client.records.ts';
import { attachRequestGate } from './gateOfClient.ts';
import { createRequestGate } from './requestGate.ts';

/**
 * A failure whose status sits on a `Response` in `error.context`, which `failureOf` reads before
 * any other source.
 */
const httpFailure = (status: number, body = '', headers: Record<string, string> = {}) => ({
  error: { context: new Response(body, { status, headers }) },
});

describe('what is sent', () => {
  it('carries the command, the token and the signal', async () => {
    const { client, sent } = fakeClient();
    const backend = createBackendCaller(client);
    const { signal } = new AbortController();
    await backend.rpc('get_thing', { id: 1 });
    await backend.edge('thing-media', { id: 2 }, { signal });
    await backend.publicRpc('get_public', { id: 3 });
    await backend.publicEdge('public', { id: 4 });
    // `toEqual` passes over undefined members, so the public function call matches although the
    // fake records its `authorization` and `signal` as undefined.
    expect(sent).toEqual([
      { name: 'get_thing', body: { id: 1 }, authorization: 'Bearer token' },
      { name: 'thing-media', body: { id: 2 }, authorization: 'Bearer token', signal },
      { name: 'get_public', body: { id: 3 } },
      { name: 'public', body: { id: 4 } },
    ]);
  });

  it('holds no place where a file was made', async () => {
    const { client, sent } = fakeClient();
    const body = new FormData();
    body.set('action', 'save');
    body.set('file', new File([new Uint8Array(samples.jpeg(6))], 'io.jpg'));
    await createBackendCaller(client).edge('thing-media', body);
    // `withCleanFile` puts the cleaned copy back into the same form under `file`, so the recorded
    // body shows what would leave the device.
    const file = (sent[0]!.body as FormData).get('file') as File;
    expect(file.name).toBe('io.jpg');
    expect(positionIn(new Uint8Array(await file.arrayBuffer()))).toBeNull();
  });

  it('needs a whole client', () => {
    // Only `rpc` is taken away. The caller checks for its three operations when it is created, not
    // at the first call.
    const { rpc: _rpc, ...half } = fakeClient().client;
    expect(() => createBackendCaller(half as never)).toThrow(
      new TypeError('Supabase client required'),
    );
  });
});

describe('the session around a call', () => {
  // Has the same token text as the first session, so only the comparison of user ids can tell the
  // accounts apart.
  const other = { access_token: 'token', user: { id: 'other' } };
  const refreshed = { access_token: 'token-2', user: { id: 'me' } };

  it.each([
    ['nobody signed in', { before: null }, {}, 'SESSION_REQUIRED', 0],
    ['another account than expected', {}, { expectedAccountId: 'other' }, 'ACCOUNT_CHANGED', 0],
    ['another token than expected', {}, { expectedAccessToken: 'x' }, 'ACCOUNT_CHANGED', 0],
    ['another account meanwhile', { after: other }, {}, 'ACCOUNT_CHANGED', 1],
    ['signed out meanwhile', { after: null }, {}, 'SESSION_REQUIRED', 1],
    ['a fresh token meanwhile', { after: refreshed }, {}, undefined, 1],
    [
      'a fresh token where the old one is expected',
      { after: refreshed },
      { expectedAccessToken: 'token' },
      'ACCOUNT_CHANGED',
      1,
    ],
  ])('%s', async (_name, sessions, options, code, requests) => {
    const page = fakeClient(() => {
      // Changes the session while the request is under way: the proof before sending saw the old
      // one, the proof after it sees this one.
      if ('after' in sessions) page.session = sessions.after ?? null;
      return { data: {} };
    });
    if ('before' in sessions) page.session = sessions.before;
    const call = createBackendCaller(page.client).rpc('get_thing', {}, options);
    if (code) await expect(call).rejects.toMatchObject({ code });
    else await expect(call).resolves.toEqual({ data: {} });
    // With 0 the call was refused before anything was sent. With 1 the request went out, and a
    // refusal means that its reply was dropped.
    expect(page.sent).toHaveLength(requests);
  });

  it('sends once more what slept with the laptop until its token had expired', async () => {
    const page = fakeClient(() => {
      // The first request finds the old session, renews it and answers 401. The proof after it
      // sees the same account with another token, so the caller sends again, and this time the
      // answer is data.
      if (page.session === refreshed) return { data: {} };
      page.session = refreshed;
      return httpFailure(401);
    });
    const call = createBackendCaller(page.client).rpc('get_thing');
    await expect(call).resolves.toEqual({ data: {} });
    expect(page.sent.map((sent) => sent.authorization)).toEqual(['Bearer token', 'Bearer token-2']);
  });

  // One request passes four checkpoints: before and after the session is read, once ahead of
  // sending and once behind it. Numbers 0 and 1 therefore stop the call with nothing sent, 2 and 3
  // after one request.
  it.each([0, 1, 2, 3])('passes on what ends the caller at checkpoint %i', async (checkpoint) => {
    // The reply fails as well, but the caller's own error must win and come out as the same
    // object, not reshaped into a backend error.
    const { client, sent } = fakeClient(() => ({ error: { code: 'PT500' } }));
    const retired = new Error('screen gone');
    let asked = 0;
    const assertCurrent = () => {
      if (asked++ === checkpoint) throw retired;
    };
    const call = createBackendCaller(client).rpc('get_thing', {}, { assertCurrent });
    await expect(call).rejects.toBe(retired);
    expect(sent).toHaveLength(checkpoint < 2 ? 0 : 1);
  });
});

describe('the phone’s request gate', () => {
  const gated = (answer?: Parameters<typeof fakeClient>[0]) => {
    const page = fakeClient(answer);
    const gate = createRequestGate({ fetch, projectUrl: 'https://ref.example.com' });
    const rejected = vi.fn();
    gate.onSessionRejected(rejected);
    // The caller looks the gate up by client at each call, so it must be attached to the very
    // client that the caller holds.
    attachRequestGate(page.client, gate);
    // The spread copies `session` as it is now. Assigning it on the result would not reach the
    // client, so the tests below replace `client.auth.getSession` instead.
    return { ...page, gate, rejected, backend: createBackendCaller(page.client) };
  };

  it('refuses while blocked, and drops a reply from before it moved', async () => {
    const unavailable = { status: 503, code: 'BACKEND_UNAVAILABLE' };
    const blocked = gated();
    blocked.gate.block();
    await expect(blocked.backend.rpc('get_thing')).rejects.toMatchObject(unavailable);
    expect(blocked.sent).toHaveLength(0);

    const moved = gated(() => {
      // The call noted the gate's generation before sending. Opening the gate here makes that
      // generation stale, so the good reply is dropped.
      moved.gate.open();
      return { data: {} };
    });
    await expect(moved.backend.rpc('get_thing')).rejects.toMatchObject(unavailable);
  });

  it('hears nothing of a token that could not be renewed offline', async () => {
    const { backend, client, rejected } = gated();
    // Reading the session fails as an outage and not with 401, and only a 401 makes the caller
    // report a refused session.
    const error = { name: 'AuthRetryableFetchError', status: 0 };
    client.auth.getSession = async () => ({ data: { session: null }, error });
    await expect(backend.rpc('get_thing')).rejects.toMatchObject({ code: 'BACKEND_UNAVAILABLE' });
    expect(rejected).not.toHaveBeenCalled();
  });

  it('hears of a session that the backend refused, but not from public calls', async () => {
    const { backend, rejected } = gated(() => httpFailure(401));
    // Public calls prove no session, so their 401 says nothing about one and becomes a plain
    // error.
    await expect(backend.publicEdge('public', {})).rejects.toMatchObject({ code: 'BACKEND_401' });
    expect(rejected).not.toHaveBeenCalled();
    // The token is still the same after the reply, so there is no second attempt and the 401
    // counts against the session.
    await expect(backend.edge('private', {})).rejects.toMatchObject({ code: 'BACKEND_401' });
    expect(rejected).toHaveBeenCalledOnce();
  });

  it.each([
    ['accepted', { data: {} }, 0],
    ['refused too', httpFailure(401), 1],
  ])('sends once more under a token renewed meanwhile, which is %s', async (_name, reply, ends) => {
    const { backend, client, sent, rejected } = gated(() =>
      sent.length === 1 ? httpFailure(401) : reply,
    );
    // The token is named after the number of requests sent: token-0 before the first, token-1
    // after it, token-2 after the second. In the refused row the token has thus changed again, and
    // still no third request may follow.
    client.auth.getSession = async () => ({
      data: { session: { access_token: `token-${sent.length}`, user: { id: 'me' } } },
      error: null,
    });
    const [outcome] = await Promise.allSettled([backend.rpc('manage_thing')]);
    expect(outcome.status).toBe(ends ? 'rejected' : 'fulfilled');
    expect(sent.map((call) => call.authorization)).toEqual(['Bearer token-0', 'Bearer token-1']);
    expect(rejected).toHaveBeenCalledTimes(ends);
  });
});

describe('replies', () => {
  // The status is taken from the response in `context`, then from a `PT` code, then from the
  // reply, and 503 is the last resort. PT409 thus beats the 400 beside it, 42501 does not match
  // the pattern and leaves 403, and a status of 0 counts as none. Replies without an error but
  // with unusable data get `BACKEND_UNAVAILABLE`.
  it.each<[string, Partial<BackendReply>, number, string]>([
    ['own status before HTTP', { error: { code: 'PT409' }, status: 400 }, 409, 'BACKEND_409'],
    ['status of the response', httpFailure(413), 413, 'BACKEND_413'],
    ['status of the reply', { error: { code: '42501' }, status: 403 }, 403, 'BACKEND_403'],
    ['never reached', { error: { message: 'fetch failed' }, status: 0 }, 503, 'BACKEND_503'],
    ['no data', { data: null }, 503, 'BACKEND_UNAVAILABLE'],
    ['a text', { data: 'ok' }, 503, 'BACKEND_UNAVAILABLE'],
    ['data that reports an error', { data: { error: 'no' } }, 503, 'BACKEND_UNAVAILABLE'],
  ])('%s', async (_name, reply, status, code) => {
    const backend = createBackendCaller(fakeClient(() => reply).client);
    await expect(backend.rpc('get_thing')).rejects.toMatchObject({ status, code });
    await expect(backend.publicRpc('get_thing')).rejects.toMatchObject({ status, code });
  });

  it('takes a list, and an error that the caller accepts as data', async () => {
    const list = createBackendCaller(fakeClient(() => ({ data: [] })).client);
    await expect(list.rpc('get_things')).resolves.toEqual({ data: [] });
    const taken = { error: 'Alias già in uso' };
    const backend = createBackendCaller(fakeClient(() => ({ data: taken })).client);
    // Compares by identity: `taken` has no `data` member to unwrap, so the predicate receives the
    // very object that was answered.
    const accept = { acceptDataError: (data: unknown) => data === taken };
    await expect(backend.rpc('check_alias', {}, accept)).resolves.toEqual({ data: taken });
  });

  it('takes a reply out of an envelope that holds nothing else', async () => {
    const read = (data: object) =>
      createBackendCaller(fakeClient(() => ({ data })).client).rpc('get_thing');
    await expect(read({ data: { ok: true } })).resolves.toEqual({ data: { ok: true } });
    // Has a second member beside `data`, so it is an answer of its own and must arrive whole.
    const written = { success: true, data: { id: 'p1' } };
    await expect(read(written)).resolves.toEqual({ data: written });
    // The envelope is taken off before the check for an error, so an error inside it is found too.
    await expect(read({ data: { error: 'no' } })).rejects.toMatchObject({ status: 503 });
  });

  it('turns a transport that throws into one error', async () => {
    const { client } = fakeClient(() => Promise.reject(new TypeError('fetch failed')));
    const backend = createBackendCaller(client);
    const unavailable = { status: 503, code: 'BACKEND_UNAVAILABLE' };
    await expect(backend.edge('thing', {})).rejects.toMatchObject(unavailable);
    await expect(backend.publicEdge('thing', {})).rejects.toMatchObject(unavailable);
  });
});

describe('a refused mention', () => {
  const refusal = { code: 'PT404', message: 'mention_not_available', details: null, hint: null };
  const mentioning = { action: 'update', patch: { mentions: [{ alias: 'sara' }] } };

  // The command decides before sending whether a refusal may concern a mention, and the reply must
  // then match the exact shape. Each row after the first breaks one of the two and falls back to
  // the plain 404.
  it.each([
    ['is told apart', 'manage_post', mentioning, refusal, true],
    ['not with a member more', 'manage_post', mentioning, { ...refusal, extra: 1 }, false],
    ['not without a mention', 'manage_post', { action: 'update', patch: {} }, refusal, false],
    ['not in another command', 'manage_post', { ...mentioning, action: 'delete' }, refusal, false],
    ['not in another procedure', 'manage_comment', mentioning, refusal, false],
  ])('%s', async (_name, procedure, command, error, refused) => {
    const { client } = fakeClient(() => ({ error, status: 404 }));
    const failure: unknown = await createBackendCaller(client)
      .rpc(procedure, command)
      .catch((thrown: unknown) => thrown);
    expect(failure).toMatchObject({
      status: 404,
      code: refused ? 'POST_MENTION_NOT_AVAILABLE' : 'BACKEND_404',
    });
    expect(isPostMentionUnavailableError(failure)).toBe(refused);
  });
});

describe('a refused story or Reel', () => {
  const json = { 'content-type': 'application/json; charset=utf-8' };
  const tooLong = '{"error":"video_duration_limit"}';
  // Never delivers a byte and never closes, so its row can pass only if reading is given up after
  // a while.
  const endless = new ReadableStream({ start() {} });

  // Each row after the first spoils one condition. Padding to 1025 adds only spaces, which JSON
  // allows, so that row fails by its size alone.
  it.each<[string, Response, string | undefined]>([
    [
      'names its reason',
      new Response(tooLong, { headers: json, status: 400 }),
      'video_duration_limit',
    ],
    ['not as text', new Response(tooLong, { status: 400 }), undefined],
    ['not with another status', new Response(tooLong, { headers: json, status: 413 }), undefined],
    [
      'not with a length that is no number',
      new Response(tooLong, { headers: { ...json, 'content-length': '1e3' }, status: 400 }),
      undefined,
    ],
    [
      'not beyond 1024 bytes',
      new Response(tooLong.padEnd(1025), { headers: json, status: 400 }),
      undefined,
    ],
    [
      'not with a second member',
      new Response('{"error":"video_duration_limit","at":1}', { headers: json, status: 400 }),
      undefined,
    ],
    ['not unheard of', new Response('{"error":"odd"}', { headers: json, status: 400 }), undefined],
    ['not later than we wait', new Response(endless, { headers: json, status: 400 }), undefined],
  ])('%s', async (_name, context, reason) => {
    const { client } = fakeClient(() => ({ error: { context } }));
    const body = new FormData();
    // The name `ephemeral-media` and the action `save` in a form together make the caller look for
    // a reason.
    body.set('action', 'save');
    const failure: unknown = await createBackendCaller(client)
      .edge('ephemeral-media', body)
      .catch((thrown: unknown) => thrown);
    // The reason is only added to the error; its code still follows from the status.
    expect(failure).toMatchObject({ code: `BACKEND_${context.status}` });
    expect((failure as { ephemeralMediaRejection?: string }).ephemeralMediaRejection).toBe(reason);
    // The body of the response must stay unread, even where the reason was found.
    expect(context.bodyUsed).toBe(false);
  });
});
