-- A job that was confirmed, edited or closed asks for no confirmation any more.
CREATE TRIGGER notification_job_confirmed AFTER UPDATE OF status, active_until ON job_request
WHEN old.status <> new.status OR old.active_until <> new.active_until
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type = 'job_expiring' AND entity_id = old.id AND archived_at IS NULL;
END;
