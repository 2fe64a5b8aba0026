import type { Page } from '@playwright/test';
import type { World } from '../harness/index.ts';

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Something that has nothing to do with what the person is typing reaches their inbox. */
export async function disturb(world: World, login: string): Promise<void> {
  const { call, acting } = world.as(login);
  await call('manage_radar_preferences', { ...acting, action: 'update', participation: 'paused' });
}
