import { vi } from 'vitest';
import { fakeClient } from '#backend/caller.fixtures.ts';
import type { BackendClient } from '#backend/client.records.ts';
import { errorStatus } from '#core/data/errors.ts';
import { createPostAdapter, type PostAdapter } from './post.adapter.ts';

type Call = (...args: unknown[]) => Promise<unknown>;

/** An adapter that takes any command, over a backend that always answers the same. */
export function openPosts(data: object = {}) {
  const { client, sent, session } = fakeClient(() => ({ data }));
  const adapter = createPostAdapter(client as BackendClient);
  const call = (name: keyof PostAdapter, ...args: unknown[]) => (adapter[name] as Call)(...args);
  /** For a test of what is sent: a reply that does not fit the operation is no failure. */
  const send = (name: keyof PostAdapter, ...args: unknown[]) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    return call(name, ...args).catch((error: unknown) => {
      if (errorStatus(error) !== 503) throw error;
    });
  };
  return { call, send, sent, me: session!.user };
}

/** A context under the names of a role: `as('liker')`. */
export const as = (role: string) => ({
  [`${role}_context_type`]: 'worker',
  [`${role}_context_id`]: 'w1',
});
export const me = { context_type: 'worker', context_id: 'w1' };
export const asViewer = { viewer_context_type: 'worker', viewer_context_id: 'w1' };
