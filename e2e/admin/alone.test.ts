/*
 * Turns an account without a profile into an administrator, moderates a post, and goes back step
 * by step to the profile wizard, which must still be waiting.
 */
import { expect, press, test } from '../harness/index.ts';

test('an administrator without any profile has the administration, and nothing else', async ({
  world,
}) => {
  const page = await world.visit({ as: 'nuovo', path: '/AdminDashboard' });
  const wizard = page.getByRole('radio', { name: 'Azienda' });
  await wizard.waitFor();
  // The role changes behind the open page, so the full load that follows is what brings it in.
  world.backend.db.run("UPDATE auth_account SET role = 'admin' WHERE email = 'nuovo@example.com'");
  await page.goto('/Annunci');
  await page.getByRole('link', { name: 'Amministrazione' }).click();
  await page.getByRole('link', { name: 'Moderazione Post' }).click();
  await press(page, 'Rifiuta');
  await page.getByLabel('Motivo della decisione').selectOption({ label: 'Spam' });
  await press(page, 'Conferma decisione');
  await expect(page.getByText('Nessun elemento da moderare.')).toBeVisible();
  // The titles are in the order of the way back: moderation first, then the administration page
  // that led to it.
  for (const title of ['Moderazione Post', 'Amministrazione']) {
    await expect(page.getByRole('heading', { name: title, level: 1 })).toBeVisible();
    await press(page, 'Torna alla schermata precedente');
  }
  await expect(wizard).toBeVisible();
});
