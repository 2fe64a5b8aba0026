/*
 * Reads a context's own events and a worker's weekly schedule, whose contents are kept as JSON in
 * `details` beside a revision. Events are found singly or by window, and one that ends exactly
 * when the window starts is not in it. `writeVersionOf` takes no part in these reads; it condenses
 * the caller's rights into one comparable value.
 */
import {
  type AgendaEventInput,
  type AgendaWindow,
  mostEvents,
  type WeeklyAvailability,
} from '#features/agenda/adapter/agenda.records.ts';
import type { Database } from '../../core/database.ts';
import { digestOf } from '../../core/signing.ts';
import type { Context } from '../contexts.ts';

/** Changes with the caller's rights, so that a draft begun under others is refused. */
export const writeVersionOf = ({ id, role, authorityVersion }: Context) =>
  digestOf([id, role, authorityVersion].join(' '));

interface Row {
  id: string;
  revision: number;
  details: string;
}

const eventOf = ({ id, revision, details }: Row) => ({
  id,
  revision,
  input: JSON.parse(details) as AgendaEventInput,
});

/**
 * Asks for the context as well as the id, so an event of another context is not found.
 */
export function findEvent(db: Database, contextId: string, id: string) {
  const row = db.get<Row>(
    'SELECT * FROM agenda_event WHERE context_id = ? AND id = ?',
    contextId,
    id,
  );
  return row && eventOf(row);
}

/** One more than a read holds, which tells that there are more. */
export const manualEventsOf = (db: Database, contextId: string, { start, end }: AgendaWindow) =>
  db
    .all<Row>(
      `SELECT * FROM agenda_event WHERE context_id = ? AND starts_at < ? AND ends_at > ?
       ORDER BY starts_at, id LIMIT ${mostEvents + 1}`,
      contextId,
      Date.parse(end),
      Date.parse(start),
    )
    .map(eventOf);

/**
 * The worker's id is the key of the schedule itself. Null means that none was saved.
 */
export function findSchedule(db: Database, workerId: string) {
  const row = db.get<Row & { updated_at: string }>(
    'SELECT * FROM agenda_schedule WHERE id = ?',
    workerId,
  );
  if (!row) return null;
  const { revision, updated_at, details } = row;
  return { revision, updated_at, input: JSON.parse(details) as WeeklyAvailability };
}
