import type { Page, Person, World } from '../harness/index.ts';

/** Opens the page of a company that the person works for. */
export const manage = (world: World, as: Person, company = 'Ferrero Legno') =>
  world.visit({ as, company, path: '/GestioneAzienda' });

/** Presses a tile of the management area and gives the sheet that it opens. */
export async function openSection(page: Page, tile: string, title: string) {
  await page.getByRole('button', { name: tile, exact: true }).click();
  const sheet = page.getByRole('dialog', { name: title });
  const button = (name: string) => sheet.getByRole('button', { name, exact: true });
  return { sheet, button };
}

export const chooseInMenu = (page: Page, name: string) =>
  page.getByRole('menuitem', { name }).click();
