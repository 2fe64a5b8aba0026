import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import { build } from 'vite';
import { encodings } from '../local-backend/core/clientFiles.ts';

const root = join(import.meta.dirname, '..');
const folder = join(root, 'dist/local');
const sources = ['src/**/*', 'public/**/*', 'index.html', '*.config.ts', 'scripts/build-*.ts'];
const text = /\.(?:css|html|js|json|mjs|svg|txt|wasm)$/;

const changedAt = (path: string) => statSync(path).mtimeMs;

/** Beside a whole build lies the digest of all its files: one that was cut off has none, or another. */
const recordOf = (built: string) => `${built}.sha256`;

function digestOf(built: string): string {
  const digest = createHash('sha256');
  for (const name of globSync('**/*', { cwd: built }).sort()) {
    const path = join(built, name);
    if (statSync(path).isFile()) digest.update(`${name}\n`).update(readFileSync(path));
  }
  return digest.digest('hex');
}

/** @internal */
export const markWhole = (built: string) => writeFileSync(recordOf(built), digestOf(built));

/** @internal */
export const isWhole = (built: string) =>
  existsSync(recordOf(built)) && readFileSync(recordOf(built), 'utf8') === digestOf(built);

function isCurrent(): boolean {
  const page = join(folder, 'index.html');
  if (!existsSync(page) || !isWhole(folder)) return false;
  const built = changedAt(page);
  return globSync(['package-lock.json', ...sources], { cwd: root }).every(
    (name) => changedAt(join(root, name)) <= built,
  );
}

/** Builds the client for the local backend when its sources have changed; gives its folder. */
export async function buildClient(): Promise<string> {
  if (!isCurrent()) {
    console.log('Building the client…');
    await build({ root, mode: 'loopback', logLevel: 'warn' });
    await compress(folder);
    markWhole(folder);
  }
  return folder;
}

/** Once for each build, as small as it gets: a server would have to do it for every visitor. */
export async function compress(folder: string): Promise<void> {
  const small = { br: promisify(brotliCompress), gzip: promisify(gzip) };
  const work = globSync('**/*', { cwd: folder }).flatMap((name) => {
    const path = join(folder, name);
    if (!text.test(name) || existsSync(path + encodings.br)) return [];
    const bytes = readFileSync(path);
    if (bytes.length < 1024) return [];
    return (['br', 'gzip'] as const).map(async (encoding) =>
      writeFileSync(path + encodings[encoding], await small[encoding](bytes)),
    );
  });
  await Promise.all(work);
}
