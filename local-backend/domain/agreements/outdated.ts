/*
 * Sends a waiting agreement back to the employer when its announcement has moved away from the
 * drafted terms. The announcement before and after the change and the agreement's own terms are
 * reduced to the same list of values and compared by position. If one has left, the row gets a new
 * status and revision, an event is logged and the employer is notified. The result tells the
 * caller whether this happened.
 */
import { announcementMoved } from '#features/jobs/agreements/agreement.records.ts';
import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { lastDayOf } from '#features/jobs/announcement/workHours.records.ts';
import type { Tools } from '../../core/tools.ts';
import type { ApplicationRow } from '../applications/applications.ts';
import { notify } from '../notifications.ts';
import { type AgreementRow, documentOf } from './agreements.ts';

/**
 * The order matters, since the lists are compared by index. Null, undefined and an empty string
 * become equal, so a field that was merely stored differently does not count as moved.
 */
const movable = (job: JobDetails) =>
  [job.date, lastDayOf(job), job.time_start, job.time_end, job.location].map((one) => one || '');

/**
 * Terms that still wait for the worker, on days, hours or in a place that the announcement has just
 * left, would be confirmed by somebody whom nobody expects there: the employer drafts them anew.
 */
export function returnOutdatedAgreement(
  tools: Tools,
  { id: applicationId }: Pick<ApplicationRow, 'id'>,
  before: JobDetails,
  after: JobDetails,
): boolean {
  const { db, now } = tools;
  const row = db.get<AgreementRow>(
    "SELECT * FROM work_agreement WHERE application_id = ? AND status = 'pending_worker'",
    applicationId,
  );
  if (!row) return false;
  const { terms, worker } = documentOf(row);
  const [old, agreed] = [movable(before), movable(terms)];
  // A value must be new to both: if the start moves from 08:00 to 09:00 and the terms already say
  // 09:00, nothing is returned.
  const hasLeft = movable(after).some((value, at) => value !== old[at] && value !== agreed[at]);
  if (!hasLeft) return false;
  const { id, title } = row;
  const revision = row.revision + 1;
  // The document stays; `pending_employer` is what lets `createAgreement` replace it.
  db.update('work_agreement', id, { status: 'pending_employer', revision, updated_at: now });
  const event = { agreement_id: id, revision, action: announcementMoved, role: 'employer' };
  db.insert('work_agreement_event', { ...event, created_at: now });
  notify(tools, {
    to: { type: row.employer_type, id: row.employer_id },
    type: 'agreement_update',
    title: 'Accordo da preparare di nuovo',
    message: `L’annuncio «${title}» è cambiato prima che ${worker?.name} confermasse la scheda d’incarico. Preparala di nuovo in Lavoro, sotto «Accordi».`,
    entity: { type: 'work_agreement', id },
    metadata: { agreement_id: id, status: 'pending_employer' },
  });
  return true;
}
