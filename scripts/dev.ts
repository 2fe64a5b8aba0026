import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createServer } from 'vite';
import { serve } from './serve.ts';

const root = join(import.meta.dirname, '..');

await serve(async (server) => {
  const vite = await createServer({
    root,
    mode: 'loopback',
    appType: 'custom',
    logLevel: 'warn',
    server: { middlewareMode: true, hmr: { server } },
  });
  return (request, incoming, outgoing) => {
    const { pathname } = new URL(request.url);
    vite.middlewares(incoming, outgoing, () => {
      const page = readFileSync(join(root, 'index.html'), 'utf8');
      vite.transformIndexHtml(pathname, page).then(
        (text) => outgoing.writeHead(200, { 'content-type': 'text/html' }).end(text),
        (error: Error) => outgoing.writeHead(500).end(error.message),
      );
    });
    return null;
  };
});
