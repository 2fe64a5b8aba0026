import { actAs, navigate, type Page, press } from '../harness/index.ts';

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

/** The agenda of another profile takes the place of this one, with its draft and its command. */
export async function visitOtherProfile(page: Page): Promise<void> {
  await navigate(page, '/Home');
  await actAs(page, 'Ferrero Legno');
  await actAs(page, 'Giulia Ferrero');
  await navigate(page, path);
}
