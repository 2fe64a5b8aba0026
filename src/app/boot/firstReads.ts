import { askEarly } from '#backend/earlyReplies.ts';
import { codeError } from '#core/data/errors.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import type { StoredSession } from './storedSession.ts';

/** Asks the backend as whoever is signed in, for the client to take the reply over. */
function askAs({ accessToken }: StoredSession, path: string, command: object) {
  const { SUPABASE_URL: url, SUPABASE_PUBLISHABLE_KEY: apikey = '' } = buildEnvironment;
  const headers = { apikey, Authorization: `Bearer ${accessToken}` };
  return askEarly(new URL(path, url).href, headers, command);
}

interface Contexts {
  active_context?: { context_type: string; context_id: string } | null;
}

/**
 * Sends the requests with which every signed-in start begins, while the application's code is still
 * loading: those for the account and its contexts and, on the way to Home, the one for its posts.
 * The backend's client takes a reply over when its own request is the very same. Settles when all are
 * answered; rejects when one is not, which the application then asks itself.
 */
export async function startFirstReads(session: StoredSession, isHome: boolean): Promise<void> {
  const ask = async (procedure: string, payload?: object) => {
    const reply = await askAs(session, `/rest/v1/rpc/${procedure}`, { payload });
    if (!reply) throw codeError('FIRST_READ_FAILED');
    return reply;
  };

  async function askForPosts(contexts: Promise<Response>): Promise<void> {
    const { active_context: viewer }: Contexts = await (await contexts).clone().json();
    if (!viewer) return;
    await ask('get_post_feed', {
      feed_mode: 'community',
      activity_preview: true,
      viewer_context_type: viewer.context_type,
      viewer_context_id: viewer.context_id,
      limit: 20,
    });
  }

  const account = ask('get_current_account');
  const contexts = ask('get_context_bootstrap', {});
  await Promise.all([account, contexts, isHome && askForPosts(contexts)]);
}
