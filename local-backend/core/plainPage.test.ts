/*
 * Sends requests to a made-up page as a browser would, to check escaping, refusals, redirects and
 * the rule on a form's origin.
 */
import { expect, it } from 'vitest';
import { openTestBackend } from '../testing.ts';
import { html, page } from './page.ts';
import { definePage, redirect } from './plainPage.ts';
import { refuse } from './refusal.ts';

const consent = definePage({
  path: '/consent/',
  handler({ method, rest, query, form, origin }) {
    // The path ends with a slash, so everything below it arrives here: `/consent/musical` comes
    // with the rest `musical` and is refused by this line.
    if (rest !== 'music') refuse(404, 'unknown');
    if (method === 'GET') return page('Prova', html`<p>${query.get('who') ?? ''}</p>`);
    return redirect(`${origin}/back?answer=${form.get('answer')}`);
  },
});

it('answers a browser with a page or a redirect, but no form of another site', async () => {
  const { fetch, pages } = await openTestBackend();
  pages.push(consent);
  const url = 'http://127.0.0.1/consent/music';
  const post = (origin: string) =>
    fetch(url, { method: 'POST', body: 'answer=yes', headers: { origin } });

  expect(await (await fetch(`${url}?who=<b>`)).text()).toContain('<p>&lt;b&gt;</p>');
  expect((await fetch(`${url}al`)).status).toBe(404);
  const back = await post('http://127.0.0.1');
  expect(back.headers.get('location')).toBe('http://127.0.0.1/back?answer=yes');
  // Only the `origin` header differs from the post above, and it is compared before the handler
  // runs.
  expect((await post('https://evil.example')).status).toBe(403);
});
