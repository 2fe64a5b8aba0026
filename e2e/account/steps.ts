import { type Page, press, type World } from '../harness/index.ts';

export const type = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);

/** The first two steps towards a space, up to their last button. */
export async function describeSpace(page: Page, identity: string, name: string, city: string) {
  await page.getByRole('radio', { name: identity }).check();
  await press(page, 'Continua');
  await type(page, identity === 'Azienda' ? 'Nome azienda' : 'Nome utente', name);
  await page.getByLabel('Città', { exact: true }).fill(city.slice(0, 5));
  await page.getByRole('option', { name: city }).click();
}

/** The newest letter of the outbox, read where a person would read it. */
export async function readCode(page: Page): Promise<string> {
  const outbox = await page.context().newPage();
  await outbox.goto('/_posta');
  const code = await outbox.locator('code').first().textContent();
  await outbox.close();
  return code!;
}

/**
 * As after a sign-out on another device, or a session that was ended for its age. The next press is to meet
 * it, and not a read that the page still had to make by itself.
 */
export async function endSessions({ backend, settle }: World, name: string): Promise<void> {
  await settle();
  const { id } = backend.auth.byEmail(`${name}@example.com`)!;
  backend.db.run('DELETE FROM auth_session WHERE account_id = ?', id);
}
