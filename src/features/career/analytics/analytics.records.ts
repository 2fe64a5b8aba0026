/*
 * Checks a worker analytics reply and supplies the date and sum helpers that the check and the
 * chart share. A reply first has to match `shape`, then three cross-checks: its totals agree, its
 * dates fit the period, and its contents suit the chosen path. `validateWorkerAnalytics` finally
 * compares it with what was asked for and throws on a mismatch. The types used by the views are
 * derived from the same shapes, so changing a shape changes them too.
 */
import { codeError } from '#core/data/errors.ts';
import {
  also,
  type Checked,
  count,
  distinct,
  exact,
  finite,
  flag,
  integer,
  list,
  nullable,
  oneOf,
  opportunityScope,
  readReply,
  text,
  timestamp,
  whole,
  wholeList,
} from '#core/data/exact.ts';
import { dayMs } from '#core/data/time.ts';
import { formatDate } from '#core/display/format.ts';
import {
  emptyList,
  inOrder,
  isScoredEvenly,
  namedProfile,
  no,
  none,
  profileCompletenessItems,
  sumCounts,
  yes,
} from '../figures/figures.records.ts';
import { evidenceAnalytics } from './evidenceAnalytics.records.ts';
import { validateSkillGap } from './skillGap.records.ts';

/**
 * The same 90 is written out in `period.days` and in the name `total_views_90d`. Changing this
 * constant alone would make each reply fail, since the list length and `period.days` would follow
 * different numbers.
 */
export const periodDays = 90;
export const timelineLimit = 30;
export const professionalEventTypes = [
  'profile_views',
  'application_submitted',
  'application_accepted',
  'application_rejected',
  'opportunity_signal_received',
] as const;

const label = text(0, 200);
const event = exact({
  type: oneOf(...professionalEventTypes),
  occurred_at: timestamp,
  count: integer(1),
  label,
});

/**
 * Shared by `stats` and `funnel`, which repeat these figures under the same names. `addsUp` relies
 * on that to compare the two field by field.
 */
const recent = {
  views_30d: count,
  unique_viewers_30d: count,
  signals_30d: count,
  applications_30d: count,
  radar_30d: none,
};

/**
 * A `oneOf` with a single value pins that field: a checklist of 11 items is refused until
 * `total_count` is changed here. Timeline entries are told apart by type and parsed instant, so
 * two spellings of the same moment count as duplicates. `daily_views` takes `periodDays` as both
 * bounds, with no room for left-out days.
 */
const shape = exact({
  ok: yes,
  analytics_version: oneOf('native_worker_analytics'),
  context_type: oneOf('worker'),
  context_id: text(1),
  opportunity_scope: opportunityScope,
  profile: namedProfile,
  profile_completeness: also(
    exact({
      score: count,
      completed_count: count,
      total_count: oneOf(10),
      items: inOrder(
        exact({ key: text(), label, complete: flag, section: label }),
        profileCompletenessItems,
      ),
    }),
    isScoredEvenly,
  ),
  skill_gap: nullable(validateSkillGap),
  evidence_analytics: nullable(evidenceAnalytics),
  recommended_actions: emptyList,
  period: exact({ from: timestamp, to: timestamp, timezone: oneOf('UTC'), days: oneOf(90) }),
  coverage: exact({
    source: oneOf('supabase_native'),
    historical_imported: no,
    visits_scope: oneOf('profile'),
    opportunities_scope: opportunityScope,
    radar_scope: oneOf('current_eligible_profile'),
    radar_history: no,
    skill_gap: flag,
    ai: no,
    complete: no,
  }),
  privacy: exact({
    owner_only: yes,
    actor_identity_returned: no,
    contact_data_returned: no,
    social_activity_weight: oneOf(0),
    data_minimization: yes,
  }),
  generated_at: timestamp,
  stats: exact({
    ...recent,
    total_views_90d: count,
    views_7d: count,
    previous_views_7d: count,
    applications_total: count,
    accepted_applications: count,
    rejected_applications: count,
    pending_applications: count,
    radar_total: count,
    signals_total: count,
    profile_completeness: count,
    views_change_percent: nullable(integer(-100)),
    success_rate: nullable(finite),
    social_activity_used: no,
    market_alignment: nullable(count),
  }),
  funnel: exact({ ...recent, accepted_total: count }),
  professional_events: exact({
    summary_30d: exact({
      profile_views: count,
      radar_adds: none,
      signals_received: count,
      applications_submitted: count,
      positive_outcomes: count,
    }),
    timeline: distinct(
      wholeList(event, timelineLimit),
      ({ type, occurred_at }) => `${type} ${Date.parse(occurred_at)}`,
    ),
    truncated: flag,
    aggregation: oneOf('UTC_day_and_event_type'),
  }),
  daily_views: list(exact({ date: text(), count }), periodDays, periodDays),
});

export type WorkerAnalytics = Checked<typeof shape>;
export type AnalyticsPath = WorkerAnalytics['opportunity_scope'];
export type ProfessionalEvent = Checked<typeof event>;
type DailyViews = WorkerAnalytics['daily_views'];

/**
 * Keeps the first ten characters of the ISO form, the year, month and day in UTC whatever the
 * local zone. An instant that cannot be parsed makes `toISOString` throw.
 */
export const utcDay = (instant: string | number) => new Date(instant).toISOString().slice(0, 10);

/** That many UTC days up to the one of `anchor`, oldest first. */
export const daysUpTo = (anchor: string, days: number) =>
  Array.from({ length: days }, (_, at) => utcDay(Date.parse(anchor) - (days - 1 - at) * dayMs));

/**
 * Relies on 90 entries ordered from oldest to newest, which `fitsPeriod` checks separately. The
 * slices take positions 60 to 89 for the month, 83 to 89 for the last week and 76 to 82 for the
 * week before, so the two weeks never overlap.
 */
export const viewSums = (daily: DailyViews) => ({
  total_views_90d: sumCounts(daily),
  views_30d: sumCounts(daily.slice(-30)),
  views_7d: sumCounts(daily.slice(-7)),
  previous_views_7d: sumCounts(daily.slice(-14, -7)),
});

/** A percentage with one decimal. */
export const successRate = (accepted: number, rejected: number) =>
  accepted + rejected === 0 ? null : Math.round((1000 * accepted) / (accepted + rejected)) / 10;

/**
 * Compares with `===`, so expected values must be primitives; equal objects or arrays would count
 * as different. Fields of `record` that `expected` does not name are ignored.
 */
const holds = (record: Record<string, unknown>, expected: object) =>
  Object.entries(expected).every(([name, value]) => record[name] === value);

/**
 * Recomputes what can be derived and compares the figures that appear in more than one place.
 * Positive outcomes and the 30-day counts are merely bounded by their totals, as the reply has no
 * rows to count them from. The change in views must be null exactly when the previous week had no
 * views, since a percentage of zero has no meaning.
 */
function addsUp({ stats, funnel, professional_events, ...rest }: WorkerAnalytics): boolean {
  // Pending applications count towards the total but not the success rate: 1 accepted, 2 rejected
  // and 3 pending must give a total of 6 and a rate of 33.3.
  const { accepted_applications: accepted, rejected_applications: rejected } = stats;
  // `accepted_total` is taken out because `stats` calls it `accepted_applications`; the fields
  // left over have equal names on both sides.
  const { accepted_total, ...lastMonth } = funnel;
  const { summary_30d } = professional_events;
  return (
    holds(stats, {
      ...viewSums(rest.daily_views),
      applications_total: accepted + rejected + stats.pending_applications,
      success_rate: successRate(accepted, rejected),
      profile_completeness: rest.profile_completeness.score,
      market_alignment: rest.skill_gap?.market_alignment ?? null,
    }) &&
    holds(stats, { ...lastMonth, accepted_applications: accepted_total }) &&
    holds(summary_30d, {
      profile_views: stats.views_30d,
      signals_received: stats.signals_30d,
      applications_submitted: stats.applications_30d,
    }) &&
    summary_30d.positive_outcomes <= accepted &&
    stats.applications_30d <= stats.applications_total &&
    stats.signals_30d <= stats.signals_total &&
    stats.unique_viewers_30d <= stats.views_30d &&
    (stats.views_change_percent === null) === (stats.previous_views_7d === 0)
  );
}

/**
 * The period runs from midnight UTC of its first day to the very instant the reply was generated,
 * so its last day is usually partial. Timeline times must be exact UTC midnights inside it, which
 * is what `at % dayMs === 0` tests.
 */
function fitsPeriod({ period, generated_at, daily_views, professional_events }: WorkerAnalytics) {
  const [from, to] = [Date.parse(period.from), Date.parse(period.to)];
  // Lists the 90 days ending with that of `period.to`, going back 89 days for the first and 0 for
  // the last. Comparing `daily_views` with it by position catches gaps, repeats and wrong order at
  // once.
  const days = daysUpTo(period.to, periodDays);
  return (
    Date.parse(generated_at) === to &&
    Date.parse(days[0]!) === from &&
    daily_views.every(({ date }, at) => date === days[at]) &&
    professional_events.timeline
      .map(({ occurred_at }) => Date.parse(occurred_at))
      .every((at) => at % dayMs === 0 && at >= from && at <= to)
  );
}

/**
 * A career reply must carry both a skill gap and evidence belonging to this profile. On the flash
 * path both must be null: the expected id is then `undefined`, which an evidence record, whose id
 * is required, cannot match.
 */
function fitsPath(data: WorkerAnalytics): boolean {
  const { opportunity_scope: path, context_id, coverage, skill_gap, evidence_analytics } = data;
  const isCareer = path === 'career';
  return (
    data.profile.id === context_id &&
    holds(coverage, { opportunities_scope: path, skill_gap: isCareer }) &&
    (skill_gap !== null) === isCareer &&
    evidence_analytics?.worker_profile_id === (isCareer ? context_id : undefined)
  );
}

/** Every total is recomputed: figures that disagree are refused whole, never shown in part. */
export const workerAnalytics = also(
  whole(shape),
  (data) => addsUp(data) && fitsPeriod(data) && fitsPath(data),
);

/**
 * A well-formed reply can still be for another profile or path than the one requested, so both are
 * compared here. A reply that could not be read fails the same test through `?.` and ends in the
 * same error.
 */
export function validateWorkerAnalytics(reply: unknown, contextId: string, path: AnalyticsPath) {
  const analytics = readReply(workerAnalytics, reply);
  if (analytics?.context_id === contextId && analytics.opportunity_scope === path) return analytics;
  throw codeError('INVALID_WORKER_ANALYTICS');
}

/**
 * Walks the calendar rather than the data, so a day without an entry becomes 0 and the series
 * always has `days` points. On ranges over 30 days, a label starting with a single digit and a
 * space gets a leading zero: "3 " turns into "03 ", while "13 " does not match and stays.
 */
export const buildDailyViewSeries = (daily: DailyViews, days: number, anchor: string) =>
  daysUpTo(anchor, days).map((key) => ({
    key,
    date:
      days > 30
        ? formatDate(key, 'dayMonth').replace(/^\d /, '0$&')
        : formatDate(key, 'dayAndMonth'),
    views: daily.find(({ date }) => date === key)?.count ?? 0,
  }));
