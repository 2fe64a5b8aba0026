/*
 * Fills localStorage until even one more character is refused, then expects sign-out still to
 * remove the auth tokens without an unconfirmed notice.
 */
import { expect, signOut, test } from '../harness/index.ts';

test('signs out although the storage is full', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  await page.evaluate(() => {
    // One entry for each size: writing one entry again and again would stall the page for seconds.
    localStorage.setItem('rest', '');
    // A refused size is skipped and its half tried next, down to 1; small pieces extend one entry
    // because each new key takes room too.
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        if (size > 64) localStorage.setItem(`filling-${size}`, 'x'.repeat(size));
        else localStorage.setItem('rest', localStorage.getItem('rest') + 'x'.repeat(size));
      } catch {}
    }
  });
  await expect(page.evaluate(() => localStorage.setItem('one more', 'x'))).rejects.toThrow(/quota/);
  await signOut(page);
  const tokens = () => Object.keys(localStorage).filter((key) => key.endsWith('-auth-token'));
  await expect.poll(() => page.evaluate(tokens)).toEqual([]);
  await expect(page.getByText('Disconnessione non confermata')).toHaveCount(0);
});
