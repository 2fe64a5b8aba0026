-- How well a job fits is worked out as it is read: a stored reason went on naming skills that were removed.
ALTER TABLE radar_match DROP COLUMN score;
ALTER TABLE radar_match DROP COLUMN reasoning;
ALTER TABLE radar_match DROP COLUMN source_version;
