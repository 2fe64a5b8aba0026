-- Whoever was removed from a team leaves company_member, so that every row there is a living right.
CREATE TABLE company_former_member (
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  account_id TEXT NOT NULL REFERENCES auth_account ON DELETE CASCADE,
  role TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (company_id, account_id)
) STRICT;

CREATE TRIGGER company_member_returned AFTER INSERT ON company_member
BEGIN
  DELETE FROM company_former_member
  WHERE company_id = new.company_id AND account_id = new.account_id;
END;

CREATE TABLE company_verification (
  id TEXT PRIMARY KEY,
  company_id TEXT NOT NULL REFERENCES company ON DELETE CASCADE,
  request_type TEXT NOT NULL CHECK (request_type IN ('initial', 'update')),
  -- A cancelled request is a draft.
  status TEXT NOT NULL
    CHECK (status IN ('draft', 'submitted', 'in_review', 'needs_changes', 'rejected', 'approved')),
  -- The legal data, as one record.
  legal TEXT NOT NULL,
  rejection_reason TEXT NOT NULL DEFAULT '',
  reviewed_at TEXT,
  reviewed_by TEXT REFERENCES auth_account ON DELETE SET NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;
CREATE INDEX company_verification_company ON company_verification (company_id);

CREATE TRIGGER company_team_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM company_former_member WHERE account_id = old.account_id;
  UPDATE company_verification SET reviewed_by = NULL WHERE reviewed_by = old.account_id;
END;
