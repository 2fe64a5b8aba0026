-- Profiles that left the community: only their connections still find what they publish.
CREATE INDEX worker_not_public ON worker (id) WHERE NOT is_public;
CREATE VIEW worker_withdrawn AS SELECT id FROM worker WHERE NOT is_public;

-- What somebody means who saves or reports a post: a repost without words only shows its original.
CREATE VIEW post_subject (id, subject_id) AS
  SELECT id, iif(content = '', ifnull(original_id, id), id) FROM post;

UPDATE OR IGNORE post_mark SET post_id = (SELECT subject_id FROM post_subject s WHERE s.id = post_id)
WHERE kind = 'saved' AND post_id IN (SELECT id FROM post_subject WHERE subject_id <> id);
DELETE FROM post_mark
WHERE kind = 'saved' AND post_id IN (SELECT id FROM post_subject WHERE subject_id <> id);

-- Of a repost with words the original is left.
CREATE TRIGGER post_repost_taken_back BEFORE DELETE ON post
WHEN EXISTS (SELECT 1 FROM post WHERE id = old.original_id)
BEGIN
  UPDATE OR IGNORE post_mark SET post_id = old.original_id WHERE post_id = old.id AND kind = 'saved';
END;

UPDATE OR IGNORE post_report
SET content_id = (SELECT subject_id FROM post_subject s WHERE s.id = content_id)
WHERE status = 'pending' AND content_id IN (SELECT id FROM post_subject WHERE subject_id <> id);
DELETE FROM post_report
WHERE status = 'pending' AND content_id IN (SELECT id FROM post_subject WHERE subject_id <> id);

-- Which text moderators decided about: once its author has rewritten it, it can be reported again.
ALTER TABLE post_report ADD COLUMN decided_revision INTEGER;
CREATE TRIGGER post_report_decided AFTER UPDATE OF status ON post_report WHEN new.status <> 'pending'
BEGIN
  UPDATE post_report SET decided_revision = (SELECT revision FROM post WHERE id = new.content_id)
  WHERE id = new.id;
END;
