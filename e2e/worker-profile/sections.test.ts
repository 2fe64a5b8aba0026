/*
 * Visits one worker's profile as another person and checks what such a visitor gets on two tabs.
 * It then opens a preview and makes the portfolio private behind the open page, so the dialog has
 * to close while the rest of the tab stays.
 */
import { expect, test } from '../harness/index.ts';
import { changeWorker, profileOf } from './visit.ts';

test('a visitor reads the CV but no reviews, and a preview goes with its section', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', path: profileOf(world, 'giulia') });
  const section = (name: string) => page.getByRole('region', { name, exact: true });
  await expect(section('Competenze')).toContainText('anni di esperienza');
  const mail = section('Contatti professionali').getByRole('link', { name: /^Mail/ });
  await expect(mail).toHaveAttribute('href', /^mailto:.+@/);
  await expect(page.getByRole('button', { name: 'Modifica' })).toHaveCount(0);

  await page.getByRole('tab', { name: 'Esperienza' }).click();
  await expect(section('Esperienze')).toBeVisible();
  await expect(section('Recensioni')).toHaveCount(0);
  await page.getByRole('button', { name: 'Apri anteprima' }).first().click();
  await expect(page.getByRole('dialog').locator('img')).toBeVisible();
  // The page is not loaded again here: it learns of this only through the announcement.
  changeWorker(world, 'giulia', { visibility: { portfolio: 'private' } });
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(section('Esperienze')).toBeVisible();
  await expect(section('Portfolio')).toHaveCount(0);
});
