import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackendCaller } from '#backend/caller.ts';
import { noteRefusedSession } from '#backend/session.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { accountReads, gone, openPage, sessionOf, settle, signedIn } from './session.fixtures.ts';

beforeEach(() => {
  vi.useFakeTimers();
});

const sentence = 'Sessione non disponibile. Accedi nuovamente o riprova.';
const password = 'long enough 12';
const hour = 3_600_000;

describe('the form that a refused session leads to', () => {
  async function openForm() {
    const backend = signedIn();
    backend.answer = gone;
    const page = await openPage({ backend });
    expect(page.now()).toMatchObject({ phase: 'error', error: { message: sentence } });
    page.log();
    return page;
  }

  it('stays for whatever its commands answer', async () => {
    const { runtime, ...page } = await openForm();
    const { generation } = page.now();
    await expect(runtime.signInWithPassword('a@b.it', 'wrong')).rejects.toThrow('credenziali');
    await runtime.requestRecovery('a@b.it');
    await runtime.register('a@b.it', password);
    await settle();
    expect(page.log()).toBe('error');
    expect(page.now().generation).toBe(generation);
  });

  it('stays when its tab comes to the front again, and when another tab signs out', async () => {
    const { backend, ...page } = await openForm();
    const { generation } = page.now();
    backend.emit('SIGNED_IN');
    await settle();
    expect(accountReads(backend)).toBe(2);

    // The next look finds nobody before the news of the sign-out comes.
    const account = Promise.withResolvers<object>();
    backend.answer = () => account.promise;
    backend.emit('SIGNED_IN');
    await settle();
    backend.session = null;
    account.resolve({ id: 'anna' });
    await settle();
    backend.emit('SIGNED_OUT');
    backend.emit('SIGNED_OUT');
    await settle();
    expect(page.log()).toBe('error');
    expect(page.now()).toMatchObject({ generation, error: { message: sentence } });
  });

  it('gives way to Google at the first press', async () => {
    const { runtime, visited } = await openForm();
    expect(await runtime.signInWithGoogle()).toBe(true);
    expect(visited).toHaveLength(1);
  });

  it('stays when the device has let go of the session too', async () => {
    const { runtime, backend, handle, ...page } = await openForm();
    backend.session = null;
    await expect(runtime.signInWithPassword('a@b.it', 'wrong')).rejects.toThrow('credenziali');
    await handle.refresh();
    expect(page.now()).toMatchObject({ phase: 'error', error: { type: 'auth_required' } });
    expect(await runtime.signInWithPassword('a@b.it', 'right')).toBe(true);
    await settle();
    expect(await handle.logout()).toBe(true);
    await settle();
    expect(page.now()).toMatchObject({ phase: 'anonymous', error: null });
  });
});

describe('a session that ends elsewhere while its screens are open', () => {
  it('is looked into when somebody tries again after a refusal, and not before', async () => {
    const { backend, ...page } = await openPage({ backend: signedIn() });
    sendWindowEvent('vesk:try-again');
    await settle();
    expect(accountReads(backend)).toBe(1);

    // Only one thing was refused: the session is as it was, and so are its screens.
    noteRefusedSession(backend.client);
    sendWindowEvent('vesk:try-again');
    await settle();
    expect(accountReads(backend)).toBe(2);
    expect(page.log()).toBe('checking ready');

    backend.answer = gone;
    noteRefusedSession(backend.client);
    await settle();
    expect(page.log()).toBe('');
    sendWindowEvent('vesk:try-again');
    await settle();
    expect(page.now()).toMatchObject({ phase: 'error', error: { message: sentence } });
  });

  it('shows the form when the backend will not renew it', async () => {
    const { backend, ...page } = await openPage({ backend: signedIn() });
    await vi.advanceTimersByTimeAsync(hour);
    noteRefusedSession(backend.client.auth);
    backend.become(null, 'SIGNED_OUT');
    expect(page.now()).toMatchObject({ phase: 'error', error: { message: sentence } });
  });

  type Page = Awaited<ReturnType<typeof openPage>>;
  const before: Record<string, (page: Page) => unknown> = {
    'shows its screens': () => {},
    'checks the session anew': ({ backend, storage }) => {
      storage.getItem = () => new Promise(() => {});
      backend.emit('USER_UPDATED');
    },
    'shows an account that is being erased': async ({ backend, handle }) => {
      backend.answer = () => ({ id: 'anna', account_erasure_pending: true });
      await handle.refresh();
    },
    'slept until its token had run out': () => vi.advanceTimersByTimeAsync(2 * hour),
    'was refused a renewal that another tab got, and slept': async ({ backend }) => {
      noteRefusedSession(backend.client.auth);
      backend.become(sessionOf('anna', 'a', 1), 'TOKEN_REFRESHED');
      await vi.advanceTimersByTimeAsync(2 * hour);
    },
    'was refused a renewal because of the sign-out': ({ backend }) =>
      noteRefusedSession(backend.client.auth),
  };
  it.each(Object.keys(before))(
    'counts as signed out when a call finds nobody before the news comes to a tab that %s',
    async (name) => {
      const page = await openPage({ backend: signedIn() });
      const { backend } = page;
      await before[name]!(page);
      backend.session = null;
      const call = createBackendCaller(backend.client).rpc('get_thing');
      await expect(call).rejects.toMatchObject({ code: 'SESSION_REQUIRED' });
      backend.emit('SIGNED_OUT');
      expect(page.now()).toMatchObject({ phase: 'anonymous', error: null });
    },
  );

  it.each([
    ['after', 'anonymous'],
    ['during', 'checking'],
  ])(
    'counts as signed out when a check finds nobody, and this tab hears of it %s the next',
    async (when, phase) => {
      const backend = signedIn();
      const account = Promise.withResolvers<object>();
      backend.answer = () => account.promise;
      const { storage, ...page } = await openPage({ backend });
      if (when === 'during') storage.getItem = () => new Promise(() => {});
      backend.session = null;
      account.resolve({ id: 'anna' });
      await settle();
      expect(page.now()).toMatchObject({ phase, error: null });
      backend.emit('SIGNED_OUT');
      expect(page.now()).toMatchObject({ phase: 'anonymous', error: null });
    },
  );
});

it('waits five seconds for a token to be renewed, then offers to try again', async () => {
  const backend = signedIn();
  const { getSession } = backend.client.auth;
  backend.client.auth.getSession = () => new Promise(() => {});
  const page = await openPage({ backend });
  await vi.advanceTimersByTimeAsync(5000);
  expect(page.now()).toMatchObject({ phase: 'error', error: { type: 'unknown' } });
  backend.client.auth.getSession = getSession;
  backend.emit('TOKEN_REFRESHED');
  await settle();
  expect(page.now().phase).toBe('ready');
});

it('tells too many attempts from a wrong password or code', async () => {
  const { runtime, backend } = await openPage();
  const refusal = { message: '', status: 429, code: 'over_request_rate_limit' };
  Object.assign(backend.faults, {
    signInWithPassword: refusal,
    resetPasswordForEmail: refusal,
    verifyOtp: refusal,
  });
  for (const attempt of [
    () => runtime.signInWithPassword('a@b.it', 'right'),
    () => runtime.requestRecovery('a@b.it'),
    () => runtime.verifyEmail('a@b.it', '123456', 'signup'),
  ]) {
    await expect(attempt()).rejects.toMatchObject({ code: 'AUTH_TOO_OFTEN' });
    await settle();
  }
});

describe('a new password', () => {
  async function recover() {
    const page = await openPage();
    await page.runtime.verifyEmail('a@b.it', '123456', 'recovery');
    await settle();
    const { generation } = page.now();
    const save = () => page.runtime.updateRecoveredPassword(password, 'anna', generation);
    return { ...page, save };
  }

  it('that was saved is known again when its answer was lost', async () => {
    const { backend, save } = await recover();
    backend.faults.updateUser = { message: 'Failed to fetch', status: 0 };
    await expect(save()).rejects.toThrow('Operazione non riuscita');
    backend.faults.updateUser = { message: '', status: 422, code: 'same_password' };
    expect(await save()).toBe(true);
  });

  it('that was not saved does not look saved when the session is gone', async () => {
    const { backend, save, now } = await recover();
    backend.client.auth.getUser = async () => {
      backend.become(null, 'SIGNED_OUT');
      return { data: { user: null }, error: { message: '', status: 403 } };
    };
    await expect(save()).rejects.toThrow('Operazione non riuscita');
    await settle();
    const message = 'La nuova password non è stata salvata. Richiedi un nuovo codice e riprova.';
    expect(now()).toMatchObject({ phase: 'error', error: { message } });
  });
});
