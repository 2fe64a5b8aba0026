import { createElement } from 'react';
import { firstPage } from '#core/page/firstPage.ts';
import { leadingHome } from '#core/routing/paths.ts';
import { lazyView, NotArrived } from '#ui/lazyView.tsx';
import type { OtherScreensProps } from './OtherScreens.tsx';

/** Whoever goes back to Home meanwhile finds no message under it. */
const Missing = ({ isHidden }: OtherScreensProps) => (isHidden ? null : createElement(NotArrived));

/** All pages but Home, which does not wait for the table of the others. */
export const OtherScreens = lazyView<OtherScreensProps>(
  () => import('./OtherScreens.tsx'),
  Missing,
);
void firstPage.then(OtherScreens.preload);

/** Fetches it together with the shell where the address asks for it. */
export async function preloadOtherScreens({ pathname } = location): Promise<void> {
  if (pathname !== '/Home' && !leadingHome.includes(pathname)) await OtherScreens.preload();
}
