CREATE TABLE news_article (
  id TEXT PRIMARY KEY,
  title TEXT NOT NULL,
  url TEXT NOT NULL,
  source TEXT NOT NULL,
  summary TEXT NOT NULL,
  category TEXT NOT NULL,
  published_at TEXT NOT NULL,
  is_listed INTEGER NOT NULL DEFAULT 1,
  revision INTEGER NOT NULL DEFAULT 1
) STRICT;
CREATE INDEX news_article_published ON news_article (published_at, id) WHERE is_listed;
