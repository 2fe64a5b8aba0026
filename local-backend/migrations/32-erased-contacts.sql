-- Contacts are also what leads to somebody's pages elsewhere. The name in a running company's papers is
-- taken away by `forgetRepresentative`, which knows it in any order and spelling.
DROP TRIGGER worker_traces_erased;
CREATE TRIGGER worker_traces_erased BEFORE UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  -- Named after the job that the worker had published.
  UPDATE chat_conversation SET title = NULL
  WHERE source_type = 'application'
    AND source_id IN (SELECT id FROM job_application WHERE job_author_id = old.id);
  -- A closed company can be recovered, but not the contacts of whoever ran and closed it.
  DELETE FROM company_verification
  WHERE company_id IN (SELECT id FROM company WHERE closed_by = old.account_id);
  UPDATE company
  SET email = '', phone = '', address = '', vat_number = '', website = '', social_links = '{}'
  WHERE closed_by = old.account_id;
END;

-- Of earlier erasures: nobody else leaves a company closed by no one.
UPDATE company SET website = '', social_links = '{}'
WHERE lifecycle_state = 'closed' AND closed_by IS NULL;
