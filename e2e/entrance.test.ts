/*
 * Checks the ways into the application: shared profile links, a notification's link, a start with
 * unreadable profiles and a reload after switching to a company. The tests share one world, and a
 * visit without a name stands for somebody who is not signed in. Network faults are set with
 * page.route and lifted before 'Riprova', so the retry meets a backend that answers.
 */
import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { desktop, openWorld } from './harness.ts';

const world = openWorld();
const application = (page: Page) => page.locator('#quillorant-content');
const outside = (page: Page) => page.getByRole('link', { name: 'Scopri l’app' });
const isMissing = (page: Page) => page.getByRole('heading', { name: 'Profilo non disponibile' });

describe('a shared link', () => {
  it('finds people and companies, whoever opens it', async () => {
    // The visitor starts on a bare image, because the addresses under test are opened in the loop.
    const [visitor, member] = await Promise.all([
      world.visit({ path: '/favicon.svg' }),
      world.visit({ as: 'giulia' }),
    ]);
    // Covers capitals, a dot and a closing slash, and both a person and a company.
    for (const path of ['/@Marco.Bellandi/', '/azienda/@ferrerolegno', '/profile/@saraconti']) {
      await visitor.goto(path);
      await outside(visitor).waitFor();
      // While the profile is loading, the heading for a missing one is absent too, so counting it
      // earlier would prove nothing.
      await visitor.getByText('Caricamento profilo…').waitFor({ state: 'detached' });
      expect(await isMissing(visitor).count()).toBe(0);
      await member.goto(path);
      await application(member).getByRole('heading').first().waitFor();
      expect(await isMissing(member).count()).toBe(0);
      // The invitation to the app marks the page for outsiders; a member must get the profile
      // inside the application.
      expect(await outside(member).count()).toBe(0);
    }
    // A person is no company.
    for (const page of [visitor, member]) {
      await page.goto('/azienda/@marco.bellandi');
      await isMissing(page).waitFor();
    }
  });

  it('tells a missing profile from a backend that does not answer', async () => {
    const page = await world.visit({ path: '/@nessuno' });
    await isMissing(page).waitFor();

    await page.route('**/rpc/resolve_public_alias', (route) => route.abort());
    await page.goto('/@giulia.ferrero');
    // An aborted call must not be reported as a missing profile: this heading differs and comes
    // with a way to retry.
    const failed = page.getByRole('heading', { name: 'Profilo non caricato' });
    await failed.waitFor();
    await page.unroute('**/rpc/resolve_public_alias');
    await page.getByRole('button', { name: 'Riprova profilo' }).click();
    await failed.waitFor({ state: 'detached' });
    expect(await outside(page).isVisible()).toBe(true);
  });
});

it('opens a notification’s link on a cold start, and the way back leads into the application', async () => {
  const path = '/Network?view=received';
  const page = await world.visit({ as: 'giulia', path });
  await application(page).getByRole('heading').first().waitFor();
  const { pathname, search } = new URL(page.url());
  expect(pathname + search).toBe(path);
  // The link was the first page opened, so there is no earlier one to return to and Home takes its
  // place.
  await page.getByRole('button', { name: 'Torna alla schermata precedente' }).click();
  await page.waitForURL('**/Home');
  await page.getByRole('article').first().waitFor();
});

it('gets over profiles that could not be read', async () => {
  const page = await world.visit({ as: 'giulia', path: '/Aiuto' });
  const contexts = '**/rpc/get_context_bootstrap';
  // The call succeeds but holds no profiles, which is a different case from a failed connection.
  await page.route(contexts, (route) => route.fulfill({ json: {} }));
  await page.reload();
  await page.getByText('Impossibile verificare i profili.').waitFor();
  await page.unroute(contexts);
  await page.getByRole('button', { name: 'Riprova' }).click();
  await application(page).waitFor();
  expect(new URL(page.url()).pathname).toBe('/Aiuto');
});

it('acts through a company until told otherwise', async () => {
  const page = await world.visit({ as: 'giulia', size: desktop });
  const profile = page.getByLabel('Profilo attivo');
  // The reload has to wait for this response, or it could overtake the switch. Listening starts
  // before the choice is made.
  const switched = page.waitForResponse('**/rpc/get_context_bootstrap');
  await profile.selectOption({ label: 'Ferrero Legno' });
  await switched;
  await page.reload();
  await profile.waitFor();
  expect(await profile.locator('option:checked').textContent()).toBe('Ferrero Legno');
});
