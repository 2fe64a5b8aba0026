-- Whoever administers the platform decides nothing that concerns themselves: another administrator does.
-- In whose name an account speaks: its own, its worker's and that of each company it belongs to.
CREATE VIEW account_side (account_id, side_id) AS
  SELECT id, id FROM auth_account
  UNION ALL SELECT account_id, id FROM worker WHERE account_id IS NOT NULL
  UNION ALL SELECT account_id, company_id FROM company_member;

-- Posts and comments: one's own, and what somebody shares of one's own.
CREATE VIEW account_content (account_id, content_id) AS
  SELECT account_id, id FROM account_side JOIN post ON author_id = side_id
  UNION ALL
  SELECT account_id, repost.id FROM account_side JOIN post ON post.author_id = side_id
    JOIN post AS repost ON repost.original_id = post.id
  UNION ALL
  SELECT account_id, id FROM account_side JOIN post_comment ON author_id = side_id;

-- A queue leaves these out, and `recordDecision` refuses them. What administrators decide about joins here.
CREATE VIEW admin_own_affair (account_id, subject_id) AS
  SELECT account_id, side_id FROM account_side
  UNION ALL SELECT account_id, content_id FROM account_content
  UNION ALL SELECT account_id, id FROM account_content JOIN post_report USING (content_id)
  UNION ALL SELECT account_id, id FROM account_side JOIN post_report ON reporter_id = side_id
  UNION ALL
  SELECT account_id, chat_report.id
  FROM chat_report JOIN chat_message ON chat_message.id = message_id
    JOIN account_side ON side_id IN (reporter_id, author_id)
  UNION ALL SELECT account_id, id FROM account_side JOIN profile_review ON author_id = side_id
  UNION ALL SELECT account_id, id FROM account_side JOIN profile_review ON recipient_id = side_id
  UNION ALL SELECT account_id, id FROM account_side JOIN company_verification ON company_id = side_id
  UNION ALL
  SELECT side.account_id, asked.id
  FROM account_side AS side JOIN privacy_request AS asked ON side_id IN (asked.account_id, context_id)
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
