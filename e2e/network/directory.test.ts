import { expect, failCall, press, setOffline, test } from '../harness/index.ts';
import { rowOf } from './steps.ts';

test('finds others by town, opens a profile and comes back to the results', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Cerca' });
  const field = page.getByRole('searchbox', { name: 'Ricerca' });
  await field.fill('napoli');
  await field.press('Enter');
  await expect(field).toBeFocused();
  await press(page, 'Aziende (1)');
  await expect(rowOf(page, 'Forno Vesuvio')).toBeVisible();
  await page.getByRole('button', { name: 'Lavoratori' }).click();
  await rowOf(page, 'Davide Esposito').click();
  await expect(page).toHaveURL(/ProfiloLavoratore\?workerId=/);
  await page.goBack();
  await expect(page.getByRole('button', { name: 'Aziende (1)' })).toBeVisible();

  await field.fill('ferrerolegno');
  await expect(page.getByText('Trova persone e aziende')).toBeVisible();
  await press(page, 'Cerca');
  await expect(page.getByRole('button', { name: 'Aziende (0)' })).toBeVisible();
});

test('offline the earlier results stay to be read, and a refusal removes them', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Cerca' });
  const earlier = page.locator('section[inert][aria-label="Risultati precedenti"]');
  await press(page, 'Cerca');
  await expect(rowOf(page, 'Sara Conti')).toBeVisible();
  await expect(earlier).toBeHidden();

  await setOffline(page);
  await press(page, 'Cerca');
  await expect(page.getByText('Ricerca non disponibile')).toBeInViewport();
  await expect(earlier).toContainText('Sara Conti');

  await setOffline(page, false);
  await page.reload();
  await expect(earlier).toContainText('Sara Conti');
  await failCall(page, 'search_public_identities', { status: 404, json: {} });
  await press(page, 'Cerca');
  await expect(earlier).toBeHidden();
  await page.getByRole('searchbox', { name: 'Ricerca' }).fill('x');
  await expect(earlier).toBeHidden();
});
