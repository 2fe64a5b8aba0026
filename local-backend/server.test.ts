/*
 * Starts real servers on this machine and talks to them from outside, through the Supabase client,
 * fetch, plain HTTP requests and WebSocket frames. The helpers note each server and client they
 * open in two shared lists, which are emptied after each test. A test that closes a server itself
 * therefore takes it off the list. Tests about the data folder work in a temporary directory and
 * remove it at the end; the others run on a copy of the demo world in memory.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import notifications from './channels/notifications.ts';
import { localPublishableKey } from './core/project.ts';
import { demoWorld } from './seed/demo.ts';
import { demoAccountId } from './seed/people.ts';
import { startServer } from './server.ts';

// Awaited while the file loads, so the time this takes counts against no single test's limit.
await demoWorld();

type Server = Awaited<ReturnType<typeof startServer>>;
const openServers: Server[] = [];
/**
 * Takes the place of the built client, so the tests run without a build in dist/local.
 */
const openPages = () => () => new Response('page');

/**
 * Given options replace the default as a whole: start({ dataDir }) is without memory and so opens
 * the folder. They may also override port 0, which stands for any free port.
 */
async function start(options: object = { memory: true }): Promise<Server> {
  const server = await startServer({ port: 0, openPages, ...options });
  openServers.push(server);
  return server;
}
const clients: SupabaseClient[] = [];
// splice(0) hands over the entries and empties the list in one go, so the next test starts with
// none. Clients leave before their servers close.
afterEach(async () => {
  for (const client of clients.splice(0)) await client.realtime.disconnect();
  for (const server of openServers.splice(0)) await server.close();
});

async function signIn({ url }: Server, name: string): Promise<SupabaseClient> {
  // The session stays within this client, and no refresh timer is left running after the test.
  const auth = { persistSession: false, autoRefreshToken: false };
  const client = createClient(url, localPublishableKey, { auth });
  clients.push(client);
  const email = `${name}@example.com`;
  const { error } = await client.auth.signInWithPassword({ email, password: 'quillorant-demo' });
  expect(error).toBeNull();
  return client;
}

// It seeds a whole world on disk, as a first start does.
it('keeps accounts and sessions across a restart', { timeout: 90_000 }, async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'quillorant-'));
  try {
    const first = await start({ dataDir });
    const client = await signIn(first, 'giulia');
    const { access_token } = (await client.auth.getSession()).data.session!;
    // Closing gives the folder's lock back, without which the next start would be refused. pop
    // keeps afterEach from closing this server a second time.
    await openServers.pop()!.close();
    const { backend } = await start({ dataDir });
    // The second server did not issue this token; it has to recognise it from the first one's
    // time.
    expect(backend.auth.accountOf(access_token)?.email).toBe('giulia@example.com');
  } finally {
    rmSync(dataDir, { recursive: true });
  }
});

it('lets one server at a time have a data folder, and the next one after it', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'quillorant-'));
  try {
    // A ready database spares this test the seeding of a whole world.
    writeFileSync(join(dataDir, 'quillorant.sqlite'), (await demoWorld()).database);
    const port = Number(new URL((await start()).url).port);
    // The folder is already locked when the port turns out to be taken. startServer must unlock it
    // on the way out, which the next start proves.
    await expect(start({ dataDir, port })).rejects.toThrow(`Port ${port} is in use`);
    await start({ dataDir });
    await expect(start({ dataDir })).rejects.toThrow(`The data folder ${dataDir} is in use`);
    // A start that was refused never reaches the list, so the last entry is the server that holds
    // the folder.
    await openServers.pop()!.close();
    await start({ dataDir });
  } finally {
    // afterEach comes only after this block, so the server is closed here, before its folder is
    // deleted.
    await openServers.pop()?.close();
    rmSync(dataDir, { recursive: true });
  }
});

it('gives an older data folder the seeds that it lacks, and no other', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'quillorant-'));
  // Gives the row counts as a pair, news articles first and posts second.
  const sizes = ({ backend: { db } }: Server) =>
    ['news_article', 'post'].map((table) => db.all(`SELECT 1 FROM ${table}`).length);
  try {
    writeFileSync(join(dataDir, 'quillorant.sqlite'), (await demoWorld()).database);
    const first = await start({ dataDir });
    const seeded = sizes(first);
    first.backend.db.run('DELETE FROM news_article');
    // Without their names in core_seed, both seeds count as not yet sown, and the next start tries
    // them again.
    first.backend.db.run("DELETE FROM core_seed WHERE name IN ('20-feed', '21-news')");
    // The feed's seed now fails half way: its posts must go with it, and the next seed must run.
    first.backend.db.run("DELETE FROM auth_account WHERE email = 'irina@example.com'");
    // Counted only now, since deleting the account may have taken posts with it.
    const [, posts] = sizes(first);
    await openServers.pop()!.close();
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // The news are back at their first count, so the later seed ran in spite of the failure. The
    // posts are as many as before the restart, so nothing of the failed seed stayed.
    expect(sizes(await start({ dataDir }))).toEqual([seeded[0], posts]);
    expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('20-feed'));
  } finally {
    rmSync(dataDir, { recursive: true });
  }
});

it('refuses a large body unread, and goes on answering', async () => {
  const server = await start();
  const { auth } = server.backend;
  const { access_token } = auth.startSession(auth.byEmail('sara@example.com')!);
  // Slightly more than ten million bytes once the JSON around the text is added.
  const body = JSON.stringify({ payload: 'x'.repeat(10_000_000) });
  async function post(path: string, token = localPublishableKey) {
    const headers = { apikey: localPublishableKey, authorization: `Bearer ${token}` };
    return (await fetch(server.url + path, { method: 'POST', headers, body })).status;
  }
  // The publishable key stands for no account, and that is refused before the size matters. With
  // an account the size decides, and so it does for signing up, which needs none.
  expect(await post('/rest/v1/rpc/manage_post')).toBe(401);
  expect(await post('/rest/v1/rpc/manage_post', access_token)).toBe(413);
  expect(await post('/functions/v1/post-media', access_token)).toBe(413);
  expect(await post('/auth/v1/signup')).toBe(413);
});

it('says in one sentence that its port is taken', async () => {
  const { url } = await start();
  const port = Number(new URL(url).port);
  await expect(startServer({ port, memory: true, openPages })).rejects.toThrow('is in use');
});

it('closes its database only after the last answer', async () => {
  const server = await start();
  const { backend } = server;
  const { handle } = backend;
  // The first promise reports that the request has reached the backend; the second holds it there
  // until the test lets go.
  const [arrived, held] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  let status: number | undefined;
  // Takes effect only if the server looks up handle on this object for each request. Otherwise
  // arrived would never resolve and the test would time out.
  backend.handle = async (request) => {
    arrived.resolve();
    await held.promise;
    const reply = await handle(request);
    status = reply?.status;
    return reply;
  };
  const { access_token } = backend.auth.startSession(backend.auth.byEmail('sara@example.com')!);
  const headers = { apikey: localPublishableKey, authorization: `Bearer ${access_token}` };
  const asked = fetch(`${server.url}/rest/v1/rpc/get_current_account`, { method: 'POST', headers });
  // The request fails while the test is waiting for something else. This handler keeps Node from
  // reporting an unhandled rejection, and the check further down still sees the failure.
  asked.catch(() => {});
  await arrived.promise;
  // Not awaited yet: closing cannot finish while the answer is held back, so waiting here would
  // block for good.
  const closed = server.close();
  openServers.pop();
  await expect(asked).rejects.toThrow('fetch failed');
  held.resolve();
  await closed;
  // The caller's connection was gone, yet the procedure ran to its end after closing had begun,
  // which needs an open database.
  expect(status).toBe(200);
});

it('does not answer a page that came under another name', async () => {
  const { url } = await start();
  const status = await new Promise((done) => {
    const headers = { host: 'evil.example' };
    request(`${url}/_posta`, { headers }, (reply) => done(reply.statusCode)).end();
  });
  expect(status).toBe(421);
});

it('stands frames that no client of ours would send', async () => {
  const { url } = await start();
  const socket = new WebSocket(`${url.replace('http', 'ws')}/realtime/v1/websocket`);
  const replies: string[] = [];
  socket.on('message', (data) => replies.push(String(data as Buffer)));
  await new Promise((done) => socket.once('open', done));
  const topic = 'realtime:quillorant-notifications:x';
  const join = { config: { private: true }, access_token: 5 };
  // In turn: broken JSON, a bare number, an empty array, a topic that cannot be turned into a
  // string, arrays nested 20,000 deep, and a well-formed join whose token is a number.
  for (const frame of [
    '[',
    '5',
    '[]',
    '[1,1,{"toString":1}]',
    `[${'['.repeat(20_000)}${']'.repeat(20_000)}]`,
    JSON.stringify(['1', '1', topic, 'phx_join', join]),
  ]) {
    socket.send(frame);
  }
  // Six replies to six frames: none may go unanswered or end the connection for those after it.
  await vi.waitFor(() => expect(replies).toHaveLength(6));
  expect(replies.at(-1)).toContain('Unauthorized');
  socket.close();
});

it('takes no body of unknown length', async () => {
  const { url } = await start();
  const status = await new Promise((done, fail) => {
    const sent = request(`${url}/auth/v1/signup`, { method: 'POST' }, (reply) =>
      done(reply.statusCode),
    );
    sent.once('error', fail);
    // Writing before end makes Node send the body in chunks, without a Content-Length. A single
    // end('{}') would have announced two bytes.
    sent.write('{');
    sent.end('}');
  });
  expect(status).toBe(411);
});

describe('a private channel', () => {
  async function subscribe(server: Server, name: string, contextId: string) {
    const client = await signIn(server, name);
    const heard = vi.fn();
    const states: string[] = [];
    // Hands the session's token to the realtime connection before the channel asks to join.
    await client.realtime.setAuth();
    const channel = client
      .channel(`quillorant-notifications:${contextId}`, {
        config: { private: true, broadcast: { ack: true } },
      })
      .on('broadcast', { event: 'notifications_changed' }, heard)
      .subscribe((state) => states.push(state));
    // Waits for the first state of whatever kind, so a refused join returns too and the caller can
    // compare the states.
    await vi.waitFor(() => expect(states).not.toEqual([]));
    return { client, channel, heard, states };
  }
  const companyOf = ({ backend }: Server) =>
    backend.db.get<{ id: string }>("SELECT id FROM company WHERE name = 'Ferrero Legno'")!.id;

  it('carries hints to those who may act for its context', async () => {
    const server = await start();
    const id = companyOf(server);
    const marco = await subscribe(server, 'marco', id);
    const sara = await subscribe(server, 'sara', id);
    expect([marco.states, sara.states]).toEqual([['SUBSCRIBED'], ['CHANNEL_ERROR']]);
    server.backend.command(({ hint }) => hint(notifications, id));
    await vi.waitFor(() => expect(marco.heard).toHaveBeenCalledOnce());
    expect(marco.heard.mock.calls[0]![0].payload).toMatchObject({ changed: true });
    // Checked after marco has heard the hint, so it has certainly gone out by then.
    expect(sara.heard).not.toHaveBeenCalled();
  });

  it('closes for somebody whose rights ended, without a further hint', async () => {
    const server = await start();
    const id = companyOf(server);
    const marco = await subscribe(server, 'marco', id);
    // The row goes by plain SQL while marco is still joined. The hint that follows must close his
    // channel instead of reaching him.
    server.backend.db.run("DELETE FROM company_member WHERE role = 'recruiter'");
    server.backend.command(({ hint }) => hint(notifications, id));
    await vi.waitFor(() => expect(marco.states).toContain('CLOSED'));
    expect(marco.heard).not.toHaveBeenCalled();
  });

  it('tells procedures who has joined, until they leave', async () => {
    const server = await start();
    const id = companyOf(server);
    const present = () => [...server.backend.command(({ joined }) => joined(notifications, id))];
    const marco = await subscribe(server, 'marco', id);
    // Her join is refused, so she must not appear among those present.
    await subscribe(server, 'sara', id);
    expect(present()).toEqual([demoAccountId('marco')]);
    await marco.channel.unsubscribe();
    await vi.waitFor(() => expect(present()).toEqual([]));
  });

  it('carries nothing that a client sends by itself', async () => {
    const server = await start();
    const id = companyOf(server);
    const [marco, giulia] = [
      await subscribe(server, 'marco', id),
      await subscribe(server, 'giulia', id),
    ];
    // Carries the same event name as a real hint and goes out before it, so giulia could not tell
    // the two apart. She is to hear one only.
    void marco.channel.send({ type: 'broadcast', event: 'notifications_changed', payload: {} });
    server.backend.command(({ hint }) => hint(notifications, id));
    await vi.waitFor(() => expect(giulia.heard).toHaveBeenCalledOnce());
  });
});
