import { render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, it } from 'vitest';
import { loadCachedView } from '#app/boot/cachedViews.ts';
import { authState } from '#core/identity/auth.fixtures.ts';
import { AuthContext } from '#core/identity/auth.ts';
import { ConversationListLayout } from '#features/chat/inbox/ConversationListLayout.tsx';
import type { ConversationSummary } from '#features/chat/sync/chat.records.ts';
import { buildMessagesSnapshot } from '../snapshots/screenSnapshots.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';
import { uuidOf } from '../snapshots/snapshots.fixtures.ts';
import { workerScope } from './presentation.fixtures.ts';

/** A record with every member that its rule knows: a new one has to be given a value here. */
type Whole<T> = T extends readonly (infer I)[]
  ? Whole<I>[]
  : T extends object
    ? { [K in keyof T]-?: Whole<NonNullable<T[K]>> }
    : T;

const ignore = () => {};

const chat: Whole<ConversationSummary> = {
  id: 'c1',
  title: 'Restauro',
  otherIdentity: {
    context_type: 'company',
    context_id: 'e1',
    name: 'Edilnord',
    display_name: 'Edilnord s.r.l.',
    alias: 'edilnord',
    photo: '',
    avatar: '',
    avatar_asset_id: uuidOf(1),
    profile_path: '/e1',
    is_verified: true,
    is_online: true,
    has_active_story: true,
    has_unseen_story: true,
  },
  other_context_type: 'company',
  other_context_id: 'e1',
  other_is_online: true,
  hasUnread: true,
  unreadCount: 2,
  isPinned: true,
  isMuted: true,
  isArchived: false,
  last_message: 'A domani',
  last_message_date: '2026-03-05T14:05:00Z',
  last_message_status: 'read',
  last_message_sender_context_type: 'worker',
  last_message_sender_context_id: 'g1',
  is_disconnected: true,
  connection_status: 'removed',
};

interface Case {
  domain: string;
  live: ReactNode;
  copy: ScreenSnapshot | null;
  /** What only the live page says. */
  later: string[];
}

const cases: Case[] = [
  {
    domain: 'messages',
    live: (
      <ConversationListLayout
        showConversation={false}
        listProps={{
          conversations: [chat],
          activeIdentity: { context_type: 'worker', context_id: 'g1' },
          activeFilter: 'all',
          setActiveFilter: ignore,
          status: 'ready',
          searchQuery: null,
          setSearchQuery: ignore,
          onSelect: ignore,
          onAction: ignore,
        }}
      />
    ),
    copy: buildMessagesSnapshot({ inventory_complete: true, conversations: [chat] }),
    later: ['Edilnord ha una storia attiva', 'Profilo verificato', 'Scollegato'],
  },
];

/** All that a page says, in words or to those who hear it. */
function saidBy(page: ReactNode): Set<string> {
  const { container, unmount } = render(
    <MemoryRouter>
      <AuthContext value={authState()}>{page}</AuthContext>
    </MemoryRouter>,
  );
  const said = new Set<string>();
  const walker = document.createTreeWalker(container);
  for (let node: Node | null = walker.root; node; node = walker.nextNode()) {
    const text = node instanceof Element ? node.getAttribute('aria-label') : node.nodeValue;
    if (text?.trim()) said.add(text.trim());
  }
  unmount();
  return said;
}

it.each(cases)('the saved page says what the live one does: $domain', async (given) => {
  const View = await loadCachedView(given.domain);
  const page = JSON.parse(JSON.stringify(given.copy)) as ScreenSnapshot;
  const saved = {
    page,
    scope: workerScope,
    request: { domain: given.domain, key: 'main' },
    images: new Map<string, string>(),
    View,
    expiresAt: Infinity,
    ownImagesReady: false,
    peekImage: () => null,
    dispose: ignore,
  };
  const inCopy = saidBy(<View saved={saved} displayName="Giulia" />);
  const missing = [...saidBy(given.live)].filter((text) => !inCopy.has(text));
  expect(missing.toSorted()).toEqual(given.later);
});
