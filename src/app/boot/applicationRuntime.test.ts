/*
 * Checks what the runtime wires together at its start: the options it hands to the services, which
 * stores it purges when an account retires or has an erasure pending, and when it begins to keep
 * typed text. Session and services are mocked, and the listeners that the runtime subscribes land
 * in one shared object, from which the tests fire them. Each test therefore has to call start
 * before it sends an event.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { keepFormsOf, keptForms } from '#core/data/keptForms.ts';
import type { PresentationRetirement, RetirementReason } from '#core/identity/auth.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';

/**
 * Hoisted because the mock factories below are moved above the imports and could not reach an
 * ordinary constant. The first two functions are placeholders that the runtime's own listeners
 * replace when it subscribes.
 */
const page = vi.hoisted(() => ({
  retire: (_event: PresentationRetirement) => {},
  erasureChanged: () => {},
  pendingAccountId: null as string | null,
  purgeDrafts: vi.fn(),
  writeTyped: vi.fn(async () => {}),
  forgetErasedAccount: vi.fn(),
  build: vi.fn(),
}));

vi.mock('#app/session/backendSession.ts', () => ({
  createBackendSession: async () => ({
    client: 'client',
    projectRef: 'ref',
    erasureGatewayKey: 'key',
    flowStorage: 'storage',
    sessionRuntime: {
      kind: 'supabase',
      forgetErasedAccount: page.forgetErasedAccount,
      subscribePresentationRetirement: (listener: typeof page.retire) => {
        page.retire = listener;
      },
    },
  }),
}));

vi.mock('#backend/services.ts', () => ({ createSupabaseApplicationServices: page.build }));

const purgeScreens = vi.fn();
const presentationStore = {
  supported: true,
  purgeAccount: purgeScreens,
} as Partial<PresentationStore>;

async function start() {
  const { createSupabaseApplicationRuntime } = await import('./applicationRuntime.ts');
  return createSupabaseApplicationRuntime({
    navigateToLogin() {},
    accountErasureEnabled: false,
    presentationStore: presentationStore as PresentationStore,
  });
}

beforeEach(() => {
  page.pendingAccountId = null;
  for (const purge of [page.purgeDrafts, purgeScreens]) {
    // Both purges fail in every test. The runtime does not wait for them, so a rejection it left
    // uncaught would surface as an unhandled error and fail the run.
    purge.mockReset().mockRejectedValue(new Error('disk full'));
  }
  page.build.mockReset().mockReturnValue({
    postDraftVault: {
      purgeAccount: page.purgeDrafts,
      listTyped: async () => [],
      readTyped: async () => null,
      writeTyped: page.writeTyped,
      writeTypedFiles: async () => {},
    },
    accountErasureService: {
      initialize: async () => {},
      pendingAccountId: () => page.pendingAccountId,
      subscribe: (listener: () => void) => {
        page.erasureChanged = listener;
      },
    },
  });
});

it('builds the services over the session, always with erasure', async () => {
  const runtime = await start();
  expect(runtime).toMatchObject({ projectId: 'ref', runtime: { kind: 'supabase' } });
  expect(Object.isFrozen(runtime)).toBe(true);
  const [client, options] = page.build.mock.lastCall!;
  expect(client).toBe('client');
  // The options in start say false; the runtime writes true after spreading them, so its own value
  // wins.
  expect(options).toMatchObject({ accountErasureEnabled: true, flowStorage: 'storage' });
  await options.forgetErasedSession({ expectedAccountId: 'me' });
  expect(page.forgetErasedAccount).toHaveBeenCalledExactlyOnceWith('me');
});

it.each<[RetirementReason, boolean]>([
  ['logout', true],
  ['erased', true],
  ['erasure_pending', true],
  ['session_ended', false],
  ['identity_changed', false],
  ['denied', false],
])('%s clears saved screens; private drafts: %s', async (reason, draftsToo) => {
  await start();
  page.retire({ accountId: 'me', reason });
  const account = { provider: 'supabase', projectId: 'ref', accountId: 'me' };
  expect(purgeScreens).toHaveBeenCalledExactlyOnceWith(account);
  // Screens go for every reason, drafts only for the first three. For 'denied' the expected list
  // of calls is empty, while 'logout' expects one call with the account id alone.
  expect(page.purgeDrafts.mock.calls).toEqual(draftsToo ? [['me']] : []);
});

it('clears an account whose erasure is pending, at the start and at every change', async () => {
  page.pendingAccountId = 'me';
  await start();
  expect(page.purgeDrafts).toHaveBeenCalledOnce();
  page.erasureChanged();
  // One purge at the start plus one for the change makes two for each store. With no pending
  // account the next change returns early, so the count stays at two.
  expect([page.purgeDrafts, purgeScreens].map((purge) => purge.mock.calls.length)).toEqual([2, 2]);
  page.pendingAccountId = null;
  page.erasureChanged();
  expect(page.purgeDrafts).toHaveBeenCalledTimes(2);
});

it('keeps the first text that is typed, also where the page is hidden before it ever showed', async () => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await start();
  keepFormsOf('me');
  // The runtime's wait for a first text passes over forms that are not dirty, so the entry needs
  // typed text that differs from what it replaces. It is set after start, when the subscription
  // already exists.
  const edits = { bio: { typed: 'Falegname', over: '' } };
  keptForms.set('profile', edits);
  const kept = [['profile', edits]];
  // The runtime returns before the module that keeps typed texts is imported, so the write can
  // only be polled for.
  await vi.waitFor(
    () => expect(page.writeTyped).toHaveBeenCalledWith('me', expect.any(String), kept),
    { timeout: 18_000 },
  );
});
