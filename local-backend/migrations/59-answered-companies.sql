-- What a company's team has answered, and an offered or recovered company that was answered for or taken back,
-- ask for nothing more: their notices go to the history.
CREATE TRIGGER notification_company_request_settled AFTER UPDATE OF status ON company_request
WHEN old.status <> new.status AND new.status NOT IN ('new', 'viewed')
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type = 'company_inbound_request' AND entity_id = old.id AND archived_at IS NULL;
END;

CREATE TRIGGER notification_company_ownership_settled AFTER UPDATE OF state ON company_ownership_request
WHEN old.state <> new.state
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type = 'company_ownership' AND entity_id = old.id AND archived_at IS NULL;
END;

UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
WHERE type = 'company_inbound_request' AND archived_at IS NULL
  AND entity_id IN (SELECT id FROM company_request WHERE status NOT IN ('new', 'viewed'));
