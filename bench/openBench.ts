/*
 * Builds two clients, the application and the one under bench/floor, and serves both from one lab
 * server that picks by the path of the request. It then signs in one person and adds to their
 * saved browser state what the floor needs to call the backend itself. Phones opened with the
 * returned state can load either client.
 */
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { build } from 'vite';
import { openClient } from '#local/core/clientFiles.ts';
import { localPublishableKey } from '#local/core/project.ts';
import { buildClient, compress } from '../scripts/build-client.ts';
import { openLab } from './measure.ts';

const root = join(import.meta.dirname, '..');

async function buildFloor(): Promise<string> {
  const outDir = join(root, 'dist/floor');
  await build({
    configFile: false,
    root: join(root, 'bench/floor'),
    plugins: [react()],
    build: { outDir, assetsDir: 'assets/floor', emptyOutDir: true },
    logLevel: 'warn',
  });
  await compress(outDir);
  return outDir;
}

/** The application and its floor on one server, so that both show the very same posts. */
export async function openBench() {
  const [client, floor] = [openClient(await buildClient()), openClient(await buildFloor())];
  // Matches the floor's page and its scripts alike: /floor and /assets/floor/x.js go to the floor,
  // /assets/x.js to the application. The assetsDir in buildFloor has to keep this prefix.
  const isFloor = (request: Request) => /^\/(?:assets\/)?floor/.test(new URL(request.url).pathname);
  const lab = await openLab(() => (request) => (isFloor(request) ? floor : client)(request));
  const state = await lab.session('giulia');
  const { localStorage: items } = state.origins[0]!;
  const { value } = items.find(({ name }) => name.endsWith('-auth-token'))!;
  const { access_token, user } = JSON.parse(value) as {
    access_token: string;
    user: { id: string };
  };
  const worker = lab.server.backend.db.get('SELECT id FROM worker WHERE account_id = ?', user.id);
  const headers = {
    apikey: localPublishableKey,
    authorization: `Bearer ${access_token}`,
    'content-type': 'application/json',
  };
  const opening = JSON.stringify({ headers, context_id: worker!.id });
  // The array belongs to state, so this push changes what is returned.
  items.push({ name: 'floor', value: opening });
  return { lab, state };
}

export type Bench = Awaited<ReturnType<typeof openBench>>;
