-- Refused are the words of a repost, not the post that it shows: whoever saved it keeps that.
CREATE TRIGGER post_repost_refused AFTER UPDATE OF status ON post
WHEN new.status = 'rejected' AND new.original_id IS NOT NULL
BEGIN
  UPDATE OR IGNORE post_mark SET post_id = new.original_id WHERE post_id = new.id AND kind = 'saved';
  DELETE FROM post_mark WHERE post_id = new.id AND kind = 'saved';
END;
