import agenda from '../../channels/agenda.ts';
import type { Tools } from '../../core/tools.ts';

export function announceInAgendas({ hint }: Tools, ...contextIds: string[]): void {
  for (const id of contextIds) hint(agenda, id);
}

/** A job's days stand in the agenda of its author and of whoever applied. */
export function announceJobInAgendas(tools: Tools, authorId: string, jobId?: string): void {
  const applicants = tools.db.all<{ id: string }>(
    'SELECT applicant_id AS id FROM job_application WHERE job_id = ? AND job_author_id = ?',
    jobId,
    authorId,
  );
  announceInAgendas(tools, authorId, ...applicants.map(({ id }) => id));
}
