-- The announcement as its applicant last heard of it, in the form of `terms`; null while that is those.
ALTER TABLE job_application ADD COLUMN told TEXT;

-- Whoever is not behind a block has been told of every change.
UPDATE job_application SET told = json_object(
  'title', title, 'description', description, 'category', category,
  'contract_type', contract_type, 'location', location, 'details', details)
FROM job_request WHERE job_request.id = job_id AND job_author_id NOT IN (
  SELECT other_id FROM network_wall WHERE context_id = applicant_id);

DROP TRIGGER application_terms_erased;
CREATE TRIGGER application_terms_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  UPDATE job_application SET terms = '{}', told = NULL WHERE job_author_id = new.id;
END;

-- A Flash job that has moved ends at another time: the reminder of the first one is over.
DROP TRIGGER notification_job_confirmed;
CREATE TRIGGER notification_job_confirmed AFTER UPDATE OF status, active_until ON job_request
WHEN old.status <> new.status OR old.active_until <> new.active_until
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type IN ('job_expiring', 'flash_expiring') AND entity_id = old.id AND archived_at IS NULL;
END;
