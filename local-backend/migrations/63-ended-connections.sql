-- That somebody has accepted a request is no news once the two are apart: the notice leaves the inbox and
-- stays in the history. After a block it would come back unread.
CREATE TRIGGER notification_connection_ended AFTER UPDATE OF status ON network_connection
WHEN old.status = 'accepted' AND new.status <> 'accepted'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE recipient_context_type = old.asker_type AND recipient_context_id = old.asker_id
    AND type = 'connection_accepted' AND entity_id = old.id AND archived_at IS NULL;
END;

UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
WHERE type = 'connection_accepted' AND archived_at IS NULL
  AND entity_id IN (SELECT id FROM network_connection WHERE status <> 'accepted');
