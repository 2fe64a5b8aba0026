/*
 * Runs the real measurement, thread included, on a seeded film: its length, its refusal when cut
 * short, and whether timers still fire meanwhile.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { measureVideo } from './video.ts';

const film = readFileSync(new URL('../../seed/stories/media/pizza.mp4', import.meta.url));

it('measures a film while the server goes on, and refuses one that cannot be read', async () => {
  // What has to be loaded would make room for others too.
  await measureVideo(film);
  // Counted during the second call alone; a blocked event loop would leave it at 0.
  let turns = 0;
  const timer = setInterval(() => (turns += 1), 1);
  expect(await measureVideo(film)).toBe(6000);
  clearInterval(timer);
  expect(turns).toBeGreaterThan(0);
  await expect(measureVideo(film.subarray(0, 20_000))).rejects.toMatchObject({ refusal: 400 });
});
