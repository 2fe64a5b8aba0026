-- A seat's mark goes with it: whoever has run a company or acted for it would leave its team, decide on that, and
-- come back.
INSERT OR REPLACE INTO company_actor (account_id, company_id)
  SELECT account_id, company_id FROM company_member WHERE role = 'owner' OR has_acted
  UNION SELECT account_id, company_id FROM company_ownership_request WHERE state = 'accepted'
  UNION SELECT closed_by, id FROM company WHERE closed_by IS NOT NULL;

CREATE TRIGGER company_actor_founded AFTER INSERT ON company_member WHEN new.role = 'owner'
BEGIN
  INSERT OR REPLACE INTO company_actor (account_id, company_id) VALUES (new.account_id, new.company_id);
END;
CREATE TRIGGER company_actor_noted AFTER UPDATE OF role, has_acted ON company_member
WHEN new.role = 'owner' OR new.has_acted
BEGIN
  INSERT OR REPLACE INTO company_actor (account_id, company_id) VALUES (new.account_id, new.company_id);
END;

-- Queues read this once for each kind of affair: another table here would make them measurably slower.
DROP VIEW account_charge;
CREATE VIEW account_charge (account_id, side_id) AS
  SELECT id, id FROM auth_account
  UNION ALL SELECT account_id, id FROM worker WHERE account_id IS NOT NULL
  UNION ALL
  SELECT account_id, company_id FROM company_actor
  WHERE NOT needs_seat
    OR (company_id, account_id) IN (SELECT company_id, account_id FROM company_member);
