-- Whoever recovers a company must not find the papers of the one who closed it.
DELETE FROM company_verification
WHERE company_id IN (SELECT id FROM company WHERE lifecycle_state = 'closed')
  OR EXISTS (
    SELECT 1 FROM company_ownership_request r WHERE r.company_id = company_verification.company_id
      AND kind = 'recovery' AND state = 'accepted' AND r.created_at > company_verification.created_at);

-- Whoever worked for an erased person can still say that they were paid: days and sum stay, without
-- a name and without a word of that person. All other agreements leave only their receipt.
DROP TRIGGER application_worker_erased;
CREATE TRIGGER application_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  UPDATE job_application SET message = '' WHERE new.id IN (applicant_id, job_author_id);
  UPDATE work_agreement SET
    revision = revision + 1, title = 'Lavoro', payment_reference = NULL,
    document = json_set(document, '$.employer.name', 'Account eliminato', '$.notes', '',
      '$.terms.work_description', '', '$.terms.location', '')
  WHERE employer_id = new.id
    AND status IN ('accepted', 'completion_requested', 'payment_due', 'payment_reported', 'disputed');
  UPDATE work_agreement SET status = 'archived_redacted'
  WHERE worker_id = new.id
    OR (employer_id = new.id AND status IN ('pending_worker', 'pending_employer', 'completed'));
  DELETE FROM notification WHERE type = 'application_status' AND actor_context_id = new.id;
END;
