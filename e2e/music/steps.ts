/*
 * Locators and steps for the music tests. They find things by role and accessible name, so a
 * change of those words in the interface has to be made here too.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, press } from '../harness/index.ts';

export const settingsPath = '/Impostazioni?tab=privacy&section=spotify';

export const panel = (page: Page) =>
  page.getByRole('region', { name: 'Collegamento e consenso Spotify' });
export const consent = (page: Page) =>
  page.getByRole('checkbox', { name: /Mostra il brano nei miei Post/ });
export const liveCard = (page: Page) => page.getByRole('region', { name: 'Ascolto Spotify' });
export const profileMusic = (page: Page) =>
  page.getByRole('region', { name: 'Spotify nel profilo' });
/**
 * Takes a locator as well as a page, so that the chips of one opened post can be told from those
 * of the feed behind it.
 */
export const chips = (place: Page | Locator) =>
  place.getByRole('link', { name: /^Apri su Spotify/ });

/**
 * Returns once the panel confirms the link, so callers may go on to the consent or navigate away
 * at once.
 */
export async function link(page: Page): Promise<void> {
  await press(page, 'Collega Spotify');
  await press(page, 'Accetta');
  await expect(panel(page)).toContainText('Autorizzazione completata.');
}

export async function shareTrack(page: Page): Promise<void> {
  await press(page, 'Aggiorna brano condiviso');
  await expect(panel(page)).toContainText('Brano condiviso per circa un minuto.');
}
