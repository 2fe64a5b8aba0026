-- One row for every pair that ever asked; a new request after an end reuses it.
CREATE TABLE network_connection (
  id TEXT PRIMARY KEY,
  asker_type TEXT NOT NULL,
  asker_id TEXT NOT NULL,
  asked_type TEXT NOT NULL,
  asked_id TEXT NOT NULL,
  status TEXT NOT NULL,
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  accepted_at TEXT
) STRICT;
CREATE UNIQUE INDEX network_connection_pair
  ON network_connection (min(asker_id, asked_id), max(asker_id, asked_id));
CREATE INDEX network_connection_asker ON network_connection (asker_id, status);
CREATE INDEX network_connection_asked ON network_connection (asked_id, status);

CREATE TABLE network_block (
  blocker_type TEXT NOT NULL,
  blocker_id TEXT NOT NULL,
  blocked_type TEXT NOT NULL,
  blocked_id TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (blocker_id, blocked_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX network_block_blocked ON network_block (blocked_id);

-- Whom a context is connected with, and whom a block by either side keeps it apart from.
CREATE VIEW network_circle (context_id, other_id) AS
  SELECT asker_id, asked_id FROM network_connection WHERE status = 'accepted'
  UNION ALL
  SELECT asked_id, asker_id FROM network_connection WHERE status = 'accepted';
CREATE VIEW network_wall (context_id, other_id) AS
  SELECT blocker_id, blocked_id FROM network_block
  UNION ALL
  SELECT blocked_id, blocker_id FROM network_block;

CREATE TRIGGER network_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM network_connection WHERE new.id IN (asker_id, asked_id);
  DELETE FROM network_block WHERE new.id IN (blocker_id, blocked_id);
END;
