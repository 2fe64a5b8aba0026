import { beforeEach, expect, it, vi } from 'vitest';
import { openVisitedBrowser } from '#storage/presentation/presentation.fixtures.ts';

const claims = btoa(JSON.stringify({ session_id: '0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11' }));

vi.mock('#core/buildEnvironment.ts', () => ({ buildEnvironment: { SUPABASE_PROJECT_REF: 'ref' } }));

beforeEach(() => {
  const session = {
    access_token: `x.${claims}.x`,
    expires_at: Date.now() / 1000 + 60,
    user: { id: 'giulia' },
  };
  localStorage.setItem('sb-ref-auth-token', JSON.stringify(session));
});

async function start(path: string) {
  history.replaceState(null, '', path);
  const { paintSavedPage } = await import('./paintSavedPage.ts');
  const store = await paintSavedPage();
  return { store, shown: document.querySelector('[data-cached-primary-page]')?.textContent };
}

it('paints the saved page of the address and hands on the store that it opened', async () => {
  await openVisitedBrowser();
  const { store, shown } = await start('/Home');
  expect(store?.supported).toBe(true);
  expect(shown).toContain('Post 1');
  const { currentEarlyPage } = await import('#storage/presentation/earlyPage.ts');
  await store!.purgeAccount({ provider: 'supabase', projectId: 'ref', accountId: 'giulia' });
  expect(document.querySelector('[data-cached-primary-page]')).toBeNull();
  expect(currentEarlyPage()).toBeNull();
});

it('opens nothing for an address without a saved page, nor for somebody who is signed out', async () => {
  await openVisitedBrowser();
  expect(await start('/Aiuto')).toEqual({});
  localStorage.clear();
  expect(await start('/Home')).toEqual({});
});
