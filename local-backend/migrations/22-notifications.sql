-- What a member with a read-only role has read or put away. The team's own marks are in `notification`.
CREATE TABLE notification_mark (
  notification_id TEXT NOT NULL REFERENCES notification ON DELETE CASCADE,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  is_read INTEGER,
  archived_at TEXT,
  PRIMARY KEY (notification_id, account_id)
) STRICT, WITHOUT ROWID;

-- The last summary of one account in one context.
CREATE TABLE notification_digest (
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  context_id TEXT NOT NULL,
  id TEXT NOT NULL,
  counts TEXT NOT NULL,
  generated_at TEXT NOT NULL,
  PRIMARY KEY (account_id, context_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE privacy_request (
  id TEXT PRIMARY KEY,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  context_type TEXT NOT NULL,
  context_id TEXT NOT NULL,
  request_type TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'requested',
  is_open INTEGER NOT NULL AS (status NOT IN ('completed', 'cancelled', 'rejected')),
  created_at TEXT NOT NULL
) STRICT;
CREATE INDEX privacy_request_subject ON privacy_request (account_id, context_id);

CREATE TABLE premium_interest (
  context_id TEXT NOT NULL,
  plan_id TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (context_id, plan_id)
) STRICT, WITHOUT ROWID;

-- The notices that a worker caused go too: their texts hold the name.
CREATE TRIGGER notifications_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM notification WHERE actor_context_id = new.id;
  DELETE FROM notification_digest WHERE context_id = new.id;
  DELETE FROM privacy_request WHERE context_id = new.id;
  DELETE FROM premium_interest WHERE context_id = new.id;
END;
