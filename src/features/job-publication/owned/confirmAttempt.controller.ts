/*
 * Keeps the attempt to confirm one announcement in local storage, so that it can be read back with
 * the same mutation id. Storing builds target and request from one job and one fresh id; reading
 * accepts a record only if it fits the same owner and job and agrees with itself. All three
 * operations share one key, built from account, context and job.
 */
import { attemptId, having, integer, oneOf, opportunityScope } from '#core/data/exact.ts';
import { parseJson } from '#core/data/guards.ts';
import {
  getLocalStore,
  removeVersionedDraft,
  writeVersionedDraft,
} from '#core/data/versionedDraft.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  jobDraftEnvelope,
  type JobTarget,
} from '#features/job-publication/rules/attempt.records.ts';
import type { JobConfirmAttempt } from './ownedState.records.ts';

export const jobConfirmStorageKey = (owner: Acting, jobId: string) =>
  [
    'job-confirm:supabase',
    owner.expected_account_id,
    owner.context_type,
    owner.context_id,
    jobId,
  ].join(':');

/**
 * The guard is built per owner and job: oneOf pins the stored ids to those asked for, so a record
 * made for another context fails even if found under this key.
 */
const storedRecord = (owner: Acting, jobId: string) =>
  having({
    attempt: having({
      id: attemptId,
      payload: having({
        target: having({
          id: oneOf(jobId),
          revision: integer(1),
          opportunity_scope: opportunityScope,
        }),
        request: having({
          context_type: oneOf(owner.context_type),
          context_id: oneOf(owner.context_id),
          expected_account_id: oneOf(owner.expected_account_id),
          job_id: oneOf(jobId),
          expected_revision: integer(1),
          mutation_id: attemptId,
        }),
      }),
    }),
  });

/**
 * Null means nothing is stored or there is no store; 'damaged' means something is there but cannot
 * be used. Callers must tell them apart.
 */
export function readConfirmAttempt(
  owner: Acting,
  jobId: string,
): JobConfirmAttempt | 'damaged' | null {
  const text = getLocalStore()?.getItem(jobConfirmStorageKey(owner, jobId));
  if (!text) return null;
  const stored = parseJson(text);
  if (!storedRecord(owner, jobId)(stored)) return 'damaged';
  const { id, payload } = stored.attempt;
  const { request, target } = payload;
  // The shape check cannot compare fields with each other. A target at revision 4 with a request
  // expecting 3 passes it, and is turned down here.
  const isWhole = request.mutation_id === id && request.expected_revision === target.revision;
  return isWhole ? jobDraftEnvelope(id, payload) : 'damaged';
}

/** Null where the device cannot store it. */
export function storeConfirmAttempt(
  owner: Acting,
  { id: jobId, revision, opportunity_scope }: JobTarget,
): JobConfirmAttempt | null {
  // One id serves as both attempt id and mutation_id, the equality that readConfirmAttempt
  // demands.
  const id = crypto.randomUUID();
  const attempt = jobDraftEnvelope(id, {
    target: { id: jobId, revision, opportunity_scope },
    request: { ...owner, job_id: jobId, expected_revision: revision, mutation_id: id },
  });
  return writeVersionedDraft(getLocalStore(), jobConfirmStorageKey(owner, jobId), {
    values: {},
    attempt,
  })
    ? attempt
    : null;
}

export const removeConfirmAttempt = (owner: Acting, jobId: string) =>
  removeVersionedDraft(getLocalStore(), jobConfirmStorageKey(owner, jobId));
