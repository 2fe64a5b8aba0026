-- What one side of a finished job says of the other.
CREATE TABLE profile_review (
  id TEXT PRIMARY KEY,
  author_type TEXT NOT NULL,
  author_id TEXT NOT NULL,
  recipient_type TEXT NOT NULL,
  recipient_id TEXT NOT NULL,
  -- Each side reviews an agreement once.
  agreement_id TEXT,
  rating INTEGER NOT NULL CHECK (rating BETWEEN 1 AND 5),
  review_text TEXT NOT NULL,
  -- The moderators' decision, with the key of its reason.
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'approved', 'rejected')),
  reason TEXT,
  moderated_at TEXT,
  -- 0 for a private review, which nobody can publish.
  public_eligible INTEGER NOT NULL DEFAULT 1,
  -- The author's own choice to show it.
  publication_selected INTEGER NOT NULL DEFAULT 0,
  revision TEXT NOT NULL DEFAULT (lower(hex(randomblob(32)))),
  created_at TEXT NOT NULL,
  UNIQUE (agreement_id, author_id)
) STRICT;
CREATE INDEX profile_review_recipient ON profile_review (recipient_id, created_at, id);
CREATE INDEX profile_review_author ON profile_review (author_id, created_at, id);
CREATE INDEX profile_review_status ON profile_review (status, created_at, id);

-- Neither approval nor the author's choice publishes a review alone.
CREATE VIEW profile_review_published AS
SELECT * FROM profile_review WHERE status = 'approved' AND public_eligible AND publication_selected;

CREATE TRIGGER profile_review_changed
AFTER UPDATE OF rating, review_text, status, reason, public_eligible, publication_selected
ON profile_review
BEGIN
  UPDATE profile_review SET revision = lower(hex(randomblob(32))) WHERE id = new.id;
END;

CREATE TRIGGER profile_review_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM profile_review WHERE new.id IN (author_id, recipient_id);
END;

CREATE TRIGGER profile_review_company_deleted AFTER DELETE ON company
BEGIN
  DELETE FROM profile_review WHERE old.id IN (author_id, recipient_id);
END;
