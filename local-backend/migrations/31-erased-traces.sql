-- What other tables say of an erased worker in words. Before the other triggers: they take away by
-- what these rows are found.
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
  UPDATE company SET email = '', phone = '', address = '', vat_number = ''
  WHERE closed_by = old.account_id;
  -- Only where they worked: elsewhere somebody else has the same name.
  UPDATE company_verification SET legal = json_set(legal, '$.legal_representative_name', '')
  WHERE lower(legal ->> '$.legal_representative_name') = lower(old.full_name)
    AND company_id IN (
      SELECT company_id FROM company_member WHERE account_id = old.account_id
      UNION SELECT company_id FROM company_former_member WHERE account_id = old.account_id
    );
END;
