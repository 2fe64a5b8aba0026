-- The name with which a company had its badge until it took another: with it the badge comes back.
ALTER TABLE company ADD COLUMN approved_name TEXT;
