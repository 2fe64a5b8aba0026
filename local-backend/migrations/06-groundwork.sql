-- Seeds run once each, like migrations. A folder that holds people already has had the first five.
CREATE TABLE core_seed (name TEXT PRIMARY KEY) STRICT;
INSERT INTO core_seed SELECT value
FROM json_each('["01-people", "10-network", "11-requests", "20-feed", "21-news"]')
WHERE EXISTS (SELECT 1 FROM auth_account);

-- Until now whole replies were kept, with what people wrote.
DELETE FROM core_reply;

-- The proofs of devices from which another one took the erasure over: they may still watch it.
CREATE TABLE erasure_watcher (
  job_id TEXT NOT NULL REFERENCES erasure_job ON DELETE CASCADE,
  capability TEXT NOT NULL,
  PRIMARY KEY (job_id, capability)
) STRICT, WITHOUT ROWID;

-- An account that reads without naming a viewer stands here under its own id, behind the blocks of
-- all its contexts: leaving the viewer out gets round none of them.
DROP VIEW network_wall;
CREATE VIEW network_wall (context_id, other_id) AS
  SELECT blocker_id, blocked_id FROM network_block
  UNION ALL
  SELECT blocked_id, blocker_id FROM network_block
  UNION ALL
  SELECT account_id, blocked_id FROM worker JOIN network_block ON blocker_id = worker.id
  UNION ALL
  SELECT account_id, blocker_id FROM worker JOIN network_block ON blocked_id = worker.id
  UNION ALL
  SELECT account_id, blocked_id FROM company_member JOIN network_block ON blocker_id = company_id
  UNION ALL
  SELECT account_id, blocker_id FROM company_member JOIN network_block ON blocked_id = company_id;
