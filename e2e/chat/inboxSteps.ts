/*
 * Finds the inbox row that holds the button for opening the conversation with the given name.
 */
import type { Page } from '@playwright/test';

export const rowOf = (page: Page, name: string) =>
  page
    .getByRole('listitem')
    .filter({ has: page.getByRole('button', { name: `Apri conversazione con ${name}` }) });
