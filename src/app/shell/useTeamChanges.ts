import { useEffect, useEffectEvent } from 'react';
import type { NotificationInboxStore } from '#features/notifications/inbox/useNotificationInbox.ts';

interface TeamChanges {
  inbox: Pick<NotificationInboxStore, 'data' | 'connectionError'>;
  actsForCompany: boolean;
  /** Reads again for whom the person may act. */
  refresh(): unknown;
}

/**
 * Learns of it while the page is open: a notice tells of a new team, and whoever was taken off one
 * hears nothing more, since the hints for its company end.
 */
export function useTeamChanges({ inbox, actsForCompany, refresh }: TeamChanges): void {
  const read = useEffectEvent(refresh);
  const isCutOff = actsForCompany && inbox.connectionError;
  const news = inbox.data?.items.find(({ type, is_read }) => type === 'company_team' && !is_read);
  const newsId = news?.id;
  useEffect(() => {
    if (isCutOff || newsId) read();
  }, [isCutOff, newsId]);
}
