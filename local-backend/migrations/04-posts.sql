-- A repost is a post of its own with the id of the other one, and goes with it.
CREATE TABLE post (
  id TEXT PRIMARY KEY,
  author_type TEXT NOT NULL,
  author_id TEXT NOT NULL,
  content TEXT NOT NULL DEFAULT '',
  mentions TEXT NOT NULL DEFAULT '[]',
  -- The ids of its images, in the order of display.
  media TEXT NOT NULL DEFAULT '[]',
  poll TEXT,
  -- Another poll is another key: votes belong to what people read when they voted.
  poll_key TEXT,
  privacy TEXT NOT NULL,
  location TEXT,
  external_link TEXT,
  original_id TEXT REFERENCES post ON DELETE CASCADE,
  -- `approved`, `pending` while moderators look at it, or `rejected`, which nobody sees.
  status TEXT NOT NULL DEFAULT 'approved',
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;
CREATE INDEX post_created ON post (created_at, id);
CREATE INDEX post_author ON post (author_id, created_at, id);
CREATE INDEX post_pending ON post (created_at, id) WHERE status = 'pending';
CREATE UNIQUE INDEX post_repost ON post (original_id, author_id) WHERE original_id IS NOT NULL;

-- `liked`, `saved` and `hidden`: what a context keeps of a post, and since when.
CREATE TABLE post_mark (
  id TEXT PRIMARY KEY,
  kind TEXT NOT NULL,
  post_id TEXT NOT NULL REFERENCES post ON DELETE CASCADE,
  context_type TEXT NOT NULL,
  context_id TEXT NOT NULL,
  created_at TEXT NOT NULL,
  UNIQUE (post_id, context_id, kind)
) STRICT;
CREATE INDEX post_mark_post ON post_mark (post_id, kind, created_at, id);
CREATE INDEX post_mark_context ON post_mark (context_id, kind, created_at, id);

CREATE TABLE post_vote (
  post_id TEXT NOT NULL REFERENCES post ON DELETE CASCADE,
  context_id TEXT NOT NULL,
  option_index INTEGER NOT NULL,
  PRIMARY KEY (post_id, context_id)
) STRICT, WITHOUT ROWID;

-- Answers outlive the comment they answer: nobody deletes the words of others.
CREATE TABLE post_comment (
  id TEXT PRIMARY KEY,
  post_id TEXT NOT NULL REFERENCES post ON DELETE CASCADE,
  parent_id TEXT REFERENCES post_comment ON DELETE SET NULL,
  client_id TEXT NOT NULL,
  author_type TEXT NOT NULL,
  author_id TEXT NOT NULL,
  content TEXT NOT NULL,
  mentions TEXT NOT NULL DEFAULT '[]',
  image_id TEXT REFERENCES media_asset ON DELETE SET NULL,
  created_at TEXT NOT NULL
) STRICT;
CREATE INDEX post_comment_post ON post_comment (post_id, created_at, id);
CREATE INDEX post_comment_parent ON post_comment (parent_id);
CREATE INDEX post_comment_author ON post_comment (author_id);

CREATE TABLE post_reaction (
  comment_id TEXT NOT NULL REFERENCES post_comment ON DELETE CASCADE,
  context_id TEXT NOT NULL,
  reaction TEXT NOT NULL,
  PRIMARY KEY (comment_id, context_id)
) STRICT, WITHOUT ROWID;

-- Stays when its content is gone, for the moderators' record.
CREATE TABLE post_report (
  id TEXT PRIMARY KEY,
  content_type TEXT NOT NULL,
  content_id TEXT NOT NULL,
  reporter_type TEXT NOT NULL,
  reporter_id TEXT NOT NULL,
  reason TEXT NOT NULL,
  details TEXT,
  status TEXT NOT NULL DEFAULT 'pending',
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  UNIQUE (content_id, reporter_id)
) STRICT;
CREATE INDEX post_report_pending ON post_report (created_at, id) WHERE status = 'pending';

-- The images of what is gone are no longer used.
CREATE TRIGGER post_deleted AFTER DELETE ON post
BEGIN
  DELETE FROM media_use WHERE used_by = 'post:' || old.id || ':' || old.author_id;
END;
CREATE TRIGGER post_comment_deleted AFTER DELETE ON post_comment
BEGIN
  DELETE FROM media_use WHERE used_by = 'post_comment:' || old.id || ':' || old.author_id;
END;

CREATE TRIGGER post_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM post WHERE author_id = new.id;
  DELETE FROM post_comment WHERE author_id = new.id;
  DELETE FROM post_mark WHERE context_id = new.id;
  DELETE FROM post_vote WHERE context_id = new.id;
  DELETE FROM post_reaction WHERE context_id = new.id;
  DELETE FROM post_report WHERE reporter_id = new.id;
  -- They say who did what.
  DELETE FROM notification WHERE actor_context_id = new.id;
END;
