/*
 * Shows the conversation list from a saved snapshot, using the same layout as the live inbox. The
 * snapshot's rows get their pictures from the saved images, and the handlers do nothing, so
 * filters, searches and taps change nothing here.
 */
import { ConversationListLayout } from './ConversationListLayout.tsx';
import type { MessagesSnapshot } from '#features/chat/sync/savedMessages.records.ts';
import { avatarName } from '#storage/presentation/pageImages.ts';
import type { SavedPageProps } from '#storage/presentation/presentation.records.ts';
import { CachedPrimaryPage } from '#storage/presentation/CachedPrimaryPage.tsx';

/**
 * The layout expects handlers, but a saved page has no state for them to change.
 */
const ignore = () => {};

export default function CachedMessagesPage({ saved }: SavedPageProps) {
  // The cast is not checked at run time: the caller has to pass a page saved from the messages
  // list.
  const { items } = saved.page as MessagesSnapshot;
  // The saved scope and the identity that the list expects spell these names differently.
  const { contextType: context_type, contextId: context_id } = saved.scope;
  return (
    <CachedPrimaryPage layout="messages">
      <ConversationListLayout
        showConversation={false}
        listProps={{
          // The picture is here; its id would send the avatar to ask for it.
          conversations: items.map((chat) => ({
            ...chat,
            otherIdentity: {
              ...chat.otherIdentity,
              avatar_asset_id: null,
              avatar: saved.images.get(avatarName(chat.otherIdentity)),
            },
          })),
          activeIdentity: { context_type, context_id },
          activeFilter: 'all',
          setActiveFilter: ignore,
          status: 'ready',
          searchQuery: null,
          setSearchQuery: ignore,
          onSelect: ignore,
          onAction: ignore,
        }}
      />
    </CachedPrimaryPage>
  );
}
