import { type Page, swipe } from '../harness/index.ts';

/** From the left edge, as an iPhone steps back. */
export const swipeBack = (page: Page) =>
  swipe(
    page,
    [4, 30, 70, 110, 150].map((x) => ({ x, y: 420 })),
  );
