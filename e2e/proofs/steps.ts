import type { Page } from '@playwright/test';
import type { World } from '../harness/index.ts';

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Does the work of one action of a procedure that also serves reads, and loses the reply. */
export async function loseReplyTo(page: Page, procedure: string, action: string): Promise<void> {
  let isLost = false;
  await page.route(`**/${procedure}`, async (route) => {
    if (isLost || !route.request().postData()?.includes(`"${action}"`)) return route.fallback();
    isLost = true;
    await route.fetch();
    await route.abort();
  });
}

/** Something that has nothing to do with what the person is typing reaches their inbox. */
export async function disturb(world: World, login: string): Promise<void> {
  const { call, acting } = world.as(login);
  await call('manage_radar_preferences', { ...acting, action: 'update', participation: 'paused' });
}
