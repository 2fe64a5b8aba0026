import type { JobApplication } from '#features/jobs/applications/jobApplication.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Party } from '../contexts.ts';
import { isPresent } from '../identities.ts';
import { findJob, type Moment } from '../jobs/announcements.ts';
import { isApart } from '../network.ts';

export interface ApplicationRow {
  id: string;
  job_id: string;
  job_author_type: Party['type'];
  job_author_id: string;
  applicant_type: Party['type'];
  applicant_id: string;
  application_type: JobApplication['application_type'];
  /** What was decided. What readers are told is `applicationState`. */
  status: 'in_attesa' | 'accettata' | 'rifiutata';
  message: string;
  submission_id: string;
  decision_id: string | null;
  decided_at: string | null;
  /** Read through `jobOf`. */
  terms: string;
  /** Read through `toldJobOf`. */
  told: string | null;
  /** Read through `asJoined`. */
  joined_on: string | null;
  created_at: string;
}

export const applicantOf = (row: ApplicationRow): Party => ({
  type: row.applicant_type,
  id: row.applicant_id,
});
export const jobAuthorOf = (row: ApplicationRow): Party => ({
  type: row.job_author_type,
  id: row.job_author_id,
});
export const senderOf = (row: ApplicationRow) =>
  row.application_type === 'job_offer' ? jobAuthorOf(row) : applicantOf(row);
export const counterpartOf = (row: ApplicationRow, { id }: Pick<Party, 'id'>) =>
  row.applicant_id === id ? jobAuthorOf(row) : applicantOf(row);

export const applicationRevision = (row: ApplicationRow) => (row.decided_at ? 2 : 1);

/** That of a worker or company for a job: their own, or an offer made to them. */
export const findApplication = (db: Database, jobId: string, applicantId: string) =>
  db.get<ApplicationRow>(
    'SELECT * FROM job_application WHERE job_id = ? AND applicant_id = ?',
    jobId,
    applicantId,
  );

/** An application of others does not exist. */
export const requireApplication = (db: Database, party: Party, id: string) =>
  db.get<ApplicationRow>(
    'SELECT * FROM job_application WHERE id = ? AND ? IN (applicant_id, job_author_id)',
    id,
    party.id,
  ) ?? refuse(404, 'application_not_found');

export const areInContact = (db: Database, one: string, other: string) =>
  isPresent(db, one) && isPresent(db, other) && !isApart(db, one, other);

/** Across a block people hear of accepted work only. */
export const hearOfEachOther = (db: Database, row: ApplicationRow) =>
  row.status === 'accettata'
    ? isPresent(db, row.applicant_id) && isPresent(db, row.job_author_id)
    : areInContact(db, row.applicant_id, row.job_author_id);

interface ApplicationState {
  status: JobApplication['status'];
  history_reason: string | null;
  status_updated_at: string | null;
}

/** A decision stays. A waiting application ends with its job, and returns if that is confirmed again. */
export function applicationState({ db, now }: Moment, row: ApplicationRow): ApplicationState {
  const state = (
    status: ApplicationState['status'],
    history_reason: string | null = null,
    status_updated_at: string | null = null,
  ) => ({ status, history_reason, status_updated_at });
  if (row.decided_at) return state(row.status, null, row.decided_at);
  if (!isPresent(db, row.applicant_id)) return state('annullata', 'applicant_unavailable');
  if (!isPresent(db, row.job_author_id)) return state('annullata', 'job_owner_unavailable');
  const job = findJob(db, row.job_id)!;
  if (job.status !== 'aperta') return state('annullata', 'job_closed', job.updated_at);
  if (job.active_until > now) return state('in_attesa');
  const reason = job.opportunity_scope === 'flash' ? 'job_expired' : 'job_unconfirmed';
  return state('scaduta', reason, job.active_until);
}

/** All that a context sent or received, newest first, for whoever counts them. */
export function applicationsOf(moment: Moment, contextId: string) {
  const rows = moment.db.all<ApplicationRow>(
    `SELECT * FROM job_application WHERE applicant_id = ?1 OR job_author_id = ?1
     ORDER BY created_at DESC, id DESC`,
    contextId,
  );
  return rows.map((row) => ({
    ...row,
    ...applicationState(moment, row),
    direction: senderOf(row).id === contextId ? ('sent' as const) : ('received' as const),
  }));
}
