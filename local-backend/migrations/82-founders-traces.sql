-- Whoever only ever had companies leaves no more behind than the others, for whom triggers on `worker` do this.
CREATE TRIGGER account_traces_erased BEFORE DELETE ON auth_account
BEGIN
  DELETE FROM agenda_calendar_export WHERE account_id = old.id;
  DELETE FROM radar_pipeline_note WHERE account_id = old.id AND visibility = 'private';
  UPDATE company
  SET email = '', phone = '', address = '', vat_number = '', website = '', social_links = '{}'
  WHERE closed_by = old.id;
END;

-- Of earlier erasures.
DELETE FROM agenda_calendar_export WHERE account_id NOT IN (SELECT id FROM auth_account);
DELETE FROM radar_pipeline_note WHERE account_id IS NULL AND visibility = 'private';
UPDATE company
SET email = '', phone = '', address = '', vat_number = '', website = '', social_links = '{}'
WHERE lifecycle_state = 'closed' AND closed_by IS NULL;
