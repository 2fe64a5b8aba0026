-- Beside `is_public`: whether the profile opens without an account, and whether others see its portrait.
ALTER TABLE worker ADD COLUMN web_public INTEGER NOT NULL DEFAULT 1;
ALTER TABLE worker ADD COLUMN professional_avatar_visible INTEGER NOT NULL DEFAULT 1;

-- What a worker tells beyond their card, one row each. Columns are named as the editor names its
-- fields; records and lists are JSON, since it always replaces them whole.
CREATE TABLE worker_profile (
  id TEXT PRIMARY KEY REFERENCES worker ON DELETE CASCADE,
  bio TEXT NOT NULL DEFAULT '',
  education_level TEXT NOT NULL DEFAULT '',
  categories TEXT NOT NULL DEFAULT '[]',
  career_goals TEXT NOT NULL DEFAULT '{}',
  social_links TEXT NOT NULL DEFAULT '{}',

  email TEXT NOT NULL DEFAULT '',
  pec TEXT NOT NULL DEFAULT '',
  phone TEXT NOT NULL DEFAULT '',
  landline_phone TEXT NOT NULL DEFAULT '',
  contact_notes TEXT NOT NULL DEFAULT '',

  available INTEGER NOT NULL DEFAULT 0,
  available_contract INTEGER NOT NULL DEFAULT 0,
  available_for_flash INTEGER NOT NULL DEFAULT 0,
  available_for_opportunities INTEGER NOT NULL DEFAULT 1,
  flash_profile TEXT NOT NULL DEFAULT '{}',
  preferences TEXT NOT NULL DEFAULT '{}',

  technical_skills TEXT NOT NULL DEFAULT '[]',
  languages TEXT NOT NULL DEFAULT '[]',
  work_experiences TEXT NOT NULL DEFAULT '[]',
  education TEXT NOT NULL DEFAULT '[]',
  certifications TEXT NOT NULL DEFAULT '[]',
  portfolio_items TEXT NOT NULL DEFAULT '[]'
) STRICT;

INSERT INTO worker_profile (id) SELECT id FROM worker WHERE account_id IS NOT NULL;
CREATE TRIGGER worker_profile_created AFTER INSERT ON worker
BEGIN
  INSERT INTO worker_profile (id) VALUES (new.id);
END;

CREATE TABLE worker_profile_view (
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  viewer_type TEXT NOT NULL,
  viewer_id TEXT NOT NULL,
  source TEXT NOT NULL,
  viewed_at TEXT NOT NULL
) STRICT;
CREATE INDEX worker_profile_view_worker ON worker_profile_view (worker_id, viewer_id, viewed_at);

CREATE TRIGGER worker_profile_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM worker_profile WHERE id = new.id;
  DELETE FROM worker_profile_view WHERE new.id IN (worker_id, viewer_id);
  DELETE FROM media_use WHERE used_by = 'worker-files:' || new.id;
END;
