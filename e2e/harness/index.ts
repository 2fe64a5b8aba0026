import { test as base, expect } from '@playwright/test';
import { openWorld, type Weather, type World } from './world.ts';

export { expect, type Locator, type Page } from '@playwright/test';
export { day, hour, minute } from '#local/core/clock.ts';
export { signIn } from './browser.ts';
export * from './device.ts';
export { kept, keptByPhone, untilKept } from './kept.ts';
export * from './network.ts';
export * from './phoneShell.ts';
export { openTabBar } from './phoneTabBar.ts';
export * from './steps.ts';
export {
  desktop,
  lookAtSavedPages,
  type Person,
  phone,
  waitForApplication,
  waitForPage,
  type Weather,
  type World,
} from './world.ts';

export const test = base.extend<Weather & { world: World }>({
  sparing: [false, { option: true }],
  waitsForLivePage: [true, { option: true }],
  async world({ browser, sparing, waitsForLivePage }, run) {
    const world = await openWorld(browser, { sparing, waitsForLivePage });
    await run(world);
    // What a page throws while it is being closed is nobody's fault.
    const faults = [...world.faults];
    await world.close();
    expect(faults, 'page errors and 5xx answers').toEqual([]);
  },
});
