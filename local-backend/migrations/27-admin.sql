-- Who decided what, when and why. It outlives both its subject and the administrator's account.
CREATE TABLE admin_decision (
  id TEXT PRIMARY KEY,
  admin_id TEXT REFERENCES auth_account ON DELETE SET NULL,
  subject_type TEXT NOT NULL,
  subject_id TEXT NOT NULL,
  decision TEXT NOT NULL,
  reason TEXT,
  created_at TEXT NOT NULL
) STRICT;
CREATE INDEX admin_decision_subject ON admin_decision (subject_id, created_at);

-- A reset that was shown to an administrator. Confirmed, it becomes the erasure job of the same id.
CREATE TABLE admin_reset_plan (
  id TEXT PRIMARY KEY,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  admin_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  -- The digest of the token with which it was asked for.
  capability TEXT NOT NULL,
  expires_at TEXT NOT NULL
) STRICT;

-- A reset ends like any erasure, but leaves the sign-in.
ALTER TABLE erasure_job ADD COLUMN is_reset INTEGER NOT NULL DEFAULT 0;
