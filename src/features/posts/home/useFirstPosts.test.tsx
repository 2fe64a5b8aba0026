/*
 * Renders a tiny component that calls the hook and compares the text it gives with the expected
 * one. Rendering to a string runs no effects, so no posts are requested and the first case leaves
 * nothing behind in the module that could change the second.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { renderToString } from 'react-dom/server';
import { expect, it } from 'vitest';
import { openStartPage } from '#storage/presentation/startPage.ts';
import type { HomeFeedQuery } from '../feed/useHomeFeedQuery.ts';
import { useFirstPosts } from './useFirstPosts.ts';

const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'w1' };
const query = { scope, tab: 'community', authority: '1' } as HomeFeedQuery;

function Home() {
  return useFirstPosts(query) ? 'waits' : 'is drawn';
}

it.each([
  ['waits for the posts that a start at Home has asked for', true, 'waits'],
  ['is drawn at once when the page began elsewhere', false, 'is drawn'],
])('%s', (_name, isHome, shown) => {
  // An answered reply in both cases leaves isHome as the one thing that differs.
  openStartPage('giulia', isHome).isAnswered = true;
  const client = new QueryClient();
  expect(
    renderToString(
      <QueryClientProvider client={client}>
        <Home />
      </QueryClientProvider>,
    ),
  ).toBe(shown);
});
