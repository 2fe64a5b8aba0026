-- What was answered asks for nothing more: the newest notice about an application or an agreement
-- says it all, and the earlier ones leave the inboxes for the history.
CREATE TRIGGER notification_application_answered AFTER UPDATE OF status ON job_application
WHEN old.status = 'in_attesa' AND new.status <> 'in_attesa'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type = 'application_status' AND entity_id = old.id AND archived_at IS NULL;
END;

-- An agreement takes the place of the application that it came from.
CREATE TRIGGER notification_agreement_moved_on AFTER INSERT ON work_agreement_event
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type IN ('application_status', 'agreement_update') AND archived_at IS NULL
    AND entity_id IN (
      SELECT id FROM work_agreement WHERE id = new.agreement_id
      UNION ALL SELECT application_id FROM work_agreement WHERE id = new.agreement_id);
END;

UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
WHERE type IN ('application_status', 'agreement_update') AND archived_at IS NULL
  AND EXISTS (
    SELECT 1 FROM notification AS newer
    WHERE newer.entity_id = notification.entity_id AND newer.rowid > notification.rowid);
