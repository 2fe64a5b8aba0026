-- By what workers and companies are found, in the spelling that searches compare: one row for each kind
-- of work that they can be looked for. A change takes the words away, and the next search writes them anew.
CREATE TABLE findable (
  id TEXT NOT NULL,
  type TEXT NOT NULL,
  opportunity_scope TEXT NOT NULL DEFAULT 'career',
  name TEXT NOT NULL DEFAULT '',
  words TEXT,
  sectors TEXT NOT NULL DEFAULT '',
  -- Whether strangers find them too.
  is_open INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (id, opportunity_scope)
) STRICT;
CREATE INDEX findable_changed ON findable (id) WHERE words IS NULL;
INSERT INTO findable (id, type) SELECT context_id, context_type FROM alias;

-- Nobody is found without an alias.
CREATE TRIGGER findable_named AFTER INSERT ON alias
BEGIN
  INSERT INTO findable (id, type) VALUES (new.context_id, new.context_type);
END;
CREATE TRIGGER findable_unnamed AFTER DELETE ON alias
BEGIN
  DELETE FROM findable WHERE id = old.context_id;
END;
CREATE TRIGGER findable_worker_changed AFTER UPDATE ON worker
BEGIN
  UPDATE findable SET name = '', words = NULL, sectors = '' WHERE id = new.id;
END;
CREATE TRIGGER findable_profile_changed AFTER UPDATE ON worker_profile
BEGIN
  UPDATE findable SET name = '', words = NULL, sectors = '' WHERE id = new.id;
END;
CREATE TRIGGER findable_company_changed AFTER UPDATE ON company
BEGIN
  UPDATE findable SET name = '', words = NULL, sectors = '' WHERE id = new.id;
END;

-- Removing a file looks for whatever shows it, and erasing somebody for what they wrote and caused.
CREATE INDEX worker_image ON worker (profile_image_asset_id);
CREATE INDEX worker_cover ON worker (cover_asset_id);
CREATE INDEX company_logo ON company (logo_asset_id);
CREATE INDEX company_cover ON company (cover_asset_id);
CREATE INDEX post_comment_image ON post_comment (image_id);
CREATE INDEX chat_message_author ON chat_message (author_id);
CREATE INDEX notification_actor ON notification (actor_context_id);
CREATE INDEX notification_entity ON notification (entity_id);
