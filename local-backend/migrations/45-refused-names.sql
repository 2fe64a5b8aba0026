-- Whoever refused to be named to somebody stays unnamed there, also once they show their identity elsewhere:
-- only they themselves take it back.
DROP VIEW network_follow_seen;
CREATE VIEW network_follow_seen AS
  SELECT *, CASE request_status
    WHEN 'approved' THEN 0
    WHEN 'rejected' THEN 1
    ELSE EXISTS (SELECT 1 FROM radar_consent WHERE id = follower_id AND identity_mode <> 'visible')
      OR EXISTS (SELECT 1 FROM worker WHERE id = follower_id AND NOT is_public)
        AND NOT EXISTS (SELECT 1 FROM network_circle
          WHERE context_id = follower_id AND other_id = target_id)
    END AS is_hidden
  FROM network_follow;
