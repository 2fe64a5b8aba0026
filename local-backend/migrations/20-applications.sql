-- One row for a job and whoever might do it, whichever of the two asked first.
CREATE TABLE job_application (
  id TEXT PRIMARY KEY,
  job_id TEXT NOT NULL REFERENCES job_request ON DELETE CASCADE,
  job_author_type TEXT NOT NULL,
  job_author_id TEXT NOT NULL,
  applicant_type TEXT NOT NULL,
  applicant_id TEXT NOT NULL,
  application_type TEXT NOT NULL
    CHECK (application_type IN ('application', 'collaboration_offer', 'job_offer')),
  -- Only what people decided. That a waiting one has lapsed follows from its job: applicationState.
  status TEXT NOT NULL DEFAULT 'in_attesa' CHECK (status IN ('in_attesa', 'accettata', 'rifiutata')),
  message TEXT NOT NULL,
  -- A device keeps an unanswered command for longer than core_reply keeps a receipt.
  submission_id TEXT NOT NULL,
  decision_id TEXT,
  decided_at TEXT,
  created_at TEXT NOT NULL,
  UNIQUE (job_id, applicant_id)
) STRICT;
CREATE INDEX job_application_author ON job_application (job_author_id, created_at, id);
CREATE INDEX job_application_applicant ON job_application (applicant_id, created_at, id);

CREATE TABLE work_agreement (
  id TEXT PRIMARY KEY,
  -- No foreign keys: the other party keeps a receipt of it, whatever else is deleted.
  application_id TEXT NOT NULL UNIQUE,
  job_id TEXT NOT NULL,
  worker_id TEXT NOT NULL,
  employer_type TEXT NOT NULL,
  employer_id TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'pending_worker',
  revision INTEGER NOT NULL DEFAULT 1,
  opportunity_scope TEXT NOT NULL,
  title TEXT NOT NULL,
  -- Names, terms and notes as JSON. Never changed, since the parties are shown its digest.
  document TEXT NOT NULL,
  payment_method TEXT,
  payment_reference TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;
CREATE INDEX work_agreement_worker ON work_agreement (worker_id, created_at, id);
CREATE INDEX work_agreement_employer ON work_agreement (employer_id, created_at, id);

CREATE TABLE work_agreement_event (
  agreement_id TEXT NOT NULL REFERENCES work_agreement ON DELETE CASCADE,
  revision INTEGER NOT NULL,
  action TEXT NOT NULL,
  -- worker or employer
  role TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (agreement_id, revision)
) STRICT;

-- Whoever archives an agreement only sets its status: this leaves the bare receipt.
CREATE TRIGGER work_agreement_archived AFTER UPDATE OF status ON work_agreement
WHEN new.status = 'archived_redacted' AND old.status <> new.status
BEGIN
  UPDATE work_agreement SET
    revision = revision + 1, title = '', document = '{}',
    payment_method = NULL, payment_reference = NULL
  WHERE id = new.id;
  DELETE FROM work_agreement_event WHERE agreement_id = new.id;
  DELETE FROM notification WHERE type = 'agreement_update' AND entity_id = new.id;
END;

CREATE TRIGGER application_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  UPDATE job_application SET message = '' WHERE new.id IN (applicant_id, job_author_id);
  UPDATE work_agreement SET status = 'archived_redacted' WHERE new.id IN (worker_id, employer_id);
  DELETE FROM notification WHERE type = 'application_status' AND actor_context_id = new.id;
END;

CREATE TRIGGER application_company_deleted AFTER DELETE ON company
BEGIN
  UPDATE job_application SET message = '' WHERE old.id IN (applicant_id, job_author_id);
  UPDATE work_agreement SET status = 'archived_redacted' WHERE employer_id = old.id;
END;
