-- Whoever registers an address again gets a code of their own: each brings the password that was chosen
-- with it. Tries are counted by address, so that asking for a new code gives no new ones.
ALTER TABLE auth_code RENAME TO old_code;
CREATE TABLE auth_code (
  hash TEXT PRIMARY KEY,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  kind TEXT NOT NULL,
  challenge TEXT,
  password TEXT,
  expires_at TEXT NOT NULL
) STRICT, WITHOUT ROWID;
INSERT INTO auth_code
SELECT hash, account_id, kind, challenge, password, expires_at
FROM old_code JOIN auth_account ON auth_account.id = account_id;
DROP TABLE old_code;
CREATE INDEX auth_code_account ON auth_code (account_id, kind);

-- `subject` is a keyed digest of the address and what was tried.
CREATE TABLE auth_tries (
  subject TEXT PRIMARY KEY,
  count INTEGER NOT NULL,
  until TEXT NOT NULL
) STRICT, WITHOUT ROWID;

ALTER TABLE auth_session ADD COLUMN used_at TEXT NOT NULL DEFAULT '';
UPDATE auth_session SET used_at = strftime('%Y-%m-%dT%H:%M:%fZ', 'now');
CREATE INDEX auth_session_used ON auth_session (used_at);
