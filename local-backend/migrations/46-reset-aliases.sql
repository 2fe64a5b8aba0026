-- Whom an administrator's reset lets begin anew: only they can take their alias back meanwhile.
ALTER TABLE alias_erased ADD COLUMN account_id TEXT;
