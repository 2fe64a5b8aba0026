/*
 * Leaves Home in the background for a day, in a browser and in phone shells, and checks that the
 * return replaces yesterday's stories and Reels. The page's clock and the backend's are moved
 * together through the world.
 */
import { day, devices, expect, holdCall, setHidden, test } from '../harness/index.ts';
import { bubble } from './steps.ts';

for (const [name, open] of Object.entries(devices)) {
  test(`whoever comes back to ${name} a day later finds today’s stories and Reels`, async ({
    world,
  }) => {
    const shell = open();
    const page = await world.visit({ as: 'marco', path: '/Home', clock: true, shell });
    const reels = page.getByRole('region', { name: 'Flash Reel' }).getByRole('button');
    await expect(bubble(page, /Giulia/)).toBeVisible();
    await expect(bubble(page, /Sara/)).toBeVisible();
    await expect(reels.nth(3)).toBeVisible();
    const before = await reels.allTextContents();

    // Without a shell the device is a plain browser, where hiding the page stands in for leaving
    // the app.
    await (shell ? shell.toBackground() : setHidden(page));
    const { db, clock } = world.backend;
    const later = (ms: number) => new Date(clock.ms() + ms).toISOString();
    // Sara's stories now last two days and outlive the one that passes; Giulia's keep their end
    // and run out.
    db.run(
      `UPDATE ephemeral_content SET published_at = ?, expires_at = ? WHERE kind = 'story' AND author_id = ?`,
      later(0),
      later(2 * day),
      world.as('sara').workerId,
    );
    // The oldest public Reel becomes the newest, so the row must read differently afterwards.
    db.run(
      `UPDATE ephemeral_content SET published_at = ?1, updated_at = ?1 WHERE id = (
        SELECT id FROM ephemeral_content WHERE kind = 'reel' AND state = 'published'
        AND privacy = 'public' ORDER BY published_at LIMIT 1)`,
      later(0),
    );
    await world.passTime(day);
    // Holding the answer makes the moment between return and fresh data observable.
    const answer = await holdCall(page, 'get_ephemeral_content');
    await (shell ? shell.toForeground() : setHidden(page, false));
    // Nothing has come yet, and what has ended is not offered.
    await expect(bubble(page, /Giulia/)).toBeHidden();
    await expect(page.getByLabel('Apri Stories dell’autore')).toHaveCount(0);
    answer();
    await expect(bubble(page, /Sara/)).toBeVisible();
    await expect(bubble(page, /Giulia/)).toBeHidden();
    await expect.poll(() => reels.allTextContents()).not.toEqual(before);
  });
}
