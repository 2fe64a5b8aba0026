ALTER TABLE worker ADD COLUMN alias_changes INTEGER NOT NULL DEFAULT 0;

-- Apart from `worker_profile`, so that no projection of a profile can pick it up.
CREATE TABLE worker_tax_profile (
  id TEXT PRIMARY KEY REFERENCES worker ON DELETE CASCADE,
  record TEXT NOT NULL
) STRICT;

CREATE TRIGGER worker_tax_profile_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM worker_tax_profile WHERE id = new.id;
END;
