import { askEarly } from '#backend/earlyReplies.ts';
import { codeError } from '#core/data/errors.ts';
import { profileOfTab } from '#core/identity/shownProfile.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import type { StoredSession } from './storedSession.ts';

/** Asks the backend as whoever is signed in, for the client to take the reply over. */
function askAs({ accessToken }: StoredSession, path: string, command: object) {
  const { SUPABASE_URL: url, SUPABASE_PUBLISHABLE_KEY: apikey = '' } = buildEnvironment;
  const headers = { apikey, Authorization: `Bearer ${accessToken}` };
  return askEarly(new URL(path, url).href, headers, command);
}

interface Viewer {
  context_type: string;
  context_id: string;
}

interface Contexts {
  active_context?: Viewer | null;
  contexts?: Viewer[];
}

/** What a page shows first, in the very words in which the page itself will ask for it. */
const firstReadOf = {
  home: ({ context_type, context_id }: Viewer) => ({
    procedure: 'get_post_feed',
    payload: {
      feed_mode: 'community',
      activity_preview: true,
      viewer_context_type: context_type,
      viewer_context_id: context_id,
      limit: 20,
    },
  }),
  ownProfile: ({ context_type, context_id }: Viewer) =>
    context_type === 'worker'
      ? { procedure: 'get_worker_profile_editor_data', payload: { context_type, context_id } }
      : null,
  notices: ({ context_type, context_id }: Viewer) => ({
    procedure: 'manage_notification_inbox',
    payload: { context_type, context_id, action: 'list', limit: 100, include_archived: false },
  }),
};

export type FirstPage = keyof typeof firstReadOf;

/**
 * Sends the requests with which every signed-in start begins, while the application's code is still
 * loading: those for the account and its contexts, and the one for what the page shows first.
 * The backend's client takes a reply over when its own request is the very same. Settles when all are
 * answered; rejects when one is not, which the application then asks itself.
 */
export async function startFirstReads(
  session: StoredSession,
  page: FirstPage | null,
): Promise<void> {
  const ask = async (procedure: string, payload?: object) => {
    const reply = await askAs(session, `/rest/v1/rpc/${procedure}`, { payload });
    if (!reply) throw codeError('FIRST_READ_FAILED');
    return reply;
  };

  async function askForPage(contexts: Promise<Response>): Promise<void> {
    const answer: Contexts = await (await contexts).clone().json();
    const shown = profileOfTab(session.accountId);
    const viewer =
      answer.contexts?.find(({ context_id }) => context_id === shown?.id) ?? answer.active_context;
    const first = page && viewer && firstReadOf[page](viewer);
    if (first) await ask(first.procedure, first.payload);
  }

  const account = ask('get_current_account');
  const contexts = ask('get_context_bootstrap', {});
  await Promise.all([account, contexts, askForPage(contexts)]);
}
