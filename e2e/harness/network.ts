import type { Page, Route } from '@playwright/test';
import { stopAwaiting, waitForQuiet } from './traffic.ts';

/** The name of a procedure or a server function, or a pattern for any addresses. */
type Call = string | RegExp;
/** Ends the trouble. */
type Repair = () => Promise<void>;
interface Trouble {
  /** Of commands: what a page reads by itself, at a moment nobody can foresee, does not count. */
  times?: number;
  /** Only calls that hold this text, as most procedures have several actions. */
  only?: string;
}

const unasked =
  /"action":"(?:get|list|count|status|view|viewed|existing|eligible|interests|hub|company_hub|dashboard|detail|preview|inspect)[_"]/;

export const everyCall = /\/(?:auth|functions|rest|storage)\/v1\//;

const addressOf = (call: Call) =>
  typeof call === 'string' ? new RegExp(`/(?:rpc|functions/v1)/${call}(?:\\?|$)`) : call;

/**
 * A page reads again once its live channel is joined. On a busy machine that falls between any two
 * steps, and would meet with the trouble that is meant for what the person does.
 */
async function waitUntilRead(page: Page): Promise<void> {
  if (page.url() !== 'about:blank') await waitForQuiet([page.context()], 300);
}

async function intercept(
  page: Page,
  call: Call,
  { times = Infinity, only }: Trouble,
  answer: (route: Route) => Promise<void>,
): Promise<Repair> {
  await waitUntilRead(page);
  let left = times;
  const isMeant = (sent: string) =>
    only === undefined ? times === Infinity || !unasked.test(sent) : sent.includes(only);
  // The route stays: removing it would let go of the requests that it is still handling.
  await page.route(addressOf(call), async (route) => {
    if (left <= 0 || !isMeant(route.request().postData() ?? '')) return route.fallback();
    left -= 1;
    await answer(route);
  });
  return async () => {
    left = 0;
  };
}

/** The backend does the work, and its reply never arrives. Once, unless told otherwise. */
export const loseReply = (page: Page, call: Call, trouble: Trouble = {}) =>
  intercept(page, call, { times: 1, ...trouble }, async (route) => {
    // Either step fails when the journey has ended meanwhile.
    await route.fetch().catch(() => {});
    await route.abort().catch(() => {});
  });

/** The request never reaches the backend, until repaired. */
export const dropCall = (page: Page, call: Call, trouble: Trouble = {}) =>
  intercept(page, call, trouble, (route) => route.abort());

/** Nobody ever answers such a request. Once repaired, that holds for those sent until then. */
export const hangCall = (page: Page, call: Call, trouble: Trouble = {}) =>
  intercept(page, call, trouble, async (route) => void stopAwaiting(route.request()));

/** Answers 500 in the backend's place, until repaired. With `status` and `json`, anything else. */
export const failCall = (
  page: Page,
  call: Call,
  { status = 500, json = {}, ...trouble }: Trouble & { status?: number; json?: unknown } = {},
) => intercept(page, call, trouble, (route) => route.fulfill({ status, json }));

/** Requests wait on their way to the backend until they are released. */
export async function holdCall(page: Page, call: Call): Promise<() => void> {
  await waitUntilRead(page);
  const released = Promise.withResolvers<void>();
  await page.route(addressOf(call), (route) => {
    stopAwaiting(route.request());
    return released.promise.then(() => route.fallback());
  });
  return released.resolve;
}

/** The next reply. Ask before the step that causes it, and await afterwards. */
export const nextReply = (page: Page, call: Call) => page.waitForResponse(addressOf(call));

/** A list that grows by the payload of each such call from now on. */
export function recordCalls(page: Page, call: Call): Record<string, unknown>[] {
  const payloads: Record<string, unknown>[] = [];
  page.on('request', (request) => {
    if (!addressOf(call).test(request.url())) return;
    const isJson = request.headers()['content-type']?.includes('json');
    const body = isJson ? request.postDataJSON() : null;
    payloads.push(body?.payload ?? body ?? {});
  });
  return payloads;
}

export async function setOffline(page: Page, isOffline = true): Promise<void> {
  if (isOffline) await waitUntilRead(page);
  await page.context().setOffline(isOffline);
}
