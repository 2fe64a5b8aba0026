import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createServer } from 'vite';
import { serve } from './serve.ts';

const root = join(import.meta.dirname, '..');

/** At `/ui`, in development only: every display piece with its states. */
const galleryPage = `<!doctype html>
<html lang="it">
  <head><title>Quillorant: ui</title></head>
  <body>
    <div id="root"></div>
    <script type="module">
      import '/src/ui/theme.css';
      import { createElement } from 'react';
      import { createRoot } from 'react-dom/client';
      import Gallery from '/src/ui/gallery/Gallery.tsx';
      createRoot(document.getElementById('root')).render(createElement(Gallery));
    </script>
  </body>
</html>`;

await serve(async () => ({
  async openPages(server) {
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
        const isGallery = pathname === '/ui';
        const page = isGallery ? galleryPage : readFileSync(join(root, 'index.html'), 'utf8');
        vite.transformIndexHtml(pathname, page).then(
          (text) => outgoing.writeHead(200, { 'content-type': 'text/html' }).end(text),
          (error: Error) => outgoing.writeHead(500).end(error.message),
        );
      });
      return null;
    };
  },
}));
