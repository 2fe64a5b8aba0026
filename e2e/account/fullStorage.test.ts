import { expect, signOut, test } from '../harness/index.ts';

test('signs out although the storage is full', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  await page.evaluate(() => {
    let filling = '';
    for (let size = 2 ** 23; size >= 1; size /= 2) {
      try {
        localStorage.setItem('filling', filling + 'x'.repeat(size));
        filling += 'x'.repeat(size);
      } catch {}
    }
  });
  await signOut(page);
  const tokens = () => Object.keys(localStorage).filter((key) => key.endsWith('-auth-token'));
  await expect.poll(() => page.evaluate(tokens)).toEqual([]);
  await expect(page.getByText('Disconnessione non confermata')).toHaveCount(0);
});
