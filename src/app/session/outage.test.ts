import { beforeEach, expect, it, vi } from 'vitest';
import { accountReads, openPage, sessionOf, settle, signedIn } from './session.fixtures.ts';

vi.mock('#core/release/buildEnvironment.ts', () => ({
  buildEnvironment: { SUPABASE_URL: 'https://project.test' },
}));

const minute = 60_000;
const look = vi.fn<() => Promise<Response>>();

beforeEach(() => {
  vi.useFakeTimers();
  look.mockReset().mockResolvedValue(new Response());
  vi.stubGlobal('fetch', look);
  // Of all devices, which come back apart, the one that asks most often.
  vi.spyOn(Math, 'random').mockReturnValue(0);
});

const failWith = (status: number) => () =>
  Promise.reject(Object.assign(new Error(), { code: '', status }));

it.each([500, 544, 429])(
  'lets in who came while the account was answered with %i, and leaves the form alone until then',
  async (status) => {
    const backend = signedIn();
    backend.answer = failWith(status);
    const page = await openPage({ backend });
    const { generation } = page.now();
    page.log();
    await vi.advanceTimersByTimeAsync(10 * minute);
    expect(page.log()).toBe('error');
    expect(page.now().generation).toBe(generation);
    const reads = accountReads(backend);
    expect(reads).toBeGreaterThan(5);
    expect(reads).toBeLessThan(30);

    backend.answer = () => ({ id: 'anna' });
    await vi.advanceTimersByTimeAsync(2 * minute);
    expect(page.log()).toBe('ready');
    expect(accountReads(backend)).toBe(reads + 1);
  },
);

it('keeps the form also when the token is renewed before the account can be read', async () => {
  const backend = signedIn();
  const { auth } = backend.client;
  const { getSession } = auth;
  const error = { message: '', status: 503 };
  auth.getSession = async () => ({ data: { session: null }, error });
  backend.answer = failWith(500);
  const page = await openPage({ backend });
  const { generation } = page.now();
  page.log();

  auth.getSession = getSession;
  backend.become(sessionOf('anna', 'a', 1), 'TOKEN_REFRESHED');
  backend.emit('SIGNED_IN');
  await settle();
  expect(page.log()).toBe('error');
  expect(page.now().generation).toBe(generation);
  backend.answer = () => ({ id: 'anna' });
  await vi.advanceTimersByTimeAsync(2 * minute);
  expect(page.log()).toBe('ready');
});

it.each([
  ['nobody is signed in', null],
  ['the session is refused', 401],
])('asks nothing more once %s', async (_, status) => {
  const backend = signedIn();
  backend.answer = failWith(status ?? 500);
  const page = await openPage({ backend });
  if (status === null) backend.become(null, 'SIGNED_OUT');
  await vi.advanceTimersByTimeAsync(2 * minute);
  look.mockClear();
  const reads = accountReads(backend);
  await vi.advanceTimersByTimeAsync(10 * minute);
  expect([look.mock.calls.length, accountReads(backend)]).toEqual([0, reads]);
  expect(page.now().phase).toBe(status ? 'error' : 'anonymous');
});
