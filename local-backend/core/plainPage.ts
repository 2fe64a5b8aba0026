import { readText } from './body.ts';
import { html, page } from './page.ts';
import { failureOf, refuse } from './refusal.ts';
import type { Tools } from './tools.ts';

interface Visit {
  method: 'GET' | 'POST';
  /** What follows a path that ends with a slash. */
  rest: string;
  query: URLSearchParams;
  /** The fields of a posted form. */
  form: URLSearchParams;
  cookies: URLSearchParams;
}

/**
 * What a browser opens by itself: a page, a picture, a redirect. It brings no token, so only
 * something unguessable in its address, such as a `state`, can say whose visit it is.
 */
export interface PlainPage {
  /** Such as `/authorize`; `/track/` also answers everything below it. Comes before all else. */
  path: string;
  /** Runs in one transaction, like a procedure. */
  handler(call: Tools & Visit): Response;
}

export const definePage = (plainPage: PlainPage): PlainPage => plainPage;

export const redirect = (to: URL | string): Response =>
  new Response(null, {
    status: 303,
    headers: { location: String(to), 'cache-control': 'no-store' },
  });

export const isPageOf = ({ path }: PlainPage, pathname: string): boolean =>
  path.endsWith('/') ? pathname.startsWith(path) : pathname === path;

export async function answerPage(
  { path, handler }: PlainPage,
  request: Request,
  command: (work: (tools: Tools) => Response, origin: string) => Response,
): Promise<Response> {
  try {
    const { origin, pathname, searchParams: query } = new URL(request.url);
    const { method, headers } = request;
    if (method !== 'GET' && method !== 'POST') refuse(405, 'method_not_allowed');
    // A form of another site must not press our buttons.
    if (method === 'POST' && (headers.get('origin') ?? origin) !== origin) {
      refuse(403, 'foreign_origin');
    }
    const form = new URLSearchParams(await readText(request));
    const cookies = new URLSearchParams(headers.get('cookie')?.replaceAll(/; */g, '&'));
    const rest = pathname.slice(path.length);
    return command((tools) => handler({ ...tools, method, rest, query, form, cookies }), origin);
  } catch (error) {
    const { status, message } = failureOf(error);
    const advice = html`<p>Torna a Quillorant e riprova.</p><p><small>${message}</small></p>`;
    return page('Pagina non disponibile', advice, status);
  }
}
