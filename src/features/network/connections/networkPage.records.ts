import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ChatService } from '#features/chat/sync/services.records.ts';
import type { NetworkView } from './networkList.records.ts';
import type { NetworkService } from './networkStore.records.ts';

export type NetworkTab = 'connections' | 'radar';

export interface NetworkRuntime extends ScreenRuntime {
  selfIdentities: readonly ProfileTarget[];
  isInteractive(): boolean;
  networkService: NetworkService;
  chatService: ChatService;
  notificationService: NotificationEvents;
  onProfile(path: string): void;
  onChat(conversationId: string): void;
  /** Leads from a sheet on one's own profile to the whole page. */
  onManage(kind: NetworkTab): void;
}

export interface NetworkPageProps extends NetworkRuntime {
  /** `profile` is the bare list, for a sheet. */
  presentation?: 'page' | 'profile';
  initialTab?: NetworkTab;
  initialView?: NetworkView;
  /** Another one starts afresh, as at a second tap on the same notification. */
  resourceKey?: string;
  routeActive?: boolean;
  canParkRef?: ParkRef;
}
