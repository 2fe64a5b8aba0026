import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import type { Plugin } from 'vite';
import { nativeVariant } from '../src/app/session/nativeVariant.ts';
import { buildEnvironment } from '../src/core/release/buildEnvironment.ts';
import { contentPolicy } from '../local-backend/core/contentPolicy.ts';
import { buildDefinitions, hostedOrigins, hostedSettings } from './build-settings.ts';

const root = join(import.meta.dirname, '..');

/** What runs until Home is there, in this order, by file. Visitors end before the shell. */
const steps = {
  start: /\/index\.html$/,
  // By itself, so that it stays the same when the application changes.
  react: /\/react-dom\/client\.js$|\/react\/jsx-runtime\.js$/,
  ApplicationLoader: /\/app\/boot\/ApplicationLoader\.tsx$/,
  ApplicationRoot: /\/app\/gate\/ApplicationRoot\.tsx$/,
  applicationRuntime: /\/app\/boot\/applicationRuntime\.ts$/,
  AppShell: /\/app\/shell\/AppShell\.tsx$/,
  HomePage: /\/app\/boot\/preloadHome\.ts$/,
};

/** One file as well, though no part of the start: the table of all other pages. */
const otherScreens = /\/app\/shell\/OtherScreens\.tsx$/;

const isOfStart = ({ isEntry, name }: { isEntry: boolean; name: string }) =>
  isEntry || Object.hasOwn(steps, name);

/** The pages with which many a visit begins, and who fetches the adapters that they call first. */
const mainPages = /\/app\/routes\/mainPages\.ts$/;
const mainServices =
  /\/backend\/services\/(?:agenda|chat|companies|jobs|network|notifications|workers)\.ts$/;

/**
 * Lets the browser compile a whole file while it arrives, beside the page. By itself it compiles each
 * function when it is first called, two thousand of them before Home is there, and the page waits.
 */
const compileHint = '//# allFunctionsCalledOnLoad';

/** No start calls half of these two: compiled and put away whole, they would hold up the next one. */
const mostlyUncalled = ['react', 'applicationRuntime'];
const isCompiledWhole = (file: { isEntry: boolean; name: string }) =>
  (isOfStart(file) || file.name === 'shared') && !mostlyUncalled.includes(file.name);

const iconSet = /\/lucide-react\.mjs$/;
const icon = /\/lucide-react\/dist\/esm\/icons\//;

/**
 * The files of the icons that these modules name. All icons lie behind one module, so that whoever
 * needs one of them seems to need them all.
 */
function findIcons(codeOf: (module: RegExp) => string, modules: readonly string[]): Set<string> {
  const files = new Map<string, string>();
  for (const [, names, file] of codeOf(iconSet).matchAll(/\{([^}]*)\} from '.*\/([\w-]+\.mjs)'/g)) {
    for (const [, name] of names!.matchAll(/default as (\w+)/g)) files.set(name!, file!);
  }
  for (const [, name, meaning] of codeOf(/\/ui\/icons\.ts$/).matchAll(/(\w+) as (\w+)/g)) {
    files.set(meaning!, files.get(name!)!);
  }
  const imported = /import \{([^}]*)\} from "[^"]*(?:\/icons\.ts|lucide-react)"/g;
  const named = modules.flatMap((code) =>
    [...code.matchAll(imported)].flatMap(([, names]) => names!.match(/\w+/g) ?? []),
  );
  return new Set(named.flatMap((name) => files.get(name) ?? []));
}

type Imports = 'importedIds' | 'dynamicallyImportedIds';

/**
 * What two of the main pages need, or the adapters that they call first. In files of its own, as the
 * bundler makes them, a phone would ask fifty times before such a page is there.
 */
function findShared(
  ids: readonly string[],
  isPlaced: (id: string) => boolean,
  importsOf: (id: string, kind: Imports) => readonly string[],
): string[] {
  const uses = new Map<string, number>();
  function count(view: string, worth: number): void {
    const seen = new Set<string>();
    const visit = (id: string) => {
      if (seen.has(id) || isPlaced(id)) return;
      seen.add(id);
      uses.set(id, (uses.get(id) ?? 0) + worth);
      importsOf(id, 'importedIds').forEach(visit);
    };
    visit(view);
  }
  for (const id of ids) {
    const worth = Number(mainPages.test(id)) + 2 * Number(mainServices.test(id));
    if (worth) for (const view of importsOf(id, 'dynamicallyImportedIds')) count(view, worth);
  }
  return [...uses.keys()].filter((id) => uses.get(id)! > 1);
}

/**
 * Makes one file of all that each step of the start adds. Left alone, the bundler makes one of every
 * few modules that two screens share: ninety requests, and a tenth more to send.
 */
export function joinStart(): Plugin {
  const files = new Map<string, string>();
  return {
    name: 'quillorant:join-start',
    apply: 'build',
    config: () => ({
      build: {
        rolldownOptions: {
          output: {
            codeSplitting: {
              // All that a module imports is in its own file or in one of an earlier step.
              includeDependenciesRecursively: false,
              groups: [{ debugName: 'start', name: (id) => files.get(id) ?? null }],
            },
          },
        },
      },
    }),
    buildEnd() {
      const add = (id: string, file: string) => {
        if (files.has(id)) return;
        files.set(id, file);
        for (const imported of this.getModuleInfo(id)?.importedIds ?? []) add(imported, file);
      };
      const ids = [...this.getModuleIds()];
      const codeOf = (id: string) => this.getModuleInfo(id)?.code ?? '';
      for (const [file, module] of Object.entries(steps)) {
        for (const id of ids) if (module.test(id)) add(id, file);
      }
      const early = findIcons(
        (module) => codeOf(ids.find((id) => module.test(id))!),
        [...files.keys()].filter((id) => !id.includes('/node_modules/')).map(codeOf),
      );
      for (const id of ids) {
        if (icon.test(id) && !early.has(id.split('/').at(-1)!)) files.set(id, 'icons');
      }
      for (const id of ids) if (otherScreens.test(id)) add(id, 'OtherScreens');
      const shared = findShared(
        ids,
        (id) => files.has(id),
        (id, kind) => this.getModuleInfo(id)?.[kind] ?? [],
      );
      for (const id of shared) files.set(id, 'shared');
    },
    generateBundle: {
      // The hint counts only in the first line, which other plugins write too.
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type !== 'chunk' || !isCompiledWhole(file)) continue;
          file.code = `${compileHint}\n${file.code}`;
        }
      },
    },
  };
}

/** Compressed bytes of script until Home is there, without the settings: no key is too long to build. */
const startLimit = 255_000;

/** Code for what few people do, and the modules that are fetched when somebody does it. */
const onRequest = [
  { code: /\/node_modules\/jspdf\//, asked: /\/renderCvPdf\.adapter\.ts$|\/canvg\// },
  { code: /\/node_modules\/pdfjs-dist\/.*\.mjs$/, asked: /\/pdfjs-dist\// },
  { code: /\/node_modules\/react-markdown\//, asked: /\/MessageMarkdown\.tsx$/ },
  { code: /\/features\/creator\/.*\.tsx$/, asked: /\/features\/creator\// },
  // What the others see of the administration is that it is closed to them.
  { code: /\/features\/admin\/(?!area\/).*\.tsx$/, asked: /\/features\/admin\// },
];

/** Ends a build whose start has grown, or in which a page brings code that nobody has asked for. */
export function limitStart(): Plugin {
  return {
    name: 'quillorant:limit-start',
    apply: (_config, { command, mode }) => command === 'build' && mode !== 'loopback',
    generateBundle(_options, bundle) {
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
      const holds = (chunk: (typeof chunks)[number], modules: RegExp) =>
        chunk.moduleIds.some((id) => modules.test(id));
      for (const { code, asked } of onRequest) {
        const apart = chunks.filter((chunk) => holds(chunk, code));
        if (!apart.length) this.error(`Nothing in the build is ${code} any more.`);
        const early = chunks.find(
          (chunk) =>
            !holds(chunk, asked) && apart.some(({ fileName }) => chunk.imports.includes(fileName)),
        );
        if (early) this.error(`${early.fileName} brings ${code} before anybody asks for it.`);
      }
      // The bundler names the page's own script itself. What they import counts too: an icon of the
      // start that was taken for one of the others would bring all of those.
      const start = new Set(chunks.filter(isOfStart));
      for (const { imports } of start) {
        for (const chunk of chunks) if (imports.includes(chunk.fileName)) start.add(chunk);
      }
      const { __BUILD_SETTINGS__: settings = '' } = buildDefinitions('production');
      const bytes = (code: string) => brotliCompressSync(code).length;
      const size = [...start].reduce((sum, { code }) => sum + bytes(code), -bytes(settings));
      if (size > startLimit) this.error(`The start takes ${size} bytes, over ${startLimit}.`);
    },
  };
}

/** Every start needs it, besides the entry itself. */
const isStart = (id: string) =>
  [steps.ApplicationLoader, steps.ApplicationRoot, steps.applicationRuntime].some((module) =>
    module.test(id),
  );

/** Lets the browser fetch the font and the application's code together with the page. */
export function preloadApplication(): Plugin {
  return {
    name: 'quillorant:preload-application',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(page, { bundle = {} }) {
        const files = new Set<string>();
        const collect = (file: string) => {
          const chunk = bundle[file];
          if (files.has(file) || chunk?.type !== 'chunk' || chunk.isEntry) return;
          files.add(file);
          for (const imported of chunk.imports) collect(imported);
        };
        for (const chunk of Object.values(bundle)) {
          if (chunk.type === 'chunk' && chunk.moduleIds.some(isStart)) collect(chunk.fileName);
        }
        const fonts = Object.keys(bundle).filter((file) => file.endsWith('.woff2'));
        const links = [
          ...fonts.map((file) => `<link rel="preload" as="font" crossorigin href="/${file}" />`),
          ...[...files].map((file) => `<link rel="modulepreload" crossorigin href="/${file}" />`),
        ];
        // Last, since a browser asks for few files at once: the entry sends the first reads.
        return page.replace('</head>', `  ${links.join('\n    ')}\n  </head>`);
      },
    },
  };
}

/** A hosted backend is another host: the line to it is opened while the code still loads. */
export function connectEarly(): Plugin {
  return {
    name: 'quillorant:connect-early',
    apply: (_config, { command, mode }) => command === 'build' && mode !== 'loopback',
    transformIndexHtml(page) {
      const { SUPABASE_URL: address } = hostedSettings();
      if (!address) return page;
      const link = `<link rel="preconnect" crossorigin href="${new URL(address).origin}" />`;
      return page.replace('<title>', `${link}\n    <title>`);
    },
  };
}

/**
 * Writes the theme's script and the style sheets of `public/` into the page, each in its place. Their
 * names never change, so every start would have to ask whether they did, and paint nothing meanwhile.
 */
export function inlineRootFiles(): Plugin {
  const read = (name: string) => readFileSync(join(root, 'public', name), 'utf8');
  return {
    name: 'quillorant:inline-root-files',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler: (page) =>
        page
          .replace(/<script src="\/([\w-]+\.js)">/g, (_, name: string) => `<script>${read(name)}`)
          .replace(
            /<link rel="stylesheet" href="\/([\w-]+\.css)" \/>/g,
            (_, name: string) => `<style>${read(name)}</style>`,
          ),
    },
  };
}

/**
 * What a hosting that sends no headers of its own would leave open. First in the page, as it counts
 * for what follows; the local backend sends it as a header.
 */
export function writePolicy(): Plugin {
  return {
    name: 'quillorant:write-policy',
    apply: (_config, { command, mode }) => command === 'build' && mode !== 'loopback',
    transformIndexHtml: {
      order: 'post',
      handler(page) {
        // Older records hold addresses of pictures and films that lie anywhere.
        const policy = contentPolicy(page, { calls: hostedOrigins(), media: ['https:'] });
        const tag = `<meta http-equiv="Content-Security-Policy" content="${policy}" />`;
        return page.replace('<meta charset="utf-8" />', (first) => `${first}\n    ${tag}`);
      },
    },
  };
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
