-- Whom a notice in a company's inbox is for, where the rest of its team has no business with it.
ALTER TABLE notification ADD COLUMN account_id TEXT REFERENCES auth_account ON DELETE CASCADE;
