/*
 * Turns a worker's profile views, applications and signals into the figures, daily series and
 * event timeline of one analytics path. Each source is first reduced to a list of timestamps per
 * event type, and the counts of events by day and by month are taken from those lists. Views are
 * read only from the first day of the period, while applications and signals are read without a
 * date limit, so their totals reach further back than the timeline. The path narrows applications
 * and signals, but not views.
 */
import {
  type AnalyticsPath,
  daysUpTo,
  periodDays,
  type ProfessionalEvent,
  professionalEventTypes,
  successRate,
  timelineLimit,
  utcDay,
  viewSums,
} from '#features/career/analytics/analytics.records.ts';
import { percentOf } from '#features/career/figures/figures.records.ts';
import type { ApplicationRow } from '../applications/applications.ts';
import type { Moment } from '../jobs/announcements.ts';
import { signalsOf } from '../radar/signals.ts';

type EventType = ProfessionalEvent['type'];

const eventLabels: Record<EventType, string> = {
  profile_views: 'Visite al profilo',
  application_submitted: 'Candidatura inviata',
  application_accepted: 'Candidatura accettata',
  application_rejected: 'Candidatura non accolta',
  opportunity_signal_received: 'Segnale ricevuto',
};

/** Visits, applications and signals, counted by UTC day up to `now`. */
export function activityOf({ db, now }: Moment, id: string, path: AnalyticsPath) {
  const days = daysUpTo(now, periodDays);
  // Needs `days` in ascending order with the current day last; otherwise these would not be the
  // latest thirty.
  const lastMonth = new Set(days.slice(-30));
  const isRecent = (at: string) => lastMonth.has(utcDay(at));

  const views = db.all<{ viewer_id: string; viewed_at: string }>(
    'SELECT viewer_id, viewed_at FROM worker_profile_view WHERE worker_id = ? AND viewed_at >= ?',
    id,
    days[0]!,
  );
  // An offer that somebody made to the worker is no application of theirs.
  const applications = db.all<ApplicationRow>(
    `SELECT job_application.* FROM job_application JOIN job_request ON job_request.id = job_id
     WHERE applicant_id = ? AND application_type <> 'job_offer' AND opportunity_scope = ?`,
    id,
    path,
  );
  // Dated by the decision and not by the sending: an application sent two months ago and accepted
  // today counts as an acceptance of today.
  const decided = (status: ApplicationRow['status']) =>
    applications.filter((one) => one.status === status).map((one) => one.decided_at!);
  const signals = signalsOf(db, { type: 'worker', id }).filter(
    (signal) => signal.opportunity_scope === path,
  );
  const times: Record<EventType, string[]> = {
    profile_views: views.map((view) => view.viewed_at),
    application_submitted: applications.map((one) => one.created_at),
    application_accepted: decided('accettata'),
    application_rejected: decided('rifiutata'),
    opportunity_signal_received: signals.map((signal) => signal.sent_at),
  };

  // Groups by type and day in one key, so three visits on the same UTC day become one group of
  // three. A day without events has no group, which `countOn` reads as 0.
  const byDay = Map.groupBy(
    professionalEventTypes.flatMap((type) => times[type].map((at) => `${type} ${utcDay(at)}`)),
    (key) => key,
  );
  const countOn = (day: string, type: EventType) => byDay.get(`${type} ${day}`)?.length ?? 0;
  const recent = (type: EventType) => times[type].filter(isRecent).length;
  // Newest day first, and within a day in the order of `professionalEventTypes`. The later cut to
  // `timelineLimit` therefore drops the oldest entries.
  const events = days.toReversed().flatMap((day) =>
    professionalEventTypes.flatMap((type) => {
      const count = countOn(day, type);
      // Stands for the whole day: the entry sums up several events, so it carries no time of a
      // single one.
      const occurred_at = new Date(day).toISOString();
      return count > 0 ? { type, occurred_at, count, label: eventLabels[type] } : [];
    }),
  );
  // Days without visits stay in with 0, unlike in the timeline, so the series has no holes.
  const daily_views = days.map((date) => ({ date, count: countOn(date, 'profile_views') }));
  const sums = viewSums(daily_views);
  const [accepted, rejected] = [times.application_accepted, times.application_rejected];
  // One id for each visit; the `Set` below makes five visits of one viewer count once.
  const viewers = views.filter((view) => isRecent(view.viewed_at)).map((view) => view.viewer_id);
  const month = {
    views_30d: sums.views_30d,
    unique_viewers_30d: new Set(viewers).size,
    signals_30d: recent('opportunity_signal_received'),
    applications_30d: recent('application_submitted'),
    radar_30d: null,
  };

  // Monthly and lifetime figures stand side by side: in `funnel`, `accepted_total` covers all
  // acceptances, beside counts of thirty days. Pending is what remains after accepted and
  // rejected, so an application with any other status lands there.
  return {
    period: {
      ...{ from: new Date(days[0]!).toISOString(), to: now },
      ...({ timezone: 'UTC', days: periodDays } as const),
    },
    daily_views,
    funnel: { ...month, accepted_total: accepted.length },
    stats: {
      ...sums,
      ...month,
      views_change_percent: percentOf(
        sums.views_7d - sums.previous_views_7d,
        sums.previous_views_7d,
      ),
      applications_total: applications.length,
      accepted_applications: accepted.length,
      rejected_applications: rejected.length,
      pending_applications: applications.length - accepted.length - rejected.length,
      success_rate: successRate(accepted.length, rejected.length),
      signals_total: signals.length,
    },
    professional_events: {
      summary_30d: {
        profile_views: month.views_30d,
        radar_adds: null,
        signals_received: month.signals_30d,
        applications_submitted: month.applications_30d,
        positive_outcomes: recent('application_accepted'),
      },
      timeline: events.slice(0, timelineLimit),
      truncated: events.length > timelineLimit,
      aggregation: 'UTC_day_and_event_type' as const,
    },
  };
}
