-- Whoever stops watching is asked by nobody any more who they are.
CREATE TRIGGER notification_follow_withdrawn AFTER DELETE ON network_follow
WHEN old.request_status = 'pending'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type = 'radar_visibility_request' AND entity_id = old.id AND archived_at IS NULL;
END;
