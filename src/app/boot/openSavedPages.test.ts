import { beforeEach, expect, it, vi } from 'vitest';
import { savedStartOf, startPage } from '#storage/presentation/startPage.ts';
import { openVisitedBrowser } from '#storage/presentation/presentation.fixtures.ts';
import { worker } from '#storage/snapshots/snapshots.fixtures.ts';
import { startFirstReads } from './firstReads.ts';
import { findSession, openSavedPages } from './openSavedPages.ts';
import { readStartAddress } from './startAddress.ts';

const claims = btoa(JSON.stringify({ session_id: '0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11' }));

vi.mock('#core/release/buildEnvironment.ts', () => ({
  buildEnvironment: { SUPABASE_PROJECT_REF: 'ref' },
}));

vi.mock('./firstReads.ts', () => ({ startFirstReads: vi.fn(async () => {}) }));

beforeEach(() => {
  const session = {
    access_token: `x.${claims}.x`,
    expires_at: Date.now() / 1000 + 60,
    user: { id: 'giulia' },
  };
  localStorage.setItem('sb-ref-auth-token', JSON.stringify(session));
});

it('reads what was left of the address, draws nothing, and lets go of it at a sign-out', async () => {
  const { urls } = await openVisitedBrowser();
  vi.mocked(startFirstReads).mockRejectedValueOnce(new Error('offline'));
  history.replaceState(null, '', '/Home');
  const store = await openSavedPages(findSession()!, readStartAddress(location));
  expect(store?.supported).toBe(true);
  await startPage()!.cold!.start();
  expect(document.body.textContent).toBe('');
  expect(startPage()!.isAnswered).toBe(false);

  const held = savedStartOf('giulia', worker);
  expect(held?.page).toMatchObject({ kind: 'home' });
  expect([savedStartOf('marco', worker), savedStartOf('giulia', { context_id: 'e1' })]).toEqual([
    null,
    null,
  ]);
  await store!.purgeAccount({ provider: 'supabase', projectId: 'ref', accountId: 'giulia' });
  expect([savedStartOf('giulia', worker), urls.size]).toEqual([null, 0]);
});

it('reads no copy of an address that has none', () => {
  history.replaceState(null, '', '/Aiuto');
  expect(openSavedPages(findSession()!, readStartAddress(location))).toBeNull();
});

it.each([
  ['/', 'home', true, false],
  ['/Notifiche', 'notices', false, true],
  ['/Network', null, false, true],
  ['/ProfiloLavoratore', 'ownProfile', true, true],
  ['/ProfiloLavoratore?id=marco', null, true, false],
  ['/Aiuto', null, false, false],
])('knows what %s asks for', (address, firstRead, isSaved, hasCode) => {
  const page = readStartAddress(new URL(address, location.href));
  expect([page.firstRead, page.isSaved, Boolean(page.loadPage)]).toEqual([
    firstRead,
    isSaved,
    hasCode,
  ]);
});
