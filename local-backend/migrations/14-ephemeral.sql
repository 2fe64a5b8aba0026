-- Stories and Reels. `state` is draft, published or archived; Reels and highlights never expire.
CREATE TABLE ephemeral_content (
  id TEXT PRIMARY KEY,
  kind TEXT NOT NULL,
  state TEXT NOT NULL DEFAULT 'draft',
  revision INTEGER NOT NULL DEFAULT 1,
  author_type TEXT NOT NULL,
  author_id TEXT NOT NULL,
  request_id TEXT NOT NULL,
  privacy TEXT NOT NULL DEFAULT 'followers',
  audience_workers INTEGER NOT NULL DEFAULT 1,
  audience_companies INTEGER NOT NULL DEFAULT 1,
  lifetime TEXT NOT NULL,
  highlight_title TEXT,
  caption TEXT,
  title TEXT,
  category TEXT,
  presentation TEXT NOT NULL DEFAULT '{}',
  media_ids TEXT NOT NULL DEFAULT '[]',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  published_at TEXT,
  expires_at TEXT,
  UNIQUE (author_id, request_id)
) STRICT;
CREATE INDEX ephemeral_content_latest ON ephemeral_content (kind, state, published_at);

-- For whom a file was sent, and as what.
CREATE TABLE ephemeral_upload (
  asset_id TEXT PRIMARY KEY REFERENCES media_asset ON DELETE CASCADE,
  context_id TEXT NOT NULL,
  purpose TEXT NOT NULL,
  duration_ms INTEGER
) STRICT;

-- A like, a view or "not interested". One that was taken back stays, since its revision counts on.
CREATE TABLE ephemeral_mark (
  content_id TEXT NOT NULL REFERENCES ephemeral_content ON DELETE CASCADE,
  kind TEXT NOT NULL,
  context_id TEXT NOT NULL,
  active INTEGER NOT NULL,
  revision INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (content_id, kind, context_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE ephemeral_comment (
  id TEXT PRIMARY KEY,
  content_id TEXT NOT NULL REFERENCES ephemeral_content ON DELETE CASCADE,
  parent_id TEXT,
  context_type TEXT NOT NULL,
  context_id TEXT NOT NULL,
  request_id TEXT NOT NULL,
  text TEXT NOT NULL,
  created_at TEXT NOT NULL,
  UNIQUE (context_id, request_id)
) STRICT;
CREATE INDEX ephemeral_comment_content ON ephemeral_comment (content_id);

-- `subject_id` is the comment that was reported, or the story or Reel itself.
CREATE TABLE ephemeral_report (
  content_id TEXT NOT NULL REFERENCES ephemeral_content ON DELETE CASCADE,
  subject_id TEXT NOT NULL,
  reporter_id TEXT NOT NULL,
  reason TEXT NOT NULL,
  details TEXT,
  created_at TEXT NOT NULL,
  PRIMARY KEY (subject_id, reporter_id)
) STRICT, WITHOUT ROWID;

-- However a story or Reel goes, its files go too: nobody's unused files are cleared away at once.
CREATE TRIGGER ephemeral_content_deleted AFTER DELETE ON ephemeral_content
BEGIN
  DELETE FROM media_use WHERE used_by = 'ephemeral:' || old.id || ':' || old.author_id;
  UPDATE media_asset SET account_id = NULL
  WHERE id IN (SELECT value FROM json_each(old.media_ids))
    AND id NOT IN (SELECT asset_id FROM media_use);
END;

CREATE TRIGGER ephemeral_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM ephemeral_content WHERE author_id = new.id;
  DELETE FROM ephemeral_mark WHERE context_id = new.id;
  DELETE FROM ephemeral_comment WHERE context_id = new.id;
  DELETE FROM ephemeral_report WHERE reporter_id = new.id;
END;
