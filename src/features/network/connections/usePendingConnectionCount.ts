import type { Services } from '#backend/services.records.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';

interface PendingConnectionOptions extends ScopeBinding {
  authGeneration: number;
  networkService: Services['networkService'];
  notificationService: Services['notificationService'];
  foreground: boolean;
  isCurrent(): boolean;
  /** Counts the accepted connections too. */
  includeSummary: boolean;
}

/** Nothing counts connections yet. */
export function usePendingConnectionCount(
  _options: PendingConnectionOptions,
): { pendingIncoming: number; accepted?: number } | null {
  return null;
}
