/*
 * Follows news from the form of the administrator to the list of a reader, then the list itself
 * through a failed call, a call without an answer and a lost connection. The second test keeps one
 * page throughout, and each step starts from the alert that the step before has left.
 */
import { expect, failCall, hangCall, setOffline, test } from '../harness/index.ts';

test('the editorial team publishes news, and everybody reads them', async ({ world }) => {
  const editor = await world.visit({ as: 'admin', path: '/News' });
  await editor.getByRole('button', { name: 'Pubblica una notizia' }).click();
  const field = (name: string) => editor.getByRole('textbox', { name });
  await field('Titolo').fill('Stagionali, firmato il nuovo accordo');
  await field('Link HTTPS alla fonte').fill('https://www.example.org/stagionali');
  await field('Nome della fonte').fill('Il Corriere dei Campi');
  await field('Riassunto').fill('Paga minima più alta e alloggi controllati.');
  await editor.getByLabel('Data e ora della notizia').fill('2026-03-01T10:00');
  await editor.getByRole('combobox', { name: 'Argomento' }).selectOption('Sindacati');
  await editor.getByRole('checkbox').check();
  await editor.getByRole('button', { name: 'Pubblica per tutti gli utenti' }).click();
  await editor.getByRole('button', { name: 'Rimuovi dall’elenco' }).first().waitFor();

  const reader = await world.visit({ as: 'sara', path: '/News?cats=sindacati' });
  await reader.getByRole('heading', { name: 'Stagionali, firmato il nuovo accordo' }).waitFor();
  // The reader sees the same item as the editor, without the button that removes it.
  await expect(reader.getByRole('button', { name: 'Rimuovi dall’elenco' })).toHaveCount(0);
  // With as many "Sindacati" lines as articles, the filter in the address has let no other topic
  // through: three articles need three such lines.
  expect(await reader.getByText(/^Sindacati · /).count()).toBe(
    await reader.getByRole('article').count(),
  );
});

test('news that never came say so while they are asked for again, and offline', async ({
  world,
}) => {
  // The page is opened without an address, so that the failure is in place before the first read
  // of the news.
  const page = await world.visit({ as: 'sara', path: null });
  const repair = await failCall(page, 'manage_news');
  await page.goto('/News');
  const alert = page.getByRole('alert');
  await expect(alert).toContainText('Non è stato possibile caricare le notizie.');
  await repair();

  const answer = await hangCall(page, 'manage_news');
  const retry = alert.getByRole('button', { name: 'Aggiorna notizie' });
  await retry.click();
  await expect(retry).toHaveAttribute('aria-busy', 'true');
  // Online, the page would ask once more by itself after it has given up, which takes eight seconds.
  await setOffline(page);
  // The button has to come to rest although no answer has arrived; the held one is let go
  // afterwards.
  await expect(retry).not.toHaveAttribute('aria-busy', 'true', { timeout: 60_000 });
  await answer();
  await retry.click();
  await expect(alert).toContainText('Sei offline.');
  await setOffline(page, false);
  // Nobody presses the button again: being online is enough for the news to come.
  await expect(page.getByRole('article').first()).toBeVisible();
  await expect(alert).toHaveCount(0);
});
