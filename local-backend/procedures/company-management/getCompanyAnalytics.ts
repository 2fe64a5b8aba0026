/*
 * Counts a company's profile visits and inbound requests over a period of days. The caller's role
 * is settled first; two counts per day are then laid over the list of dates to make the timeline,
 * and the totals are summed from that timeline, so the two agree. Figures that are not gathered
 * here are null, not zero.
 */
import {
  companyAnalytics,
  type CompanyAnalytics,
  sumOf,
} from '#features/company-management/figures/analytics.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { figuresQuestion, periodOf, requireAnalyst } from '../../domain/companies/figures.ts';

/**
 * The first ten characters of an ISO time are its date. Table and column are written into the
 * statement and come only from the two calls below, while company and start are bound.
 */
const perDay = (
  table: string,
  time: string,
) => `SELECT substr(${time}, 1, 10) AS date, count(*) AS n
  FROM ${table} WHERE company_id = ? AND ${time} >= ? GROUP BY date`;

/**
 * A request counts for the need or project it names. What nobody asked for in the period does not
 * appear, as the join is an inner one, and equal counts are ordered by title.
 */
const mostWanted = `SELECT target_type, item.id AS target_id, title, count(*) AS interests,
    NULL AS views, NULL AS clicks
  FROM company_request request JOIN (
    SELECT 'company_need' AS target_type, id, title FROM company_need WHERE company_id = ?1
    UNION ALL SELECT 'company_project', id, title FROM company_project WHERE company_id = ?1
  ) item ON item.id IN (company_need_id, company_project_id)
  WHERE request.company_id = ?1 AND created_at >= ?2
  GROUP BY item.id ORDER BY interests DESC, title LIMIT 10`;

export default defineProcedure({
  name: 'get_company_analytics',
  actor: 'account',
  accepts: figuresQuestion,
  check: companyAnalytics,
  handler({ db, account, now, payload: { companyId, days = 30 } }): CompanyAnalytics {
    const role = requireAnalyst(db, account.id, companyId);
    const { dates, period } = periodOf(now, days);
    function counted(sql: string) {
      const rows = db.all<{ date: string; n: number }>(sql, companyId, period.from);
      return new Map(rows.map(({ date, n }) => [date, n]));
    }
    const visits = counted(perDay('company_visit', 'viewed_at'));
    const requests = counted(perDay('company_request', 'created_at'));
    // Days without rows are missing from the counts, so the dates lead and the gaps become 0.
    const timeline = dates.map((date) => ({
      date,
      profile_views: visits.get(date) ?? 0,
      interests: requests.get(date) ?? 0,
      applications: null,
    }));
    const profile_views = sumOf(timeline, 'profile_views');
    const interests = sumOf(timeline, 'interests');
    const events = [
      { event_type: 'profile_view', count: profile_views },
      { event_type: 'inbound_request_created', count: interests },
    ] as const;
    // The engagement rate is a percentage with one decimal: 3 interests on 40 views give 75 / 10 =
    // 7.5. Without views it is null, as there is nothing to divide by.
    return {
      ok: true,
      company_id: companyId,
      days,
      role,
      generated_at: now,
      period,
      coverage: {
        profile_views: true,
        inbound: true,
        jobs: false,
        applications: false,
        agreements: false,
      },
      kpis: {
        profile_views,
        interests,
        applications: null,
        accepted_applications: null,
        active_jobs: null,
        avg_hiring_days: null,
        application_acceptance_rate: null,
        engagement_rate: profile_views ? Math.round((interests / profile_views) * 1000) / 10 : null,
      },
      scope: null,
      job_performance: [],
      timeline,
      content_performance: db.all(mostWanted, companyId, period.from),
      event_breakdown: events.filter(({ count }) => count > 0),
    };
  },
});
