/*
 * Connects the kept messages screen to the shell. At each render messagesRuntime merges the
 * shell's runtime, the services the conversations draw on, the navigation callbacks and the slot's
 * state into the one object that the page takes.
 */
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import type { MessagesPageRuntime } from '#features/chat/messages/messages.records.ts';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';

const MessagesPage = lazyView(mainPages['/Messaggi']);

export const messages: KeptScreen = {
  name: 'messages',
  loading: 'Caricamento messaggi…',
  render: (shell, slot) => <MessagesPage runtime={messagesRuntime(shell, slot)} />,
};

/**
 * routeActive is the slot's visibility alone; readiness is not mixed in, so a visible page has it
 * true even while the shell is not ready. The two presentation fields are handed through
 * untouched.
 */
function messagesRuntime(shell: Shell, slot: KeptSlot): MessagesPageRuntime {
  const { services } = shell;
  return {
    ...shell.runtime,
    actingKey: shell.actingKey,
    chatService: services.chatService,
    chatSyncService: services.chatSyncService,
    messageActionsService: services.messageActionsService,
    networkService: services.networkService,
    postService: services.postService,
    postWorkflow: services.postWorkflow,
    jobService: services.discoveryService,
    onOpenPost: shell.post.onOpenSupabaseDetail,
    navigation: shell.chat,
    isInteractive: shell.isInteractive,
    // The result of recheck is discarded, so the page does not wait for the contexts to be read
    // again.
    onContextsChanged: () => void shell.contexts.recheck(),
    routeActive: slot.active,
    canParkRef: slot.canParkRef,
    presentationKey: slot.presentationKey,
    onPresentationReady: slot.onPresentationReady,
  };
}
