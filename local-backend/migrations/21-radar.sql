-- Everything here is shown only while the consents in radar_consent allow it.

-- A company's first approach to a talent.
CREATE TABLE radar_signal (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  opportunity_scope TEXT NOT NULL,
  signal_type TEXT NOT NULL,
  -- As it was when sent: a company that shows itself later does not uncover its earlier signals.
  identity_mode TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'sent',
  revision INTEGER NOT NULL DEFAULT 1,
  -- Type, id, revision and title of the linked opportunity when the signal was sent.
  source TEXT,
  sent_at TEXT NOT NULL,
  viewed_at TEXT,
  accepted_at TEXT,
  declined_at TEXT,
  archived_at TEXT
) STRICT;
CREATE INDEX radar_signal_company ON radar_signal (company_id, sent_at);
CREATE INDEX radar_signal_worker ON radar_signal (worker_id, sent_at);

-- A talent whom a company follows through its selection.
CREATE TABLE radar_pipeline (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  opportunity_scope TEXT NOT NULL,
  stage TEXT NOT NULL DEFAULT 'saved',
  revision INTEGER NOT NULL DEFAULT 1,
  decision_reason_code TEXT,
  decision_internal_note TEXT,
  decision_at TEXT,
  UNIQUE (company_id, opportunity_scope, worker_id)
) STRICT;

CREATE TABLE radar_pipeline_note (
  id TEXT PRIMARY KEY,
  item_id TEXT NOT NULL REFERENCES radar_pipeline ON DELETE CASCADE,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  note TEXT NOT NULL,
  visibility TEXT NOT NULL CHECK (visibility IN ('private', 'team')),
  note_type TEXT NOT NULL,
  created_at TEXT NOT NULL
) STRICT;
CREATE INDEX radar_pipeline_note_item ON radar_pipeline_note (item_id);

-- A job suggested to a worker, and that worker to the job's company.
CREATE TABLE radar_match (
  id TEXT PRIMARY KEY,
  job_id TEXT NOT NULL REFERENCES job_request ON DELETE CASCADE,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  score INTEGER NOT NULL,
  reasoning TEXT NOT NULL,
  -- The revisions of the job and of the worker's consent from which it was made.
  source_version TEXT NOT NULL,
  worker_interested INTEGER NOT NULL DEFAULT 0,
  company_interested INTEGER NOT NULL DEFAULT 0,
  expires_at TEXT NOT NULL,
  UNIQUE (job_id, worker_id)
) STRICT;
CREATE INDEX radar_match_worker ON radar_match (worker_id);
CREATE INDEX radar_match_company ON radar_match (company_id);

CREATE TRIGGER radar_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM radar_signal WHERE worker_id = new.id;
  DELETE FROM radar_pipeline WHERE worker_id = new.id;
  DELETE FROM radar_pipeline_note WHERE account_id = old.account_id;
  DELETE FROM radar_match WHERE worker_id = new.id;
END;
