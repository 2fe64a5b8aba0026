import type { IncomingMessage } from 'node:http';
import { createServer } from 'node:https';
import { join } from 'node:path';
import type { TLSSocket } from 'node:tls';
import { getCertificate } from '@vitejs/plugin-basic-ssl';
import type { Backend } from '#local/backend.ts';
import { createHttpServer } from '#local/core/httpServer.ts';
import { json } from '#local/core/refusal.ts';
import { tokenClaims } from '#core/identity/tokenClaims.ts';
import { hostedHost, hostedOrigin } from './hosted.ts';

/** The client opens the consent page of calendars nowhere else. */
const calendarHost = 'accounts.google.com';

/** Made where there is none: browsers are told to trust any. */
const certificates = join(import.meta.dirname, '../../.cache/journeys/certificate');

/** What pages may send to a server function, as the platform advises; its other servers take more. */
const functionHeaders = ['authorization', 'x-client-info', 'apikey', 'content-type'];
const serverHeaders = [
  ...functionHeaders,
  'accept',
  'accept-profile',
  'cache-control',
  'content-profile',
  'prefer',
  'range',
  'x-supabase-api-version',
  'x-upsert',
];

/** Whether a page of another origin may send such a request; what it may not is a fault. */
function answerPreflight({ headers }: Request, pathname: string, faults: string[]): Response {
  const allowed = pathname.startsWith('/functions/') ? functionHeaders : serverHeaders;
  const asked = headers.get('access-control-request-headers')?.split(/, */) ?? [];
  const refused = asked.filter((name) => !allowed.includes(name));
  if (refused.length > 0) faults.push(`${pathname} takes no header ${refused.join()}`);
  return new Response('ok', {
    headers: {
      'access-control-allow-headers': allowed.join(', '),
      'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE, OPTIONS',
    },
  });
}

const startsSession = /^\/auth\/v1\/(?:signup|token|verify)$/;

/** The platform's auth server also says by its own clock until when a token holds. */
async function withExpiry(reply: Response): Promise<Response> {
  const said = await reply.json();
  const expires_at = tokenClaims(said.access_token)?.exp;
  return new Response(JSON.stringify({ ...said, expires_at }), reply);
}

/** The backend makes the addresses in its replies from the one at which it is asked. */
function moved(request: Request): Request {
  const { pathname, search } = new URL(request.url);
  // The auth server sends people back to where the page lies.
  if (pathname.startsWith('/auth/v1/')) return request;
  const isCalendar = pathname === '/functions/v1/google-calendar';
  return new Request(
    (isCalendar ? `https://${calendarHost}` : hostedOrigin) + pathname + search,
    request,
  );
}

/** All but what a browser opens by itself, and where any answer says enough. */
const needsKey = /^\/(?:auth|functions|rest)\/v1\/(?!authorize$|health$|spotify-oauth-callback$)/;

/** The backend as the hosted platform lets pages come to it: from another origin, and with a key. */
function asHosted(backend: Backend, faults: string[]): Backend {
  async function answer(request: Request): Promise<Response | null> {
    const { pathname } = new URL(request.url);
    if (request.method === 'OPTIONS') return answerPreflight(request, pathname, faults);
    if (needsKey.test(pathname) && !request.headers.has('apikey')) {
      faults.push(`${pathname} was asked without a key`);
      return json(401, { message: 'No API key found in request' });
    }
    const reply = await backend.handle(moved(request));
    return reply && startsSession.test(pathname) ? withExpiry(reply) : reply;
  }
  return {
    ...backend,
    async handle(request) {
      const reply = await answer(request);
      reply?.headers.set('access-control-allow-origin', '*');
      reply?.headers.set('access-control-expose-headers', 'x-supabase-api-version');
      // Consent pages send people on, which their policy here would allow to no other origin.
      reply?.headers.delete('content-security-policy');
      return reply;
    },
  };
}

/**
 * The way to the backend for the hosted build, whose page lies at `url`. It has no port of its own:
 * browsers come through the journey's proxy.
 */
export async function openGateway(backend: Backend, url: string, faults: string[]) {
  const pem = await getCertificate(certificates, hostedHost, [hostedHost]);
  const server = createServer({ key: pem, cert: pem, keepAliveTimeout: 120_000 });
  const lines = new Set<TLSSocket>();
  server.on('secureConnection', (line) => lines.add(line));
  const inner = await createHttpServer(asHosted(backend, faults), (http) => {
    for (const event of ['request', 'upgrade']) {
      server.on(event, (request: IncomingMessage, ...rest: unknown[]) => {
        // The local backend answers nobody else.
        request.headers.host = new URL(url).host;
        delete request.headers.origin;
        http.emit(event, request, ...rest);
      });
    }
    // Whoever comes back from another service goes on at the page.
    return (request) => Response.redirect(request.url);
  });
  return {
    server,
    hosts: [hostedHost, calendarHost],
    async close(): Promise<void> {
      for (const line of lines) line.destroy();
      await inner.close();
    },
  };
}
