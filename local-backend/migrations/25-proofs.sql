-- What one connection writes about a worker. A pair has one row: a new request takes it up again.
CREATE TABLE proof_reference (
  id TEXT PRIMARY KEY,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  author_id TEXT NOT NULL,
  status TEXT NOT NULL,
  revision INTEGER NOT NULL,
  is_public INTEGER NOT NULL DEFAULT 0,
  request_message TEXT,
  reference_text TEXT NOT NULL DEFAULT '',
  highlighted_skills TEXT NOT NULL DEFAULT '[]',
  relationship_type TEXT NOT NULL DEFAULT '',
  relationship_label TEXT NOT NULL DEFAULT '',
  role_at_time TEXT NOT NULL DEFAULT '',
  organization_name TEXT NOT NULL DEFAULT '',
  worked_from TEXT NOT NULL DEFAULT '',
  worked_to TEXT NOT NULL DEFAULT '',
  requested_at TEXT NOT NULL,
  UNIQUE (worker_id, author_id)
) STRICT;
CREATE INDEX proof_reference_author ON proof_reference (author_id);

CREATE TABLE proof_endorsement (
  id TEXT PRIMARY KEY,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  author_id TEXT NOT NULL,
  skill_key TEXT NOT NULL,
  comment TEXT NOT NULL,
  status TEXT NOT NULL,
  revision INTEGER NOT NULL,
  is_public INTEGER NOT NULL DEFAULT 0,
  sent_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (worker_id, author_id, skill_key)
) STRICT;
CREATE INDEX proof_endorsement_author ON proof_endorsement (author_id);

CREATE TABLE proof_practical_test (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  request_id TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'proposed',
  revision INTEGER NOT NULL DEFAULT 1,
  skill_name TEXT NOT NULL,
  title TEXT NOT NULL,
  objective TEXT NOT NULL,
  instructions TEXT NOT NULL,
  expected_duration_minutes INTEGER NOT NULL,
  commercial_use_policy TEXT NOT NULL,
  commercial_use_compensation REAL,
  commercial_use_consent_at TEXT,
  -- Type, id and revision of the linked opportunity at the proposal.
  source_reference TEXT,
  opportunity_scope TEXT,
  worker_response_note TEXT,
  submission_text TEXT,
  review_outcome TEXT,
  review_note TEXT,
  visibility TEXT NOT NULL DEFAULT 'private',
  use_for_matching INTEGER NOT NULL DEFAULT 0,
  proposed_at TEXT NOT NULL,
  UNIQUE (company_id, request_id)
) STRICT;
CREATE INDEX proof_practical_test_worker ON proof_practical_test (worker_id, proposed_at);

-- Ties a declared skill to an item of the profile or to a verified test. Either may be gone since.
CREATE TABLE proof_evidence (
  id TEXT PRIMARY KEY,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  skill_key TEXT NOT NULL,
  skill_name TEXT NOT NULL,
  evidence_type TEXT NOT NULL,
  source_id TEXT NOT NULL,
  visibility TEXT NOT NULL,
  use_for_matching INTEGER NOT NULL,
  public_note TEXT NOT NULL,
  owner_note TEXT NOT NULL,
  verification_status TEXT NOT NULL,
  verification_basis TEXT,
  verified_at TEXT,
  UNIQUE (worker_id, skill_key, evidence_type, source_id)
) STRICT;

CREATE TRIGGER proof_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM proof_reference WHERE new.id IN (worker_id, author_id);
  DELETE FROM proof_endorsement WHERE new.id IN (worker_id, author_id);
  DELETE FROM proof_practical_test WHERE worker_id = new.id;
  DELETE FROM proof_evidence WHERE worker_id = new.id;
END;

CREATE TRIGGER proof_company_deleted AFTER DELETE ON company
BEGIN
  DELETE FROM proof_reference WHERE author_id = old.id;
  DELETE FROM proof_endorsement WHERE author_id = old.id;
END;
