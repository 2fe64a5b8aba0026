import {
  getLocalStore,
  readVersionedDraft,
  writeVersionedDraft,
} from '#core/data/versionedDraft.ts';
import { useEffect, useEffectEvent } from 'react';
import type { NotificationInboxStore } from '#features/notifications/inbox/useNotificationInbox.ts';

interface TeamChanges {
  accountId: string;
  inbox: Pick<NotificationInboxStore, 'data' | 'connectionError'>;
  actsForCompany: boolean;
  /** Reads again for whom the person may act. */
  refresh(): unknown;
}

/**
 * Learns of it while the page is open: a notice tells of a new team, and whoever was taken off one
 * hears nothing more, since the hints for its company end.
 */
export function useTeamChanges({ accountId, inbox, actsForCompany, refresh }: TeamChanges): void {
  const read = useEffectEvent(refresh);
  const isCutOff = actsForCompany && inbox.connectionError;
  const news = inbox.data?.items.find(({ type, is_read }) => type === 'company_team' && !is_read);
  const newsId = news?.id;
  useEffect(() => {
    if (isCutOff) read();
  }, [isCutOff]);
  useEffect(() => {
    if (!newsId) return;
    // A notice may stay unread for long. Signing out removes this, by the account's id in its name.
    const [store, key] = [getLocalStore(), `team-notice:${accountId}`];
    if (readVersionedDraft(store, key)?.values.id === newsId) return;
    writeVersionedDraft(store, key, { values: { id: newsId } });
    read();
  }, [accountId, newsId]);
}
