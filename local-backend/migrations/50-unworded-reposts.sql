-- A repost whose words are taken away only shows its original, and that is what is left of it to those who
-- saved it.
CREATE TRIGGER post_repost_unworded AFTER UPDATE OF content ON post
WHEN new.content = '' AND new.original_id IS NOT NULL
BEGIN
  UPDATE OR IGNORE post_mark SET post_id = new.original_id WHERE post_id = new.id AND kind = 'saved';
  DELETE FROM post_mark WHERE post_id = new.id AND kind = 'saved';
END;
