/*
 * Checks the earliest moments of Home: that account, profiles and posts are requested before the
 * application's own script has arrived, and that the strips are never drawn fully transparent
 * after a sign-in. Both tests ask for a page with `path: null` and navigate themselves, because
 * recorders, held calls and init scripts must be in place before the document loads.
 */
import {
  desktop,
  expect,
  holdCall,
  phone,
  recordCalls,
  signIn,
  test,
  waitForApplication,
} from '../harness/index.ts';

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
  // The recorded lists go on growing, so their lengths are read anew at each poll.
  const counts = () => sent.map(({ length }) => length);
  const release = await holdCall(page, /\/assets\/applicationRuntime-/);
  // The runtime script is held, so waiting for the load event could hang; `commit` returns as soon
  // as the document begins to arrive.
  await page.goto('/Home', { waitUntil: 'commit' });
  await expect.poll(counts).toEqual([1, 1, 1]);
  release();
  await waitForApplication(page);
  await page.getByRole('article').first().waitFor();
  expect(counts()).toEqual([1, 1, 1]);
});

for (const size of [phone, desktop]) {
  test(`after a sign-in Home’s strips are never white, ${size.width} px wide`, async ({
    world,
  }) => {
    const page = await world.visit({ path: null, size });
    await page.addInitScript(() => {
      // Looking at each frame catches a white moment that a check at the end would miss. The mark
      // is not taken back, so one such frame fails the test.
      const look = () => {
        const strips = document.querySelector('[data-stories-section]');
        if (strips && getComputedStyle(strips).opacity === '0') {
          document.documentElement.dataset.wasWhite = '';
        }
        requestAnimationFrame(look);
      };
      look();
    });
    await page.goto('/dev-access');
    await signIn(page, 'giulia');
    await page.getByRole('region', { name: 'Stories' }).getByText('La tua').waitFor();
    await page.getByRole('article').first().waitFor();
    await expect(page.locator('html')).not.toHaveAttribute('data-was-white');
  });
}
