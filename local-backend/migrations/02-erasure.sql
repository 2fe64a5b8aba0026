-- Stays when its account is gone: the device that asked must still hear that all is done.
CREATE TABLE erasure_job (
  id TEXT PRIMARY KEY,
  account_id TEXT REFERENCES auth_account ON DELETE SET NULL,
  stage TEXT NOT NULL DEFAULT 'unconfirmed',
  -- The digest of what proves that a device may follow the erasure without a session.
  capability TEXT,
  changed_at TEXT NOT NULL
) STRICT;
CREATE INDEX erasure_job_account ON erasure_job (account_id);

-- An erased worker stays as a nameless row, so that what others share with it keeps its place. The
-- rest goes here: every feature adds a trigger like this one for the personal data it holds.
CREATE TRIGGER worker_erased AFTER UPDATE OF account_id ON worker WHEN new.account_id IS NULL
BEGIN
  DELETE FROM alias WHERE context_type = 'worker' AND context_id = new.id;
  DELETE FROM notification
  WHERE recipient_context_type = 'worker' AND recipient_context_id = new.id;
END;
