/*
 * Steps shared by the tests of the story creator. Those that change the page end by waiting for
 * its new state, so a test can go on at once.
 */
import { join } from 'node:path';
import { expect, type Page, press } from '../harness/index.ts';

export const stage = (page: Page) => page.locator('[data-story-stage]');

export async function pickMedia(page: Page, name: string): Promise<void> {
  const file = join(import.meta.dirname, '../../local-backend/seed/stories/media', name);
  await page.locator('.ql-creator-shell input[type=file]').setInputFiles(file);
  await expect(stage(page)).toBeVisible();
}

/** Leaves the text editor open. */
export async function typeText(page: Page, text: string): Promise<void> {
  await press(page, 'Testo');
  // insertText goes to whatever has the focus, so typing earlier would lose the text.
  await expect(page.getByPlaceholder('Scrivi qualcosa...')).toBeFocused();
  await page.keyboard.insertText(text);
}

export async function resumeLatestDraft(page: Page): Promise<void> {
  await press(page, 'Bozza');
  await press(page, 'Riprendi ora');
  await expect(stage(page)).toBeVisible();
}

/**
 * An audio element counts as playing while it is not paused, wherever it stands in the document.
 */
export const isMusicPlaying = (page: Page) =>
  page.evaluate(() => [...document.querySelectorAll('audio')].some((audio) => !audio.paused));
