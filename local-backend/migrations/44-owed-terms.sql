-- Whoever worked for an erased person can still say that they were paid. Of such an agreement only what is
-- named here stays, so that no text that agreements hold one day is kept by mistake; all others leave only
-- their receipt.
DROP TRIGGER application_worker_erased;
CREATE TRIGGER application_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  UPDATE job_application SET message = '' WHERE new.id IN (applicant_id, job_author_id);
  UPDATE work_agreement SET
    revision = revision + 1, title = 'Lavoro', payment_reference = NULL,
    document = json_object(
      'worker', json(document -> 'worker'),
      'employer', json_object('name', 'Account eliminato'),
      'terms', json_object(
        'date', document ->> '$.terms.date',
        'date_end', document ->> '$.terms.date_end',
        'time_start', document ->> '$.terms.time_start',
        'time_end', document ->> '$.terms.time_end',
        'unit_amount', document ->> '$.terms.unit_amount',
        'unit_count', document ->> '$.terms.unit_count',
        'total_amount', document ->> '$.terms.total_amount',
        'compensation_period', document ->> '$.terms.compensation_period',
        'legal_path', document ->> '$.terms.legal_path'),
      'document_snapshot', json(document -> 'document_snapshot'))
  WHERE employer_id = new.id
    AND status IN ('accepted', 'completion_requested', 'payment_due', 'payment_reported', 'disputed');
  UPDATE work_agreement SET status = 'archived_redacted'
  WHERE worker_id = new.id
    OR (employer_id = new.id AND status IN ('pending_worker', 'pending_employer', 'completed'));
  DELETE FROM notification WHERE type = 'application_status' AND actor_context_id = new.id;
END;
