-- A note for the team is the company's: it stays when its author erases the account, without a name.
DROP TRIGGER radar_worker_erased;
ALTER TABLE radar_pipeline_note RENAME TO old_note;
CREATE TABLE radar_pipeline_note (
  id TEXT PRIMARY KEY,
  item_id TEXT NOT NULL REFERENCES radar_pipeline ON DELETE CASCADE,
  account_id TEXT REFERENCES auth_account ON DELETE SET NULL,
  note TEXT NOT NULL,
  visibility TEXT NOT NULL CHECK (visibility IN ('private', 'team')),
  note_type TEXT NOT NULL,
  created_at TEXT NOT NULL
) STRICT;
INSERT INTO radar_pipeline_note SELECT * FROM old_note ORDER BY rowid;
DROP TABLE old_note;
CREATE INDEX radar_pipeline_note_item ON radar_pipeline_note (item_id);

CREATE TRIGGER radar_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM radar_signal WHERE worker_id = new.id;
  DELETE FROM radar_pipeline WHERE worker_id = new.id;
  DELETE FROM radar_pipeline_note WHERE account_id = old.account_id AND visibility = 'private';
  UPDATE radar_pipeline_note SET account_id = NULL WHERE account_id = old.account_id;
  DELETE FROM radar_match WHERE worker_id = new.id;
END;
