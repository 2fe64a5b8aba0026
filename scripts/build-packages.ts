import type { Plugin } from 'vite';

/**
 * The router's parts are plain declarations, but look as if they did something: with one of them, all
 * would come. Their names are for its developers.
 */
export const asDeclarations = (code: string): string =>
  code
    .replace(/^\w+\.displayName = "\w+";$/gm, '')
    .replace(/(?<== )(?=React\$1\.(?:forwardRef|memo|createContext)\()/g, '/* @__PURE__ */ ');

/** Leaves out of packages what the bundler cannot know to be of no use. */
export function trimPackages(): Plugin {
  return {
    name: 'quillorant:trim-packages',
    apply: 'build',
    transform: {
      filter: { id: /\/node_modules\/react-router\// },
      handler: (code) => ({ code: asDeclarations(code), map: null }),
    },
  };
}
