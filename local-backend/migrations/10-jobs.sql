-- The catalogue of national collective agreements (CCNL).
CREATE TABLE ccnl_agreement (
  id TEXT PRIMARY KEY,
  catalog_key TEXT NOT NULL UNIQUE,
  cnel_code TEXT,
  name TEXT NOT NULL,
  short_name TEXT,
  agreement_family TEXT NOT NULL DEFAULT 'national_collective',
  scope_description TEXT,
  status TEXT NOT NULL DEFAULT 'official',
  is_primary_selectable INTEGER NOT NULL DEFAULT 1,
  default_weekly_hours REAL,
  source_dataset TEXT NOT NULL DEFAULT 'national_current',
  source_url TEXT,
  source_updated_at TEXT,
  valid_from TEXT NOT NULL,
  valid_to TEXT,
  record_version INTEGER NOT NULL DEFAULT 1
) STRICT;

-- Gross minimums for full time, in euro.
CREATE TABLE ccnl_level (
  id TEXT PRIMARY KEY,
  collective_agreement_id TEXT NOT NULL REFERENCES ccnl_agreement ON DELETE CASCADE,
  level_code TEXT NOT NULL,
  level_name TEXT NOT NULL,
  role_summary TEXT,
  minimum_monthly_gross REAL,
  minimum_annual_gross REAL,
  minimum_hourly_gross REAL,
  monthly_payments INTEGER,
  weekly_hours REAL,
  -- official, verified_manual, pending_review or superseded
  verification_status TEXT NOT NULL DEFAULT 'pending_review',
  valid_from TEXT NOT NULL,
  valid_to TEXT,
  record_version INTEGER NOT NULL DEFAULT 1
) STRICT;
CREATE INDEX ccnl_level_agreement ON ccnl_level (collective_agreement_id);

CREATE TABLE ccnl_company_link (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  collective_agreement_id TEXT NOT NULL REFERENCES ccnl_agreement ON DELETE CASCADE,
  -- declared, verified, removed or suspended
  status TEXT NOT NULL DEFAULT 'declared',
  is_primary INTEGER NOT NULL DEFAULT 0,
  is_public INTEGER NOT NULL DEFAULT 1,
  application_scope TEXT NOT NULL DEFAULT '',
  company_agreement_present INTEGER NOT NULL DEFAULT 0,
  company_agreement_note TEXT NOT NULL DEFAULT '',
  -- The agreement's record_version when the company last confirmed the link.
  agreement_version INTEGER NOT NULL,
  record_version INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  UNIQUE (company_id, collective_agreement_id)
) STRICT;
CREATE UNIQUE INDEX ccnl_company_link_primary ON ccnl_company_link (company_id) WHERE is_primary;

CREATE TABLE job_request (
  id TEXT PRIMARY KEY,
  author_type TEXT NOT NULL,
  author_id TEXT NOT NULL,
  -- A device keeps an unanswered attempt for longer than core_reply keeps its receipt.
  publication_id TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'aperta',
  revision INTEGER NOT NULL DEFAULT 1,
  opportunity_scope TEXT NOT NULL,
  contract_type TEXT NOT NULL,
  category TEXT NOT NULL,
  title TEXT NOT NULL,
  description TEXT NOT NULL,
  location TEXT NOT NULL,
  -- Only a position that the author confirmed.
  latitude REAL,
  longitude REAL,
  -- All other members under their own names: dates, conditions, pay, CCNL, requirements.
  details TEXT NOT NULL,
  -- In lower case and without accents, which SQLite cannot do by itself.
  search_text TEXT NOT NULL,
  search_place TEXT NOT NULL,
  -- After this the job is found by nobody until its author confirms it again.
  active_until TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (author_id, publication_id)
) STRICT;
CREATE INDEX job_request_author ON job_request (author_id, created_at, id);
CREATE INDEX job_request_open ON job_request (created_at, id) WHERE status = 'aperta';

-- The row stays, empty and closed: others' applications and agreements refer to it.
CREATE TRIGGER job_worker_erased AFTER UPDATE OF account_id ON worker WHEN new.account_id IS NULL
BEGIN
  UPDATE job_request SET
    status = iif(status = 'completata', status, 'cancellata'), revision = revision + 1,
    title = '', description = '', location = '', latitude = NULL, longitude = NULL,
    details = '{}', search_text = '', search_place = ''
  WHERE author_id = new.id;
END;
