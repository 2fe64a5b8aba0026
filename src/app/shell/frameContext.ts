import { createContext, type ReactNode, use } from 'react';
import type { usePendingConnectionCount } from '#features/network/connections/usePendingConnectionCount.ts';
import type { useNotificationInbox } from '#features/notifications/inbox/useNotificationInbox.ts';

export interface FrameValue {
  inbox: ReturnType<typeof useNotificationInbox>;
  connections: ReturnType<typeof usePendingConnectionCount>;
}

/** What the header counts, once it is being read. It is no part of `Shell`, or every notification would render every screen. */
export const FrameContext = createContext<FrameValue | null>(null);

/** For the routes whose screens show the inbox or the number of connections. */
export function FromFrame({ children }: { children(frame: FrameValue | null): ReactNode }) {
  return children(use(FrameContext));
}
