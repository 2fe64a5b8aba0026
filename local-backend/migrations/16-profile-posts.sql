-- How many likes, saves and votes a visitor of a profile has sent for a post. Each command names the
-- number that it saw, so that a late one cannot undo a newer one.
CREATE TABLE post_visitor_revision (
  post_id TEXT NOT NULL REFERENCES post ON DELETE CASCADE,
  context_id TEXT NOT NULL,
  kind TEXT NOT NULL,
  revision INTEGER NOT NULL,
  PRIMARY KEY (post_id, context_id, kind)
) STRICT, WITHOUT ROWID;

CREATE TRIGGER post_visitor_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM post_visitor_revision WHERE context_id = new.id;
END;
