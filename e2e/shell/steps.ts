import { type Page, swipe } from '../harness/index.ts';

/** From the left edge, as an iPhone steps back. */
export const swipeBack = (page: Page) =>
  swipe(
    page,
    [4, 30, 70, 110, 150].map((x) => ({ x, y: 420 })),
  );

/** From another window, until the page learns anew for whom the account may act. */
export async function comeBack(page: Page): Promise<void> {
  const read = page.waitForResponse('**/rpc/get_context_bootstrap');
  await page.evaluate(() => void dispatchEvent(new Event('focus')));
  await read;
}
