/*
 * Tests the import rules of the lint plugin through its two exported functions, without running a
 * linter. Both work on paths given as text, so the files named here need not exist.
 */
import { expect, it } from 'vitest';

/**
 * Imported through a variable, the module has no type of its own; the cast below supplies the
 * signatures and must follow the plugin.
 */
const plugin = new URL('./plugin.mjs', import.meta.url).href;
const { fault, wayBack } = (await import(plugin)) as {
  fault(from: string, to: string): string | null;
  wayBack(from: string, to: string, importsOf: (file: string) => string[]): string[] | null;
};

it.each([
  ['features/chat/Inbox.tsx', 'backend/caller.ts', false],
  ['features/chat/useInbox.ts', 'backend/operations.ts', false],
  ['features/chat/inbox.controller.ts', 'backend/operations.ts', false],
  ['app/layout/Header.tsx', 'backend/client.ts', false],
  ['features/chat/inbox.adapter.ts', 'backend/operations.ts', true],
  ['features/chat/inbox.records.ts', 'ui/icons.ts', false],
  ['features/chat/inbox.records.ts', 'backend/call.records.ts', true],
  ['features/chat/inbox.controller.ts', 'backend/services.records.ts', false],
  ['features/chat/Inbox.tsx', 'backend/services.records.ts', true],
  ['backend/services/chat.ts', 'features/chat/Inbox.tsx', false],
  ['backend/services/chat.ts', 'features/chat/useInbox.ts', false],
  ['backend/services/chat.ts', 'features/chat/inbox.adapter.ts', true],
  ['backend/services/chat.ts', 'features/chat/inbox.controller.ts', true],
])('%s may import %s: %s', (from, to, isAllowed) => {
  // `fault` answers with a message or null, so null is what counts as allowed.
  expect(fault(`src/${from}`, `src/${to}`) === null).toBe(isAllowed);
});

it('finds the shortest way back, and none where imports run one way', () => {
  // From b the search reaches c and d, then a through c. From d there is only d itself, which was
  // already seen, so it ends with null.
  const imports: Record<string, string[]> = { a: ['b', 'c'], b: ['c', 'd'], c: ['a'], d: ['d'] };
  const importsOf = (file: string) => imports[file]!;
  expect(wayBack('b', 'a', importsOf)).toEqual(['b', 'c', 'a']);
  expect(wayBack('d', 'a', importsOf)).toBeNull();
});
