-- Whom a context keeps on its Radar. One-sided, unlike a connection.
CREATE TABLE network_follow (
  id TEXT PRIMARY KEY,
  follower_type TEXT NOT NULL,
  follower_id TEXT NOT NULL,
  target_type TEXT NOT NULL,
  target_id TEXT NOT NULL,
  -- The target's request to see a hidden follower: pending, rejected or approved.
  request_status TEXT,
  created_at TEXT NOT NULL,
  UNIQUE (follower_id, target_id)
) STRICT;
CREATE INDEX network_follow_target ON network_follow (target_id, created_at);

-- The consent to take part in the Talent Radar; `id` is the context's. Without a row it is off.
CREATE TABLE radar_consent (
  id TEXT PRIMARY KEY,
  participation TEXT NOT NULL DEFAULT 'off',
  identity_mode TEXT,
  allow_anonymous_signals INTEGER NOT NULL DEFAULT 0,
  matching_permissions TEXT NOT NULL DEFAULT '{}',
  signal_permissions TEXT NOT NULL DEFAULT '{}',
  consented_at TEXT,
  withdrawn_at TEXT,
  revision INTEGER NOT NULL DEFAULT 0
) STRICT;

CREATE TABLE radar_consent_event (
  context_id TEXT NOT NULL REFERENCES radar_consent ON DELETE CASCADE,
  event_type TEXT NOT NULL,
  previous_participation TEXT NOT NULL,
  next_participation TEXT NOT NULL,
  consent_version TEXT NOT NULL,
  occurred_at TEXT NOT NULL
) STRICT;
CREATE INDEX radar_consent_event_context ON radar_consent_event (context_id);

-- A follower who hides is not named until they grant it. Connections know a private worker anyway.
CREATE VIEW network_follow_seen AS
  SELECT *, request_status IS NOT 'approved' AND (
      EXISTS (SELECT 1 FROM radar_consent WHERE id = follower_id AND identity_mode <> 'visible')
      OR EXISTS (SELECT 1 FROM worker WHERE id = follower_id AND NOT is_public)
        AND NOT EXISTS (SELECT 1 FROM network_circle
          WHERE context_id = follower_id AND other_id = target_id)
    ) AS is_hidden
  FROM network_follow;

CREATE TRIGGER network_follower_erased AFTER UPDATE OF account_id ON worker
WHEN new.account_id IS NULL
BEGIN
  DELETE FROM network_follow WHERE new.id IN (follower_id, target_id);
  DELETE FROM radar_consent WHERE id = new.id;
END;

CREATE TRIGGER network_company_deleted AFTER DELETE ON company
BEGIN
  DELETE FROM network_connection WHERE old.id IN (asker_id, asked_id);
  DELETE FROM network_block WHERE old.id IN (blocker_id, blocked_id);
  DELETE FROM network_follow WHERE old.id IN (follower_id, target_id);
  DELETE FROM radar_consent WHERE id = old.id;
END;
