import { expect, test } from '../harness/index.ts';

test('shows a first visitor the posts before the application runs, and asks for nothing twice', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  await page.goto('/favicon.svg');
  await page.evaluate(async () => {
    for (const { name } of await indexedDB.databases()) indexedDB.deleteDatabase(name!);
  });
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url().split('/rpc/')[1] ?? ''));
  const arrival = Promise.withResolvers<void>();
  await page.route('**/assets/applicationRuntime-*.js', async (route) => {
    await arrival.promise;
    await route.continue();
  });
  await page.route('**/functions/v1/**', () => {});
  await page.goto('/Home', { waitUntil: 'commit' });
  const text = await page.locator('article .ql-post-text').first().textContent();
  await expect(page.locator('#quillorant-content')).toHaveCount(0);
  arrival.resolve();
  await page.getByRole('main').getByText(text!).first().waitFor();
  // No picture comes, and the live page has no reason to wait for one.
  await page.locator('[data-cached-primary-page]').waitFor({ state: 'detached' });
  const count = (name: string) => asked.filter((one) => one === name).length;
  expect([count('get_current_account'), count('get_context_bootstrap')]).toEqual([1, 1]);
});
