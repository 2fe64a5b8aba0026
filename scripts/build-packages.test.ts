import { expect, it } from 'vitest';
import { asDeclarations, emptied } from './build-packages.ts';

it('keeps the names of an emptied file', () => {
  const code = `import { a } from './a';
export default class Admin { constructor() { a(); } }
export const service = new Admin();
export async function create(options) {
  return options;
}`;
  expect(emptied(code).split('\n')).toEqual([
    'export default class Admin {}',
    'export class service {}',
    'export class create {}',
  ]);
});

it('lets the bundler drop components that nobody names', () => {
  const code = 'const Link = React$1.forwardRef(draw);\nLink.displayName = "Link";\nrun();';
  expect(asDeclarations(code)).toBe(
    'const Link = /* @__PURE__ */ React$1.forwardRef(draw);\n\nrun();',
  );
});
