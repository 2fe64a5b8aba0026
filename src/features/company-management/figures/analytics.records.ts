/*
 * Defines the periods the figures can cover and the exact shape an analytics answer must have. The
 * types are derived from the checks, so the screens can't drift from what is accepted. Beyond the
 * shape, the answer must agree with itself: its days follow one another, their number matches the
 * period, and their sums equal the totals.
 */
import {
  also,
  anything,
  between,
  type Checked,
  count,
  distinct,
  having,
  list,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { dayMs } from '#core/data/time.ts';

/**
 * The type, the check and the choice labels all come from this list, so a new period is added
 * here.
 */
export const analyticsPeriods = [7, 30, 90, 365] as const;
export type AnalyticsPeriod = (typeof analyticsPeriods)[number];
export const analyticsPeriod = oneOf(...analyticsPeriods);

export interface FiguresRequest {
  companyId: string;
  days?: AnalyticsPeriod;
}

export const analyticsPeriodOptions = analyticsPeriods.map((days) => ({
  value: String(days),
  label: days === 365 ? '1 anno' : `${days} giorni`,
}));

export const insightEventLabels = {
  profile_view: 'Visite profilo',
  inbound_request_created: 'Richieste ricevute',
} as const;

export const anyTime = also(text(), (written) => !Number.isNaN(Date.parse(written)));
export const periodMembers = { from: anyTime, to: anyTime, timezone: oneOf('UTC') };
export const sumOf = <Name extends string>(rows: readonly Record<Name, number>[], name: Name) =>
  rows.reduce((sum, row) => sum + row[name], 0);

/**
 * Marks fields that must be present and null. A real number there would fail the check, so the
 * schema has to change before such a figure can be shown.
 */
const none = oneOf(null);
const yes = oneOf(true);
const no = oneOf(false);

const timelineDay = having({
  date: text(10, 10, /^\d{4}-\d{2}-\d{2}$/),
  profile_views: count,
  interests: count,
  applications: none,
});
export type TimelineDay = Checked<typeof timelineDay>;

/**
 * 2025-03-05 must be followed by 2025-03-06; a skipped, repeated or reversed day fails. Date-only
 * text parses as UTC midnight, so clock changes don't alter the step. On an empty list `every`
 * never runs the callback, so `days[0]!` is not reached.
 */
const withoutGaps = (days: TimelineDay[]) =>
  days.every(({ date }, place) => Date.parse(date) === Date.parse(days[0]!.date) + place * dayMs);

/**
 * A 7-day answer needs 7 rows, and daily visits of 2, 0, 1, 0, 0, 4 and 3 need a total of 10. Days
 * without activity must therefore be present with zeros.
 */
export const companyAnalytics = also(
  having({
    ok: yes,
    company_id: text(1),
    days: analyticsPeriod,
    role: oneOf('owner', 'admin', 'recruiter', 'platform_admin'),
    generated_at: anyTime,
    period: having(periodMembers),
    coverage: having({
      profile_views: yes,
      inbound: yes,
      jobs: no,
      applications: no,
      agreements: no,
    }),
    kpis: having({
      profile_views: count,
      interests: count,
      applications: none,
      accepted_applications: none,
      active_jobs: none,
      avg_hiring_days: none,
      application_acceptance_rate: none,
      engagement_rate: nullable(between(0, Number.MAX_VALUE)),
    }),
    scope: none,
    job_performance: list(anything, 0),
    timeline: also(wholeList(timelineDay), withoutGaps),
    content_performance: wholeList(
      having({
        target_type: oneOf('company_need', 'company_project'),
        target_id: text(1),
        title: text(),
        interests: count,
        views: none,
        clicks: none,
      }),
      10,
    ),
    event_breakdown: distinct(
      wholeList(having({ event_type: oneOf('profile_view', 'inbound_request_created'), count }), 2),
      ({ event_type }) => event_type,
    ),
  }),
  ({ days, timeline, kpis }) =>
    timeline.length === days &&
    sumOf(timeline, 'profile_views') === kpis.profile_views &&
    sumOf(timeline, 'interests') === kpis.interests,
);
export type CompanyAnalytics = Checked<typeof companyAnalytics>;
