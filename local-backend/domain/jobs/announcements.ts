import type { ContextType } from '#core/identity/scope.ts';
import { sanitizeJobConditions } from '#features/job-publication/rules/conditions.records.ts';
import type { JobDetails, JobRequest, JobStatus } from '#features/jobs/announcement/job.records.ts';
import type { OpportunityScope } from '#features/jobs/discovery/workPaths.records.ts';
import type { Database, Value } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { type IdentityCard, identityCards } from '../identities.ts';
import { activityOf } from './activity.ts';

export interface JobRow {
  id: string;
  author_type: ContextType;
  author_id: string;
  status: JobStatus;
  revision: number;
  opportunity_scope: OpportunityScope;
  contract_type: string;
  category: string;
  title: string;
  description: string;
  location: string;
  latitude: number | null;
  longitude: number | null;
  /** JSON of the remaining members of `JobRequest`. */
  details: string;
  active_until: string;
  created_at: string;
  updated_at: string;
}

/** The part of a procedure's tools that announcements need. */
export interface Moment {
  db: Database;
  now: string;
}

/** In any state and of anybody: the caller decides who may see it. */
export const findJob = (db: Database, id: string) =>
  db.get<JobRow>('SELECT * FROM job_request WHERE id = ?', id);

export function requireOwnJob(db: Database, authorId: string, id: string): JobRow {
  const job = findJob(db, id);
  return job?.author_id === authorId ? job : refuse(404, 'job_not_found');
}

/** For a change by its author: still open, and still as it was read. */
export function requireUnchangedJob(
  db: Database,
  authorId: string,
  id: string,
  revision: number,
): JobRow {
  const job = requireOwnJob(db, authorId, id);
  if (job.revision !== revision) refuse(409, 'job_changed');
  return job.status === 'aperta' ? job : refuse(409, 'job_not_open');
}

/** Every change counts as a revision, so that whoever read the job before is told. */
export function changeJob({ db, now }: Moment, job: JobRow, change: Record<string, Value>): JobRow {
  db.update('job_request', job.id, { ...change, revision: job.revision + 1, updated_at: now });
  return findJob(db, job.id)!;
}

/** Everything, for the author: an edit starts from it. */
function ownRecord(row: JobRow, author: IdentityCard | undefined, now: string): JobRequest {
  const { id, revision, status, opportunity_scope, contract_type, category } = row;
  const { title, description, location, latitude, longitude } = row;
  const { past_shifts: _forAgendas, ...details } = JSON.parse(row.details) as JobDetails & {
    past_shifts?: unknown;
  };
  return {
    ...details,
    ...{ id, revision, status, opportunity_scope, contract_type, category },
    ...{ title, description, location, latitude, longitude },
    location_coordinates_confirmed: latitude !== null,
    compensation_currency: 'EUR',
    compensation_visible: true,
    author_context_type: row.author_type,
    author_context_id: row.author_id,
    _author: {
      context_type: row.author_type,
      context_id: row.author_id,
      name: author?.name ?? '',
      alias: author?.alias ?? null,
      professional_label: author?.label ?? null,
      avatar_asset_id: author?.avatarAssetId ?? null,
    },
    activity_confirmation: activityOf(row, now),
    created_date: row.created_at,
    updated_date: row.updated_at,
  };
}

export function ownJobRecords({ db, now }: Moment, rows: readonly JobRow[]): JobRequest[] {
  const authors = identityCards(
    db,
    rows.map((row) => row.author_id),
  );
  return rows.map((row) => ownRecord(row, authors.get(row.author_id), now));
}

export const ownJobRecord = (moment: Moment, row: JobRow) => ownJobRecords(moment, [row])[0]!;

/** For everybody else: without the private declarations, and without a position that may be a home. */
export const publicJobRecords = (moment: Moment, rows: readonly JobRow[]): JobRequest[] =>
  ownJobRecords(moment, rows).map((job) => ({
    ...job,
    conditions: sanitizeJobConditions(job),
    latitude: null,
    longitude: null,
  }));

export const publicJobRecord = (moment: Moment, row: JobRow) => publicJobRecords(moment, [row])[0]!;

/** The answer to a publication, an edit or a confirmation. */
export const jobReceipt = (
  moment: Moment,
  row: JobRow,
  replayed: boolean,
  appliedRevision = row.revision,
) => ({
  ok: true as const,
  replayed,
  applied_revision: appliedRevision,
  job: ownJobRecord(moment, row),
});
