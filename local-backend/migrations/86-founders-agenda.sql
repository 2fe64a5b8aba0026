-- The agenda of a closed company rests for whoever closed it, and goes with their account, as its contacts do.
-- Before: another trigger then forgets who closed the company.
CREATE TRIGGER agenda_worker_founder_erased BEFORE UPDATE OF account_id ON worker WHEN new.account_id IS NULL
BEGIN
  DELETE FROM agenda_event
  WHERE context_id IN (SELECT id FROM company WHERE closed_by = old.account_id);
END;

-- Also of whoever only ever had companies.
CREATE TRIGGER agenda_founder_erased BEFORE DELETE ON auth_account
BEGIN
  DELETE FROM agenda_event WHERE context_id IN (SELECT id FROM company WHERE closed_by = old.id);
END;

-- Of earlier erasures.
DELETE FROM agenda_event
WHERE context_id IN (SELECT id FROM company WHERE lifecycle_state = 'closed' AND closed_by IS NULL);
