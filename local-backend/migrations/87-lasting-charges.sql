-- Noted beside the seat, since that one goes: whoever has run a company or acted for it would else leave its team,
-- decide on that, and come back.
INSERT OR REPLACE INTO company_actor (account_id, company_id)
  SELECT account_id, company_id FROM company_member WHERE role = 'owner' OR has_acted
  UNION SELECT account_id, company_id FROM company_ownership_request WHERE state = 'accepted'
  UNION SELECT closed_by, id FROM company WHERE closed_by IS NOT NULL;

-- Queues read this once for each kind of affair: another table here would make them measurably slower.
DROP VIEW account_charge;
CREATE VIEW account_charge (account_id, side_id) AS
  SELECT id, id FROM auth_account
  UNION ALL SELECT account_id, id FROM worker WHERE account_id IS NOT NULL
  UNION ALL
  SELECT account_id, company_id FROM company_actor
  WHERE NOT needs_seat
    OR (company_id, account_id) IN (SELECT company_id, account_id FROM company_member);

DROP TRIGGER company_member_was_owner;
ALTER TABLE company_member DROP COLUMN has_acted;
