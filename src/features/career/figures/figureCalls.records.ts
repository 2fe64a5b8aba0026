/*
 * Describes the backend reads behind a worker's figures: what each one sends, and the check its
 * answer must pass before a caller gets it. Each check also receives or compares the context_id
 * that was asked for, so an answer can be held against its question.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { needed, part, type Part, rpc } from '#backend/operation.records.ts';
import { opportunityScope } from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { workerContext } from '#features/worker-editor/adapter/workerFields.records.ts';
import { type AnalyticsPath, validateWorkerAnalytics } from '../analytics/analytics.records.ts';
import { evidenceAnalytics } from '../analytics/evidenceAnalytics.records.ts';
import { validateWorkerProgress } from '../progress/progress.records.ts';

/**
 * The calls share one refusal code and one members setting, so they differ only in name and parts.
 */
const request = (name: string, ...parts: Part[]) =>
  rpc(name, 'INVALID_WORKER_CONTEXT', parts, { members: 'any' });

/**
 * Has a code of its own, which tells a bad scope from a bad worker context.
 */
const path = needed('opportunity_scope', opportunityScope, 'INVALID_OPPORTUNITY_SCOPE');
/**
 * Copies context_id into worker_profile_id, so a caller cannot name two different profiles.
 */
const ownProfile = part([], (_command, sent) => ({ worker_profile_id: sent.context_id }));

/** What only the owner of a worker's profile reads. */
export const workerFigureCalls = {
  getWorkerAnalyticsData: call<ProfileTarget & { opportunity_scope: AnalyticsPath }>(
    request('get_worker_analytics_data', path, workerContext),
  ).readsWith((data, asked) =>
    validateWorkerAnalytics(data, asked.context_id, asked.opportunity_scope),
  ),
  getWorkerProgressData: call<ProfileTarget>(
    request('get_worker_progress_data', workerContext),
  ).readsWith((data, asked) => validateWorkerProgress(data, asked.context_id)),
  getWorkerEvidenceAnalytics: call<ProfileTarget>(
    request('get_worker_evidence_analytics', workerContext, ownProfile),
  )
    .replies(evidenceAnalytics, 'INVALID_EVIDENCE_ANALYTICS')
    .where((reply, asked) => reply.worker_profile_id === asked.context_id),
};

type Figures = Operations<typeof workerFigureCalls>;
export type WorkerAnalyticsService = Pick<Figures, 'getWorkerAnalyticsData'>;
export type WorkerProgressService = Pick<Figures, 'getWorkerProgressData'>;
