/*
 * Builds inbox items for tests: by default an unread like without an entity, and a connection
 * request whose entity and metadata name the same connection.
 */
import type { InboxItem } from '#core/routing/notificationLinks.ts';

export const inboxItem = (more: Partial<InboxItem> = {}): InboxItem => ({
  id: 'n1',
  type: 'post_like',
  title: 'Titolo',
  message: 'Testo',
  is_read: false,
  created_date: '2026-03-05T10:00:00.000Z',
  entity_type: null,
  entity_id: null,
  metadata: {},
  ...more,
});

export const requestItem = inboxItem({
  id: 'r1',
  type: 'connection_request',
  entity_type: 'connection',
  entity_id: 'c1',
  metadata: { connection_id: 'c1' },
});
