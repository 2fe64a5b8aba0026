/*
 * Drives the worker's own profile page: a tool is opened from the management region, and its
 * buttons are then sought inside the dialog, not on the page behind it.
 */
import type { Page } from '@playwright/test';

export const ownProfile = '/ProfiloLavoratore';

export const sheet = (page: Page) => page.getByRole('dialog');

export const openTool = (page: Page, name: string) =>
  page
    .getByRole('region', { name: 'Gestisci il profilo' })
    .getByRole('button', { name, exact: true })
    .click();

export const chooseSection = (page: Page, label: string) =>
  page.getByRole('combobox', { name: /^Cambia sezione/ }).selectOption({ label });

export const sheetButton = (page: Page, name: string) =>
  sheet(page).getByRole('button', { name, exact: true });
