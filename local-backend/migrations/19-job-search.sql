-- Finds any three signs in a row, so that "falegn" finds "falegname". search_text has no accents.
CREATE VIRTUAL TABLE job_search USING fts5 (job_id UNINDEXED, search_text, tokenize = 'trigram');
INSERT INTO job_search (job_search, rank) VALUES ('secure-delete', 1);
INSERT INTO job_search SELECT id, search_text FROM job_request;

CREATE TRIGGER job_search_published AFTER INSERT ON job_request
BEGIN
  INSERT INTO job_search VALUES (new.id, new.search_text);
END;
CREATE TRIGGER job_search_edited AFTER UPDATE OF search_text ON job_request
BEGIN
  UPDATE job_search SET search_text = new.search_text WHERE job_id = new.id;
END;

-- Whether a worker or company saved a job and is interested in it, under one revision.
CREATE TABLE job_activity (
  context_id TEXT NOT NULL,
  job_id TEXT NOT NULL REFERENCES job_request ON DELETE CASCADE,
  saved_at TEXT,
  interested INTEGER NOT NULL,
  revision INTEGER NOT NULL,
  PRIMARY KEY (context_id, job_id)
) STRICT;
CREATE INDEX job_activity_interested ON job_activity (job_id) WHERE interested;

CREATE TABLE job_saved_search (
  id TEXT PRIMARY KEY,
  context_id TEXT NOT NULL,
  search_type TEXT NOT NULL,
  name TEXT NOT NULL,
  filters TEXT NOT NULL,
  -- active or archived
  status TEXT NOT NULL DEFAULT 'active',
  revision INTEGER NOT NULL DEFAULT 1,
  notify_in_app INTEGER NOT NULL DEFAULT 0,
  notify_email INTEGER NOT NULL DEFAULT 0,
  alerts_consented_at TEXT,
  -- The next alert tells of jobs published after this.
  alerts_from TEXT,
  alerted_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;
CREATE INDEX job_saved_search_owner ON job_saved_search (context_id, search_type);

-- Counts the changes of a list of searches, also those that delete one.
CREATE TABLE job_search_inventory (
  context_id TEXT NOT NULL,
  search_type TEXT NOT NULL,
  revision INTEGER NOT NULL,
  PRIMARY KEY (context_id, search_type)
) STRICT;

CREATE TRIGGER job_seeker_erased AFTER UPDATE OF account_id ON worker WHEN new.account_id IS NULL
BEGIN
  DELETE FROM job_activity WHERE context_id = new.id;
  DELETE FROM job_saved_search WHERE context_id = new.id;
  DELETE FROM job_search_inventory WHERE context_id = new.id;
END;
