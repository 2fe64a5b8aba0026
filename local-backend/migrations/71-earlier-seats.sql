-- Who has acted for a company, beyond their seat in its team.
CREATE TABLE company_actor (
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  -- 0 for whoever had left before anybody noted who acts: that counts once they are back.
  is_noted INTEGER NOT NULL DEFAULT 1,
  PRIMARY KEY (company_id, account_id)
) STRICT;

-- Acts are noted since 72-chosen-affairs.sql. This one comes before it, to see the seats as they were until then.
-- Where that one has run already, what tells them is the day on which it came out.
INSERT INTO company_actor
SELECT company_id, account_id, is_noted
FROM (
  SELECT company_id, account_id, role, created_at, 1 AS is_noted FROM company_member
  UNION ALL SELECT company_id, account_id, role, created_at, 0 FROM company_former_member)
WHERE role IN ('admin', 'recruiter') AND (
  created_at < '2026-12-29T05:22'
  OR NOT EXISTS (SELECT 1 FROM core_migration WHERE name = '72-chosen-affairs.sql'));
