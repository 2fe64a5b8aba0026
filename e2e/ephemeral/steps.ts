import { expect, type Page } from '../harness/index.ts';

export const storyViewer = (page: Page) => page.getByRole('dialog', { name: 'Stories' });
export const reelViewer = (page: Page) => page.getByRole('dialog', { name: 'Flash Reel' });

/** After a reload the strips of the last visit lie over the live ones for a moment. */
const live = (page: Page) => page.locator(':not([data-cached-strips] *)');

export const bubble = (page: Page, name: string | RegExp) =>
  page.locator('[data-stories-section]:visible').getByRole('button', { name }).and(live(page));
export const ring = (page: Page, name: string | RegExp) => bubble(page, name).locator('.ql-ring');

export const reelCard = (page: Page, title: RegExp) =>
  page
    .getByRole('region', { name: 'Flash Reel' })
    .getByRole('button', { name: title })
    .and(live(page));

/** The Reel in view; the others are hidden from assistive technology. */
export const currentReel = (page: Page) => reelViewer(page).getByRole('article');

/** A swipe has ended. While a Reel still glides, a press on it may scroll the list elsewhere. */
export const waitForRest = (page: Page) =>
  expect.poll(() => currentReel(page).evaluate((reel) => reel.getBoundingClientRect().top)).toBe(0);

/** Opens an author's stories and pauses them, so that a slow machine misses none. */
export async function openPaused(page: Page, name: string | RegExp): Promise<void> {
  await bubble(page, name).click();
  await expect(storyViewer(page)).toBeFocused();
  await page.keyboard.press('Space');
}

export const videoState = (page: Page) =>
  page.evaluate(() => {
    const video = document.querySelector<HTMLVideoElement>('[role=dialog] video');
    if (!video || video.paused || video.currentTime === 0) return 'still';
    return video.muted ? 'muted' : 'aloud';
  });
