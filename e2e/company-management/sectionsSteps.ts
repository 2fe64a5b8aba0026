import { openLayer, type Page, type Person, type World } from '../harness/index.ts';

/** Opens the page of a company that the person works for. */
export const manage = (world: World, as: Person, company = 'Ferrero Legno') =>
  world.visit({ as, company, path: '/GestioneAzienda' });

/** Opens a section of the management area by its tile, unless it still is, and gives its sheet. */
export async function openSection(page: Page, tile: string, title: string) {
  const sheet = page.getByRole('dialog', { name: title });
  await openLayer(sheet, page.getByRole('button', { name: tile, exact: true }));
  const button = (name: string) => sheet.getByRole('button', { name, exact: true });
  return { sheet, button };
}

export const chooseInMenu = (page: Page, name: string) =>
  page.getByRole('menuitem', { name }).click();
