-- A closed company has no members. Whoever closed it still finds it among their companies.
ALTER TABLE company ADD COLUMN closed_by TEXT REFERENCES auth_account ON DELETE SET NULL;

-- Paused and closed companies: others find neither them nor their jobs, posts and stories.
CREATE INDEX company_not_active ON company (id) WHERE lifecycle_state <> 'active';
CREATE VIEW company_resting AS SELECT id FROM company WHERE lifecycle_state <> 'active';

CREATE TABLE company_ownership_request (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  kind TEXT NOT NULL CHECK (kind IN ('transfer', 'recovery')),
  state TEXT NOT NULL DEFAULT 'pending'
    CHECK (state IN ('pending', 'approved', 'accepted', 'rejected', 'cancelled')),
  -- The owner who offers, or whoever asks for a recovery.
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  target_account_id TEXT REFERENCES auth_account ON DELETE CASCADE,
  requested_company_key TEXT,
  evidence_reference TEXT,
  review_reference TEXT,
  reviewed_by TEXT REFERENCES auth_account ON DELETE SET NULL,
  created_at TEXT NOT NULL
) STRICT;
CREATE INDEX company_ownership_request_company ON company_ownership_request (company_id);

-- An offer must not wait for somebody who is taken back into the team months later.
CREATE TRIGGER company_transfer_lapsed AFTER DELETE ON company_member
BEGIN
  UPDATE company_ownership_request SET state = 'cancelled'
  WHERE company_id = old.company_id AND target_account_id = old.account_id AND state = 'pending';
END;

CREATE TRIGGER company_ownership_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM company_ownership_request WHERE old.account_id IN (account_id, target_account_id);
  UPDATE company_ownership_request SET reviewed_by = NULL WHERE reviewed_by = old.account_id;
  UPDATE company SET closed_by = NULL WHERE closed_by = old.account_id;
END;
