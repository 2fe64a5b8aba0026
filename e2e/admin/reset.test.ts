/*
 * Takes an account reset through its stages as an administrator, with a lost reply and a reload in
 * between, and watches the affected person from a second page. It checks that somebody else's
 * messages survive and that the person can still sign in afterwards.
 */
import type { Page } from '@playwright/test';
import { demoAccountId } from '../../local-backend/seed/people.ts';
import { expect, loseReply, press, test } from '../harness/index.ts';

async function look(page: Page, login: string) {
  await page.getByLabel('ID dell’account', { exact: true }).fill(demoAccountId(login));
  await press(page, 'Mostra cosa verrà eliminato');
}

test('a reset that was left halfway is taken up again, and keeps the sign-in', async ({
  world,
}) => {
  const { db } = world.backend;
  const { context_id } = world.as('marco').acting;
  // A function, so that the query runs again after the reset. It reads Marco's messages, not
  // Sara's.
  const messages = () => db.all('SELECT id FROM chat_message WHERE author_id = ?', context_id);
  const before = messages();
  const page = await world.visit({ as: 'admin', path: '/AdminAccountReset' });
  await look(page, 'giulia');
  // An account with a company profile is refused, and the form has to be cleared before the next
  // ID.
  await expect(page.getByRole('alert')).toContainText('ha un profilo aziendale');
  await press(page, 'Nuova verifica');

  await look(page, 'sara');
  await page.getByLabel('Ripeti l’ID dell’account').fill(demoAccountId('sara'));
  await page.getByLabel('Scrivi RESET COMPLETO').fill('RESET COMPLETO');
  await loseReply(page, 'manage_admin_account_reset');
  await press(page, 'Conferma il piano di reset');
  await press(page, 'Verifica il risultato');
  await expect(page.getByRole('heading', { name: 'Piano confermato' })).toBeVisible();

  // Opened between the confirmed plan and the deletion, when Sara already meets the
  // administrator's notice.
  const sara = await world.visit({ as: 'sara', path: null });
  await sara.goto('/Home');
  await expect(sara.getByRole('heading', { name: /^Un amministratore/ })).toBeVisible();

  // Throws away what the page knew, so the procedure has to be found again by the account's ID.
  await page.reload();
  await look(page, 'sara');
  await press(page, 'Riprendi la procedura esistente');
  await press(page, 'Elimina i dati e completa il reset');
  await expect(page.getByRole('heading', { name: 'Reset completato' })).toBeVisible();
  expect(messages()).toEqual(before);

  // Every session was closed with the profile.
  await press(sara, 'Verifica stato');
  await expect(sara.getByRole('heading', { name: 'Accedi' })).toBeVisible();
  const again = await world.visit({ as: 'sara', path: null });
  await again.goto('/Home');
  await expect(again.getByRole('heading', { name: /Benvenuto su/ })).toBeVisible();
});
