import { askEarly } from '#backend/earlyReplies.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { StoredSession } from './storedSession.ts';

/**
 * What every start of Home asks the backend, word by word, asked as soon as the device has found a
 * session. Once the application is loaded it finds the replies there.
 */
export function startFirstReads({ accountId, accessToken }: StoredSession) {
  const { SUPABASE_URL: url, SUPABASE_PUBLISHABLE_KEY: apikey = '' } = buildEnvironment;
  const headers = { apikey, Authorization: `Bearer ${accessToken}` };
  function ask(procedure: string, payload?: object): Promise<unknown> {
    const reply = askEarly(new URL(`/rest/v1/rpc/${procedure}`, url).href, headers, payload);
    // It may fail before anybody has come to wait for it.
    reply.catch(() => {});
    return reply;
  }
  return {
    accountId,
    account: ask('get_current_account'),
    contexts: ask('get_context_bootstrap', {}),
    readFeed: ({ context_type, context_id }: ActiveContext) =>
      ask('get_post_feed', {
        feed_mode: 'community',
        activity_preview: true,
        viewer_context_type: context_type,
        viewer_context_id: context_id,
        limit: 20,
      }),
  };
}

export type FirstReads = ReturnType<typeof startFirstReads>;
