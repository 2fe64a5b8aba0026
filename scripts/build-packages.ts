import { readFileSync } from 'node:fs';
import { join } from 'node:path';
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

/** Whoever gets the application may read under which terms its packages are given on. */
export const licenseFile = 'licenses.md';

const otherLicenses = {
  Inter: '@fontsource-variable/inter/LICENSE',
  Arimo: '@expo-google-fonts/arimo/LICENSE_FONT',
  'Tailwind CSS': 'tailwindcss/LICENSE',
};

/** The bundler collects the licences of scripts only: fonts and style sheets ask for theirs as well. */
export function addOtherLicenses(): Plugin {
  const packages = join(import.meta.dirname, '../node_modules');
  return {
    name: 'quillorant:add-other-licenses',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const file = bundle[licenseFile];
        if (file?.type !== 'asset') return this.error('The licences of the packages are missing.');
        for (const [name, path] of Object.entries(otherLicenses)) {
          file.source += `\n## ${name}\n\n${readFileSync(join(packages, path), 'utf8').trim()}\n`;
        }
      },
    },
  };
}
