import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserContext, Page, Request } from '@playwright/test';

/** What each device waits for: replies, and the live channels that its pages are about to join. */
const awaitedBy = new WeakMap<BrowserContext, Set<Request | Page>>();

const asksForChannel = /\/rpc\/get_\w+_realtime_channel$/;
const isJoined = /"realtime:.*"phx_reply"/;

export function followTraffic(device: BrowserContext, hasSockets: boolean): void {
  const awaited = new Set<Request | Page>();
  awaitedBy.set(device, awaited);
  device.on('request', (request) => awaited.add(request));
  device.on('requestfailed', (request) => awaited.delete(request));
  device.on('requestfinished', (request) => {
    awaited.delete(request);
    if (hasSockets && asksForChannel.test(request.url())) awaited.add(request.frame().page());
  });
  device.on('page', (page) => {
    page.on('close', () => awaited.delete(page));
    page.on('websocket', (socket) =>
      socket.on('framereceived', ({ payload }) => {
        if (isJoined.test(String(payload))) awaited.delete(page);
      }),
    );
  });
}

/** The journey itself holds back the reply. */
export const stopAwaiting = (request: Request) =>
  awaitedBy.get(request.frame().page().context())?.delete(request);

/**
 * The devices were told all that they asked for, and asked for nothing more during `calm` ms. Gives up
 * after a while: a journey may keep something from them on purpose.
 */
export async function waitForQuiet(devices: BrowserContext[], calm = 100): Promise<void> {
  const followed = devices.map((device) => awaitedBy.get(device)!);
  const limit = Date.now() + 5000 + calm;
  let since = Date.now();
  do {
    await sleep(50);
    if (followed.some((awaited) => awaited.size > 0)) since = Date.now();
  } while (Date.now() - since < calm && Date.now() < limit);
  for (const awaited of followed) awaited.clear();
}
