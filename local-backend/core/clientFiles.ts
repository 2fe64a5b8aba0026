/*
 * Reads a built client into memory once and answers requests out of it. Loading turns each file of
 * a known ending into a record of its bytes, compressed copies, caching rule and tag. The handler
 * then only looks up the request's path among these records, so no request reaches the disk, and a
 * new build is seen only after opening again. A path without a record gets the index page, unless
 * it lies under /assets/.
 */
import { existsSync, globSync, readFileSync, statSync } from 'node:fs';
import { extname, join } from 'node:path';
import { contentPolicy } from './contentPolicy.ts';
import { filePart } from './range.ts';
import { digestOf } from './signing.ts';

interface ClientFile {
  type: string;
  /** By content encoding; the plain bytes stand under `identity`. */
  bodies: ReadonlyMap<string, Uint8Array<ArrayBuffer>>;
  cache: string;
  etag: string;
}

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
};

/** The endings under which a build keeps its compressed copies, best first. */
export const encodings = { br: '.br', gzip: '.gz' } as const;

/**
 * Copies the Buffer into an array over its own ArrayBuffer, as the type of `bodies` asks.
 */
const read = (path: string) => new Uint8Array(readFileSync(path));

function loadFiles(folder: string): Map<string, ClientFile> {
  // A compressed copy such as app.js.br has no ending in `types`, so it gets no path of its own.
  // The check by statSync drops a folder that is named like a file.
  const names = globSync('**/*', { cwd: folder }).filter(
    (name) => extname(name) in types && statSync(join(folder, name)).isFile(),
  );
  return new Map(
    names.map((name) => {
      const path = join(folder, name);
      const bodies = new Map([['identity', read(path)]]);
      for (const [encoding, ending] of Object.entries(encodings)) {
        if (existsSync(path + ending)) bodies.set(encoding, read(path + ending));
      }
      // The names of built files hold a digest of their content, so they never change.
      const cache = name.startsWith('assets/') ? 'public, max-age=31536000, immutable' : 'no-cache';
      // Weak, because one tag, made from the plain bytes, stands for the compressed bodies too.
      const etag = `W/"${digestOf(bodies.get('identity')!).slice(0, 16)}"`;
      return [`/${name}`, { type: types[extname(name)]!, bodies, cache, etag }];
    }),
  );
}

/** Serves the built client: its files, and the one page for every other path. */
export function openClient(folder: string): (request: Request) => Response {
  const files = loadFiles(folder);
  const page = files.get('/index.html');
  if (!page) throw new Error(`There is no built client in ${folder}.`);
  const text = Buffer.from(page.bodies.get('identity')!).toString();
  // Made once, from the same page text that is sent later: an inline script runs only if its
  // digest fits.
  const policy = `${contentPolicy(text)}; frame-ancestors 'none'`;

  return (request) => {
    if (request.method !== 'GET' && request.method !== 'HEAD') {
      return new Response(null, { status: 405, headers: { allow: 'GET, HEAD' } });
    }
    const { pathname } = new URL(request.url);
    const found = files.get(pathname);
    // A missing built file is an old page's: the page in its place would be run as a script.
    if (!found && pathname.startsWith('/assets/')) return new Response(null, { status: 404 });
    const { type, bodies, cache, etag } = found ?? page;
    const accepted = request.headers.get('accept-encoding') ?? '';
    // The order of `encodings` decides, not that of the header: for `gzip, br` it is br if
    // app.js.br was there at loading, gzip if only app.js.gz was, and otherwise the plain bytes.
    const encoding = Object.keys(encodings).find(
      (one) => accepted.includes(one) && bodies.has(one),
    );
    const body = bodies.get(encoding ?? 'identity')!;
    const headers = new Headers({
      'content-type': type,
      'content-length': String(body.length),
      'cache-control': cache,
      etag,
      'content-security-policy': policy,
      'referrer-policy': 'strict-origin-when-cross-origin',
      'x-content-type-options': 'nosniff',
      vary: 'accept-encoding',
    });
    if (request.headers.get('if-none-match') === etag) {
      // A 304 has no body, so the length set above must not go with it.
      headers.delete('content-length');
      return new Response(null, { status: 304, headers });
    }
    if (encoding) headers.set('content-encoding', encoding);
    else if (type.startsWith('audio/')) return filePart(request, new Blob([body]), headers);
    return new Response(request.method === 'HEAD' ? null : body, { headers });
  };
}
