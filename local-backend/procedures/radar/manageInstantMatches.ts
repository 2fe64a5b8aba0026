/*
 * Answers a worker's or a company's requests about its matches: a list in pages, one match in
 * detail, or a note of interest in it. Each request starts from the matches that currentMatches
 * gives for the acting context, and the later filter, lookup and update work on that one set.
 * Replies are built by matchRecord, which joins a match with the public record of its job and with
 * the worker's application, if there is one.
 */
import { either, exact, having, list, oneOf, optional, text } from '#core/data/exact.ts';
import {
  isUnderWay,
  matchRow,
  type MatchStatus,
  scoreBandOf,
} from '#features/network/matches/match.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account } from '../../core/tools.ts';
import { type ApplicationRow, findApplication } from '../../domain/applications/applications.ts';
import { jobOpenTo } from '../../domain/applications/commands.ts';
import { actingMembers, type Context, mayAct } from '../../domain/contexts.ts';
import { type Moment, publicJobRecord } from '../../domain/jobs/announcements.ts';
import { currentMatches, type Match } from '../../domain/radar/matches.ts';
import { pageOf, pagingMembers } from '../../domain/radar/pages.ts';

const command = either(
  exact({
    ...actingMembers,
    ...pagingMembers,
    action: oneOf('list'),
    opportunity_scope: optional(oneOf('all', 'career', 'flash')),
    score_band: optional(oneOf('all', 'perfect', 'good', 'potential')),
  }),
  exact({ ...actingMembers, action: oneOf('get', 'interest'), match_id: text(1, 120) }),
);
const answer = having({ matches: optional(list(matchRow)), match: optional(matchRow) });

/**
 * The order of the checks decides: an application under way wins over both interest flags. Two
 * interested sides with such an application read 'matched'; once it is refused, the same flags
 * read 'both_interested'.
 */
function statusOf(match: Match, application: ApplicationRow | undefined): MatchStatus {
  if (isUnderWay(application?.status)) return 'matched';
  if (match.worker_interested && match.company_interested) return 'both_interested';
  if (match.worker_interested) return 'worker_interested';
  return match.company_interested ? 'employer_interested' : 'suggested';
}

function matchRecord(call: Moment & { account: Account; context: Context }, match: Match) {
  const { id, worker_id, company_id, expires_at } = match;
  const job = publicJobRecord(call, match.job);
  const application = findApplication(call.db, job.id, worker_id);
  // Asked for the match's worker whichever side is looking, so a company sees whether the job is
  // open to that worker, not to itself.
  const isOpen = !!jobOpenTo(call, call.context, { type: 'worker', id: worker_id }, job.id);
  const status = statusOf(match, application);
  // The viewer's type picks the column, worker_interested or company_interested. The flag is
  // stored as a number, hence the comparison with 1.
  const own_interest = match[`${call.context.type}_interested`] === 1;
  return {
    ...{ id, status, expires_at, own_interest, job },
    source_version: String(match.job.revision),
    worker_profile_id: worker_id,
    job_author_context_id: company_id,
    job_request_id: job.id,
    opportunity_scope: job.opportunity_scope,
    match_score: match.score,
    can_interest: mayAct(call.context) && !own_interest && status !== 'matched',
    can_propose: mayAct(call.context) && isOpen && !application,
    instant_apply_available: isOpen,
    application_id: application?.id ?? null,
    application_status: application?.status ?? null,
    worker: {
      context_type: 'worker' as const,
      context_id: worker_id,
      name: match.worker.full_name,
      avatar_asset_id: match.worker.avatar_asset_id,
    },
    company: { context_type: 'company' as const, context_id: company_id, name: job._author?.name },
  };
}

export default defineProcedure({
  name: 'manage_instant_matches',
  actor: 'context',
  // Reading is open to more roles than noting interest, which writes to the match.
  anyRole: ({ action }) => action !== 'interest',
  accepts: command,
  check: answer,
  handler(call) {
    const { db, context, payload, hint } = call;
    const viewer = { context_type: context.type, context_id: context.id };
    const all = currentMatches(call, context);
    if (payload.action === 'list') {
      const { opportunity_scope: path = 'all', score_band: band = 'all' } = payload;
      // A filter left at 'all' is found in every one of these arrays, so it lets everything
      // through; 'career' is found only when the job's own scope is 'career'.
      const found = all.filter(
        ({ job, score }) =>
          ['all', job.opportunity_scope].includes(path) &&
          ['all', scoreBandOf(score)].includes(band),
      );
      const { items, ...end } = pageOf(found, payload, {
        list: viewer,
        idOf: ({ id }) => id,
        // Positions are compared as text, so the score is padded: 95 becomes '095' and sorts below
        // '100'. The id settles equal scores and keeps the order stable between pages.
        positionOf: ({ score, id }) => `${String(score).padStart(3, '0')} ${id}`,
        descending: true,
      });
      const matches = items.map((match) => matchRecord(call, match));
      return { ok: true, ...viewer, matches, generation_available: false, ...end };
    }

    // The search covers only the viewer's own current matches, so the id of somebody else's match
    // gives the same 404 as an unknown one.
    const match = all.find(({ id }) => id === payload.match_id) ?? refuse(404, 'match_not_found');
    const interest = `${context.type}_interested` as const;
    // Repeated interest writes nothing and sends no hints, yet gets the full reply.
    if (payload.action === 'interest' && !match[interest]) {
      // matchRecord reads this object and not the table, so without this line the reply would
      // still show the old status and own_interest.
      match[interest] = 1;
      db.update('radar_match', match.id, { [interest]: 1 });
      hint(notifications, match.worker_id);
      hint(notifications, match.company_id);
    }
    const detail = { ...matchRecord(call, match), ai_reasoning: match.reasoning };
    return { ok: true, ...viewer, match: detail };
  },
});
