-- Only what people wrote. The events of jobs, applications and agreements are derived at reading.
CREATE TABLE agenda_event (
  id TEXT PRIMARY KEY,
  context_id TEXT NOT NULL,
  revision INTEGER NOT NULL DEFAULT 1,
  -- In milliseconds: the times in `details` keep the offset they came with, so they do not sort.
  starts_at INTEGER NOT NULL,
  ends_at INTEGER NOT NULL,
  details TEXT NOT NULL
) STRICT;
CREATE INDEX agenda_event_context ON agenda_event (context_id, starts_at, id);

CREATE TABLE agenda_schedule (
  id TEXT PRIMARY KEY REFERENCES worker ON DELETE CASCADE,
  revision INTEGER NOT NULL,
  details TEXT NOT NULL,
  updated_at TEXT NOT NULL
) STRICT;

CREATE TABLE agenda_calendar_link (
  context_id TEXT PRIMARY KEY,
  -- The calendar is this person's: the next owner of a company inherits nothing of it.
  account_id TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'disconnected',
  revision INTEGER NOT NULL DEFAULT 0,
  epoch TEXT NOT NULL,
  share_busy INTEGER NOT NULL DEFAULT 0,
  -- The open authorization: the digest of its `state`, and when it lapses.
  attempt_digest TEXT UNIQUE,
  attempt_until TEXT
) STRICT;

CREATE TABLE agenda_calendar_import (
  context_id TEXT NOT NULL REFERENCES agenda_calendar_link ON DELETE CASCADE,
  id TEXT NOT NULL,
  starts_at INTEGER NOT NULL,
  ends_at INTEGER NOT NULL,
  details TEXT NOT NULL,
  PRIMARY KEY (context_id, id)
) STRICT;

-- What the demonstration's calendar received. It outlives the link and the event, as it would outside.
CREATE TABLE agenda_calendar_export (
  account_id TEXT NOT NULL,
  event_id TEXT NOT NULL,
  event_revision INTEGER NOT NULL,
  title TEXT NOT NULL,
  start_date TEXT NOT NULL,
  PRIMARY KEY (account_id, event_id)
) STRICT;

CREATE TRIGGER agenda_worker_erased AFTER UPDATE OF account_id ON worker WHEN new.account_id IS NULL
BEGIN
  DELETE FROM agenda_event WHERE context_id = new.id;
  DELETE FROM agenda_schedule WHERE id = new.id;
  DELETE FROM agenda_calendar_link WHERE account_id = old.account_id;
  DELETE FROM agenda_calendar_export WHERE account_id = old.account_id;
END;

CREATE TRIGGER agenda_company_closed AFTER UPDATE OF lifecycle_state ON company
WHEN new.lifecycle_state = 'closed'
BEGIN
  DELETE FROM agenda_event WHERE context_id = new.id;
  DELETE FROM agenda_calendar_link WHERE context_id = new.id;
END;

CREATE TRIGGER agenda_company_deleted AFTER DELETE ON company
BEGIN
  DELETE FROM agenda_event WHERE context_id = old.id;
  DELETE FROM agenda_calendar_link WHERE context_id = old.id;
END;
