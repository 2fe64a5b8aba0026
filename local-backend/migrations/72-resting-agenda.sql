-- Nobody reads the agenda of a closed company, and whoever recovers it finds it as it was. The calendar was the
-- former owner's own.
DROP TRIGGER agenda_company_closed;
CREATE TRIGGER agenda_company_closed AFTER UPDATE OF lifecycle_state ON company
WHEN new.lifecycle_state = 'closed'
BEGIN
  DELETE FROM agenda_calendar_link WHERE context_id = new.id;
END;
