/** Text that is already safe to stand in a page. */
class Markup {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}

/**
 * Lists may nest, so the result of a `map` over rows can be inserted as it is.
 */
type Piece = string | Markup | readonly Piece[];

/**
 * The single quote is not among them, so attributes in a template need double quotes.
 */
const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/**
 * Markup passes unchanged, or a template inside another would be escaped twice and show its tags
 * as text.
 */
function safe(part: Piece): string {
  if (part instanceof Markup) return part.text;
  if (typeof part !== 'string') return part.map(safe).join('');
  // One pass over the text, so the `&` of a new `&lt;` is not escaped again: `<b>` becomes
  // `&lt;b&gt;`.
  return part.replace(/[&<>"]/g, (sign) => signs[sign]!);
}

/** Every inserted text is escaped. */
export function html(texts: TemplateStringsArray, ...parts: Piece[]): Markup {
  // Passing `texts` as `raw` joins the strings with their escape sequences already resolved.
  return new Markup(String.raw({ raw: texts }, ...parts.map(safe)));
}

const style = `
  :root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
  body { margin: 0 auto; max-width: 26rem; padding: 2rem 1rem }
  h1 { font-size: 1.4rem } h2 { font-size: 1rem; margin: 0 } p { margin: .5rem 0 }
  ul { list-style: none; padding: 0 } li { margin: 1rem 0 }
  code { font-size: 1.4rem; letter-spacing: .15em; user-select: all }
  .note { border: 2px dashed; border-radius: .75rem; padding: .75rem 1rem }
  button, input { box-sizing: border-box; width: 100%; min-height: 2.75rem; margin: .25rem 0;
    font: inherit; padding: 0 1rem; border-radius: .75rem; border: 1px solid GrayText }`;

/** One of the backend's own small pages: they stand outside the application and run no script. */
export function page(title: string, content: Markup, status = 200): Response {
  const body = html`<!doctype html>
    <html lang="it">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width" />
      <title>${title}</title>
      <style>
        ${new Markup(style)}
      </style>
      <h1>${title}</h1>
      ${content}
    </html>`;
  // `default-src 'none'` bars scripts and whatever else is not named, so the inline style needs
  // its own permission.
  return new Response(body.text, {
    status,
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': 'no-store',
      'content-security-policy':
        "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
      'x-content-type-options': 'nosniff',
    },
  });
}
