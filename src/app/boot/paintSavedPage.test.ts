import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { currentEarlyPage } from '#storage/presentation/earlyPage.ts';
import { openVisitedBrowser } from '#storage/presentation/presentation.fixtures.ts';
import {
  buildHubSnapshot,
  buildMessagesSnapshot,
  buildOwnerProfileSnapshot,
  buildWorkFrame,
} from '#storage/snapshots/screenSnapshots.ts';
import { conversation, ownProfile, workAnswer } from '#storage/snapshots/snapshots.fixtures.ts';
import { loadCachedView } from './cachedViews.ts';

const claims = btoa(JSON.stringify({ session_id: '0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11' }));

vi.mock('#core/release/buildEnvironment.ts', () => ({
  buildEnvironment: { SUPABASE_PROJECT_REF: 'ref' },
}));

vi.mock('./firstReads.ts');

// Compiled on demand, the views would use up the time that a start waits for its saved page.
beforeAll(async () => {
  await import('#storage/presentation/paintEarlyPage.tsx');
  await Promise.all(['home', 'messages', 'work', 'profile-owner'].map(loadCachedView));
}, 60_000);

beforeEach(() => {
  fakeScreen();
  const session = {
    access_token: `x.${claims}.x`,
    expires_at: Date.now() / 1000 + 60,
    user: { id: 'giulia' },
  };
  localStorage.setItem('sb-ref-auth-token', JSON.stringify(session));
  return () => currentEarlyPage()?.close();
});

const shownText = () => document.querySelector('[data-cached-primary-page]')?.textContent;

async function start(path: string) {
  history.replaceState(null, '', path);
  const { paintSavedPage } = await import('./paintSavedPage.ts');
  const store = await paintSavedPage();
  return { store, shown: shownText() };
}

it('paints the saved page of the address and hands on the store that it opened', async () => {
  await openVisitedBrowser();
  const { store, shown } = await start('/Home');
  expect(store?.supported).toBe(true);
  expect(shown).toContain('Post 1');
  await store!.purgeAccount({ provider: 'supabase', projectId: 'ref', accountId: 'giulia' });
  expect(shownText()).toBeUndefined();
  expect(currentEarlyPage()).toBeNull();
});

it('opens nothing for an address without a saved page, nor for somebody who is signed out', async () => {
  await openVisitedBrowser();
  expect(await start('/Aiuto')).toEqual({});
  localStorage.clear();
  expect(await start('/Home')).toEqual({});
});

const messages = buildMessagesSnapshot({
  inventory_complete: true,
  conversations: [conversation],
});
const profile = buildOwnerProfileSnapshot('worker', ownProfile);
const frame = buildWorkFrame(['search', 'explore', 'opportunities'], workAnswer);
it.each([
  ['/Messaggi', 'messages', 'main', messages, 'Edilnord'],
  ['/ProfiloLavoratore', 'profile-owner', 'worker', profile, 'Falegname'],
  ['/ProfiloLavoratore?workerId=g1', 'profile-preview-owner', 'worker', profile, 'Falegname'],
  ['/Lavoro', 'work', 'main', buildHubSnapshot('work', workAnswer, { frame }), 'Restauro'],
])('paints %s once its live page was saved', async (address, domain, key, copy, text) => {
  const { see } = await openVisitedBrowser();
  await see({ domain, key }, copy!);
  expect((await start(address)).shown).toContain(text);
});

it('paints nothing for somebody who signs out in another tab meanwhile', async () => {
  await openVisitedBrowser();
  vi.spyOn(Image.prototype, 'decode').mockImplementation(async () => localStorage.clear());
  const { store, shown } = await start('/Home');
  expect([store?.supported, shown]).toEqual([true, undefined]);
});

it('does not cover an application that did not wait for it', async () => {
  await openVisitedBrowser();
  const decoded = Promise.withResolvers<void>();
  const decode = vi.spyOn(Image.prototype, 'decode').mockReturnValue(decoded.promise);
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const started = start('/Home');
  await vi.waitFor(() => expect(decode).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  expect(await started).toEqual({});
  decoded.resolve();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(shownText()).toBeUndefined();
});
