-- Where the hours had changed while somebody worked for an erased person, the shifts that were over keep theirs.
DROP TRIGGER application_terms_erased;
CREATE TRIGGER application_terms_erased BEFORE UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  UPDATE job_application SET told = NULL, terms = '{}'
  WHERE job_author_id = new.id AND (status <> 'accettata' OR id IN (
    SELECT application_id FROM work_agreement
    WHERE status NOT IN ('pending_worker', 'pending_employer')));
  UPDATE job_application SET told = NULL, terms = json_object('details', (
    SELECT '' || json_object(
      'date', details ->> 'date', 'date_end', details ->> 'date_end',
      'time_start', details ->> 'time_start', 'time_end', details ->> 'time_end',
      'past_shifts', json((
        SELECT json_group_array(json_object(
          'date', value ->> 'date',
          'time_start', value ->> 'time_start', 'time_end', value ->> 'time_end'))
        FROM json_each(details, '$.past_shifts'))))
    FROM (SELECT ifnull(told, terms) ->> 'details' AS details)))
  WHERE job_author_id = new.id AND terms <> '{}';
END;
