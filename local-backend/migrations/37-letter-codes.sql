-- A code belongs to the last registration of its address, whose password is the account's. The codes of six
-- digits would be guessed with the tries that those of ten have.
DELETE FROM auth_code WHERE kind <> 'oauth';
ALTER TABLE auth_code DROP COLUMN password;
