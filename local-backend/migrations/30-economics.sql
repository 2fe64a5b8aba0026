-- A pay table that an administrator drafted from an agreement's document.
CREATE TABLE ccnl_batch (
  id TEXT PRIMARY KEY,
  collective_agreement_id TEXT NOT NULL REFERENCES ccnl_agreement ON DELETE CASCADE,
  -- The agreement's record_version when the table was drafted.
  agreement_version INTEGER NOT NULL,
  -- pending_review, approved, rejected or discarded
  status TEXT NOT NULL DEFAULT 'pending_review',
  revision INTEGER NOT NULL DEFAULT 1,
  -- Without the origin, which changes with the port.
  source_path TEXT NOT NULL,
  source_sha256 TEXT NOT NULL,
  levels TEXT NOT NULL,
  notes TEXT NOT NULL DEFAULT '',
  review_notes TEXT NOT NULL DEFAULT '',
  created_by TEXT REFERENCES auth_account ON DELETE SET NULL,
  reviewed_by TEXT REFERENCES auth_account ON DELETE SET NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;

-- The size of a group of public jobs on one day. It names neither a job nor a publisher.
CREATE TABLE market_memory (
  id TEXT PRIMARY KEY,
  source_key TEXT NOT NULL UNIQUE,
  opportunity_scope TEXT NOT NULL,
  opportunities INTEGER NOT NULL,
  publishers INTEGER NOT NULL,
  observed_at TEXT NOT NULL,
  revision INTEGER NOT NULL DEFAULT 1
) STRICT;

CREATE TABLE market_simulation (
  id TEXT PRIMARY KEY,
  memory_id TEXT NOT NULL REFERENCES market_memory,
  planned_count INTEGER NOT NULL,
  -- draft, approved, rejected or revoked
  status TEXT NOT NULL DEFAULT 'draft',
  revision INTEGER NOT NULL DEFAULT 1,
  reason TEXT,
  created_at TEXT NOT NULL,
  reviewed_at TEXT
) STRICT;

-- Who did what to a memory or a simulation, when and why.
CREATE TABLE market_event (
  admin_id TEXT REFERENCES auth_account ON DELETE SET NULL,
  action TEXT NOT NULL,
  subject_id TEXT NOT NULL,
  reason TEXT,
  created_at TEXT NOT NULL
) STRICT;
