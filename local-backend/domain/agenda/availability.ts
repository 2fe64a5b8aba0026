import { overlaps, summarizeSchedule } from '#features/agenda/adapter/agenda.records.ts';
import { day } from '../../core/clock.ts';
import type { Database } from '../../core/database.ts';
import type { Moment } from '../jobs/announcements.ts';
import { type ProfileDetails, profileDetails } from '../workers/profiles.ts';
import { findSchedule, manualEventsOf } from './agenda.ts';
import { importedEventsOf } from './calendarLink.ts';

/** Nobody learns anything from a schedule that its worker has not published. */
function publishedSchedule(db: Database, workerId: string) {
  const schedule = findSchedule(db, workerId)?.input;
  return schedule?.public_summary_enabled ? schedule : null;
}

/** The worker says in public that they take no proposals for now. */
export const isAvailabilityPaused = (db: Database, workerId: string) =>
  publishedSchedule(db, workerId)?.status === 'paused';

const nothingOnOffer = {
  available: false,
  available_contract: false,
  available_for_flash: false,
  available_for_opportunities: false,
};

/** For whoever reads about somebody else: what is on offer rests during a pause. Null once erased. */
export function detailsForOthers(db: Database, workerId: string): ProfileDetails | null {
  const details = profileDetails(db, workerId);
  return details && isAvailabilityPaused(db, workerId)
    ? { ...details, ...nothingOnOffer }
    : details;
}

/** The week, and the bare times of the coming three weeks that the worker chose to share. */
export function publicAgendaOf({ db, now }: Moment, workerId: string) {
  const schedule = publishedSchedule(db, workerId);
  if (!schedule) return null;
  const window = { start: now, end: new Date(Date.parse(now) + 21 * day).toISOString() };
  const own = manualEventsOf(db, workerId, window).map(({ input }) => input);
  const busy = [
    ...own.filter(({ visibility }) => visibility === 'busy_only'),
    ...importedEventsOf(db, workerId).filter(
      (one) => one.busy && one.busy_shared && overlaps(one, window),
    ),
  ];
  return {
    ...summarizeSchedule(schedule),
    timezone: schedule.timezone,
    busy_times: busy
      .map(({ start_date, end_date }) => ({
        start: new Date(start_date).toISOString(),
        end: new Date(end_date).toISOString(),
      }))
      .sort((a, b) => a.start.localeCompare(b.start)),
  };
}
