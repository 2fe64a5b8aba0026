import { describe, expect, it } from 'vitest';
import { desktop, openWorld } from './harness.ts';

const world = openWorld();

describe('a shared link', () => {
  it('tells a missing profile from a backend that does not answer', async () => {
    const page = await world.visit({ path: '/@nessuno' });
    await page.getByRole('heading', { name: 'Profilo non disponibile' }).waitFor();

    await page.route('**/rpc/resolve_public_alias', (route) => route.abort());
    await page.goto('/@Giulia.Ferrero/');
    const failed = page.getByRole('heading', { name: 'Profilo non caricato' });
    await failed.waitFor();
    await page.unroute('**/rpc/resolve_public_alias');
    await page.getByRole('button', { name: 'Riprova profilo' }).click();
    await failed.waitFor({ state: 'detached' });
    expect(await page.getByRole('link', { name: 'Scopri l’app' }).isVisible()).toBe(true);
  });

  it('opens inside the application for who is signed in', async () => {
    const page = await world.visit({ as: 'giulia', path: '/@marco.bellandi' });
    await page.locator('#quillorant-content').waitFor();
    expect(await page.getByRole('link', { name: 'Scopri l’app' }).count()).toBe(0);
  });
});

it('gets over profiles that could not be read', async () => {
  const page = await world.visit({ as: 'giulia' });
  await page.route('**/rpc/get_context_bootstrap', (route) => route.abort());
  await page.reload();
  await page.getByText('Impossibile verificare i profili.').waitFor();
  await page.unroute('**/rpc/get_context_bootstrap');
  // The saved Home may lie over the message, with a way on of its own.
  await page.getByRole('button', { name: 'Riprova' }).last().click();
  await page.locator('#quillorant-content').waitFor();
  expect(new URL(page.url()).pathname).toBe('/Home');
});

it('acts through a company until told otherwise', async () => {
  const page = await world.visit({ as: 'giulia', size: desktop });
  const profile = page.getByLabel('Profilo attivo');
  const switched = page.waitForResponse('**/rpc/get_context_bootstrap');
  await profile.selectOption({ label: 'Ferrero Legno' });
  await switched;
  await page.reload();
  await profile.waitFor();
  expect(await profile.locator('option:checked').textContent()).toBe('Ferrero Legno');
});
