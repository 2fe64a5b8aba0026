/*
 * Builds the requests for exploring jobs and for handling instant matches. Matches share one
 * backend function, and `byAction` both picks the parts to check and adds the action to what is
 * sent.
 */
import { anyId, passed } from '#backend/commandParts.records.ts';
import {
  byAction,
  needed,
  type OperationChoice,
  type Part,
  rpc,
} from '#backend/operation.records.ts';
import { opportunityScope } from '#core/data/exact.ts';
import { jobContext } from './jobParts.records.ts';

const match = (...parts: readonly Part[]) =>
  rpc('manage_instant_matches', 'INVALID_MATCH_PAYLOAD', [
    ...jobContext('INVALID_MATCH_CONTEXT', 'INVALID_MATCH_PAYLOAD'),
    ...parts,
  ]);
/**
 * Serves three actions, as they need the same members. Listing takes no `match_id` and refuses
 * one.
 */
const oneMatch = match(anyId('match_id', 'INVALID_MATCH_ID'));

/**
 * Exploring has no default scope: a command without `opportunity_scope` is refused.
 */
export const discoveryRequests = {
  explore: rpc('get_explore_jobs', 'INVALID_JOB_DISCOVERY', [
    needed('opportunity_scope', opportunityScope, 'INVALID_JOB_DISCOVERY'),
    ...jobContext('INVALID_JOB_CONTEXT', 'INVALID_JOB_DISCOVERY'),
    passed(
      'job_id',
      'limit',
      'cursor',
      'category',
      'search',
      'location',
      'career_access',
      'work_path',
    ),
  ]),
  instantMatches: byAction(
    {
      list: match(passed('opportunity_scope', 'score_band', 'limit', 'cursor')),
      get: oneMatch,
      interest: oneMatch,
      confirm: oneMatch,
    },
    'INVALID_MATCH_PAYLOAD',
  ),
} satisfies Record<string, OperationChoice>;
