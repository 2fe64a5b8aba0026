-- Who has run a company or acted for it, also once they have left its team.
CREATE TABLE company_actor (
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  -- 1 for whoever may have acted when nobody noted it yet: that counts only while they are in the team.
  needs_seat INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (account_id, company_id)
) STRICT;

-- Acts are noted since 72-chosen-affairs.sql. This one comes before it, to see the seats as they were until then.
-- Where that one has run already, the day on which it came out tells them from later ones.
INSERT INTO company_actor
SELECT account_id, company_id, 1
FROM (
  SELECT account_id, company_id, role, created_at FROM company_member
  UNION ALL SELECT account_id, company_id, role, created_at FROM company_former_member)
WHERE role IN ('admin', 'recruiter') AND (
  created_at < '2026-12-29T05:22'
  OR NOT EXISTS (SELECT 1 FROM core_migration WHERE name = '72-chosen-affairs.sql'));
