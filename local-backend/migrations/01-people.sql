-- Who people and companies are. Features add what they need in tables of their own.
CREATE TABLE worker (
  id TEXT PRIMARY KEY,
  account_id TEXT UNIQUE REFERENCES auth_account ON DELETE SET NULL,
  full_name TEXT NOT NULL,
  headline TEXT,
  city TEXT,
  professional_mode TEXT NOT NULL DEFAULT 'worker',
  profile_image_asset_id TEXT REFERENCES media_asset ON DELETE SET NULL,
  cover_asset_id TEXT REFERENCES media_asset ON DELETE SET NULL,
  visibility TEXT NOT NULL DEFAULT '{}',
  is_public INTEGER NOT NULL DEFAULT 1,
  revision INTEGER NOT NULL DEFAULT 1,
  authority TEXT NOT NULL DEFAULT (lower(hex(randomblob(32)))),
  created_at TEXT NOT NULL
) STRICT;

CREATE TABLE company (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  headline TEXT,
  city TEXT,
  logo_asset_id TEXT REFERENCES media_asset ON DELETE SET NULL,
  cover_asset_id TEXT REFERENCES media_asset ON DELETE SET NULL,
  visibility TEXT NOT NULL DEFAULT '{}',
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL
) STRICT;

CREATE TABLE company_member (
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  role TEXT NOT NULL,
  authority TEXT NOT NULL DEFAULT (lower(hex(randomblob(32)))),
  created_at TEXT NOT NULL,
  PRIMARY KEY (company_id, account_id)
) STRICT;
CREATE INDEX company_member_account ON company_member (account_id);

-- Clients drop what they hold when this changes, so nothing but a new right may change it.
CREATE TRIGGER company_member_authority AFTER UPDATE OF role ON company_member
WHEN old.role <> new.role
BEGIN
  UPDATE company_member SET authority = lower(hex(randomblob(32)))
  WHERE company_id = new.company_id AND account_id = new.account_id;
END;

-- Workers and companies share one space of aliases.
CREATE TABLE alias (
  alias TEXT PRIMARY KEY,
  context_type TEXT NOT NULL,
  context_id TEXT NOT NULL,
  changed_at TEXT NOT NULL,
  UNIQUE (context_type, context_id)
) STRICT;

CREATE TABLE notification (
  id TEXT PRIMARY KEY,
  recipient_context_type TEXT NOT NULL,
  recipient_context_id TEXT NOT NULL,
  type TEXT NOT NULL,
  title TEXT NOT NULL,
  message TEXT NOT NULL,
  entity_type TEXT,
  entity_id TEXT,
  metadata TEXT NOT NULL DEFAULT '{}',
  actor_context_type TEXT,
  actor_context_id TEXT,
  is_read INTEGER NOT NULL DEFAULT 0,
  archived_at TEXT,
  created_at TEXT NOT NULL
) STRICT;
CREATE INDEX notification_recipient
  ON notification (recipient_context_type, recipient_context_id, created_at);
