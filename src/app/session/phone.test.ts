import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackendCaller } from '#backend/caller.ts';
import { attachRequestGate } from '#backend/gateOfClient.ts';
import {
  accountReads,
  createAppDouble,
  gone,
  openPage,
  projectUrl,
  sessionOf,
  settle,
  signedIn,
} from './session.fixtures.ts';

beforeEach(() => {
  vi.useFakeTimers();
});

describe("the phone's app", () => {
  const feed = `${projectUrl}/rest/v1/rpc/get_post_feed`;

  /** A page whose session sleeps in the background. */
  async function fallAsleep() {
    const phone = createAppDouble();
    const page = await openPage({ backend: signedIn(), phone });
    const before = page.now();
    expect(before.phase).toBe('ready');
    page.log();
    phone.back();
    await settle();
    return { ...page, phone, before };
  }

  it('sleeps with its session and wakes without building anything anew', async () => {
    const { phone, before, ...page } = await fallAsleep();
    let answered = false;
    const held = page.requestGate!.fetch(feed, { method: 'POST' }).then(() => (answered = true));
    await settle();
    expect([page.log(), answered]).toEqual(['', false]);
    expect(before.sessionContinuity?.isCurrent(before.generation)).toBe(true);
    expect(before.sessionContinuity?.isInteractive(before.generation)).toBe(false);

    phone.front();
    await settle();
    await held;
    expect(page.log()).toBe('ready');
    expect(page.now()).toMatchObject({ generation: before.generation });
    expect(before.sessionContinuity?.isInteractive(before.generation)).toBe(true);
    expect(accountReads(page.backend)).toBe(1);
  });

  it.each([
    ['another account', sessionOf('bruno', 'b')],
    ['another sign-in', sessionOf('anna', 'c')],
    ['an expired token', sessionOf('anna', 'a', 0, -10)],
  ])('checks everything again when it wakes to %s', async (_, session) => {
    const { phone, before, ...page } = await fallAsleep();
    const held = page.requestGate!.fetch(feed, { method: 'POST' });
    const refusal = held.catch((error: unknown) => error);
    page.backend.session = session;
    phone.front();
    await settle();
    expect(await refusal).toMatchObject({ code: 'NATIVE_RESUME_STALE' });
    expect(page.now().generation).toBeGreaterThan(before.generation);
    expect(page.now().user?.id).toBe(session.user.id);
  });

  it.each([
    ['fails', async () => ({ data: { session: null }, error: { message: 'offline', status: 0 } })],
    ['takes too long', () => new Promise<never>(() => {})],
  ])('stays as it is when renewing its token %s', async (_, getSession) => {
    const { phone, before, ...page } = await fallAsleep();
    page.backend.client.auth.getSession = getSession;
    phone.front();
    await vi.advanceTimersByTimeAsync(3000);
    expect(page.log()).toBe('ready');
    expect(page.now().generation).toBe(before.generation);
    expect(page.requestGate!.isHibernating()).toBe(false);
  });

  it('leaves a sign-in form as it is while somebody fetches a code from their mail', async () => {
    const phone = createAppDouble();
    const page = await openPage({ phone });
    const away = async () => {
      const { phase, generation } = page.now();
      page.log();
      phone.back();
      await settle();
      phone.front();
      await settle();
      expect(page.log()).toBe(phase);
      expect(page.now().generation).toBe(generation);
      return phase;
    };
    expect(await away()).toBe('anonymous');
    await page.runtime.verifyEmail('a@b.it', '123456', 'recovery');
    await settle();
    expect(await away()).toBe('recovery');
  });

  it('ends a session only when its account is refused as well as a call', async () => {
    const { backend, ...page } = await openPage({ backend: signedIn(), phone: createAppDouble() });
    const { generation } = page.now();
    page.log();
    attachRequestGate(backend.client, page.requestGate!);
    const caller = createBackendCaller(backend.client);
    const call = () => caller.rpc('get_thing').catch(() => {});
    const { answer } = backend;
    const outage = () => Promise.reject(Object.assign(new Error(), { status: 500 }));
    for (const [turn, readAccount] of [answer, outage].entries()) {
      backend.answer = (name) => (name === 'get_thing' ? gone() : readAccount(name));
      // As many as the pictures that somebody scrolls to.
      for (let screen = 0; screen < 5; screen += 1) {
        await Promise.all([call(), call(), call()]);
        await settle();
      }
      expect([page.log(), page.now().generation]).toEqual(['', generation]);
      expect(accountReads(backend)).toBe(2 * turn + 2);
      await vi.advanceTimersByTimeAsync(10_000);
      expect(accountReads(backend)).toBe(2 * turn + 3);
    }
    expect(page.retired).toEqual([]);

    backend.answer = gone;
    await call();
    await settle();
    expect(page.now()).toMatchObject({ phase: 'error', error: { type: 'auth_required' } });
    expect(page.retired).toContain('denied');
  });

  it('renews tokens only in front, and fails openly when its state is unknown', async () => {
    const phone = createAppDouble();
    const page = await openPage({ backend: signedIn(), phone });
    phone.back();
    await settle();
    expect(page.backend.calls.filter((call) => call.endsWith('AutoRefresh'))).toEqual([
      'startAutoRefresh',
      'stopAutoRefresh',
    ]);
    for (const goOn of [phone.front, page.handle.refresh]) {
      phone.report('asleep');
      await settle();
      expect(page.now()).toMatchObject({ phase: 'error', error: { type: 'unknown' } });
      void goOn();
      await settle();
      expect(page.now().phase).toBe('ready');
    }
  });
});

describe("an owner's view", () => {
  const view = { accountId: 'anna', contextId: 'w1' };

  it('may be parked on the web, and only the phone spares its new read', async () => {
    for (const phone of [undefined, createAppDouble()]) {
      const page = await openPage({ backend: signedIn(), phone });
      const release = page.runtime.retainOwnerView({
        ...view,
        authGeneration: page.now().generation,
        contextType: 'worker',
        role: 'owner',
        allowRouteParking: true,
        canRetain: () => true,
        revalidate: () => undefined,
      });
      const { canRetainOwnerRefresh, deferOwnerForegroundRefresh } = page.runtime;
      expect(canRetainOwnerRefresh({ ...view, forRouteParking: true })).toBe(true);
      expect(canRetainOwnerRefresh({ ...view, contextId: 'w2', forRouteParking: true })).toBe(
        false,
      );
      expect(canRetainOwnerRefresh(view)).toBe(phone !== undefined);
      expect(deferOwnerForegroundRefresh(view)).toBe(phone !== undefined);
      expect(deferOwnerForegroundRefresh({ ...view, reason: 'online' })).toBe(false);
      release();
      expect(canRetainOwnerRefresh({ ...view, forRouteParking: true })).toBe(false);
    }
  });
});
