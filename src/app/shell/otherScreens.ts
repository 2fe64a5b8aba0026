import { createElement } from 'react';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { consistsOfCounts } from '#app/routes/mainPages.ts';
import { leadingHome } from '#core/routing/paths.ts';
import { ComesLater, lazyView, NotArrived } from '#ui/lazyView.tsx';
import type { OtherScreensProps } from './OtherScreens.tsx';

/** Whoever goes back to Home meanwhile finds no message under it. */
const Missing = ({ isHidden }: OtherScreensProps) => (isHidden ? null : createElement(NotArrived));

/** All pages but Home, which does not wait for the table of the others. */
export const OtherScreens = lazyView<OtherScreensProps>(
  () => import('./OtherScreens.tsx'),
  Missing,
);
void afterFirstPage.then(OtherScreens.preload);

/** Read what the header counts. Only two pages consist of that; elsewhere it can wait. */
export const FrameCounts = lazyView(() => import('./FrameCounts.tsx'), ComesLater);
void afterFirstPage.then(FrameCounts.preload);

/** Fetches them together with the shell where the address asks for them. */
export async function preloadOtherScreens({ pathname } = location): Promise<void> {
  if (pathname === '/Home' || leadingHome.includes(pathname)) return;
  await Promise.all([OtherScreens.preload(), consistsOfCounts(pathname) && FrameCounts.preload()]);
}
