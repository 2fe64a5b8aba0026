import type { Page } from '@playwright/test';
import { actAs, navigate } from '../harness/index.ts';

/** From anywhere to the page of a company that the person works for. */
export async function manage(page: Page, company = 'Ferrero Legno'): Promise<void> {
  await actAs(page, company);
  await navigate(page, '/GestioneAzienda');
}

/** Presses a tile of the management area and gives the sheet that it opens. */
export async function openSection(page: Page, tile: string, title: string) {
  await page.getByRole('button', { name: tile, exact: true }).click();
  const sheet = page.getByRole('dialog', { name: title });
  const button = (name: string) => sheet.getByRole('button', { name, exact: true });
  return { sheet, button };
}

export const chooseInMenu = (page: Page, name: string) =>
  page.getByRole('menuitem', { name }).click();
