/*
 * Answers a worker's request for their own analytics in one of two scopes. The handler takes the
 * worker from the calling context, gathers profile, activity, skills and proofs from the domain
 * functions, and joins them into one record that is declared with workerAnalytics as its check.
 * Skills and proofs are worked out for the career scope only; with flash they are null.
 */
import { exact, opportunityScope } from '#core/data/exact.ts';
import {
  type WorkerAnalytics,
  workerAnalytics,
} from '#features/career/analytics/analytics.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { activityOf } from '../../domain/career/activity.ts';
import { completenessOf, namedProfileOf } from '../../domain/career/completeness.ts';
import { evidenceAnalyticsOf } from '../../domain/career/evidence.ts';
import { skillGapOf } from '../../domain/career/skills.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { followerCount } from '../../domain/follows.ts';
import { editorProjection, ownWorkerId } from '../../domain/workerEditor/ownProfile.ts';

const asked = exact({ ...actingMembers, opportunity_scope: opportunityScope });

export default defineProcedure({
  name: 'get_worker_analytics_data',
  actor: 'context',
  accepts: asked,
  check: workerAnalytics,
  handler(call): WorkerAnalytics {
    const id = ownWorkerId(call.context);
    const { opportunity_scope } = call.payload;
    const isCareer = opportunity_scope === 'career';
    // The completeness and the named profile below both come from this one projection, so they
    // describe the same state of the profile.
    const { profile } = editorProjection(call, id);
    const profile_completeness = completenessOf(profile);
    // Null here also makes market_alignment null and goes with coverage.skill_gap being false, so
    // a reader can tell not measured from no gaps.
    const skill_gap = isCareer ? skillGapOf(call, id) : null;
    const activity = activityOf(call, id, opportunity_scope);
    // The activity is spread first, so the fields written after it win over any of the same name.
    // Its stats would be replaced as a whole by the stats below, which is why they are spread in
    // again there.
    return {
      ...activity,
      ok: true,
      analytics_version: 'native_worker_analytics',
      context_type: 'worker',
      context_id: id,
      opportunity_scope,
      generated_at: call.now,
      profile: namedProfileOf(profile),
      profile_completeness,
      skill_gap,
      evidence_analytics: isCareer ? evidenceAnalyticsOf(call, id) : null,
      recommended_actions: [],
      stats: {
        ...activity.stats,
        radar_total: followerCount(call.db, id),
        profile_completeness: profile_completeness.score,
        social_activity_used: false,
        market_alignment: skill_gap?.market_alignment ?? null,
      },
      coverage: {
        source: 'supabase_native',
        historical_imported: false,
        visits_scope: 'profile',
        opportunities_scope: opportunity_scope,
        radar_scope: 'current_eligible_profile',
        radar_history: false,
        skill_gap: isCareer,
        ai: false,
        complete: false,
      },
      privacy: {
        owner_only: true,
        actor_identity_returned: false,
        contact_data_returned: false,
        social_activity_weight: 0,
        data_minimization: true,
      },
    };
  },
});
