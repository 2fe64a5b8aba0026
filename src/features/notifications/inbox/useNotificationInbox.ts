import type { Services } from '#backend/services.records.ts';
import type {
  ConnectionTarget,
  NotificationInbox,
  PracticalTestTarget,
  SignalTarget,
} from '#core/routing/notificationLinks.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';

interface NotificationInboxOptions extends ScopeBinding {
  authGeneration: number;
  service: Services['notificationService'];
  foreground: boolean;
  isCurrent(): boolean;
  onConnection(item: ConnectionTarget): void;
  onSignal(item: SignalTarget): void;
  onPractical(item: PracticalTestTarget): void;
}

export interface NotificationInboxStore {
  error: boolean;
  data: NotificationInbox | null;
}

const nothingRead: NotificationInboxStore = Object.freeze({ error: false, data: null });

/** Nothing reads notifications yet. */
export function useNotificationInbox(_options: NotificationInboxOptions): NotificationInboxStore {
  return nothingRead;
}
