import {
  content,
  expect,
  type Locator,
  type Page,
  type Person,
  type World,
} from '../harness/index.ts';

/** Scrolls the feed until it comes: slowly, since no card is rendered during a fast scroll. */
export async function readOnTo(page: Page, found: Locator): Promise<void> {
  await page.getByRole('article').first().waitFor();
  const isFound = async () => {
    if (await found.count()) return true;
    await content(page).evaluate((main) => main.scrollBy(0, 400));
    return false;
  };
  await expect.poll(isFound, { intervals: [150], timeout: 60_000 }).toBe(true);
  await found.first().evaluate((element) => element.scrollIntoView({ block: 'center' }));
}

/** The id of what somebody reposts without a browser. */
export async function repostOf(world: World, person: Person, post_id: string): Promise<string> {
  const { acting, call } = world.as(person);
  const command = { ...acting, action: 'set', post_id, reposted: true };
  return (await call<{ repost: { id: string } }>('manage_post_repost', command)).repost.id;
}

export function commentOn(world: World, person: Person, post_id: string, content: string) {
  const { acting, call } = world.as(person);
  const client_id = crypto.randomUUID();
  return call('manage_post_comment', { ...acting, action: 'create', post_id, client_id, content });
}

/** In the discussion that is open. */
export async function say(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Scrivi un commento' }).fill(text);
  await page.getByRole('button', { name: 'Invia commento' }).click();
}

/**
 * The first join of each live channel gets lost on its way: `untilLost` waits for that. `closeAll` ends those
 * that have joined, as a busy server does.
 */
export async function loseFirstJoins(page: Page, topics: string[]) {
  const left = new Set(topics);
  const ends = new Map<string, () => void>();
  await page.routeWebSocket('**/realtime/**', (socket) => {
    const backend = socket.connectToServer();
    socket.onMessage((frame) => {
      const [join, , channel, event] = JSON.parse(String(frame)) as string[];
      const isJoin = event === 'phx_join';
      const topic = isJoin && topics.find((name) => channel!.includes(name));
      if (topic && left.delete(topic)) return;
      const end = JSON.stringify([join, join, channel, 'phx_close', {}]);
      if (isJoin) ends.set(channel!, () => socket.send(end));
      backend.send(frame);
    });
  });
  return {
    untilLost: () => expect.poll(() => [...left], { timeout: 30_000 }).toEqual([]),
    closeAll() {
      for (const end of ends.values()) end();
    },
  };
}
