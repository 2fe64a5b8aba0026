-- Whoever has run a company or acted for it would else leave its team, decide on that, and come back.
INSERT OR REPLACE INTO company_actor (company_id, account_id)
  SELECT company_id, account_id FROM company_ownership_request WHERE state = 'accepted'
  UNION SELECT id, closed_by FROM company WHERE closed_by IS NOT NULL;

CREATE TRIGGER company_actor_left AFTER DELETE ON company_member WHEN old.role = 'owner' OR old.has_acted
BEGIN
  -- Not where the seat goes with its account.
  INSERT OR REPLACE INTO company_actor (company_id, account_id)
  SELECT old.company_id, id FROM auth_account WHERE id = old.account_id;
END;

DROP VIEW account_charge;
CREATE VIEW account_charge (account_id, side_id) AS
  SELECT id, id FROM auth_account
  UNION ALL SELECT account_id, id FROM worker WHERE account_id IS NOT NULL
  UNION ALL SELECT account_id, company_id FROM company_member WHERE role = 'owner' OR has_acted
  UNION ALL
  SELECT account_id, company_id FROM company_actor
  WHERE is_noted
    OR (company_id, account_id) IN (SELECT company_id, account_id FROM company_member);
