CREATE TABLE core_setting (
  name TEXT PRIMARY KEY,
  value TEXT NOT NULL
) STRICT;

-- The first reply to every command that carries an id, so that a repeated one changes nothing.
CREATE TABLE core_reply (
  account_id TEXT NOT NULL,
  procedure TEXT NOT NULL,
  request_id TEXT NOT NULL,
  content TEXT NOT NULL,
  reply TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (account_id, procedure, request_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE auth_account (
  id TEXT PRIMARY KEY,
  email TEXT NOT NULL UNIQUE COLLATE NOCASE,
  password TEXT,
  role TEXT NOT NULL DEFAULT 'developer',
  confirmed_at TEXT,
  notification_preferences TEXT NOT NULL DEFAULT '{}',
  created_at TEXT NOT NULL
) STRICT;

-- `turn` counts the refreshes: a refresh token is valid for the current turn and the one before.
CREATE TABLE auth_session (
  id TEXT PRIMARY KEY,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  turn INTEGER NOT NULL DEFAULT 0,
  -- The worker or company that this device acts through.
  context_id TEXT,
  created_at TEXT NOT NULL
) STRICT;
CREATE INDEX auth_session_account ON auth_session (account_id);

-- One open code of each kind for an account; only its keyed hash is kept.
CREATE TABLE auth_code (
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  kind TEXT NOT NULL,
  hash TEXT NOT NULL UNIQUE,
  challenge TEXT,
  attempts INTEGER NOT NULL DEFAULT 0,
  expires_at TEXT NOT NULL,
  PRIMARY KEY (account_id, kind)
) STRICT;

-- What a file is used by decides how long it stays, not who sent it.
CREATE TABLE media_asset (
  id TEXT PRIMARY KEY,
  account_id TEXT REFERENCES auth_account ON DELETE SET NULL,
  purpose TEXT NOT NULL,
  request_id TEXT NOT NULL,
  digest TEXT NOT NULL,
  mime_type TEXT NOT NULL,
  size INTEGER NOT NULL,
  name TEXT,
  created_at TEXT NOT NULL,
  UNIQUE (account_id, purpose, request_id)
) STRICT;
CREATE INDEX media_asset_digest ON media_asset (digest);

CREATE TABLE media_use (
  asset_id TEXT NOT NULL REFERENCES media_asset ON DELETE CASCADE,
  used_by TEXT NOT NULL,
  PRIMARY KEY (asset_id, used_by)
) STRICT, WITHOUT ROWID;
CREATE INDEX media_use_by ON media_use (used_by);
