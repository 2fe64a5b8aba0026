import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserContext, Page, Request, WebSocket } from '@playwright/test';

/** What a device waits for: replies, pages about to open their socket, and sockets that join a channel. */
type Awaited = Set<Request | Page | WebSocket>;

const awaitedBy = new WeakMap<BrowserContext, Awaited>();

const asksForChannel = /\/rpc\/get_\w+_realtime_channel$/;
const isJoin = /^\["[^"]*","([^"]*)","realtime:[^"]*","(phx_join|phx_reply)"/;

export function followTraffic(device: BrowserContext, hasSockets: boolean): void {
  const awaited: Awaited = new Set();
  awaitedBy.set(device, awaited);
  device.on('request', (request) => awaited.add(request));
  device.on('requestfailed', (request) => awaited.delete(request));
  device.on('requestfinished', (request) => {
    awaited.delete(request);
    const mayJoin = hasSockets && asksForChannel.test(request.url());
    if (mayJoin && request.existingResponse()?.ok()) awaited.add(request.frame().page());
  });
  device.on('page', (page) => {
    page.on('close', () => awaited.delete(page));
    page.on('websocket', (socket) => followJoins(awaited, page, socket));
  });
}

function followJoins(awaited: Awaited, page: Page, socket: WebSocket): void {
  const joining = new Set<string>();
  const note = ({ payload }: { payload: string | Buffer }) => {
    const [, ref, event] = isJoin.exec(String(payload)) ?? [];
    if (!ref) return;
    awaited.delete(page);
    if (event === 'phx_join') joining.add(ref);
    else joining.delete(ref);
    if (joining.size > 0) awaited.add(socket);
    else awaited.delete(socket);
  };
  socket.on('framesent', note);
  socket.on('framereceived', note);
  socket.on('close', () => awaited.delete(socket));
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
  const limit = Date.now() + 10_000 + calm;
  let since = Date.now();
  do {
    await sleep(50);
    if (followed.some((awaited) => awaited.size > 0)) since = Date.now();
  } while (Date.now() - since < calm && Date.now() < limit);
  for (const awaited of followed) awaited.clear();
}
