/*
 * Job suggestions as a worker meets them: reading the reason, showing interest, filtering by path
 * and applying. Luca opens one known suggestion in both tests. The first also puts the page
 * through a lost reply and a dropped connection, where it has to reread or fall back on a saved
 * copy.
 */
import { dropCall, expect, loseReply, press, test } from '../harness/index.ts';

const suggestion = 'Apri suggerimento: Aiuto montatore per lo stand in fiera';

test('a worker reads why a job is suggested, and their interest counts once', async ({ world }) => {
  const page = await world.visit({ as: 'luca', path: '/SmartMatches' });
  await press(page, suggestion);
  await expect(page.getByText('Competenze affini all’annuncio')).toBeVisible();
  await loseReply(page, 'manage_instant_matches');
  await press(page, 'Esprimi interesse');
  await expect(page.getByText('Risposta non verificata.')).toBeVisible();
  // Reads the suggestion again instead of sending the interest anew, and finds it already
  // recorded.
  await press(page, 'Rileggi suggerimento');
  await expect(page.getByText('Il tuo interesse è registrato.')).toBeVisible();
  await press(page, 'Chiudi');
  const card = page.getByRole('button', { name: suggestion });
  await expect(card).toContainText('Interesse del lavoratore');

  await page.getByLabel('Percorso').selectOption('Carriera');
  // Waits for the filtered page, so the card is missing because of the filter and not because of
  // loading.
  await expect(page.getByText(/in questa pagina · pagina 1/)).toBeVisible();
  await expect(card).toBeHidden();
  // Calls fail from here until `repair()` is called, so the return to the full list has to come
  // from the saved copy.
  const repair = await dropCall(page, 'manage_instant_matches');
  await page.getByLabel('Percorso').selectOption('Tutti');
  await expect(page.getByText('La copia salvata resta in sola lettura.')).toBeVisible();
  // Looks for the text and not for the button, since the saved copy can only be read.
  await expect(page.getByText('Aiuto montatore per lo stand in fiera')).toBeVisible();
  await repair();
  await press(page, 'Verifica dati aggiornati');
  await expect(card).toBeVisible();
});

test('an application from a suggestion starts the proposal', async ({ world }) => {
  const page = await world.visit({ as: 'luca', path: '/SmartMatches' });
  await press(page, suggestion);
  await press(page, 'Invia candidatura');
  await expect(page.getByRole('button', { name: 'Apri candidatura' })).toBeVisible();
  await press(page, 'Chiudi');
  // The card in the list must show the new state after the dialog is closed, without a reload.
  await expect(page.getByRole('button', { name: suggestion })).toContainText('Proposta avviata');
});
