import { AuthClient, type GoTrueClientOptions } from '@supabase/auth-js';
import { FunctionsClient } from '@supabase/functions-js';
import { PostgrestBuilder } from '@supabase/postgrest-js';
import type { RealtimeClient } from '@supabase/realtime-js';
import { firstPage } from '#core/page/firstPage.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import type { BackendClient } from './client.records.ts';
import { takeEarlyReply } from './earlyReplies.ts';
import { patientFetch } from './patience.ts';
import { createRunOutRenewal } from './runOutToken.ts';
import { noteRefusedSession } from './session.ts';

interface ClientOptions {
  url: string;
  /** Names the project. Only calls without a session rely on it alone. */
  key: string;
  auth: GoTrueClientOptions;
  fetch?: typeof fetch;
}

const addressOf = (input: Parameters<typeof fetch>[0]) =>
  input instanceof Request ? input.url : input.toString();

class ProcedureCall extends PostgrestBuilder<object, unknown> {}

/**
 * A token that could not be renewed is not tried again for a minute. By then every screen has read
 * in vain what it missed while the network or the page was away.
 */
class Auth extends AuthClient {
  constructor(options: GoTrueClientOptions) {
    super(options);
    onComeback(() => {
      this.lastRefreshFailure = null;
    });
  }
}

const bringsSession = /\/auth\/v1\/(?:token|verify|signup)\b/;

/**
 * The backend tells by its own clock when a token runs out. This device's may differ by hours: the auth client
 * then counts what is left from now, and any two clocks agree about that.
 */
async function byOwnClock(reply: Response): Promise<Response> {
  const { expires_at: _, ...session } = (await reply.json()) as { expires_at?: number };
  return new Response(JSON.stringify(session), reply);
}

/**
 * A page in place of a refusal comes from what stands before the auth server, which has looked at nothing.
 * The auth client would not even keep its status.
 */
async function withoutPage(refusal: Response): Promise<Response> {
  try {
    await refusal.clone().json();
    return refusal;
  } catch {
    return new Response('{}', { status: refusal.status === 429 ? 429 : 503 });
  }
}

/**
 * The backend's client, put together from its own parts: whole, it would bring tables, storage and
 * channels to every start. Channels come with the first one that is joined.
 */
export function createClient({ url, key, ...options }: ClientOptions): BackendClient {
  const { fetch: send = patientFetch } = options;
  const apikey = { apikey: key };
  const sendAuth: typeof fetch = async (input, init) => {
    const address = addressOf(input);
    const reply = await send(input, init);
    if (reply.ok) return bringsSession.test(address) ? byOwnClock(reply) : reply;
    const refusal = await withoutPage(reply);
    if (!address.includes('grant_type=refresh_token')) return refusal;
    // Anything else comes of two renewals that met, or of a backend that is busy or out of reach. The auth
    // client would end the session for most of it, and tries again after a 503.
    if (refusal.status !== 400) return new Response(null, { status: 503 });
    noteRefusedSession(auth);
    return refusal;
  };
  const auth = new Auth({
    ...options.auth,
    url: `${url}/auth/v1`,
    headers: { ...apikey, Authorization: `Bearer ${key}` },
    fetch: sendAuth,
  });

  const renewRunOut = createRunOutRenewal(auth);
  const currentToken = async () => (await auth.getSession()).data.session?.access_token ?? null;

  const sendAuthorised: typeof fetch = async (input, init) => {
    const headers = new Headers(init?.headers);
    const isPublic = !headers.has('Authorization');
    // Keys of the newer kind are no tokens.
    const nobody = key.startsWith('sb_') ? null : key;
    const authorise = (token: string | null) =>
      token ? headers.set('Authorization', `Bearer ${token}`) : headers.delete('Authorization');
    const own = isPublic ? await currentToken() : null;
    if (isPublic) authorise(own ?? nobody);
    const early = await takeEarlyReply(addressOf(input), headers.get('Authorization'), init?.body);
    const reply = early ?? (await send(input, { ...init, headers }));
    if (reply.status !== 401) return reply;
    if (!isPublic) await renewRunOut(headers.get('Authorization')!.replace('Bearer ', ''), reply);
    if (!own) return reply;
    // What anybody may read stays open to whoever's session has ended elsewhere.
    authorise(nobody);
    return send(input, { ...init, headers });
  };

  let channels: RealtimeClient | undefined;
  async function openChannels(): Promise<RealtimeClient> {
    // What happens right now can wait for the first page, but not for one that never comes.
    await Promise.race([firstPage, new Promise((end) => setTimeout(end, 3000))]);
    const { RealtimeClient } = await import('@supabase/realtime-js');
    if (channels) return channels;
    const client = new RealtimeClient(`${url.replace(/^http/, 'ws')}/realtime/v1`, {
      params: apikey,
      accessToken: async () => (await currentToken()) ?? key,
      fetch: sendAuthorised,
    });
    // Open channels go on under the new token, or end with the session.
    auth.onAuthStateChange((_event, session) => void client.setAuth(session?.access_token));
    channels = client;
    return client;
  }

  const client: BackendClient = {
    auth,
    functions: new FunctionsClient(`${url}/functions/v1`, {
      headers: apikey,
      customFetch: sendAuthorised,
    }),
    rpc: (name, args) =>
      new ProcedureCall({
        method: 'POST',
        url: new URL(`${url}/rest/v1/rpc/${name}`),
        headers: apikey,
        schema: 'public',
        body: args,
        fetch: sendAuthorised,
      }),
    // Whoever joins a channel sets the token first: that fetches the code for all that follows.
    realtime: { setAuth: async (token) => (await openChannels()).setAuth(token) },
    channel: (topic, config) => channels!.channel(topic, config),
    removeChannel: async (channel) => channels!.removeChannel(channel),
  };
  return client;
}
