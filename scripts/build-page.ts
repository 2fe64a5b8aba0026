import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite';
import { nativeVariant } from '../src/app/session/nativeVariant.ts';
import { buildEnvironment } from '../src/core/buildEnvironment.ts';
import { buildDefinitions } from './build-settings.ts';

const root = join(import.meta.dirname, '..');

/** What every start needs besides the entry itself. */
const startModules =
  /\/src\/app\/(?:boot\/(?:ApplicationLoader|applicationRuntime)|gate\/ApplicationRoot)\.tsx?$/;

/** Lets the browser fetch the application and its font together with the entry that starts it. */
export function preloadApplication(): Plugin {
  return {
    name: 'quillorant:preload-application',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_page, { bundle = {} }) {
        const files = new Set<string>();
        const collect = (file: string) => {
          const chunk = bundle[file];
          if (files.has(file) || chunk?.type !== 'chunk' || chunk.isEntry) return;
          files.add(file);
          for (const imported of chunk.imports) collect(imported);
        };
        for (const chunk of Object.values(bundle)) {
          if (isStart(chunk)) collect(chunk.fileName);
        }
        const fonts = Object.keys(bundle).filter((file) => file.endsWith('.woff2'));
        const link = (attrs: Record<string, string | boolean>): HtmlTagDescriptor => ({
          tag: 'link',
          attrs: { ...attrs, crossorigin: true },
          injectTo: 'head',
        });
        return [
          ...fonts.map((file) =>
            link({ rel: 'preload', as: 'font', type: 'font/woff2', href: `/${file}` }),
          ),
          ...[...files].map((file) => link({ rel: 'modulepreload', href: `/${file}` })),
        ];
      },
    },
  };
}

function isStart(chunk: Rolldown.OutputChunk | Rolldown.OutputAsset): boolean {
  return chunk.type === 'chunk' && chunk.moduleIds.some((id) => startModules.test(id));
}

const sha256 = (bytes: string | Uint8Array) => createHash('sha256').update(bytes).digest('hex');

function git(...args: string[]): string {
  try {
    const stdio = ['ignore', 'pipe', 'ignore'] as const;
    return execFileSync('git', args, { cwd: root, encoding: 'utf8', stdio: [...stdio] }).trim();
  } catch {
    return '';
  }
}

/** One digest for all sources as they lie here, committed or not. */
function sourceSnapshot(): string {
  const names = git('ls-files', '--cached', '--others', '--exclude-standard').split('\n');
  const present = names.filter((name) => name && existsSync(join(root, name))).sort();
  return sha256(
    present.map((name) => `${name} ${sha256(readFileSync(join(root, name)))}`).join('\n'),
  );
}

const recordName = 'quillorant-native-build.json';

/** Whoever packs these assets into the phone's app can prove from which sources they came. */
export function buildRecord(folder: string) {
  const settings = {
    ...buildEnvironment,
    ...(JSON.parse(buildDefinitions('production').__BUILD_SETTINGS__!) as typeof buildEnvironment),
  };
  const names = globSync('**/*', { cwd: folder })
    .filter((name) => name !== recordName && statSync(join(folder, name)).isFile())
    .map((name) => name.replaceAll('\\', '/'))
    .sort();
  return {
    schema_version: 1,
    backend: settings.APP_BACKEND,
    channel: settings.QUILLORANT_CHANNEL,
    project_ref: settings.SUPABASE_PROJECT_REF ?? null,
    source_commit: git('rev-parse', 'HEAD') || '0'.repeat(40),
    source_dirty: git('status', '--porcelain') !== '',
    native_app: nativeVariant,
    source_snapshot_sha256: sourceSnapshot(),
    files: Object.fromEntries(
      names.map((name) => [name, sha256(readFileSync(join(folder, name)))]),
    ),
  };
}

/** Only hosted builds are packed into the phone's app. */
export function nativeBuildRecord(): Plugin {
  return {
    name: 'quillorant:native-build-record',
    apply: (_config, { command, mode }) => command === 'build' && mode !== 'loopback',
    writeBundle: {
      order: 'post',
      sequential: true,
      handler({ dir = root }) {
        writeFileSync(join(dir, recordName), `${JSON.stringify(buildRecord(dir), null, 2)}\n`);
      },
    },
  };
}
