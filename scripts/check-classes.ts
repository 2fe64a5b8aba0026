import { globSync, readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { __unstable__loadDesignSystem as loadDesignSystem } from 'tailwindcss';
import { parseSync } from 'vite';

/** A node of the syntax tree, as far as it matters here. */
interface Node {
  type: string;
  start: number;
  [member: string]: unknown;
}
interface Found {
  name: string;
  at: number;
}

const root = resolve(import.meta.dirname, '..');
const read = (path: string) => readFileSync(resolve(root, path), 'utf8');

function isNode(value: unknown): value is Node {
  return typeof value === 'object' && value !== null && 'type' in value;
}

function children(node: Node): Node[] {
  return Object.values(node).flat().filter(isNode);
}

function words(text: string, at: number): Found[] {
  return [...text.matchAll(/\S+/g)].map((match) => ({ name: match[0], at: at + match.index }));
}

/** Words that touch a `${…}` are only parts of a name. */
function templateWords({ quasis }: Node): Found[] {
  const pieces = quasis as (Node & { value: { cooked: string }; tail: boolean })[];
  return pieces.flatMap(({ value, start, tail }, index) => {
    const whole = value.cooked
      .replace(index > 0 ? /^\S+/ : /^(?!)/, (part) => ' '.repeat(part.length))
      .replace(tail ? /(?!)$/ : /\S+$/, '');
    return words(whole, start);
  });
}

/**
 * The class names that an expression can give. Follows constants of the same file, so tables of
 * looks are read too; whatever is only compared or called is left out.
 */
function classNames(node: Node, constants: Map<string, Node>, seen: Set<Node>): Found[] {
  if (seen.has(node)) return [];
  seen.add(node);
  const all = (nodes: unknown) =>
    [nodes].flat().flatMap((child) => (isNode(child) ? classNames(child, constants, seen) : []));
  switch (node.type) {
    case 'Literal':
      return typeof node.value === 'string' ? words(node.value, node.start + 1) : [];
    case 'TemplateLiteral':
      return [...templateWords(node), ...all(node.expressions)];
    case 'Identifier':
      return all(constants.get(node.name as string));
    case 'ConditionalExpression':
      return all([node.consequent, node.alternate]);
    case 'LogicalExpression':
      return all(node.operator === '&&' ? node.right : [node.left, node.right]);
    case 'MemberExpression':
      return all(node.object);
    case 'CallExpression': {
      const callee = node.callee as Node;
      if (callee.type === 'MemberExpression') return all(callee.object);
      return callee.name === 'cx' ? all(node.arguments) : [];
    }
    case 'Property':
      return all(node.value);
    case 'BinaryExpression':
      return node.operator === '+' ? all([node.left, node.right]) : [];
    case 'ArrayExpression':
    case 'ObjectExpression':
    case 'JSXExpressionContainer':
    case 'ParenthesizedExpression':
    case 'TSAsExpression':
    case 'TSSatisfiesExpression':
    case 'TSNonNullExpression':
      return children(node).flatMap((child) => classNames(child, constants, seen));
    default:
      return [];
  }
}

function usedIn(path: string, source: string): Found[] {
  const constants = new Map<string, Node>();
  const values: Node[] = [];
  const visit = (node: Node) => {
    const { id, init, name, value } = node;
    if (node.type === 'VariableDeclarator' && isNode(id) && isNode(init)) {
      if (typeof id.name === 'string') constants.set(id.name, init);
    }
    if (node.type === 'JSXAttribute' && isNode(name) && isNode(value)) {
      if (/^className$|ClassName$/.test(String(name.name))) values.push(value);
    }
    children(node).forEach(visit);
  };
  const program: unknown = parseSync(path, source).program;
  if (isNode(program)) visit(program);
  const seen = new Set<Node>();
  return values.flatMap((value) => classNames(value, constants, seen));
}

/** Names that the style sheets define themselves, and Tailwind's own marks. */
function definedNames(sheets: string[]): Set<string> {
  const selectors = /\.(-?[a-z_][\w-]*)/gi;
  const names = sheets.flatMap((sheet) =>
    [...read(sheet).matchAll(selectors)].map(([, name]) => name!),
  );
  // A block such as `intro` is known by its parts, `intro__mark`.
  const blocks = names.map((name) => name.replace(/__.*/, ''));
  return new Set(['group', 'peer', 'dark', ...names, ...blocks]);
}

/** One line for every class name in `src/` that no style sheet knows. */
export async function checkClasses(): Promise<string[]> {
  const theme = 'src/ui/styles/theme.css';
  const design = await loadDesignSystem(read(theme), {
    base: dirname(resolve(root, theme)),
    loadStylesheet: async (id, base) => {
      const path = id.startsWith('.')
        ? resolve(base, id)
        : resolve(root, 'node_modules', id, 'index.css');
      return { path, base: dirname(path), content: readFileSync(path, 'utf8') };
    },
  });
  const defined = definedNames(globSync('{src,public}/**/*.css', { cwd: root }));
  const files = globSync('src/**/*.tsx', { cwd: root }).filter((path) => !path.includes('.test.'));
  const used = files.flatMap((path) => {
    const source = read(path);
    return usedIn(path, source)
      .filter(({ name }) => !defined.has(name.replace(/\/.*$/, '')))
      .map((found) => ({ ...found, path, source }));
  });
  const names = [...new Set(used.map(({ name }) => name))];
  const styles = design.candidatesToCss(names);
  const unknown = new Set(names.filter((_, index) => styles[index] === null));
  return used
    .filter(({ name }) => unknown.has(name))
    .map(({ path, source, at, name }) => {
      const line = source.slice(0, at).split('\n').length;
      return `${path}:${line}: no style sheet knows the class "${name}"`;
    });
}

if (import.meta.main) {
  const faults = await checkClasses();
  for (const fault of faults) console.log(fault);
  process.exitCode = faults.length > 0 ? 1 : 0;
}
