import type { Page } from '@playwright/test';

export const rowOf = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ hasText: name });

export const pressIn = (page: Page, name: string, button: string) =>
  rowOf(page, name).getByRole('button', { name: button }).click();

export const relation = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Relazioni' }).getByRole('button', { name });

export async function askToConnect(page: Page, name: string): Promise<void> {
  await page.getByText('Trovare nuovi collegamenti').click();
  await page.getByLabel('Cerca profili pubblici').fill(name);
  await page.getByRole('button', { name: 'Cerca profili' }).click();
  await page.getByRole('button', { name: `Collega ${name}` }).click();
}
