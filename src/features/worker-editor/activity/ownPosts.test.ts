/*
 * Tries the page check on one valid page that each case changes in a single respect, then the role
 * check on three pairs of context and role.
 */
import { expect, it } from 'vitest';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { FeedPage } from '#features/posts/adapter/post.records.ts';
import { canActOnOwnActivity, isOwnPostsPage } from './ownPosts.records.ts';

it('takes only the context’s own posts, and a cursor that leads on', () => {
  const scope = { accountId: 'me', contextType: 'company', contextId: 'c' } as const;
  const author = { author_context_type: 'company', author_context_id: 'c' };
  const viewer = { viewer_context_type: 'company', viewer_context_id: 'c' };
  const post = { id: crypto.randomUUID(), ...author };
  // Fits the page because it names the only post, which is also the last one.
  const next_cursor = {
    scope: { account_id: 'me', ...author, ...viewer },
    created_date: '2026-03-01T10:00:00Z',
    id: post.id,
  };
  const fits = (change: object, from: unknown = null, activityPreview = false) => {
    // The change is spread last, so it replaces members of the valid page.
    const page = { items: [post], has_more: true, next_cursor, ...change } as unknown as FeedPage;
    return isOwnPostsPage(page, { scope, activityPreview }, from);
  };
  expect(fits({})).toBe(true);
  // The page was asked for with the same cursor that it gives back, so it would lead nowhere.
  expect(fits({}, next_cursor)).toBe(false);
  // With the preview on, the cursor's scope needs `activity_preview`, which this one lacks.
  expect(fits({}, null, true)).toBe(false);
  expect(fits({ items: [post, post] })).toBe(false);
  expect(fits({ items: [{ ...post, author_context_id: 'other' }] })).toBe(false);
});

it.each([
  ['company', 'recruiter', true],
  ['company', 'viewer', false],
  ['worker', 'admin', false],
])('a %s’s %s sees the activity: %s', (context_type, role, sees) => {
  const scope = { isReady: true, context_type, context_id: 'c', role } as ActiveContext;
  expect(canActOnOwnActivity('me', scope)).toBe(sees);
});
