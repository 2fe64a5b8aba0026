-- A repost whose words are taken away, by its author or by moderators, only shows its original, and that is what
-- is left of it to those who saved it.
CREATE TRIGGER post_repost_unworded AFTER UPDATE OF content, status ON post
WHEN new.original_id IS NOT NULL AND (new.content = '' OR new.status = 'rejected')
BEGIN
  UPDATE OR IGNORE post_mark SET post_id = new.original_id WHERE post_id = new.id AND kind = 'saved';
  DELETE FROM post_mark WHERE post_id = new.id AND kind = 'saved';
END;
