-- People are put into a team without being asked. A company is somebody's own affair once they own it or have
-- acted for it: else a reported one could take itself out of an administrator's hands.
ALTER TABLE company_member ADD COLUMN has_acted INTEGER NOT NULL DEFAULT 0;
UPDATE company_member SET has_acted = 1 WHERE role = 'owner' OR (company_id, account_id) IN (
  SELECT company_id, account_id FROM company_ownership_request
  WHERE kind = 'transfer' AND state = 'accepted');

-- Whoever hands a company over stays in its team by their own doing.
CREATE TRIGGER company_member_was_owner AFTER UPDATE OF role ON company_member WHEN old.role = 'owner'
BEGIN
  UPDATE company_member SET has_acted = 1
  WHERE company_id = new.company_id AND account_id = new.account_id;
END;

DROP VIEW admin_own_affair;
DROP VIEW account_content;

-- Whose affairs are an account's own: its own, its worker's and those of each company that it runs.
CREATE VIEW account_charge (account_id, side_id) AS
  SELECT id, id FROM auth_account
  UNION ALL SELECT account_id, id FROM worker WHERE account_id IS NOT NULL
  UNION ALL SELECT account_id, company_id FROM company_member WHERE role = 'owner' OR has_acted;

-- Posts and comments: one's own, and what somebody shares of one's own.
CREATE VIEW account_content (account_id, content_id) AS
  SELECT account_id, id FROM account_charge JOIN post ON author_id = side_id
  UNION ALL
  SELECT account_id, repost.id FROM account_charge JOIN post ON post.author_id = side_id
    JOIN post AS repost ON repost.original_id = post.id
  UNION ALL
  SELECT account_id, id FROM account_charge JOIN post_comment ON author_id = side_id;

-- What somebody reports waits for another administrator, unless it concerns all others.
CREATE VIEW admin_own_report (account_id, report_id) AS
  SELECT own.account_id, report.id
  FROM account_charge AS own JOIN post_report AS report ON reporter_id = side_id
  WHERE EXISTS (
    SELECT 1 FROM auth_account AS other WHERE role = 'admin' AND id <> own.account_id
      AND content_id NOT IN (SELECT content_id FROM account_content WHERE account_id = other.id))
  UNION ALL
  SELECT own.account_id, report.id
  FROM account_charge AS own JOIN chat_report AS report ON reporter_id = side_id
    JOIN chat_message ON chat_message.id = message_id
  WHERE EXISTS (
    SELECT 1 FROM auth_account AS other WHERE role = 'admin' AND id <> own.account_id
      AND author_id NOT IN (SELECT side_id FROM account_charge WHERE account_id = other.id));

-- A queue leaves these out, and `recordDecision` refuses them. What administrators decide about joins here.
CREATE VIEW admin_own_affair (account_id, subject_id) AS
  SELECT account_id, side_id FROM account_charge
  UNION ALL SELECT account_id, content_id FROM account_content
  UNION ALL SELECT account_id, id FROM account_content JOIN post_report USING (content_id)
  UNION ALL SELECT account_id, report_id FROM admin_own_report
  UNION ALL
  SELECT account_id, chat_report.id
  FROM chat_report JOIN chat_message ON chat_message.id = message_id
    JOIN account_charge ON side_id = author_id
  UNION ALL SELECT account_id, id FROM account_charge JOIN profile_review ON author_id = side_id
  UNION ALL SELECT account_id, id FROM account_charge JOIN profile_review ON recipient_id = side_id
  UNION ALL SELECT account_id, id FROM account_charge JOIN company_verification ON company_id = side_id
  UNION ALL
  SELECT side.account_id, asked.id
  FROM account_charge AS side JOIN privacy_request AS asked ON side_id IN (asked.account_id, context_id)
  UNION ALL
  -- Also the recovery of a company that one has closed, or asks for oneself.
  SELECT account_id, id FROM company_ownership_request
  UNION ALL
  SELECT closed_by, asked.id
  FROM company_ownership_request AS asked JOIN company ON company.id = company_id
  WHERE closed_by IS NOT NULL
  UNION ALL
  SELECT rival.account_id, asked.id
  FROM company_ownership_request AS asked JOIN company_ownership_request AS rival USING (company_id)
  WHERE rival.state IN ('pending', 'approved');
