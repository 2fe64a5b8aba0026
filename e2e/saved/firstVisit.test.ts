import { expect, holdCall, recordCalls, test, waitForApplication } from '../harness/index.ts';

test.use({ waitsForLivePage: false });

test('asks for account and posts while the application still loads, and not again', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: null });
  const sent = ['get_current_account', 'get_context_bootstrap', 'get_post_feed'].map((name) =>
    recordCalls(page, name),
  );
  // Once it has joined, the posts are read again.
  await holdCall(page, 'get_post_activity_realtime_channel');
  const counts = () => sent.map(({ length }) => length);
  const release = await holdCall(page, /\/assets\/applicationRuntime-/);
  await page.goto('/Home', { waitUntil: 'commit' });
  await expect.poll(counts).toEqual([1, 1, 1]);
  release();
  await waitForApplication(page);
  await page.getByRole('article').first().waitFor();
  expect(counts()).toEqual([1, 1, 1]);
});
