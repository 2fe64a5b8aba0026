-- Rare words are looked up, and for frequent ones a few names in their order are enough. All of it is
-- written anew by the next search.
DROP TABLE findable;
CREATE TABLE findable (
  -- Its own key: the index of words names rows by it.
  place INTEGER PRIMARY KEY,
  id TEXT NOT NULL,
  type TEXT NOT NULL,
  opportunity_scope TEXT NOT NULL DEFAULT 'career',
  -- In the spelling that searches compare, like the words.
  name TEXT NOT NULL DEFAULT '',
  words TEXT,
  sectors TEXT NOT NULL DEFAULT '',
  is_open INTEGER NOT NULL DEFAULT 0,
  UNIQUE (id, opportunity_scope)
) STRICT;
CREATE INDEX findable_changed ON findable (id) WHERE words IS NULL;
CREATE INDEX findable_name ON findable (type, opportunity_scope, name, id);

CREATE VIRTUAL TABLE findable_words USING fts5 (words, tokenize = 'trigram');
INSERT INTO findable_words (findable_words, rank) VALUES ('secure-delete', 1);
CREATE TRIGGER findable_indexed AFTER INSERT ON findable WHEN new.words IS NOT NULL
BEGIN
  INSERT INTO findable_words (rowid, words) VALUES (new.place, new.words);
END;
CREATE TRIGGER findable_emptied AFTER UPDATE OF words ON findable WHEN old.words IS NOT NULL
BEGIN
  DELETE FROM findable_words WHERE rowid = old.place;
END;
CREATE TRIGGER findable_deleted AFTER DELETE ON findable WHEN old.words IS NOT NULL
BEGIN
  DELETE FROM findable_words WHERE rowid = old.place;
END;

INSERT INTO findable (id, type) SELECT context_id, context_type FROM alias;
