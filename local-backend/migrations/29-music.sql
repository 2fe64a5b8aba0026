-- One link for each account. The row outlives a disconnection, so that its revision only grows.
CREATE TABLE music_link (
  id TEXT PRIMARY KEY REFERENCES auth_account ON DELETE CASCADE,
  revision INTEGER NOT NULL,
  connection_version TEXT NOT NULL,
  authorized_at TEXT,
  -- The one authorisation that may still be completed.
  attempt_id TEXT
) STRICT;

CREATE TABLE music_attempt (
  id TEXT PRIMARY KEY,
  account_id TEXT NOT NULL REFERENCES music_link ON DELETE CASCADE,
  state_digest TEXT NOT NULL UNIQUE,
  code_digest TEXT,
  expires_at TEXT NOT NULL
) STRICT;
CREATE INDEX music_attempt_account ON music_attempt (account_id);

-- What a linked account does in the demonstration's player.
CREATE TABLE music_player (
  id TEXT PRIMARY KEY REFERENCES music_link ON DELETE CASCADE,
  -- Of the cookie with which the browser that agreed works the player.
  key_digest TEXT UNIQUE,
  mode TEXT NOT NULL CHECK (mode IN ('playing', 'paused', 'stopped', 'private')),
  -- Where in the endless playlist it was at `changed_at`.
  position_ms INTEGER NOT NULL,
  changed_at TEXT NOT NULL,
  -- The shared track has changed since the owner last read the playback.
  share_changed INTEGER NOT NULL DEFAULT 0
) STRICT;

CREATE TABLE music_share (
  id TEXT PRIMARY KEY REFERENCES music_player ON DELETE CASCADE,
  track_id TEXT NOT NULL,
  observed_at TEXT NOT NULL
) STRICT;

-- By the id of a worker or company.
CREATE TABLE music_consent (
  id TEXT PRIMARY KEY,
  public_enabled INTEGER NOT NULL,
  revision INTEGER NOT NULL
) STRICT;

CREATE TRIGGER music_worker_erased AFTER UPDATE OF account_id ON worker WHEN new.account_id IS NULL
BEGIN
  DELETE FROM music_link WHERE id = old.account_id;
  DELETE FROM music_consent WHERE id = new.id;
END;
