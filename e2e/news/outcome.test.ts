/*
 * Publishes a news item whose reply gets lost, and checks that the warning about it can be seen
 * from where the button was pressed.
 */
import { expect, loseReply, test } from '../harness/index.ts';

test('an unconfirmed publication is seen from the end of the form', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path: '/News' });
  await page.getByRole('button', { name: 'Pubblica una notizia' }).click();
  const field = (name: string) => page.getByRole('textbox', { name });
  await field('Titolo').fill('Vendemmia, turni più corti');
  await field('Link HTTPS alla fonte').fill('https://www.example.org/vendemmia');
  await field('Nome della fonte').fill('Il Corriere dei Campi');
  await field('Riassunto').fill('Si comincia all’alba.');
  await page.getByLabel('Data e ora della notizia').fill('2026-03-01T10:00');
  await page.getByRole('combobox', { name: 'Argomento' }).selectOption('Sindacati');
  await page.getByRole('checkbox').check();
  const publish = page.getByRole('button', { name: 'Pubblica per tutti gli utenti' });
  // The button stands in the middle of the screen, so a message at the top of a long form could be
  // out of sight.
  await publish.evaluate((button) => button.scrollIntoView({ block: 'center' }));
  // Reading the list uses the same call, so the loss is arranged just before publishing and not
  // when the page opens.
  await loseReply(page, 'manage_news');
  await publish.click();
  await expect(page.getByText('La pubblicazione non è confermata.')).toBeInViewport({ ratio: 1 });
});
