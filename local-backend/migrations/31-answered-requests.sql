-- A request that was answered, withdrawn or ended by a block asks for nothing more: its notice leaves
-- the inbox and stays in the history.
CREATE TRIGGER notification_request_answered AFTER UPDATE OF status ON network_connection
WHEN old.status = 'pending' AND new.status <> 'pending'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE recipient_context_type = old.asked_type AND recipient_context_id = old.asked_id
    AND type = 'connection_request' AND entity_id = old.id AND archived_at IS NULL;
END;

UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
WHERE type = 'connection_request' AND archived_at IS NULL
  AND entity_id IN (SELECT id FROM network_connection WHERE status <> 'pending');
