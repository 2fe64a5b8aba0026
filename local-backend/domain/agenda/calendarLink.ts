/*
 * Keeps a context's link to an external calendar, the events imported through it and the attempt
 * to get consent. Views go through `linkOf`, which creates the link if needed, so even reading one
 * can write. An attempt starts with `beginAttempt`, is looked up by its state with `findAttempt`
 * and is cleared by `endAttempt`; these update or read an existing link and create none.
 */
import { mostEvents } from '#features/agenda/adapter/agenda.records.ts';
import type {
  CalendarView,
  ExternalCalendarEvent,
} from '#features/agenda/google-calendar/calendar.records.ts';
import type { Database } from '../../core/database.ts';
import { digestOf, newSecret } from '../../core/signing.ts';
import { newId } from '../../core/tools.ts';
import type { Context } from '../contexts.ts';
import type { Moment } from '../jobs/announcements.ts';
import { writeVersionOf } from './agenda.ts';

export interface CalendarLink {
  context_id: string;
  account_id: string;
  status: CalendarView['connection']['status'];
  revision: number;
  epoch: string;
  /**
   * 1 when busy times are shared; `calendarView` turns it into a boolean.
   */
  share_busy: number;
  /**
   * An ISO time, or null when no attempt is under way.
   */
  attempt_until: string | null;
}

const attemptMs = 10 * 60_000;

/** Also removes what was imported. */
export function forgetLink(db: Database, contextId: string): void {
  db.run('DELETE FROM agenda_calendar_link WHERE context_id = ?', contextId);
}

/** Today's owner's link; a former owner's gives way to a new one, with a new epoch. */
export function linkOf(db: Database, contextId: string, accountId: string): CalendarLink {
  const link = db.get<CalendarLink>(
    'SELECT * FROM agenda_calendar_link WHERE context_id = ?',
    contextId,
  );
  // A missing link fails this test too, and then the deletion below has nothing to remove.
  if (link?.account_id === accountId) return link;
  forgetLink(db, contextId);
  db.insert('agenda_calendar_link', {
    context_id: contextId,
    account_id: accountId,
    epoch: newId(),
  });
  // Reads the new row back to get the columns that the insert left to the database. The account
  // matches now, so this second call returns at once.
  return linkOf(db, contextId, accountId);
}

export const importedEventsOf = (db: Database, contextId: string) =>
  db
    .all<{ details: string }>(
      `SELECT details FROM agenda_calendar_import WHERE context_id = ? ORDER BY starts_at LIMIT ${mostEvents}`,
      contextId,
    )
    .map(({ details }) => JSON.parse(details) as ExternalCalendarEvent);

export function calendarView(db: Database, context: Context, accountId: string): CalendarView {
  const { status, revision, epoch, share_busy } = linkOf(db, context.id, accountId);
  const ownership_version = writeVersionOf(context);
  // The version comes from the caller's present rights and not from the link, so it changes with
  // them while the epoch stays.
  return {
    ok: true,
    configured: true,
    connection: { status, revision, epoch, ownership_version, share_busy: share_busy === 1 },
    events: importedEventsOf(db, context.id),
  };
}

const setAttempt =
  'UPDATE agenda_calendar_link SET attempt_digest = ?, attempt_until = ? WHERE context_id = ?';

/** Gives the `state` by which the consent page knows the attempt. An earlier one ends. */
export function beginAttempt({ db, now }: Moment, contextId: string): string {
  const state = newSecret();
  // Only the digest is stored; the state itself exists just in the returned value. An attempt
  // begun at 10:00 runs until 10:10.
  db.run(
    setAttempt,
    digestOf(state),
    new Date(Date.parse(now) + attemptMs).toISOString(),
    contextId,
  );
  return state;
}

/**
 * Both columns become null, and null equals no digest, so the old state finds nothing any more.
 */
export const endAttempt = (db: Database, contextId: string) =>
  db.run(setAttempt, null, null, contextId);

/**
 * The end is exclusive: at the very moment of `attempt_until` the attempt is over. Times are
 * compared as text, which works because ISO times of one form sort by time.
 */
export const findAttempt = ({ db, now }: Moment, state: string) =>
  db.get<CalendarLink>(
    'SELECT * FROM agenda_calendar_link WHERE attempt_digest = ? AND attempt_until > ?',
    digestOf(state),
    now,
  );
