import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { checkSettings } from './scripts/build-check.ts';
import {
  connectEarly,
  inlineRootFiles,
  joinStart,
  limitStart,
  nativeBuildRecord,
  preloadApplication,
  writePolicy,
} from './scripts/build-page.ts';
import { addOtherLicenses, licenseFile, trimPackages } from './scripts/build-packages.ts';
import { buildDefinitions } from './scripts/build-settings.ts';

export default defineConfig(({ mode }) => ({
  plugins: [
    checkSettings(),
    react(),
    tailwindcss(),
    trimPackages(),
    joinStart(),
    limitStart(),
    preloadApplication(),
    connectEarly(),
    inlineRootFiles(),
    writePolicy(),
    addOtherLicenses(),
    nativeBuildRecord(),
  ],
  define: buildDefinitions(mode),
  build: {
    license: { fileName: licenseFile },
    outDir: `dist/${mode === 'loopback' ? 'local' : 'hosted'}`,
    target: 'es2023',
  },
}));
