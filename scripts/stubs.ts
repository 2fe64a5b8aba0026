/*
 * Searches the sources as text and prints two lists of files, each file with the names it exports.
 * Nothing is imported or run, so a name is found only where its declaration starts a line.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Lists what still stands in for a feature that is not built: services first, then screens. */
const root = join(import.meta.dirname, '..');
const sources = globSync('src/**/*.{ts,tsx}', { cwd: root }).sort();
/**
 * Finds functions and constants; exported types and classes are not listed.
 */
const exported = /^export (?:default function|function|const) (\w+)/gm;

function list(title: string, files: string[]) {
  console.log(`\n${title} (${files.length} files)`);
  for (const file of files) {
    const names = [...readFileSync(join(root, file), 'utf8').matchAll(exported)];
    console.log(`  ${file}: ${names.map(([, name]) => name).join(', ')}`);
  }
}

/**
 * A file called stub.mail.ts inside a folder matches, mail.stub.ts does not.
 */
const standIns = sources.filter((file) => /\/stub\.\w+\.ts$/.test(file));
const screens = globSync('src/features/**/*.tsx', { cwd: root }).filter((file) =>
  readFileSync(join(root, file), 'utf8').includes("from '#ui/states/UnavailableSection.tsx'"),
);
list('Services without their feature', standIns);
list('Screens without their feature', screens);
