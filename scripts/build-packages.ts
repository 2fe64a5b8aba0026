import type { Plugin } from 'vite';

/** Parts of the sign-in client that nobody here uses. It makes one of each at its start. */
const unused = /\/auth-js\/dist\/module\/(?:GoTrueAdminApi|lib\/webauthn)\.js$/;

/** Whatever such a file offers, without anything in it. */
export const emptied = (code: string): string =>
  code
    .match(/^export (?:default )?(?:async )?(?:function|class|const) \w+/gm)!
    .map((exported) => {
      const name = exported.split(' ').at(-1);
      const isDefault = exported.startsWith('export default');
      return `export ${isDefault ? 'default ' : ''}class ${name} {}`;
    })
    .join('\n');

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
      filter: { id: /\/node_modules\/(?:@supabase\/auth-js|react-router)\// },
      handler(code, id) {
        if (unused.test(id)) return { code: emptied(code), map: null };
        if (id.includes('/react-router/')) return { code: asDeclarations(code), map: null };
        return undefined;
      },
    },
  };
}
