/*
 * Defines lint rules for the project's imports, styling, inputs and network commands. Each rule's
 * `create` returns handlers by node type, and most first turn the file's name into a path from the
 * repository root with forward slashes. `layers` judges one import at a time from the two paths
 * alone, while `circles` reads source files from disk and follows their imports. `fault` and
 * `wayBack` are exported apart from the rules, so they can be called without a linter.
 */
import { existsSync, readFileSync } from 'node:fs';
import { dirname, relative, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = resolve(dirname(fileURLToPath(import.meta.url)), '../..');

/** Later kinds may import earlier ones, from any feature; never the other way round. */
const kinds = ['records', 'adapter', 'controller', 'component'];
const testFile = /\.(test|fixtures)\.tsx?$/;

/**
 * The kind comes from the file name alone: `inbox.adapter.ts` is an adapter, `useInbox.ts` and
 * `Inbox.tsx` are components, and `icons.ts` has none. A null kind escapes the rules that compare
 * kinds.
 */
function kindOf(path) {
  const name = path.split('/').at(-1);
  const named = /\.(records|adapter|controller)\.ts$/.exec(name)?.[1];
  if (named) return named;
  return name.endsWith('.tsx') || /^use[A-Z]/.test(name) || name.endsWith('.css')
    ? 'component'
    : null;
}

/** What each folder of `src/` may import besides itself. */
const reach = {
  core: [],
  ui: ['core'],
  backend: ['core', 'storage', 'features'],
  storage: ['core', 'ui', 'backend', 'features'],
  features: ['core', 'ui', 'backend', 'storage'],
  app: ['core', 'ui', 'backend', 'storage', 'features'],
};
/**
 * Keyed by the folder that was imported, not by the one importing. A folder without an entry gets
 * the general ending in `fault`.
 */
const advice = {
  app: 'screens get what app/ gives them through core/: move the type or hook there',
  backend: 'only an adapter calls the backend',
  features: 'move what both need into core/ or ui/',
};

/**
 * Turns a specifier into a path from the root: `#ui/icons.ts` becomes `src/ui/icons.ts`. `#local/`
 * must be tested before the bare `#`, which would match it too. Packages give null and are not
 * judged. No extension is added, so the specifier has to carry it.
 */
function target(file, specifier) {
  if (specifier.startsWith('#local/')) return `local-backend/${specifier.slice(7)}`;
  if (specifier.startsWith('#')) return `src/${specifier.slice(1)}`;
  if (!specifier.startsWith('.')) return null;
  return relative(root, resolve(dirname(file), specifier))
    .split(sep)
    .join('/');
}

/** Whoever has one of these gets replies that nobody has checked. */
const callers = new Set(['caller', 'operations', 'client'].map((name) => `src/backend/${name}.ts`));

/** What the kind of a file forbids, wherever in `src/` it lies. */
function faultOfKind(from, to, isType) {
  const [fromKind, toKind] = [kindOf(from), kindOf(to)];
  // An `import type` passes, since it brings no function that could be called. Files without a
  // kind pass here as well and are left to the folder rules.
  if (callers.has(to) && fromKind && fromKind !== 'adapter' && !isType) {
    return 'only an adapter calls the backend: take a service';
  }
  if (fromKind === 'records' && (to.startsWith('src/ui/') || toKind === 'component')) {
    return 'records know nothing of ui/ and screens: formats and `Tone` are in core/display/';
  }
  if (to === 'src/backend/services.records.ts' && fromKind && fromKind !== 'component') {
    return 'name what your own table of calls offers: `Services` is inferred from every adapter';
  }
  if (from.startsWith('src/backend/') && toKind === 'component') {
    return 'backend/ must not import a screen or a hook: routes bring those';
  }
  return null;
}

/**
 * Returns the message for a forbidden import, or null. The first rule that matches wins, so the
 * order decides which message is shown.
 */
export function fault(from, to, isType = false) {
  if (testFile.test(from) || from.startsWith('e2e/') || from.startsWith('tests/')) return null;
  if (testFile.test(to)) return 'tests and fixtures are imported by tests only';
  const [fromTop, fromArea] = from.split('/');
  const [toTop, toArea] = to.split('/');
  if (fromTop === 'local-backend') {
    // Whatever lies outside `src/` is open to the local backend; within it, `core/` and records of
    // any folder are.
    const shared = toTop !== 'src' || toArea === 'core' || kindOf(to) === 'records';
    return shared
      ? null
      : 'the local backend shares core/ and *.records.ts with the client, no more';
  }
  if (fromTop !== 'src') return null;
  if (toTop === 'local-backend') return 'nothing of the local backend may reach the client';
  // A file directly in `src/` has its own name as its area, so it is bound by no folder.
  if (!(fromArea in reach)) return null;
  // Asked before the folders, because `features/` may reach `backend/` in general: a screen
  // importing `backend/operations.ts` is caught only here.
  const ofKind = faultOfKind(from, to, isType);
  if (ofKind) return ofKind;
  if (toArea in reach && toArea !== fromArea && !reach[fromArea].includes(toArea)) {
    return `${fromArea}/ must not import ${toArea}/: ${advice[toArea] ?? 'that folder comes later'}`;
  }
  const [fromKind, toKind] = [kindOf(from), kindOf(to)];
  if (fromArea === 'storage' && toArea === 'features' && toKind !== 'records') {
    return 'storage/ knows only the records of a feature: app/boot/cachedViews.ts hands the views in';
  }
  const ordered = fromArea === 'features' && toArea === 'features' && fromKind && toKind;
  // Equal kinds may import each other. A records file (0) importing a component (3) is refused,
  // the reverse is not.
  if (ordered && kinds.indexOf(toKind) > kinds.indexOf(fromKind)) {
    return `a ${fromKind} file must not import a ${toKind}: the order is ${kinds.join(' ← ')}`;
  }
  return null;
}

const layers = {
  create(context) {
    const from = relative(root, context.filename).split(sep).join('/');
    const check = (node) => {
      // `export const` has no source, and an `import()` of a computed path has no plain value;
      // both are passed over.
      const to = node.source?.value && target(context.filename, node.source.value);
      const message = to && fault(from, to, node.importKind === 'type');
      if (message) context.report({ node, message });
    };
    return {
      Program(node) {
        // A file in `features/` without a kind would slip through the order of kinds, so its name
        // itself is reported.
        if (!from.startsWith('src/features/') || testFile.test(from) || kindOf(from)) return;
        context.report({
          node,
          message: 'name it *.records.ts, *.adapter.ts, *.controller.ts, useThing.ts or Thing.tsx',
        });
      },
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    };
  },
};

/**
 * Matches source text, not syntax: single quotes are required, and type imports count too.
 * `matchAll` needs the `g` flag.
 */
const importOf = /(?:\bfrom|\bimport\s*\(?)\s*'([^']+)'/g;
const found = new Map();

/** All that a file imports, at once or later. Read once for each run. */
function importsOf(file) {
  const path = resolve(root, file);
  if (!found.has(file)) {
    // Other kinds of files and paths that do not exist count as importing nothing, which ends the
    // search there.
    const source = /\.tsx?$/.test(file) && existsSync(path) ? readFileSync(path, 'utf8') : '';
    const specifiers = [...source.matchAll(importOf)].map(([, specifier]) => specifier);
    found.set(file, specifiers.map((specifier) => target(path, specifier)).filter(Boolean));
  }
  return found.get(file);
}

/** The way from one file back to another, or null. */
export function wayBack(from, to, importsOf) {
  const ways = [[from]];
  const seen = new Set([from]);
  // The loop also visits the ways pushed while it runs. They are tried in order of length, so the
  // first to arrive is a shortest one, and `seen` keeps circles from going on for ever.
  for (const way of ways) {
    if (way.at(-1) === to) return way;
    for (const next of importsOf(way.at(-1))) {
      if (!seen.has(next)) ways.push([...way, next]);
      seen.add(next);
    }
  }
  return null;
}

/** `import/no-cycle` follows no `import()`, but the compiler does: one inferred type runs in a circle. */
const circles = {
  create(context) {
    const from = relative(root, context.filename).split(sep).join('/');
    if (!from.startsWith('src/') || testFile.test(from)) return {};
    return {
      ImportExpression(node) {
        const to = node.source.value && target(context.filename, node.source.value);
        // Searches from the imported file back to this one. If `A.tsx` loads `B.tsx` and that
        // imports `A.tsx`, the way is B → A.
        const way = to && wayBack(to, from, importsOf);
        if (way) context.report({ node, message: `a circle of imports: ${way.join(' → ')}` });
      },
    };
  },
};

/**
 * Tried in order, and the first match gives the message. `md:z-10` is caught; `z-auto` is not,
 * having neither a digit nor a bracket after `z-`.
 */
const looks = [
  [/#(?:[0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})\b/i, 'colours are tokens of ui/styles/theme.css'],
  [/(?:^|\s)(?:[a-z-]+:)*-?z-(?:\d|\[)/, 'stacking levels belong to ui/ and the shell'],
  [/(?:^|\s)dark:/, 'the tokens switch by themselves: no dark: variants'],
];

const look = {
  create(context) {
    const from = relative(root, context.filename).split(sep).join('/');
    if (!from.startsWith('src/') || from.startsWith('src/ui/') || testFile.test(from)) return {};
    const check = (node, value) => {
      const found = looks.find(([pattern]) => pattern.test(value));
      if (found) context.report({ node, message: found[1] });
    };
    // Climbs to the nearest JSX attribute, so a string inside `cx(...)` within `className` is
    // checked too, while text elsewhere is left alone.
    const inClass = (node) => {
      for (let at = node.parent; at; at = at.parent) {
        if (at.type === 'JSXAttribute') return ['className', 'style'].includes(at.name.name);
      }
      return false;
    };
    return {
      Literal(node) {
        if (typeof node.value === 'string' && inClass(node)) check(node, node.value);
      },
      TemplateElement(node) {
        if (inClass(node)) check(node, node.value.raw);
      },
    };
  },
};

/** The browser cuts a text that is pasted and reads other figures, and nobody learns of it. */
const wholeTexts = {
  create(context) {
    return {
      JSXAttribute(node) {
        const element = node.parent.name.name;
        if (node.name.name === 'type' && node.value?.value === 'number') {
          const message =
            'the browser would read 1.2 where somebody wrote 1.200: take an AmountField';
          context.report({ node, message });
        }
        // Lower-case names are the native elements; a component may take a `maxLength` and deal
        // with it in its own way.
        if (node.name.name !== 'maxLength' || !['input', 'textarea'].includes(element)) return;
        const message = 'the browser would cut the text: take a Field or TextArea, or useTextLimit';
        context.report({ node, message });
      },
    };
  },
};

/**
 * Compares source positions, with equal ends counting as inside.
 */
const holds = (outer, inner) =>
  outer.range[0] <= inner.range[0] && inner.range[1] <= outer.range[1];
/** After any failure nothing is held: it is neither in doubt nor in the way. */
const isNeverHeld = /\bisRefusal: \(\) => true/;
const refusesOffline = /\bassertOnline\(|\bfindReply\b/;
/** Its way out of a doubt is used here, or whoever is handed the command has it. */
const leadsOn = (name) =>
  new RegExp(String.raw`\b${name}\.(?:repeat|release)\b|\.{3}${name}\b|[{(,]\s*${name}\s*[,)}]`);

/** What a screen owes whoever presses while the line is bad. */
const commands = {
  create(context) {
    const textOf = (node) => context.sourceCode.getText(node);
    // Commands of this file by variable name, apart from the module's `found`. They are entered on
    // their declaration, before the calls that follow it are visited.
    const found = new Map();
    return {
      VariableDeclarator(node) {
        if (!/^use(?:HeldCommand|Resource)$/.test(node.init?.callee?.name)) return;
        if (!isNeverHeld.test(textOf(node))) found.set(node.id.name, node);
      },
      CallExpression(node) {
        const { object, property } = node.callee;
        const command = /^(?:give|carryOut)$/.test(property?.name) && found.get(object.name);
        if (!command) return;
        // The whole file is searched, since the way out may be offered far from the press, for
        // instance as `{...command}` or as an argument.
        if (!leadsOn(object.name).test(context.sourceCode.text)) {
          const message = `when its reply is lost, nothing leads on: offer ${object.name}.repeat in a CommandNotice`;
          context.report({ node, message });
        }
        // Climbs until the parent also contains the command's declaration. What remains is usually
        // the handler or statement in the component that holds the call, and the text before the
        // call is read from its start.
        let press = node;
        while (!holds(press.parent, command)) press = press.parent;
        const beforeIt = context.sourceCode.text.slice(press.range[0], node.range[0]);
        // The network may go while a question is open.
        const sinceAnswer = beforeIt.split(/\bconfirm\(/).at(-1);
        // Only text after the last `confirm(` counts. With `tellOffline()`, then `confirm(...)`,
        // then `command.give()`, the call is still reported. A command that refuses offline in its
        // own declaration needs no question.
        if (refusesOffline.test(textOf(command)) || /\btellOffline\(/.test(sinceAnswer)) return;
        const message =
          'ask tellOffline() first, after any question: given offline, it would be in doubt and bar the next';
        context.report({ node, message });
      },
    };
  },
};

export default {
  meta: { name: 'quillorant' },
  rules: { circles, layers, look, wholeTexts, commands },
};
