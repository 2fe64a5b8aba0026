-- What a company tells beyond its card. Columns are named as its editor names its fields; records and
-- lists are JSON. Texts are never null: one null text makes the client refuse the whole page.
ALTER TABLE company ADD COLUMN lifecycle_state TEXT NOT NULL DEFAULT 'active'
  CHECK (lifecycle_state IN ('active', 'paused', 'closed'));
ALTER TABLE company ADD COLUMN verification_badge_status TEXT NOT NULL DEFAULT 'none'
  CHECK (verification_badge_status IN ('none', 'active', 'suspended'));
-- Rises with every new logo or cover.
ALTER TABLE company ADD COLUMN brand_revision INTEGER NOT NULL DEFAULT 1;
ALTER TABLE company ADD COLUMN description TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN culture_description TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN industry TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN employee_count TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN website TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN email TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN phone TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN address TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN vat_number TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN weekly_hiring_level TEXT NOT NULL DEFAULT '';
ALTER TABLE company ADD COLUMN social_links TEXT NOT NULL DEFAULT '{}';
ALTER TABLE company ADD COLUMN profile_layout TEXT NOT NULL DEFAULT '{}';
ALTER TABLE company ADD COLUMN accepts_spontaneous_applications INTEGER NOT NULL DEFAULT 0;
ALTER TABLE company ADD COLUMN accepts_collaboration_proposals INTEGER NOT NULL DEFAULT 0;
UPDATE company SET description = ifnull(headline, '');

-- The Ririzud Izad. A company without a row has never saved one.
CREATE TABLE company_reality (
  company_id TEXT PRIMARY KEY REFERENCES company ON DELETE CASCADE,
  -- All that the company writes, as one record.
  statement TEXT NOT NULL,
  publication_status TEXT NOT NULL CHECK (publication_status IN ('draft', 'published', 'paused')),
  record_version INTEGER NOT NULL,
  attested_at TEXT,
  published_at TEXT,
  paused_at TEXT,
  updated_at TEXT NOT NULL
) STRICT;

CREATE TABLE company_project (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  -- idea, active, urgent, paused, completed or archived
  status TEXT NOT NULL DEFAULT 'active',
  -- public, team or private
  visibility TEXT NOT NULL DEFAULT 'public',
  opportunity_scope TEXT,
  title TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  category TEXT NOT NULL DEFAULT '',
  capabilities_needed TEXT NOT NULL DEFAULT '[]',
  media_url TEXT NOT NULL DEFAULT '',
  budget_min REAL,
  budget_max REAL,
  budget_type TEXT NOT NULL DEFAULT 'not_specified',
  start_date TEXT,
  end_date TEXT,
  priority INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;
CREATE INDEX company_project_company ON company_project (company_id, created_at);

CREATE TABLE company_need (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  -- draft, active, paused or closed
  status TEXT NOT NULL DEFAULT 'active',
  -- public, team or private
  visibility TEXT NOT NULL DEFAULT 'public',
  opportunity_scope TEXT,
  title TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  capabilities TEXT NOT NULL DEFAULT '[]',
  capability_requirements TEXT NOT NULL DEFAULT '[]',
  soft_skills TEXT NOT NULL DEFAULT '[]',
  categories TEXT NOT NULL DEFAULT '[]',
  contract_types TEXT NOT NULL DEFAULT '[]',
  work_mode TEXT NOT NULL DEFAULT 'flexible',
  urgency TEXT NOT NULL DEFAULT 'medium',
  location TEXT NOT NULL DEFAULT '',
  min_experience_years REAL,
  max_experience_years REAL,
  budget_min REAL,
  budget_max REAL,
  budget_type TEXT NOT NULL DEFAULT 'not_specified',
  expected_start_date TEXT,
  expected_end_date TEXT,
  matching_enabled INTEGER NOT NULL DEFAULT 0,
  identity_mode TEXT NOT NULL DEFAULT 'public',
  priority INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;
CREATE INDEX company_need_company ON company_need (company_id, created_at);

-- What workers send to a company from its page.
CREATE TABLE company_request (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  client_request_id TEXT NOT NULL,
  type TEXT NOT NULL,
  source TEXT NOT NULL,
  message TEXT NOT NULL,
  -- No foreign keys: a receipt names them also after the need or project was deleted.
  company_need_id TEXT,
  company_project_id TEXT,
  -- new, viewed, contacted, replied or archived
  status TEXT NOT NULL DEFAULT 'new',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (worker_id, client_request_id)
) STRICT;
CREATE INDEX company_request_company ON company_request (company_id, created_at, id);

CREATE TABLE company_visit (
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  viewer_type TEXT NOT NULL,
  viewer_id TEXT NOT NULL,
  viewed_at TEXT NOT NULL
) STRICT;
CREATE INDEX company_visit_company ON company_visit (company_id, viewer_id, viewed_at);

CREATE TRIGGER company_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM company_request WHERE worker_id = new.id;
  DELETE FROM company_visit WHERE viewer_id = new.id;
END;
