/*
 * Reads the client's record and adapter sources as text, collects the names given to its call
 * helpers, and checks that the backend has a procedure or function for each, with one exception.
 */
import { expect, it } from 'vitest';
import { openTestBackend } from './testing.ts';

const sources = import.meta.glob<string>(['../src/**/*.{records,adapter}.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
});

it('has everything that the client’s tables name', async () => {
  const { procedures, functions } = await openTestBackend();
  const calls = /\b(?:rpc|edge|publicRpc)\(\s*'([^']+)'/g;
  const named = Object.values(sources).flatMap((source) =>
    [...source.matchAll(calls)].map(([, name]) => name!),
  );
  // A pattern that stopped matching would find nothing missing, so a minimum of names is required.
  expect(named.length).toBeGreaterThan(90);
  const missing = named.filter((name) => !procedures.has(name) && !functions.has(name));
  // Other applications ask for consent only at the hosted backend.
  expect([...new Set(missing)]).toEqual(['oauth-consent']);
});
