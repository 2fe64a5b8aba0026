import { askEarly } from '#backend/earlyReplies.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import type { StoredSession } from './storedSession.ts';

/**
 * Sends the two requests with which every signed-in start begins, while the application's code is
 * still loading. The backend's client takes a reply over when its own request is the very same.
 */
export function startFirstReads({ accessToken }: StoredSession): void {
  const { SUPABASE_URL: url, SUPABASE_PUBLISHABLE_KEY: apikey = '' } = buildEnvironment;
  const headers = { apikey, Authorization: `Bearer ${accessToken}` };
  const address = (procedure: string) => new URL(`/rest/v1/rpc/${procedure}`, url).href;
  askEarly(address('get_current_account'), headers);
  askEarly(address('get_context_bootstrap'), headers, {});
}
