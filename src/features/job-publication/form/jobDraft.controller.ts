import {
  attemptId,
  finite,
  having,
  integer,
  maybe,
  opportunityScope,
  optional,
  record,
  text,
} from '#core/data/exact.ts';
import {
  getLocalStore,
  readVersionedDraft,
  removeVersionedDraft,
  writeVersionedDraft,
} from '#core/data/versionedDraft.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type {
  JobTarget,
  PublicationAttempt,
} from '#features/job-publication/rules/attempt.records.ts';
import type { JobPublicationFormValues } from './formValues.records.ts';
import type { DraftOutcome } from './publication.records.ts';

const draftsOf = (accountId: string) => `job-draft:supabase:${accountId}:`;

export const jobDraftStorageKey = (
  accountId: string,
  scope: ProfileTarget,
  jobId?: string | null,
) =>
  `${draftsOf(accountId)}${scope.context_type}:${scope.context_id}:${jobId ? `edit:${jobId}` : 'new:'}`;

/** Whether the account has begun an announcement. Each form that is opened leaves a draft, so only words count. */
export function hasWrittenJob(accountId: string): boolean {
  return Object.keys(getLocalStore() ?? {}).some((key) => {
    if (!key.startsWith(draftsOf(accountId)) || !key.endsWith(':new:')) return false;
    const { title, description } = readJobDraft(key)?.values ?? {};
    return Boolean(title || description);
  });
}

const storedAttempt = having({
  id: attemptId,
  payload: having({
    data: record,
    position: maybe(having({ latitude: finite, longitude: finite })),
    target: optional(
      having({ id: text(1), revision: integer(1), opportunity_scope: opportunityScope }),
    ),
  }),
});

/** The revision may differ: it may be this very attempt that raised it. No job means a new one. */
export function isJobDraftForTarget(
  attempt: unknown,
  job: JobTarget | undefined,
): attempt is PublicationAttempt {
  if (!storedAttempt(attempt)) return false;
  const { target } = attempt.payload;
  return target?.id === job?.id && target?.opportunity_scope === job?.opportunity_scope;
}

export const readJobDraft = (key: string) => readVersionedDraft(getLocalStore(), key);

export const removeJobDraft = (key: string) => removeVersionedDraft(getLocalStore(), key);

/** What was typed stays. */
export function discardStoredAttempt(key: string): boolean {
  const draft = readJobDraft(key);
  return !draft || writeVersionedDraft(getLocalStore(), key, { ...draft, attempt: null });
}

/**
 * One form's access to its draft. All tabs share that draft, and an attempt lost from it would be
 * published twice: while it holds one that this form does not know, it is left as it is.
 */
export function openJobDraft(key: string, sourceJob: JobTarget | undefined) {
  const restored = readJobDraft(key);
  const attempt = isJobDraftForTarget(restored?.attempt, sourceJob) ? restored.attempt : null;
  const baseRevision = sourceJob && (restored?.baseRevision ?? sourceJob.revision);
  const known = new Set([attempt?.id]);

  function isHeldByOtherTab(): boolean {
    const stored = readJobDraft(key)?.attempt;
    return storedAttempt(stored) && !known.has(stored.id);
  }

  return Object.freeze({
    restored,
    attempt,
    save(
      { position, ...values }: JobPublicationFormValues,
      pending: PublicationAttempt | null,
    ): DraftOutcome {
      if (isHeldByOtherTab()) return 'heldByOtherTab';
      known.add(pending?.id);
      const isWritten = writeVersionedDraft(getLocalStore(), key, {
        // Rows of the catalogue are always read afresh.
        values: { ...values, collective_agreement_snapshot: null, ccnl_level_snapshot: null },
        mode: values.contract_type,
        attempt: pending,
        position,
        baseRevision,
      });
      return isWritten ? 'saved' : 'unavailable';
    },
    remove() {
      if (!isHeldByOtherTab()) removeJobDraft(key);
    },
  });
}

export type JobDraft = ReturnType<typeof openJobDraft>;
