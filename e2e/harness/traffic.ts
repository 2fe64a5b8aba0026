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
    /** Gives up after a while: the journey may be holding a request on purpose. */
    async quiet(): Promise<void> {
      const limit = Date.now() + 5000;
      do await sleep(100);
      while (open.size > 0 && Date.now() < limit);
      open.clear();
    },
  };
}
