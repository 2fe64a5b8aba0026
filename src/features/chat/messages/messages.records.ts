import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { ConversationRequest } from '#core/routing/conversationRoute.ts';
import type { ChatSurroundings } from '#features/chat/sync/chatWindow.records.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';

export interface MessagesNavigation {
  /** The address says which conversation is open. */
  request: ConversationRequest | null;
  isLeaving(): boolean;
  onSelected(conversationId: string): void;
  onClose(): void;
  onProfile?(path: string): void;
}

export interface MessagesPageRuntime extends ScreenRuntime, ChatSurroundings {
  networkService: NetworkService;
  navigation: MessagesNavigation;
  routeActive: boolean;
  canParkRef: ParkRef;
  isInteractive(): boolean;
  /** Somebody may have changed what the person can do for the company. */
  onContextsChanged(): void;
  /** Changes whenever the shell waits for another conversation to be ready. */
  presentationKey: object;
  /** Until this is called, the page that opened the conversation stays on screen. */
  onPresentationReady(): void;
}
