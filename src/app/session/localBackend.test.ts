// @vitest-environment node
import { expect, it, vi } from 'vitest';
import { localPublishableKey } from '#local/core/project.ts';
import { openTestBackend } from '#local/testing.ts';
import type { SessionState } from '#core/identity/auth.ts';
import { memoryStorage } from './session.fixtures.ts';

const origin = 'http://127.0.0.1:8080';
const projectRef = 'quillorantlocalhost0';
/**
 * Several tests read or rewrite the stored session directly under this key, so it has to match the
 * key the client derives from the same project reference.
 */
const sessionKey = `sb-${projectRef}-auth-token`;

/** One browser with its storage; every `open` is a page load. */
async function openBrowser() {
  // The backend and the storage are created once per browser and shared by its pages, so whatever
  // one page stores is there for the next to find.
  const backend = await openTestBackend();
  const storage = memoryStorage();
  const visited: string[] = [];
  const location = { href: `${origin}/dev-access`, assign: (url: string) => visited.push(url) };
  const document = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('__LOCAL_BACKEND__', true);
  vi.stubGlobal('location', new URL(origin));
  vi.stubGlobal('document', document);
  vi.stubGlobal('window', Object.assign(new EventTarget(), { location }));
  // Without this channel two open pages cannot tell each other about a change through it, which
  // the test with two tabs relies on.
  vi.stubGlobal('BroadcastChannel', undefined);
  vi.stubGlobal('fetch', backend.fetch);
  const { createBackendSession } = await import('./backendSession.ts');

  async function open(callback: string | null = null) {
    // A null callback is a plain page load. The Google test passes the address to which the
    // provider sent the browser back.
    const { sessionRuntime: runtime } = await createBackendSession({
      navigateToLogin: () => undefined,
      env: {
        SUPABASE_URL: origin,
        SUPABASE_PROJECT_REF: projectRef,
        SUPABASE_PUBLISHABLE_KEY: localPublishableKey,
      },
      webStorage: storage,
      webOAuth: { callbackUrl: `${origin}/auth/supabase`, callback },
    });
    // Only the latest published state is kept, and `reaches` polls it every 5 ms, comparing just
    // the named fields. Wait for a lasting phase, since a short one can pass unseen between two
    // polls.
    let state: SessionState | undefined;
    const handle = runtime.start({ publish: (next) => (state = next), clearCache: () => {} });
    const reaches = (expected: object) =>
      vi.waitFor(() => expect(state).toMatchObject(expected), { interval: 5 });
    // Nothing is published until the runtime reports, so a test awaits `reaches` before it asks
    // for the generation.
    return { runtime, handle, reaches, generation: () => state!.generation };
  }
  return { backend, storage, visited, open };
}

it('stays signed in through a reload and an expired token, until the sign-out', async () => {
  const { backend, storage, open } = await openBrowser();
  const page = await open();
  await page.reaches({ phase: 'anonymous' });
  await expect(page.runtime.signInWithPassword('giulia@example.com', 'wrong')).rejects.toThrow(
    'Accesso non riuscito. Verifica le credenziali.',
  );
  await page.runtime.signInWithPassword('giulia@example.com', 'quillorant-demo');
  const { id } = backend.auth.byEmail('giulia@example.com')!;
  await page.reaches({ phase: 'ready', user: { id, role: 'developer' } });
  // The old page stops before its storage is edited, so that it cannot write its own copy over the
  // change.
  page.handle.stop();

  const session = JSON.parse(storage.held.get(sessionKey)!) as { access_token: string };
  // An expiry of 1 is one second after the epoch, so the access token counts as long expired and
  // the reloaded page has to renew it.
  storage.held.set(sessionKey, JSON.stringify({ ...session, expires_at: 1 }));
  const reloaded = await open();
  await reloaded.reaches({ phase: 'ready', user: { id } });
  // The comma matters: without it a renewed ten-digit timestamp that begins with 1 would match as
  // well and fail the test.
  expect(storage.held.get(sessionKey)).not.toContain('"expires_at":1,');

  expect(await reloaded.handle.logout()).toBe(true);
  await reloaded.reaches({ phase: 'anonymous' });
  expect(storage.held.size).toBe(0);
});

/**
 * Each answer is a factory, because the body of a Response can be read only once.
 */
const pageInPlace = (status: number) => () => new Response('<html>', { status });
const quotaUsedUp = () => Response.json({ message: 'over quota' }, { status: 402 });
const reasons = ['pwned'];
const leaked = () =>
  Response.json({ code: 'weak_password', weak_password: { reasons } }, { status: 422 });

// The status column only fills in the title; the answer beside it carries the status that the
// client really sees.
it.each([
  ['signInWithPassword', 402, quotaUsedUp, 'AUTH_PASSWORD_TRANSPORT'],
  ['signInWithPassword', 429, pageInPlace(429), 'AUTH_TOO_OFTEN'],
  ['signInWithPassword', 540, pageInPlace(540), 'AUTH_PASSWORD_TRANSPORT'],
  ['signInWithPassword', 544, pageInPlace(544), 'AUTH_PASSWORD_TRANSPORT'],
  ['register', 422, leaked, 'AUTH_PASSWORD_WEAK'],
] as const)('tells why %s was answered with %i', async (command, _status, answer, code) => {
  const { open } = await openBrowser();
  const { runtime, reaches } = await open();
  await reaches({ phase: 'anonymous' });
  // The canned answer takes over only after the page has settled as anonymous, so it meets the
  // command under test and not the start.
  vi.stubGlobal('fetch', async () => {
    const reply = answer();
    reply.headers.set('X-Supabase-Api-Version', '2024-01-01');
    return reply;
  });
  await expect(runtime[command]('a@b.it', 'long enough 12')).rejects.toMatchObject({ code });
});

it('says that a session is gone whose renewal the backend refuses', async () => {
  const { backend, storage, open } = await openBrowser();
  const page = await open();
  await page.runtime.signInWithPassword('giulia@example.com', 'quillorant-demo');
  await page.reaches({ phase: 'ready' });
  // Deleting the rows leaves the browser's copy untouched: it still looks like a session, but the
  // backend no longer has anything to renew.
  backend.db.run('DELETE FROM auth_session');
  const session = JSON.parse(storage.held.get(sessionKey)!) as object;
  storage.held.set(sessionKey, JSON.stringify({ ...session, expires_at: 1 }));
  // The refusal has to show up in the published state; a rejection here would fail the test.
  await page.handle.refresh();
  await page.reaches({ phase: 'error', error: { type: 'auth_required' } });
  expect(storage.held.size).toBe(0);
});

it('sets a new password with the code from the outbox', async () => {
  const { backend, open } = await openBrowser();
  const { runtime, reaches, generation } = await open();
  await reaches({ phase: 'anonymous' });
  await runtime.requestRecovery('sara@example.com');
  const { code } = backend.outbox.letters()[0]!;
  await runtime.verifyEmail('sara@example.com', code, 'recovery');
  const { id } = backend.auth.byEmail('sara@example.com')!;
  await reaches({ phase: 'recovery', recoveryAccountId: id });
  // The account already has this password, so the backend's refusal is expected. It must not use
  // up the recovery: the next call succeeds with the same id.
  await expect(
    runtime.updateRecoveredPassword('quillorant-demo', id, generation()),
  ).rejects.toMatchObject({ code: 'AUTH_PASSWORD_UNCHANGED' });
  await runtime.updateRecoveredPassword('una frase nuova', id, generation());
  await reaches({ phase: 'anonymous' });
  await runtime.signInWithPassword('sara@example.com', 'una frase nuova');
  await reaches({ phase: 'ready' });
});

it('keeps the chosen password for whoever confirms with the letter of a stranger’s registration', async () => {
  const { backend, open } = await openBrowser();
  const { runtime, handle, reaches } = await open();
  await reaches({ phase: 'anonymous' });
  await runtime.register('nina@example.com', 'una frase mia');
  // The stranger signs up through a separate client after the page did, so the final sign-in
  // proves that the later password did not replace the page's own.
  const stranger = await backend.clientFor();
  await stranger.auth.signUp({ email: 'nina@example.com', password: 'la chiave di un altro' });
  await runtime.verifyEmail('nina@example.com', backend.outbox.letters()[0]!.code, 'signup');
  await reaches({ phase: 'ready' });
  await handle.logout();
  await reaches({ phase: 'anonymous' });
  expect(await runtime.signInWithPassword('nina@example.com', 'una frase mia')).toBe(true);
  await reaches({ phase: 'ready' });
});

it.each(['lost', 'refused'])(
  'takes the password that was typed last, though the reply to it was %s',
  async (fate) => {
    const { backend, open } = await openBrowser();
    const { runtime, handle, reaches } = await open();
    await reaches({ phase: 'anonymous' });
    await runtime.register('nina@example.com', 'una frase mia');
    // When the reply is lost, the backend handles the request and only the page sees a failure.
    // When it is refused, the backend never receives the new password, so the last sign-in can
    // succeed only if the page remembered it and set it after the confirmation.
    vi.stubGlobal('fetch', async (...sent: Parameters<typeof backend.fetch>) => {
      if (fate === 'lost') await backend.fetch(...sent);
      return fate === 'lost' ? Response.error() : Response.json({}, { status: 429 });
    });
    await expect(runtime.register('nina@example.com', 'una frase nuova')).rejects.toThrow(
      'Operazione non riuscita',
    );
    vi.stubGlobal('fetch', backend.fetch);
    await runtime.verifyEmail('nina@example.com', backend.outbox.letters()[0]!.code, 'signup');
    await reaches({ phase: 'ready' });
    await handle.logout();
    await reaches({ phase: 'anonymous' });
    expect(await runtime.signInWithPassword('nina@example.com', 'una frase nuova')).toBe(true);
  },
);

it('asks whoever confirms after a reload for a password, until one is chosen', async () => {
  const { backend, open } = await openBrowser();
  const email = 'nina@example.com';
  const first = await open();
  await first.reaches({ phase: 'anonymous' });
  await first.runtime.register(email, 'una frase mia');
  // The second page shares the storage but not the memory of the first, so it cannot know the
  // password typed there and has to ask for one.
  first.handle.stop();
  const second = await open();
  await second.reaches({ phase: 'anonymous' });
  await second.runtime.verifyEmail(email, backend.outbox.letters()[0]!.code, 'signup');
  const { id } = backend.auth.byEmail(email)!;
  const asked = { phase: 'recovery', recoveryAccountId: id, choosesFirstPassword: true };
  await second.reaches(asked);
  second.handle.stop();

  // Both tabs load while the password is still missing, so each of them asks for it on its own.
  const [page, otherTab] = [await open(), await open()];
  await page.reaches(asked);
  await otherTab.reaches(asked);
  await page.runtime.updateRecoveredPassword('una frase nuova', id, page.generation());
  await page.reaches({ phase: 'ready', recoveryAccountId: null, choosesFirstPassword: false });
  const { generation, runtime, reaches } = otherTab;
  // The same password, chosen again where nobody has noticed.
  expect(await runtime.updateRecoveredPassword('una frase nuova', id, generation())).toBe(true);
  await reaches({ phase: 'ready' });
});

it('comes back from Google with a proof that the backend checks', async () => {
  const { backend, visited, open } = await openBrowser();
  const leaving = await open();
  await leaving.reaches({ phase: 'anonymous' });
  await leaving.runtime.signInWithGoogle();
  // Posting an address to the page that was visited plays the part of choosing an account; the
  // redirect that answers it leads back to the app.
  const choice = new URLSearchParams({ email: 'marco@example.com' });
  const answer = await backend.fetch(visited[0]!, { method: 'POST', body: choice });
  // This is a new page load, so anything needed to finish the attempt must come from the shared
  // storage or the return address.
  const page = await open(answer.headers.get('location'));
  await page.reaches({ phase: 'ready', oauthPending: false });
  expect(await page.handle.refresh()).toMatchObject({ email: 'marco@example.com' });
});
