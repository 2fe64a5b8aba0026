import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserContext, Request } from '@playwright/test';

/** Knows which requests of the followed devices are still unanswered. */
export function watchTraffic() {
  const open = new Set<Request>();
  return {
    follow(device: BrowserContext): void {
      device.on('request', (request) => open.add(request));
      device.on('requestfinished', (request) => open.delete(request));
      device.on('requestfailed', (request) => open.delete(request));
    },
    /** Nothing was under way for `calm` ms. Gives up after a while: a journey may hold a request on purpose. */
    async quiet(calm = 100): Promise<void> {
      const limit = Date.now() + 5000 + calm;
      let since = Date.now();
      do {
        await sleep(100);
        if (open.size > 0) since = Date.now();
      } while (Date.now() - since < calm && Date.now() < limit);
      open.clear();
    },
  };
}
