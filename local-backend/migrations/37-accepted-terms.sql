-- The announcement as it was accepted; until then, as it was when somebody applied for it or was
-- offered it, or as the latter last read it. Columns of `job_request`, as JSON.
ALTER TABLE job_application ADD COLUMN terms TEXT NOT NULL DEFAULT '{}';

UPDATE job_application SET terms = (
  SELECT json_object(
    'title', title, 'description', description, 'category', category,
    'contract_type', contract_type, 'location', location, 'details', details)
  FROM job_request WHERE id = job_id);

-- They are the words of whoever published the job, and go with the job's own.
CREATE TRIGGER application_terms_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  UPDATE job_application SET terms = '{}' WHERE job_author_id = new.id;
END;
