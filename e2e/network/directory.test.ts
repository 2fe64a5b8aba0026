/*
 * Tests of the public search and of what survives around it: going back from a profile, looking at
 * another tab, a lost network and a refusal. They run as Giulia and start from the search page.
 * Results that are current and results kept from earlier are looked for in different places,
 * because the latter sit in an inert section.
 */
import {
  expect,
  failCall,
  navigate,
  press,
  setHidden,
  setOffline,
  test,
} from '../harness/index.ts';
import { relation, rowOf } from './steps.ts';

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
  // The results are there again after going back, without a new search.
  await expect(page.getByRole('button', { name: 'Aziende (1)' })).toBeVisible();

  await field.fill('ferrerolegno');
  // Changed words alone put the opening prompt in place of the old results; new ones come only
  // with the press below.
  await expect(page.getByText('Trova persone e aziende')).toBeVisible();
  await press(page, 'Cerca');
  await expect(page.getByRole('button', { name: 'Aziende (0)' })).toBeVisible();
});

test('a look at another tab leaves the search, its results and the network’s view as they were', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Cerca' });
  // Hides the page and shows it again without a reload, which is when a page may refresh itself
  // and lose what was typed or chosen.
  const lookElsewhere = async () => {
    await setHidden(page);
    await setHidden(page, false);
  };
  const field = page.getByRole('searchbox', { name: 'Ricerca' });
  await field.fill('napoli');
  await field.press('Enter');
  await press(page, 'Aziende (1)');
  await lookElsewhere();
  await expect(field).toHaveValue('napoli');
  await expect(page.getByRole('button', { name: 'Aziende (1)' })).toHaveAttribute(
    'aria-pressed',
    'true',
  );

  await navigate(page, '/Network');
  await relation(page, 'Inviate').click();
  const search = page.getByLabel('Cerca nella tua rete');
  await search.fill('Nadia');
  await lookElsewhere();
  await expect(search).toHaveValue('Nadia');
  // `fill` left the focus in this field, and a refresh that rebuilt the view would have dropped
  // it.
  await expect(search).toBeFocused();
  await expect(relation(page, 'Inviate')).toHaveAttribute('aria-pressed', 'true');
});

test('offline the earlier results stay to be read, and a refusal removes them', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Cerca' });
  // Matches only while the section is inert, so the earlier results can be read but not used.
  const earlier = page.locator('section[inert][aria-label="Risultati precedenti"]');
  await press(page, 'Cerca');
  await expect(rowOf(page, 'Sara Conti')).toBeVisible();
  await expect(earlier).toBeHidden();

  await setOffline(page);
  await press(page, 'Cerca');
  await expect(page.getByText('Ricerca non disponibile')).toBeInViewport();
  await expect(earlier).toContainText('Sara Conti');

  await setOffline(page, false);
  // They come back after a reload too, so they cannot live only in the page's memory.
  await page.reload();
  await expect(earlier).toContainText('Sara Conti');
  // A reply that refuses, unlike a missing network, means the earlier results may no longer be
  // shown.
  await failCall(page, 'search_public_identities', { status: 404, json: {} });
  await press(page, 'Cerca');
  await expect(earlier).toBeHidden();
  // Typing again must not bring back what the refusal removed.
  await page.getByRole('searchbox', { name: 'Ricerca' }).fill('x');
  await expect(earlier).toBeHidden();
});
