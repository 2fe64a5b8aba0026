-- An answer that one side has not read yet stays in its inbox, whatever the other side does next: handing in a
-- test that was accepted, or putting away a signal that was.
DROP TRIGGER notification_test_settled;
CREATE TRIGGER notification_test_settled AFTER UPDATE OF status ON proof_practical_test
WHEN old.status <> new.status AND new.status <> 'accepted'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE entity_type = 'practical_test_result' AND entity_id = old.id AND archived_at IS NULL
    AND recipient_context_id = iif(new.status IN ('reviewed', 'verified'), old.company_id, old.worker_id);
END;

-- Only the worker is asked by a signal, until they answer it or the company takes it back.
DROP TRIGGER notification_signal_settled;
CREATE TRIGGER notification_signal_settled AFTER UPDATE OF status ON radar_signal
WHEN old.status <> new.status AND new.status <> 'viewed'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE entity_type = 'opportunity_signal' AND entity_id = old.id AND archived_at IS NULL
    AND recipient_context_id = old.worker_id;
END;
