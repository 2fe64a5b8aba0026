/*
 * Guards the match between the requests sent early and those that the pages make later. The
 * expected bodies come from the pages' own request builders, not from copies, and are compared as
 * strings, so even the order of properties counts. A stubbed fetch records what the early reads
 * send.
 */
import { expect, it, vi } from 'vitest';
import { outcomeOf } from '#backend/operation.fixtures.ts';
import { reads } from '#features/posts/adapter/reads.records.ts';
import { fetchFeedPage } from '#features/posts/feed/feedQueries.adapter.ts';
import { workerOwnerCalls } from '#features/worker-editor/adapter/workerWrites.records.ts';
import { notificationCalls } from '#features/notifications/inbox/inbox.records.ts';
import { startFirstReads } from './firstReads.ts';

vi.mock('#core/release/buildEnvironment.ts', () => ({
  buildEnvironment: { SUPABASE_URL: 'https://project.test' },
}));

/**
 * The same viewer in two shapes: this one for the feed's code, the next for the backend's replies
 * and commands.
 */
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

const noticesCommand = { ...active_context, limit: 100, include_archived: false };
/** Which request other pages make. */
const askedByOthers = {
  ownProfile: outcomeOf(workerOwnerCalls.getEditorData.request, active_context),
  notices: outcomeOf(notificationCalls.getNotifications.request, noticesCommand),
};

it('asks for what a page shows first as the page will, or the reply would be of no use', async () => {
  // One reply serves every procedure. It lists no contexts, so the viewer falls back to the active
  // one.
  const fetch = vi.fn(async (_url: string, _init: RequestInit) =>
    Response.json({ active_context }),
  );
  vi.stubGlobal('fetch', fetch);
  const session = { accountId: 'a1', accessToken: 'token' };
  void startFirstReads(session, null);
  void startFirstReads(session, 'home');
  // Without a page there are two requests, for account and contexts; with 'home' there are three,
  // which makes five. The feed request comes last because it needs the contexts' reply to know its
  // viewer.
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(5));
  expect(fetch.mock.lastCall![0]).toMatch('/rpc/get_post_feed');
  expect(fetch.mock.lastCall![1].body).toBe(await askedByHome());

  for (const [page, request] of Object.entries(askedByOthers)) {
    // Clears the recorded calls but keeps the stubbed reply, so each page counts its own three
    // requests.
    fetch.mockClear();
    void startFirstReads(session, page as keyof typeof askedByOthers);
    await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(3));
    // The built request has the procedure's name as its key and the payload as its value.
    const [[procedure, payload]] = Object.entries(request) as [[string, object]];
    expect(fetch.mock.lastCall![0]).toMatch(`/rpc/${procedure}`);
    expect(fetch.mock.lastCall![1].body).toBe(JSON.stringify({ payload }));
  }
});
