import { type Page, press } from '../harness/index.ts';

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
