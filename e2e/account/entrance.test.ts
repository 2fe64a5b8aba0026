/*
 * Checks where somebody lands who opens an address: a visitor, a member, a member with a cold
 * start or one whose profiles cannot be read. The locators at the top tell the views apart, as the
 * link to discover the app shows only outside and the content element marks the application.
 * Routes are intercepted to break single calls, and lifted again to see whether the page recovers.
 */
import { actAs, desktop, expect, type Page, test } from '../harness/index.ts';

const application = (page: Page) => page.locator('#quillorant-content');
const outside = (page: Page) => page.getByRole('link', { name: 'Scopri l’app' });
/**
 * This gives a locator and not an answer, so it has to be awaited or counted.
 */
const isMissing = (page: Page) => page.getByRole('heading', { name: 'Profilo non disponibile' });

test.describe('a shared link', () => {
  test('finds people and companies, whoever opens it', async ({ world }) => {
    const [visitor, member] = await Promise.all([
      world.visit({ path: '/favicon.svg' }),
      world.visit({ as: 'giulia' }),
    ]);
    // The addresses vary on purpose: capitals and a slash at the end, a company, and a longer form
    // for a person.
    for (const path of ['/@Marco.Bellandi/', '/azienda/@ferrerolegno', '/profile/@saraconti']) {
      await visitor.goto(path);
      await outside(visitor).waitFor();
      // The notice of a missing profile can come only after loading, so its absence means nothing
      // before that.
      await visitor.getByText('Caricamento profilo…').waitFor({ state: 'detached' });
      await expect(isMissing(visitor)).toHaveCount(0);
      await member.goto(path);
      await application(member).getByRole('heading').first().waitFor();
      await expect(isMissing(member)).toHaveCount(0);
      await expect(outside(member)).toHaveCount(0);
    }
    // A person is no company.
    for (const page of [visitor, member]) {
      await page.goto('/azienda/@marco.bellandi');
      await isMissing(page).waitFor();
    }
  });

  test('tells a missing profile from a backend that does not answer', async ({ world }) => {
    const page = await world.visit({ path: '/@nessuno' });
    await isMissing(page).waitFor();

    // An aborted request is no answer at all, which must not be told as a profile that does not
    // exist.
    await page.route('**/rpc/resolve_public_alias', (route) => route.abort());
    await page.goto('/@giulia.ferrero');
    const failed = page.getByRole('heading', { name: 'Profilo non caricato' });
    await failed.waitFor();
    await page.unroute('**/rpc/resolve_public_alias');
    await page.getByRole('button', { name: 'Riprova profilo' }).click();
    await failed.waitFor({ state: 'detached' });
    await expect(outside(page)).toBeVisible();
  });
});

test('opens a notification’s link on a cold start, and the way back leads into the application', async ({
  world,
}) => {
  const path = '/Network?view=received';
  const page = await world.visit({ as: 'giulia', path });
  await application(page).getByRole('heading').first().waitFor();
  const { pathname, search } = new URL(page.url());
  // The query has to survive the start too, since it picks the view that the notification meant.
  expect(pathname + search).toBe(path);
  // After a cold start there is no earlier screen of the application to return to, so this button
  // has to lead to Home.
  await page.getByRole('button', { name: 'Torna alla schermata precedente' }).click();
  await page.waitForURL('**/Home');
  await page.getByRole('article').first().waitFor();
});

test('gets over profiles that could not be read', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Aiuto' });
  const contexts = '**/rpc/get_context_bootstrap';
  // The call succeeds but carries none of the expected fields, which has to count as a failure and
  // not as a person without profiles.
  await page.route(contexts, (route) => route.fulfill({ json: {} }));
  await page.reload();
  await page.getByText('Impossibile verificare i profili.').waitFor();
  await page.unroute(contexts);
  await page.getByRole('button', { name: 'Riprova' }).click();
  await application(page).waitFor();
  await expect(page).toHaveURL('/Aiuto');
});

test('acts through a company until told otherwise', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', size: desktop });
  await actAs(page, 'Ferrero Legno');
  // The choice has to outlast the page, not just the current view.
  await page.reload();
  const chosen = page.getByLabel('Profilo attivo').locator('option:checked');
  await expect(chosen).toHaveText('Ferrero Legno');
});
