/*
 * Sets up one published job in a demo world, and gives the tests short ways to act on it and look
 * at the result. `openWork` fixes the clock, removes the seeded twins of the job, publishes it as
 * the company and returns helpers bound to its id. These go through the procedures with fresh
 * attempt ids, and look into the database directly for notifications alone. The revisions they
 * expect fit the usual order: apply, decide once, draft, agree.
 */
import type { AgendaEvent } from '#features/agenda/adapter/agenda.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { newId } from '../../core/tools.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';
import { careers } from '../../seed/jobs/careers.ts';
import { publicationOf } from '../../seed/jobs/demoJob.ts';
import { flashJobs } from '../../seed/jobs/engagements.ts';

/**
 * Found by title or company in the seed data, so a change there can leave an entry undefined in
 * spite of the `!`.
 */
const demos = {
  flash: flashJobs.find(({ title }) => title.startsWith('Aiuto montatore'))!,
  career: careers.find(({ by }) => by[1] === 'ferrerolegno')!,
  /** Without a collective agreement, so that it may be paid by the day or as a whole. */
  'Flash by the day': flashJobs.find(({ title }) => title.startsWith('Inventario'))!,
};
/** The hours of the 13th of January. */
export const first = {
  date: '2027-01-13',
  date_end: undefined,
  time_start: '08:00',
  time_end: '12:00',
};

/** Ferrero Legno looks for people on the 13th of January; it is the 10th. */
export async function openWork(kind: keyof typeof demos = 'flash', shifts: object = first) {
  const backend = await openPeople();
  const { db, clock } = backend;
  // Fixed before the publication is built and sent, as both depend on the time; the 13th then lies
  // three days ahead.
  clock.fix('2027-01-10T09:00:00Z');
  // A session ends sooner than the days go by here.
  const worker = (login: string) => backend.person(login);
  const company = () => backend.person('marco', 'ferrerolegno');
  // `publication_id` is set apart because it belongs to the first publication. Edits send the rest
  // of the data with a `mutation_id` of their own.
  const { publication_id, ...data } = publicationOf(db, clock.ms(), demos[kind])!;
  // The demo world has published the same work, for days that depend on today.
  for (const table of ['job_request', 'work_agreement']) {
    // Agendas are later filtered by title, so a seeded job or agreement with the same one would
    // show up among the shifts under test.
    db.run(`DELETE FROM ${table} WHERE title = ?`, data.title);
  }
  // Later spreads win: the hours of `first` replace the seeded ones, and `shifts` replaces those.
  // Any end date in the seeded conditions is dropped, as it would belong to other days.
  const published = {
    ...data,
    ...first,
    ...shifts,
    conditions: { ...data.conditions, end_date: undefined },
  };
  const { job } = await (await company()).act('create_job_request', {
    ...published,
    publication_id,
  });
  const id: string = job.id;
  const read = async (): Promise<JobRequest> =>
    (await (await company()).act('manage_job_request', { action: 'get', job_id: id })).job;

  // Lays the change over the first publication and not over the last edit, so what an earlier edit
  // changed is undone unless it is named again. The revision is read just before, so successive
  // edits do not collide.
  async function edit(change: object) {
    const { revision: expected_revision } = await read();
    const edited = { edit_job_id: id, expected_revision, mutation_id: newId() };
    return (await company()).act('create_job_request', { ...published, ...change, ...edited });
  }
  // Returns the new application's id, or the whole reply when there is none, which is how tests
  // can expect a 409.
  async function apply(login: string) {
    const { revision: expected_revision, opportunity_scope } = await read();
    const reply = await (await worker(login)).act('manage_job_applications', {
      ...{ action: 'apply', job_request_id: id, opportunity_scope, expected_revision },
      submission_id: newId(),
    });
    return reply.application?.id ?? reply;
  }
  // Expects revision 1, that of an application nobody has decided on yet.
  const decide = async (application_id: string, status: string) =>
    (await company()).act('manage_job_applications', {
      ...{ action: 'decide', application_id, status, expected_revision: 1, mutation_id: newId() },
    });
  /** The employer writes down what was accepted or changed since. */
  async function draft(application_id: string, change: object = {}) {
    // The end date is left out, so the terms describe one shift: 08:00 to 12:00, the 4 hours given
    // below. For several days the caller passes a `date_end`. Revision 2 is that of the
    // application after its decision.
    const { date_end: _single, ...shift } = first;
    const terms = { ...shift, location: published.location, unit_amount: 20, total_hours: 4 };
    const reply = await (await company()).act('manage_work_agreements', {
      ...{ action: 'create', application_id, terms: { ...terms, ...change } },
      ...{ expected_revision: 2, mutation_id: newId() },
    });
    // The cast hides that a refused command comes back as its reply and not as an id.
    return (reply.agreement?.id ?? reply) as string;
  }
  const agree = async (login: string, agreement_id: string) =>
    (await worker(login)).act('manage_work_agreements', {
      ...{ action: 'confirm_terms', agreement_id, expected_revision: 1, mutation_id: newId() },
    });
  const application = async (login: string, application_id: string) =>
    (await (await worker(login)).act('manage_job_applications', { action: 'get', application_id }))
      .application;
  /** The shifts of this work in somebody's agenda, in UTC. */
  async function agendaOf(who: 'company' | (string & {})): Promise<string[]> {
    const person = who === 'company' ? await company() : await worker(who);
    const range = { range_start: '2027-01-01T00:00:00Z', range_end: '2027-03-01T00:00:00Z' };
    const { events }: { events: AgendaEvent[] } = await person.act('get_context_agenda', range);
    // Cuts the day and time out of the ISO strings: a start of '2027-01-13T07:00' and an end at
    // 11:00 become '13T07:00–11:00'. The month is lost, so days of January and February would sort
    // among each other. An event is matched by the published title, and a job renamed by an edit
    // would not be found under its new one.
    return events
      .filter(({ title }) => title === published.title)
      .map(({ start_date, end_date }) => `${start_date.slice(8, 16)}–${end_date.slice(11, 16)}`)
      .sort();
  }
  // Archived notices are left out, so a test can tell by their absence that one has been withdrawn
  // or replaced.
  const inboxOf = async (login: string) =>
    db.all<{ title: string; message: string }>(
      `SELECT title, message FROM notification WHERE recipient_context_id = ? AND archived_at IS NULL`,
      (await worker(login)).party.id,
    );
  return {
    ...backend,
    worker,
    company,
    id,
    read,
    edit,
    apply,
    decide,
    draft,
    agree,
    application,
    agendaOf,
    inboxOf,
  };
}
