-- Old links would lead to whoever takes an alias next: for a while only its last owner can.
CREATE TABLE alias_given_up (
  alias TEXT PRIMARY KEY,
  context_id TEXT NOT NULL,
  until TEXT NOT NULL
) STRICT, WITHOUT ROWID;
CREATE INDEX alias_given_up_by ON alias_given_up (context_id);

CREATE TRIGGER worker_aliases_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM alias_given_up WHERE context_id = new.id;
END;
