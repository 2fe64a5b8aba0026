import { type Page, press } from '../harness/index.ts';

export const path = '/DisponibilitaLavoratore';

export const cardOf = (page: Page, title: string) =>
  page
    .getByRole('list', { name: 'Eventi del mese' })
    .getByRole('listitem')
    .filter({ hasText: title });

export async function addEvent(page: Page, title: string): Promise<void> {
  await press(page, 'Nuovo evento');
  await page.getByLabel('Titolo').first().fill(title);
  await press(page, 'Salva evento');
}
