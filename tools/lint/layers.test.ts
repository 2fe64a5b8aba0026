import { expect, it } from 'vitest';

const plugin = new URL('./plugin.mjs', import.meta.url).href;
const { fault } = (await import(plugin)) as { fault(from: string, to: string): string | null };

it.each([
  ['features/chat/Inbox.tsx', 'backend/caller.ts', false],
  ['features/chat/useInbox.ts', 'backend/operations.ts', false],
  ['features/chat/inbox.controller.ts', 'backend/operations.ts', false],
  ['app/layout/Header.tsx', 'backend/client.ts', false],
  ['features/chat/inbox.adapter.ts', 'backend/operations.ts', true],
  ['features/chat/inbox.records.ts', 'ui/icons.ts', false],
  ['features/chat/inbox.records.ts', 'backend/call.records.ts', true],
  ['backend/services/chat.ts', 'features/chat/Inbox.tsx', false],
  ['backend/services/chat.ts', 'features/chat/useInbox.ts', false],
  ['backend/services/chat.ts', 'features/chat/inbox.adapter.ts', true],
  ['backend/services/chat.ts', 'features/chat/inbox.controller.ts', true],
])('%s may import %s: %s', (from, to, isAllowed) => {
  expect(fault(`src/${from}`, `src/${to}`) === null).toBe(isAllowed);
});
