-- A stored version of a worker's CV. The PDF is drawn on the device.
CREATE TABLE career_cv (
  id TEXT PRIMARY KEY,
  worker_id TEXT NOT NULL REFERENCES worker ON DELETE CASCADE,
  -- An upload that is sent again gives the same asset, and so the same version.
  asset_id TEXT NOT NULL UNIQUE REFERENCES media_asset ON DELETE CASCADE,
  title TEXT NOT NULL,
  template TEXT NOT NULL,
  included_sections TEXT NOT NULL,
  contact_options TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'active' CHECK (status IN ('active', 'archived')),
  version TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;
CREATE INDEX career_cv_worker ON career_cv (worker_id, created_at);

CREATE TRIGGER career_worker_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM career_cv WHERE worker_id = new.id;
  DELETE FROM media_use WHERE used_by = 'worker-cv:' || new.id;
END;
