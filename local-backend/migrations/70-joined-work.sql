-- The first day of whoever was accepted while a Flash job was under way. Null where all its days are theirs.
ALTER TABLE job_application ADD COLUMN joined_on TEXT;
