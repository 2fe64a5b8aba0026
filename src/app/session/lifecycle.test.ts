/*
 * Drives the session runtime as a page would: it opens a page over a client double, feeds in
 * commands, auth events and network changes, and checks the published phases, the reasons for
 * which data was retired, and what storage still holds. Two pages given the same backend and
 * storage play a reload or a second tab. Reading log() also empties it, so an expected string
 * covers only the phases since the last reading. Commands that are not awaited are meant to
 * overlap with the next one; settle() comes before checks on what happens afterwards.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { keptForms } from '#core/data/keptForms.ts';
import {
  accountReads,
  createAppDouble,
  createClientDouble,
  flowId,
  memoryStorage,
  openPage,
  projectUrl,
  recoveryKey,
  returnAddress,
  sessionOf,
  settle,
  signedIn,
} from './session.fixtures.ts';

beforeEach(() => {
  // The lifecycle starts its checks from a timer, even one without delay, so the clock has to be
  // in the test's hands for the order of phases to be predictable.
  vi.useFakeTimers();
});

/**
 * Several unrelated refusals share this sentence: a wrong code, an outdated generation, a foreign
 * account, a command cut short by a sign-out. A test that expects it proves the refusal, not its
 * cause.
 */
const plainFailure = 'Operazione non riuscita. Riprova tra poco.';

describe('signing in and staying', () => {
  it('shows nobody, then the account, and refuses a second command meanwhile', async () => {
    const page = await openPage();
    expect(page.log()).toBe('checking anonymous');
    // An address made of blanks counts as missing, even though the password beside it would be
    // accepted.
    await expect(page.runtime.signInWithPassword(' ', 'right')).rejects.toThrow(
      'Inserisci email e password.',
    );
    await expect(page.runtime.signInWithPassword('a@b.it', 'wrong')).rejects.toThrow(
      'Accesso non riuscito. Verifica le credenziali.',
    );
    // Without a backend the message must stop blaming the credentials, which are right this time.
    page.backend.reachable = false;
    await expect(page.runtime.signInWithPassword('a@b.it', 'right')).rejects.toThrow(
      'Accesso non riuscito. Riprova.',
    );
    page.backend.reachable = true;
    // Not awaited, so that the next command meets this one still running. The blanks around the
    // address do not keep the sign-in from succeeding.
    const first = page.runtime.signInWithPassword(' a@b.it ', 'right');
    await expect(page.runtime.requestRecovery('a@b.it')).rejects.toThrow(
      'AUTH_COMMAND_UNAVAILABLE',
    );
    expect(await first).toBe(true);
    await settle();
    // There is a single 'checking' here, and it belongs to the sign-in that worked: the refused
    // attempts before it started no check.
    expect(page.log()).toBe('anonymous checking ready');
    expect(page.now()).toMatchObject({ user: { id: 'anna' }, error: null });
  });

  it('paints saved screens of the stored account while it is confirmed, and never an old copy', async () => {
    const page = await openPage({ backend: signedIn() });
    // The first state that carries an identity must still be in 'checking'; if it came only with
    // 'ready', saved screens could not be painted any sooner than fresh ones.
    const early = page.states.find(({ presentationIdentity }) => presentationIdentity);
    expect(early).toMatchObject({ phase: 'checking', presentationIdentity: { accountId: 'anna' } });
    const identity = page.now().presentationIdentity;
    expect(page.runtime.canPresentCachedAccount(identity)).toBe(true);
    // A copy with equal fields is refused, because the identity counts as an object and not by its
    // contents. Whoever holds one has to pass on the very object that was published.
    expect(page.runtime.canPresentCachedAccount({ ...identity! })).toBe(false);
  });

  // Both events bring a session of the same account and the same session id, so the view has to
  // survive them.
  it.each(['SIGNED_IN', 'TOKEN_REFRESHED'] as const)(
    'neither checks nor rebuilds anything when a focused tab reports %s',
    async (event) => {
      const { backend, ...page } = await openPage({ backend: signedIn() });
      const before = page.now();
      backend.become(sessionOf('anna', 'a', 1), event);
      await settle();
      expect(page.now()).toMatchObject({ phase: 'ready', generation: before.generation });
      expect(page.now().sessionContinuity).toBe(before.sessionContinuity);
      // Only the identity object is replaced. Generation and continuity stay, and the single
      // account read is the one from opening the page.
      expect(page.now().presentationIdentity).not.toBe(before.presentationIdentity);
      expect(accountReads(backend)).toBe(1);
      expect(before.sessionContinuity?.isCurrent(before.generation)).toBe(true);
    },
  );

  it('never shows an account that another tab replaced while it was read', async () => {
    const backend = signedIn('anna');
    // This read stays open until bruno's session has arrived. Anna's answer then belongs to a
    // generation that has passed, and has to be dropped although it succeeded.
    const read = Promise.withResolvers<object>();
    backend.answer = () => read.promise;
    const page = await openPage({ backend });
    backend.answer = () => ({ id: 'bruno' });
    backend.become(sessionOf('bruno', 'b'), 'SIGNED_IN');
    read.resolve({ id: 'anna' });
    await settle();
    // Looks through every state ever published, not just the last, since a brief glimpse of anna
    // would already be wrong.
    expect(page.states.map(({ user }) => user?.id).filter(Boolean)).toEqual(['bruno']);
    expect(page.retired).toContain('identity_changed');
  });

  // The message is the same in both rows, but the consequences differ: a 503 says nothing about
  // the session and retires nothing, while a 401 retires what was shown as 'denied'.
  it.each([
    ['the account cannot be read', { code: 'PT503', status: 503 }, 'unknown', []],
    ['the session is refused', { code: 'PT401', status: 401 }, 'auth_required', ['denied']],
  ])('says so when %s', async (_, fault, type, retired) => {
    const backend = signedIn();
    backend.answer = () => Promise.reject(Object.assign(new Error(), fault));
    const page = await openPage({ backend });
    const message = 'Sessione non disponibile. Accedi nuovamente o riprova.';
    expect(page.now()).toMatchObject({ phase: 'error', error: { type, message } });
    expect(page.retired).toEqual(retired);
    // The error is no dead end: refresh() starts a new generation, reads again and hands back the
    // account.
    backend.answer = () => ({ id: 'anna' });
    expect(await page.handle.refresh()).toEqual({ id: 'anna' });
  });

  it('checks again when the network is back, and never what is ready', async () => {
    const backend = signedIn();
    backend.answer = () => Promise.reject(new TypeError('Failed to fetch'));
    const page = await openPage({ backend });
    expect(page.now().phase).toBe('error');
    backend.answer = () => ({ id: 'anna' });
    // The first round retries from 'error', the second finds 'ready' and does nothing. With the
    // failed read at opening that makes two reads; a third would mean that a ready session was
    // checked again.
    for (const _ of [1, 2]) {
      window.dispatchEvent(new Event('online'));
      await settle();
    }
    expect(page.now().phase).toBe('ready');
    expect(accountReads(backend)).toBe(2);
  });

  it.each(['SIGNED_IN', 'TOKEN_REFRESHED'] as const)(
    'lets in who comes back to the tab (%s), also when a check from before they left fails',
    async (event) => {
      const backend = signedIn();
      const lost = () => Promise.reject(new TypeError('Failed to fetch'));
      backend.answer = lost;
      const page = await openPage({ backend });
      // Holds the second check open, so that it fails only after the third one has begun.
      const network = Promise.withResolvers<void>();
      backend.answer = () => network.promise.then(lost);
      backend.emit('SIGNED_IN');
      await settle();
      backend.answer = () => ({ id: 'anna' });
      backend.emit(event);
      network.resolve();
      await settle();
      expect(page.now().phase).toBe('ready');
      // One read failed at opening, one was held back by the network, and one was started by the
      // last event. The late failure of the second must not overwrite the success of the third.
      expect(accountReads(backend)).toBe(3);
    },
  );

  it('gives way to another start only after its stop, and publishes nothing afterwards', async () => {
    const page = await openPage({ backend: signedIn() });
    // While one lifecycle runs, a second would listen to the same events, so starting again throws
    // until stop() was called.
    expect(page.start).toThrow('AUTH_LIFECYCLE_ALREADY_STARTED');
    page.handle.stop();
    // Counted after stop(), so whatever the event, refresh() or logout() published from here on
    // would show up as a difference.
    const count = page.states.length;
    page.backend.become(null, 'SIGNED_OUT');
    expect(await page.handle.refresh()).toBeNull();
    expect(await page.handle.logout()).toBeUndefined();
    expect(page.states).toHaveLength(count);
    page.start();
    await settle();
    expect(page.now().phase).toBe('anonymous');
  });
});

describe('signing out', () => {
  it('gives up private drafts only when the backend confirmed', async () => {
    const page = await openPage({ backend: signedIn() });
    page.log();
    // Not awaited: the form has to be there before the backend has answered, as the next two
    // checks show.
    const leaving = page.handle.logout();
    expect(page.log()).toBe('checking anonymous');
    // Until the answer comes only 'session_ended' is given as the reason. The reason 'logout',
    // which gives up the drafts, follows the confirmation and comes exactly once.
    expect(page.retired).toEqual(['session_ended']);
    expect(await leaving).toBe(true);
    await settle();
    // Nothing takes the place of the form, into which somebody may be typing by now.
    expect(page.log()).toBe('anonymous');
    expect(page.retired.filter((reason) => reason === 'logout')).toHaveLength(1);
    expect(await page.runtime.signInWithPassword('a@b.it', 'right')).toBe(true);
  });

  // Both causes reach the page as the same event without a session, so one body serves for both
  // and the name alone tells them apart.
  it.each(['another tab signed out', 'the backend refused to renew the session'])(
    'keeps private drafts when %s',
    async () => {
      const page = await openPage({ backend: signedIn() });
      page.log();
      page.backend.become(null, 'SIGNED_OUT');
      await settle();
      expect(page.log()).toBe('checking anonymous');
      // No 'logout' among the reasons: nobody on this page asked to leave, so what was typed has
      // to remain.
      expect(page.retired).toEqual(['session_ended']);
    },
  );

  it('from elsewhere keeps what was typed for whoever comes back, and from everybody else', async () => {
    const backend = signedIn('anna');
    await openPage({ backend });
    keptForms.set('agreement', {});
    // Ends the session from elsewhere, lets the given account in and tells what it finds of the
    // kept form.
    const comesIn = async (id: string) => {
      backend.become(null, 'SIGNED_OUT');
      backend.answer = () => ({ id });
      backend.become(sessionOf(id, id), 'SIGNED_IN');
      await settle();
      return keptForms.get('agreement');
    };
    // The order matters: anna is asked first, while no other account has come in since the form
    // was kept.
    expect(await comesIn('anna')).toEqual({});
    expect(await comesIn('bruno')).toBeUndefined();
  });

  it('reports a sign-out that failed and blocks everything but its repetition', async () => {
    const page = await openPage({ backend: signedIn() });
    page.backend.faults.signOut = { message: 'offline' };
    expect(await page.handle.logout()).toBe(false);
    const message = 'Disconnessione non confermata. Riprova.';
    // An unconfirmed sign-out borrows the phase 'oauth', although no Google attempt was made. That
    // is why cancelGoogle() is the command that repeats it, and why a password sign-in is refused
    // meanwhile.
    expect(page.now()).toMatchObject({ phase: 'oauth', error: { message } });
    expect(page.retired).not.toContain('logout');
    await expect(page.runtime.signInWithPassword('a@b.it', 'right')).rejects.toThrow(
      'AUTH_COMMAND_UNAVAILABLE',
    );
    await expect(page.runtime.cancelGoogle()).rejects.toThrow(
      'Annullamento non riuscito. Riprova.',
    );

    // With the fault gone the same command succeeds, and only now does 'logout' appear as the last
    // reason.
    delete page.backend.faults.signOut;
    expect(await page.runtime.cancelGoogle()).toBe(true);
    await settle();
    expect(page.now().phase).toBe('anonymous');
    expect(page.retired.at(-1)).toBe('logout');
    expect(await page.runtime.signInWithPassword('a@b.it', 'right')).toBe(true);
  });

  it('goes on by itself when the network is back, and after a reload', async () => {
    const closed = await openPage({ backend: signedIn() });
    closed.backend.faults.signOut = { message: 'offline' };
    expect(await closed.handle.logout()).toBe(false);

    // A new client without any session: that a sign-out is still owed can be known to the reloaded
    // page only from the storage it shares with the closed one.
    const backend = createClientDouble();
    backend.faults.signOut = { message: 'offline' };
    const page = await openPage({ backend, storage: closed.storage });
    const message = 'Disconnessione non confermata. Riprova.';
    expect(page.now()).toMatchObject({ phase: 'oauth', error: { message } });

    delete backend.faults.signOut;
    window.dispatchEvent(new Event('online'));
    await settle();
    expect(page.now()).toMatchObject({ phase: 'anonymous', oauthPending: false });
    expect(page.retired).toEqual(['session_ended', 'session_ended', 'logout']);
    // Nothing may be left behind, or the next reload would take up a sign-out that is already
    // done.
    expect(page.storage.held.size).toBe(0);
  });

  it('ends nobody’s session when somebody came in through another tab before it was confirmed', async () => {
    const { backend, storage, ...page } = await openPage({ backend: signedIn() });
    backend.faults.signOut = { message: 'unavailable', status: 503 };
    expect(await page.handle.logout()).toBe(false);
    delete backend.faults.signOut;
    // The second tab shares backend and storage with the first, whose sign-out is still
    // unconfirmed at this point.
    const other = await openPage({ backend, storage });
    expect(await other.runtime.signInWithPassword('a@b.it', 'right')).toBe(true);
    await settle();
    expect(page.now()).toMatchObject({ phase: 'ready', oauthPending: false });
    // The network is what would normally repeat the unconfirmed sign-out. Repeating it here would
    // end the session that has just begun, so both tabs must stay 'ready'.
    window.dispatchEvent(new Event('online'));
    await settle();
    expect([page.now().phase, other.now().phase]).toEqual(['ready', 'ready']);
  });

  it('is not taken back by the session that the device could not forget', async () => {
    const { backend, storage, ...page } = await openPage({ backend: signedIn() });
    // Neither way of leaving works: the storage takes no new record, and the client fails to sign
    // out. Only the running page itself can still know that somebody left.
    storage.setItem = () => Promise.reject(new Error('full'));
    backend.client.auth.signOut = () => Promise.reject(new Error('SECURE_STORE_UNAVAILABLE'));
    expect(await page.handle.logout()).toBe(false);
    // The old session reports a renewed token, as if nothing had happened. It must not bring the
    // account back on screen.
    backend.become(sessionOf('anna', 'a', 1), 'TOKEN_REFRESHED');
    await settle();
    const message = 'Disconnessione non confermata. Riprova.';
    expect(page.now()).toMatchObject({ phase: 'oauth', user: null, error: { message } });
  });

  it('lets the next person in although the recovery record could not be removed', async () => {
    const page = await openPage({ backend: signedIn() });
    const { removeItem } = page.storage;
    // Only the removal of the recovery record fails; other keys still go through the kept
    // function.
    page.storage.removeItem = async (key) => {
      if (key === recoveryKey) throw new Error('full');
      await removeItem(key);
    };
    expect(await page.handle.logout()).toBe(false);
    // The phase is 'error' and not 'oauth', so the form is not blocked and a new sign-in may
    // follow.
    expect(page.now()).toMatchObject({ phase: 'error' });
    page.storage.removeItem = removeItem;
    expect(await page.runtime.signInWithPassword('a@b.it', 'right')).toBe(true);
    await settle();
    expect(page.now().phase).toBe('ready');
  });

  it('waits for a running command and undoes what it did', async () => {
    const page = await openPage();
    const command = page.runtime.signInWithPassword('a@b.it', 'right');
    // Asked for while the sign-in is still running. The command is rejected even though its
    // credentials were right, and the sign-out still reports success.
    const leaving = page.handle.logout();
    await expect(command).rejects.toThrow(plainFailure);
    expect(await leaving).toBe(true);
    await settle();
    // The backend double must hold no session either: rejecting the command is not enough if its
    // session lived on.
    expect(page.backend.session).toBeNull();
    expect(page.now().phase).toBe('anonymous');
  });
});

describe('recovering a password', () => {
  it('stays a recovery across a reload until the new password is set', async () => {
    const { backend, storage, runtime, ...page } = await openPage();
    // A wrong code must leave no record behind, or a reload would take the page for one in
    // recovery.
    await expect(runtime.verifyEmail('a@b.it', '999999', 'recovery')).rejects.toThrow(plainFailure);
    expect(storage.held.has(recoveryKey)).toBe(false);
    await runtime.verifyEmail('a@b.it', '123456', 'recovery');
    await settle();
    expect(page.log()).toBe('checking anonymous checking recovery');
    // Stopping this page and opening another over the same backend and storage stands for the
    // reload.
    page.handle.stop();

    const reloaded = await openPage({ backend, storage });
    expect(reloaded.now()).toMatchObject({ phase: 'recovery', recoveryAccountId: 'anna' });
    const { generation } = reloaded.now();
    const change = reloaded.runtime.updateRecoveredPassword;
    // The change is tied to the generation in which the form was shown, so the number before it is
    // refused even with a good password.
    await expect(change('long enough 12', 'anna', generation - 1)).rejects.toThrow(plainFailure);
    await expect(change('short', 'anna', generation)).rejects.toMatchObject({
      code: 'AUTH_PASSWORD_WEAK',
    });
    // Both refusals came before the backend was asked to change anything.
    expect(backend.calls).not.toContain('updateUser');
    reloaded.log();
    expect(await change('long enough 12', 'anna', generation)).toBe(true);
    await settle();
    // The new password ends the recovery session too: the page goes to the form and not to
    // 'ready'.
    expect(reloaded.log()).toBe('checking anonymous');
    expect(storage.held.size).toBe(0);
    expect(reloaded.retired).not.toContain('logout');
  });

  it('keeps the drafts of whose session ended here before, also when it is given up', async () => {
    const page = await openPage({ backend: signedIn('bruno') });
    // Bruno's session ends from elsewhere, so his drafts are kept. The recovery that follows
    // belongs to anna, and giving it up must not cost bruno his drafts.
    page.backend.become(null, 'SIGNED_OUT');
    await page.runtime.verifyEmail('a@b.it', '123456', 'recovery');
    await settle();
    expect(await page.handle.logout()).toBe(true);
    expect(page.retired).not.toContain('logout');
  });

  it('ends by itself when the network is back, if it was given up without one', async () => {
    const page = await openPage();
    await page.runtime.verifyEmail('a@b.it', '123456', 'recovery');
    page.backend.faults.signOut = { message: 'offline' };
    expect(await page.handle.logout()).toBe(false);
    delete page.backend.faults.signOut;
    window.dispatchEvent(new Event('online'));
    await settle();
    // Nobody pressed anything between the failed attempt and this state; the network event alone
    // finished it.
    expect(page.now()).toMatchObject({ phase: 'anonymous', oauthPending: false });
    expect(page.storage.held.size).toBe(0);
  });

  it('can be given up again after the device kept its session', async () => {
    const page = await openPage();
    await page.runtime.verifyEmail('a@b.it', '123456', 'recovery');
    await settle();
    const { auth } = page.backend.client;
    const { signOut } = auth;
    // The client itself throws here, unlike the tests in which the backend answers with an error.
    auth.signOut = () => Promise.reject(new Error('SECURE_STORE_UNAVAILABLE'));
    expect(await page.handle.logout()).toBe(false);
    // The tab comes to the front again.
    page.backend.emit('SIGNED_IN');
    await settle();
    auth.signOut = signOut;
    // The event in between must not have turned the unfinished sign-out into something that this
    // command no longer accepts.
    expect(await page.runtime.cancelGoogle()).toBe(true);
    await settle();
    expect(page.now()).toMatchObject({ phase: 'anonymous', oauthPending: false });
  });

  it('refuses a session of another account than the one that recovers', async () => {
    // The stored record names bruno while the session belongs to anna. Neither the recovery form
    // nor anna's account may open, which leaves 'error'.
    const record = JSON.stringify({ kind: 'recovery', accountId: 'bruno' });
    const page = await openPage({
      backend: signedIn('anna'),
      storage: memoryStorage({ [recoveryKey]: record }),
    });
    expect(page.now().phase).toBe('error');
  });

  it('confirms a registration as a sign-in', async () => {
    const page = await openPage();
    // Registering succeeds without a session; it is the code that brings one. The same code that
    // leads to 'recovery' for a forgotten password leads to 'ready' with 'signup'.
    expect(await page.runtime.register('a@b.it', 'long enough 12')).toBe(true);
    await page.runtime.verifyEmail('a@b.it', '123456', 'signup');
    await settle();
    expect(page.log()).toBe('checking anonymous checking ready');
  });
});

describe('Google', () => {
  // The flow id ties a return to the attempt that began it. Each test appends the outcome, a code
  // or an error.
  const back = `${returnAddress}?sb_flow_id=${flowId}`;

  it('comes back to a session after the whole page left', async () => {
    const left = await openPage();
    expect(await left.runtime.signInWithGoogle()).toBe(true);
    await settle();
    expect(left.now().phase).toBe('oauth');
    expect(left.visited[0]).toContain(`${projectUrl}/auth/v1/authorize?provider=google`);
    // While the person is away at Google, other ways in are closed, so that two sign-ins cannot
    // cross.
    await expect(left.runtime.signInWithPassword('a@b.it', 'right')).rejects.toThrow(plainFailure);

    const { backend, storage } = left;
    const page = await openPage({ backend, storage, returned: `${back}&code=once` });
    // No 'anonymous' in between: whoever returns with a valid code must not see the form flash up.
    expect(page.log()).toBe('checking ready');
    expect(page.now().oauthPending).toBe(false);
    expect(storage.held.size).toBe(0);
  });

  // The second row does carry a code, but its flow id is not that of the stored attempt, so it has
  // to fare like a refusal.
  it.each([
    ['refused by the person', `${back}&error=access_denied`],
    ['of another attempt', `${returnAddress}?sb_flow_id=flow-0002&code=once`],
  ])('offers the way out of a return %s', async (_, returned) => {
    const left = await openPage();
    await left.runtime.signInWithGoogle();
    const page = await openPage({ storage: left.storage, returned });
    const message = 'Accesso Google non riuscito. Annulla e riprova.';
    expect(page.now()).toMatchObject({ phase: 'oauth', error: { message } });
    // The way out clears the stored attempt as well, without which the page would stay in 'oauth'
    // after each reload.
    expect(await page.runtime.cancelGoogle()).toBe(true);
    await settle();
    expect(page.now()).toMatchObject({ phase: 'anonymous', oauthPending: false });
    expect(page.storage.held.size).toBe(0);
  });

  it('needs no giving up once somebody came in through another tab', async () => {
    const { backend, storage, runtime } = await openPage();
    await runtime.signInWithGoogle();
    // Three pages share one attempt: the first began it, this one came back with a refusal, and
    // the next merely found it pending.
    const failed = await openPage({ backend, storage, returned: `${back}&error=access_denied` });
    const waiting = await openPage({ backend, storage });
    expect([failed.now().phase, waiting.now().phase]).toEqual(['oauth', 'oauth']);
    await runtime.cancelGoogle();
    expect(await runtime.signInWithPassword('a@b.it', 'right')).toBe(true);
    await settle();
    // Neither of these two pages was asked to cancel. The sign-in on the first page has to free
    // them both.
    for (const page of [failed, waiting]) {
      expect(page.now()).toMatchObject({ phase: 'ready', oauthPending: false });
    }
  });

  it('begins without the last failure after that was undone by itself', async () => {
    const { backend, storage, runtime } = await openPage();
    await runtime.signInWithGoogle();
    const page = await openPage({ backend, storage, returned: `${back}&error=access_denied` });
    backend.faults.signOut = { message: 'offline' };
    // The undoing fails without a network and is left for the 'online' event to finish.
    await expect(page.runtime.cancelGoogle()).rejects.toThrow('Annullamento non riuscito');
    delete backend.faults.signOut;
    window.dispatchEvent(new Event('online'));
    await settle();
    await page.runtime.signInWithGoogle();
    await settle();
    // The error of the first return must be gone, or the new attempt would start with a message
    // about the old one.
    expect(page.now()).toMatchObject({ phase: 'oauth', error: null });
  });

  it('does not sign anybody out because of a link that no attempt waits for', async () => {
    const page = await openPage({ backend: signedIn(), returned: `${back}&code=stranger` });
    expect(page.log()).toBe('checking ready');
    // No attempt is stored, so the code is not even tried. Exchanging it could replace the session
    // of whoever is signed in.
    expect(page.backend.calls).not.toContain('exchangeCodeForSession');
  });

  it('completes a return to the phone once, although the system delivers it twice', async () => {
    const native = `quillorant://auth/supabase?sb_flow_id=${flowId}&code=once`;
    // Stores the attempt as it would stand when the phone comes back, with the flow id that the
    // address carries.
    const intent = JSON.stringify({ provider: 'google', flowId, issuedAt: Date.now() });
    const phone = createAppDouble(native);
    const page = await openPage({ phone, storage: memoryStorage({ intent }) });
    // The same address already came as the one the app was opened with. An authorization code is
    // good for one exchange, so the second delivery must not try it again.
    phone.open(native);
    await settle();
    expect(page.now().phase).toBe('ready');
    expect(page.backend.calls.filter((call) => call === 'exchangeCodeForSession')).toHaveLength(1);
  });
});

describe('an erased account', () => {
  it('is forgotten together with its private drafts', async () => {
    const page = await openPage({ backend: signedIn() });
    // Only the account that is signed in can be forgotten. Another id is refused and retires
    // nothing.
    await expect(page.runtime.forgetErasedAccount('bruno')).rejects.toThrow(plainFailure);
    expect(page.retired).toEqual([]);
    await page.runtime.forgetErasedAccount('anna');
    await settle();
    // The reason 'erased' has to come first, before the end of the session gives a weaker one.
    expect(page.retired[0]).toBe('erased');
    expect(page.now().phase).toBe('anonymous');
  });

  it('keeps its saved screens hidden while the erasure is pending', async () => {
    const backend = signedIn();
    backend.answer = () => ({ id: 'anna', account_erasure_pending: true });
    const page = await openPage({ backend });
    expect(page.retired).toEqual(['erasure_pending']);
    // The person may still enter, hence 'ready', but without an identity no saved screen can be
    // presented.
    expect(page.now()).toMatchObject({ phase: 'ready', presentationIdentity: null });
  });
});
