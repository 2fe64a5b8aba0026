import type { AgendaEvent } from '#features/agenda/adapter/agenda.records.ts';
import { workBegins, workEnds } from '#features/jobs/announcement/workHours.records.ts';
import { day, hour } from '../../core/clock.ts';
import { agreementsOf, isConfirmed, isUnsettled } from '../agreements/agreements.ts';
import { applicationsOf } from '../applications/applications.ts';
import { knownJobOf } from '../applications/terms.ts';
import { isPresent } from '../identities.ts';
import type { JobRow, Moment } from '../jobs/announcements.ts';
import { type Shift, shiftsOf, shiftsOfJob } from '../jobs/shifts.ts';

type Subject = Pick<AgendaEvent, 'id' | 'event_type' | 'source' | 'title' | 'revision'> &
  Partial<AgendaEvent>;

const cut = (words: string, most: number) => words.slice(0, most).toWellFormed();

function periodOf(shift: Shift) {
  const { date, time_start, time_end } = shift;
  const period = (start: number, end: number) => ({
    start_date: new Date(start).toISOString(),
    end_date: new Date(end).toISOString(),
    all_day: !time_start,
  });
  if (!time_start) return period(Date.parse(date), Date.parse(date) + day);
  const start = workBegins(shift)!;
  const end = time_end ? workEnds(shift)! : start;
  // Without an end, or with one that the change of clocks swallowed, it takes an hour.
  return period(start, end > start ? end : start + hour);
}

const eventsOf = (subject: Subject, shifts: Shift[]) =>
  shifts.map((shift, later) => ({
    ...subject,
    ...periodOf(shift),
    id: `${subject.source}:${subject.id}:${later}`,
    title: cut(subject.title, 180),
    location: cut(shift.location ?? '', 240),
  }));

function jobEvents(
  job: JobRow,
  subject: Pick<Subject, 'id' | 'event_type' | 'source'> & Partial<Subject>,
) {
  const { revision } = job;
  // That of an erased person's announcement is gone.
  const title = job.title || 'Lavoro';
  return eventsOf({ title, revision, job_request_id: job.id, ...subject }, shiftsOfJob(job));
}

/** On the day itself people look here, and no longer at the notice that told them. */
const hasLeft = ' Chi ti ha affidato il lavoro ha lasciato Quillorant: sentitevi direttamente.';

/** ?2 names those who come on the days of their agreement, whatever the announcement has said since. */
const comeAsAnnounced = `SELECT job_id FROM job_application
  WHERE status = 'accettata' AND id NOT IN (SELECT value FROM json_each(?2))`;

/** Closing one only ends the search: whoever was accepted still comes. */
const ownFlashJobs = `SELECT *, id IN (${comeAsAnnounced}) AS is_awaited FROM job_request
  WHERE author_id = ?1 AND opportunity_scope = 'flash' AND (status <> 'cancellata' OR is_awaited)`;

/**
 * Read-only, and derived at every reading: they follow their job, application or agreement through
 * each change and erasure.
 */
export function automaticEventsOf(moment: Moment, contextId: string) {
  const { db } = moment;
  const agreements = agreementsOf(db, contextId).filter(isConfirmed);
  const unlessPresent = (employerId: string) => (isPresent(db, employerId) ? '' : hasLeft);
  const agreed = agreements.flatMap(({ id, title, revision, terms, ...row }) => {
    const state = row.status === 'disputed' ? 'Accordo contestato.' : 'Accordo confermato.';
    return eventsOf(
      {
        ...{ id, title, revision, event_type: 'job', source: 'agreement' },
        description: state + (isUnsettled(row) ? unlessPresent(row.employer_id) : ''),
        work_agreement_id: id,
        application_id: row.application_id,
        job_request_id: row.job_id,
      },
      shiftsOf(terms, row.opportunity_scope),
    );
  });

  const applied = applicationsOf(moment, contextId).flatMap((row) => {
    const { id, status } = row;
    const isOpen = status === 'in_attesa' || status === 'accettata';
    const isAgreed = agreements.some(({ application_id }) => application_id === id);
    if (row.applicant_id !== contextId || !isOpen || isAgreed) return [];
    const waiting =
      row.direction === 'received' ? 'Aspetta la tua risposta.' : 'In attesa di risposta.';
    const description =
      status === 'accettata'
        ? `Candidatura accettata.${unlessPresent(row.job_author_id)}`
        : waiting;
    return jobEvents(knownJobOf(db, row), {
      id,
      event_type: 'application',
      source: 'application',
      application_id: id,
      description,
    });
  });

  const agreedIds = agreements.map(({ application_id }) => application_id);
  const published = db
    .all<JobRow & { is_awaited: number }>(ownFlashJobs, contextId, agreedIds)
    .flatMap((job) => {
      const subject = {
        id: job.id,
        event_type: 'flash',
        source: 'flash',
        flash_id: job.id,
      } as const;
      // An agreement stands for its whole day, unless somebody else comes then at other hours or elsewhere.
      const keyOf = ({ date, time_start, time_end, location }: Shift) =>
        job.is_awaited ? [date, time_start, time_end, location].join(' ') : date;
      const agreedShifts = agreements
        .filter(({ job_id }) => job_id === job.id)
        .flatMap(({ terms }) => shiftsOf(terms, 'flash').map(keyOf));
      const own = shiftsOfJob(job).map(keyOf);
      return jobEvents(job, subject).filter((_event, at) => !agreedShifts.includes(own[at]!));
    });

  return [...agreed, ...applied, ...published];
}
