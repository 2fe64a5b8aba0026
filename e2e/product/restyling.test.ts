import { expect, navigate, type Page, test } from '../harness/index.ts';

interface TraceEvent {
  name: string;
  args: { elementCount?: number };
}

/** Of how many elements the browser works out the style when one more is added to the page. */
async function countRestyled(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  const counts: number[] = [];
  devtools.on('Tracing.dataCollected', ({ value }) => {
    for (const { name, args } of value as unknown as TraceEvent[]) {
      if (name === 'UpdateLayoutTree') counts.push(args.elementCount ?? 0);
    }
  });
  const ended = new Promise<unknown>((end) => devtools.once('Tracing.tracingComplete', end));
  await devtools.send('Tracing.start', { categories: 'devtools.timeline' });
  await page.evaluate(async () => {
    const added = document.createElement('div');
    document.querySelector('#quillorant-content')!.append(added);
    // Most styles are worked out only when the next frame is drawn.
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    added.remove();
  });
  await devtools.send('Tracing.end');
  await ended;
  await devtools.detach();
  return Math.max(...counts);
}

// A single `:has()` can make it the whole page, at each row that scrolls by. Only slow phones show that.
test('a new element leaves the styles of the rest of the page alone', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  for (const path of ['/Home', '/Lavoro', '/ProfiloLavoratore']) {
    await navigate(page, path);
    await world.settle();
    const counts: number[] = [];
    // Something else may change in the same moment.
    while (counts.length < 3) counts.push(await countRestyled(page));
    expect(Math.min(...counts), path).toBeGreaterThan(0);
    expect(Math.min(...counts), path).toBeLessThan(60);
  }
});
