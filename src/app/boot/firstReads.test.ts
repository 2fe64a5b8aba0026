import { expect, it, vi } from 'vitest';
import { outcomeOf } from '#backend/operation.fixtures.ts';
import { reads } from '#features/posts/adapter/reads.records.ts';
import { fetchFeedPage } from '#features/posts/feed/feedQueries.adapter.ts';
import { workerOwnerCalls } from '#features/worker-editor/adapter/workerWrites.records.ts';
import { startFirstReads } from './firstReads.ts';

vi.mock('#core/release/buildEnvironment.ts', () => ({
  buildEnvironment: { SUPABASE_URL: 'https://project.test' },
}));

const scope = { accountId: 'a1', contextType: 'worker', contextId: 'w1' } as const;
const active_context = { context_type: 'worker', context_id: 'w1' };

/** The body of the request that Home makes for its first posts. */
async function askedByHome(): Promise<string> {
  const read = vi.fn(async () => ({ items: [], has_more: false, next_cursor: null }));
  const { signal } = new AbortController();
  await fetchFeedPage({ read, scope, tab: 'community', from: 0, signal, activity: true });
  const outcome = outcomeOf(reads.getFeed, (read.mock.lastCall as unknown[])[0]);
  return JSON.stringify({ payload: (outcome as Record<string, object>).get_post_feed });
}

/** The body of the request that one's own profile makes. */
function askedByOwnProfile(): string {
  const outcome = outcomeOf(workerOwnerCalls.getEditorData.request, active_context);
  return JSON.stringify({
    payload: (outcome as Record<string, object>).get_worker_profile_editor_data,
  });
}

it('asks for what a page shows first as the page will, or the reply would be of no use', async () => {
  const fetch = vi.fn(async (_url: string, _init: RequestInit) =>
    Response.json({ active_context }),
  );
  vi.stubGlobal('fetch', fetch);
  const session = { accountId: 'a1', accessToken: 'token' };
  void startFirstReads(session, null);
  void startFirstReads(session, 'home');
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(5));
  expect(fetch.mock.lastCall![0]).toMatch('/rpc/get_post_feed');
  expect(fetch.mock.lastCall![1].body).toBe(await askedByHome());

  void startFirstReads(session, 'ownProfile');
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(8));
  expect(fetch.mock.lastCall![0]).toMatch('/rpc/get_worker_profile_editor_data');
  expect(fetch.mock.lastCall![1].body).toBe(askedByOwnProfile());
});
