-- What was answered or taken back asks for nothing more: each step of a confirmation, reference, practical test,
-- signal or question of who watches sends the earlier notices about it to the history.
CREATE TRIGGER notification_endorsement_settled AFTER UPDATE OF status ON proof_endorsement
WHEN old.status <> new.status
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE entity_type = 'skill_endorsement' AND entity_id = old.id AND archived_at IS NULL;
END;

CREATE TRIGGER notification_reference_settled AFTER UPDATE OF status ON proof_reference
WHEN old.status <> new.status
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE entity_type = 'professional_reference' AND entity_id = old.id AND archived_at IS NULL;
END;

-- Whoever accepted a practical test still has to hand it in, and finds it by the same notice.
CREATE TRIGGER notification_test_settled AFTER UPDATE OF status ON proof_practical_test
WHEN old.status <> new.status AND new.status <> 'accepted'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE entity_type = 'practical_test_result' AND entity_id = old.id AND archived_at IS NULL;
END;

CREATE TRIGGER notification_signal_settled AFTER UPDATE OF status ON radar_signal
WHEN old.status <> new.status AND new.status <> 'viewed'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE entity_type = 'opportunity_signal' AND entity_id = old.id AND archived_at IS NULL;
END;

CREATE TRIGGER notification_visibility_settled AFTER UPDATE OF request_status ON network_follow
WHEN old.request_status = 'pending'
BEGIN
  UPDATE notification SET is_read = 1, archived_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE type = 'radar_visibility_request' AND entity_id = old.id AND archived_at IS NULL;
END;
