-- What somebody reports waits for another administrator who may decide it. Whoever runs the company in whose name
-- it was reported may not: where two administrators run it, each would wait for the other.
DROP VIEW admin_own_report;
CREATE VIEW admin_own_report (account_id, report_id) AS
  SELECT own.account_id, report.id
  FROM account_charge AS own JOIN post_report AS report ON reporter_id = side_id
  WHERE EXISTS (
    SELECT 1 FROM auth_account AS other WHERE role = 'admin'
      AND reporter_id NOT IN (SELECT side_id FROM account_charge WHERE account_id = other.id)
      AND content_id NOT IN (SELECT content_id FROM account_content WHERE account_id = other.id))
  UNION ALL
  SELECT own.account_id, report.id
  FROM account_charge AS own JOIN chat_report AS report ON reporter_id = side_id
    JOIN chat_message ON chat_message.id = message_id
  WHERE EXISTS (
    SELECT 1 FROM auth_account AS other WHERE role = 'admin'
      AND reporter_id NOT IN (SELECT side_id FROM account_charge WHERE account_id = other.id)
      AND author_id NOT IN (SELECT side_id FROM account_charge WHERE account_id = other.id));
