-- Two contexts have one conversation through their connection, and one for each accepted application.
CREATE TABLE chat_conversation (
  id TEXT PRIMARY KEY,
  source_type TEXT NOT NULL,
  -- The ids of the pair, or that of the application.
  source_id TEXT NOT NULL,
  title TEXT,
  closed_at TEXT,
  created_at TEXT NOT NULL,
  UNIQUE (source_type, source_id)
) STRICT;

-- One row for each side. A company's whole team shares it. Cursors are positions of messages.
CREATE TABLE chat_side (
  id TEXT PRIMARY KEY,
  conversation_id TEXT NOT NULL REFERENCES chat_conversation ON DELETE CASCADE,
  context_type TEXT NOT NULL,
  context_id TEXT NOT NULL,
  other_type TEXT NOT NULL,
  other_id TEXT NOT NULL,
  is_listed INTEGER NOT NULL DEFAULT 0,
  is_pinned INTEGER NOT NULL DEFAULT 0,
  is_muted INTEGER NOT NULL DEFAULT 0,
  is_archived INTEGER NOT NULL DEFAULT 0,
  is_marked_unread INTEGER NOT NULL DEFAULT 0,
  cleared_position INTEGER NOT NULL DEFAULT 0,
  delivered_position INTEGER NOT NULL DEFAULT 0,
  read_position INTEGER NOT NULL DEFAULT 0,
  read_at TEXT,
  UNIQUE (conversation_id, context_id)
) STRICT;
CREATE INDEX chat_side_context ON chat_side (context_id, conversation_id);

CREATE TABLE chat_message (
  position INTEGER PRIMARY KEY AUTOINCREMENT,
  id TEXT NOT NULL UNIQUE,
  conversation_id TEXT NOT NULL REFERENCES chat_conversation ON DELETE CASCADE,
  author_type TEXT NOT NULL,
  author_id TEXT NOT NULL,
  client_id TEXT NOT NULL,
  content TEXT NOT NULL,
  media_type TEXT,
  media_asset_id TEXT,
  reply_to_id TEXT,
  shared_post_id TEXT,
  created_at TEXT NOT NULL,
  delivered_at TEXT,
  read_at TEXT,
  UNIQUE (conversation_id, author_id, client_id)
) STRICT;
CREATE INDEX chat_message_order ON chat_message (conversation_id, position);

-- What one side did with a message. The other never learns of it.
CREATE TABLE chat_mark (
  message_id TEXT NOT NULL REFERENCES chat_message (id) ON DELETE CASCADE,
  context_id TEXT NOT NULL,
  is_hidden INTEGER NOT NULL DEFAULT 0,
  pin INTEGER NOT NULL DEFAULT 0,
  pin_revision INTEGER NOT NULL DEFAULT 0,
  important INTEGER NOT NULL DEFAULT 0,
  important_revision INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (message_id, context_id)
) STRICT, WITHOUT ROWID;

-- For which side of which conversation a file was sent.
CREATE TABLE chat_upload (
  asset_id TEXT PRIMARY KEY REFERENCES media_asset ON DELETE CASCADE,
  side_id TEXT NOT NULL REFERENCES chat_side ON DELETE CASCADE
) STRICT;

CREATE TABLE chat_presence (
  context_id TEXT PRIMARY KEY,
  seen_at TEXT NOT NULL
) STRICT;

CREATE TABLE chat_report (
  id TEXT PRIMARY KEY,
  message_id TEXT NOT NULL REFERENCES chat_message (id) ON DELETE CASCADE,
  reporter_type TEXT NOT NULL,
  reporter_id TEXT NOT NULL,
  reason TEXT NOT NULL,
  details TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'pending',
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  UNIQUE (message_id, reporter_id)
) STRICT;

-- The other side keeps the conversation with what it wrote itself.
CREATE TRIGGER chat_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM chat_message WHERE author_id = new.id;
  DELETE FROM chat_mark WHERE context_id = new.id;
  DELETE FROM chat_report WHERE reporter_id = new.id;
  DELETE FROM chat_presence WHERE context_id = new.id;
  DELETE FROM notification WHERE type = 'new_message' AND actor_context_id = new.id;
  UPDATE chat_conversation SET closed_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE id IN (SELECT conversation_id FROM chat_side WHERE context_id = new.id);
END;
