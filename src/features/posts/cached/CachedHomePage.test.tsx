/*
 * Builds a Home snapshot from sample posts and a frame, draws the saved page from it, and looks
 * for the texts of strips and posts. It runs once with filled story and Reel strips and once with
 * empty ones, so the posts are shown to appear in both cases.
 */
import { render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import type { HomeFrame } from '#storage/snapshots/home.records.ts';
import { buildHomeSnapshot } from '#storage/snapshots/homeSnapshot.ts';
import { postOf, uuidOf, worker } from '#storage/snapshots/snapshots.fixtures.ts';
import { homeCopy } from '#storage/presentation/presentation.fixtures.ts';
import type { SavedPage } from '#storage/presentation/presentation.records.ts';
import CachedHomePage from './CachedHomePage.tsx';

const author = { contextType: 'worker', contextId: 'm1', name: 'Marco', assetId: null } as const;
/**
 * One minute ahead, so the story and the Reel do not run out during the test.
 */
const expiresAt = Date.now() + 60_000;
const story = { author, expiresAt, own: false, unseen: true };
const reel = { author, expiresAt, id: uuidOf(7), title: 'Un incastro', posterAssetId: uuidOf(8) };
/**
 * Between them the two posts have media, a place, a link and a poll, which are the parts looked
 * for below.
 */
const posts = [
  postOf(1, { media: [{ id: uuidOf(2) }], location: 'Torino', external_link: 'https://a.test/b' }),
  postOf(2, { poll: { question: 'Quale legno?', options: ['Noce', 'Rovere'] } }),
];

// The last value of each case is a text that belongs to its strips: the title of the Reel, or the
// invitation shown when there is nothing.
it.each<[string, Pick<HomeFrame, 'stories' | 'reels'>, string]>([
  [
    'full',
    {
      stories: { state: 'ready', createControl: true, items: [story] },
      reels: { state: 'ready', items: [{ ...reel, revision: 1 }] },
    },
    'Un incastro',
  ],
  [
    'empty',
    {
      stories: { state: 'empty', createControl: true, items: [] },
      reels: { state: 'empty', items: [] },
    },
    'Racconta il tuo lavoro',
  ],
])('shows the saved posts under %s strips', (_name, strips, said) => {
  fakeScreen();
  // The strips replace those of the sample frame, and a mode label makes the page draw the
  // identity pill too.
  const frame = { ...homeCopy().frame!, ...strips, modeLabel: 'Lavoratore · Giulia' };
  const page = buildHomeSnapshot(posts, worker, { frame });
  // Pictures are found by a key that includes the id of the Reel, so it must match the Reel in the
  // frame.
  const images = new Map([[`frame:reel-poster:${reel.id}`, 'blob:1']]);
  const saved = { page, images } as unknown as SavedPage;
  render(<CachedHomePage saved={saved} displayName="" />);
  for (const text of [said, 'Post 1', 'Torino', 'a.test', 'Quale legno?', 'Rovere']) {
    expect(document.body).toHaveTextContent(text);
  }
});
