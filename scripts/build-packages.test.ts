import { expect, it } from 'vitest';
import { asDeclarations } from './build-packages.ts';

it('lets the bundler drop components that nobody names', () => {
  const code = 'const Link = React$1.forwardRef(draw);\nLink.displayName = "Link";\nrun();';
  expect(asDeclarations(code)).toBe(
    'const Link = /* @__PURE__ */ React$1.forwardRef(draw);\n\nrun();',
  );
});
