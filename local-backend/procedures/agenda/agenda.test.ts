/*
 * Checks the agenda procedures end to end against a seeded backend: writing events and schedules,
 * reading them back, and the automatic entries that jobs and agreements add. Each test calls
 * openAgendas, then agendaOf for each person or company it needs, and works through the returned
 * read and change. Several tests reach into the database to set up a state, and empty the shared
 * hints list just before the step whose announcements they look at. Expected revisions follow the
 * order of the calls, so a write added in the middle of a test shifts the numbers after it.
 */
import { expect, it } from 'vitest';
import type { AgendaSnapshot } from '#features/agenda/adapter/agenda.records.ts';
import agendaChannel from '../../channels/agenda.ts';
import workerProfile from '../../channels/workerProfile.ts';
import { day } from '../../core/clock.ts';
import { automaticEventsOf } from '../../domain/agenda/automaticEvents.ts';
import { isAvailabilityPaused } from '../../domain/agenda/availability.ts';
import { closeCompany } from '../../domain/companies/lifecycle.ts';
import { eraseData } from '../../domain/erasure.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';
import { demoAccountId, workers } from '../../seed/people.ts';

/**
 * The start has microseconds and both times carry an offset, so any normalising on the way through
 * would show up when the event is read back. In UTC it runs from 23:30 to 23:45 on 28 February
 * 2031, although the written date is 1 March.
 */
const event = {
  event_type: 'meeting',
  visibility: 'private',
  title: 'Sopralluogo',
  description: '',
  location: '',
  start_date: '2031-03-01T00:30:00.123456+01:00',
  end_date: '2031-03-01T00:45:00+01:00',
  all_day: false,
};
/**
 * The range is in UTC and ends at midnight on 1 March. The event above falls inside it only if its
 * offset is honoured: compared by its written date it would be missed.
 */
const february = { range_start: '2031-02-01T00:00:00Z', range_end: '2031-03-01T00:00:00Z' };

/**
 * Opens one backend for the test, so every agenda made from it shares the same database and the
 * same list of hints.
 */
async function openAgendas() {
  const { person, db, command, hints } = await openPeople();
  // Without an alias the person acts as themselves. With one they act for the company of that
  // alias, and id is then the company's.
  async function agendaOf(login: string, alias?: string) {
    const { party, act, look } = await person(login, alias);
    const read = (range = {}): Promise<AgendaSnapshot> => act('get_context_agenda', range);
    // The write version is read once, when the agenda is opened, and goes with every later change.
    // An agenda opened before the rights of its context changed would therefore send an old
    // version.
    const expected_write_version = (await read()).write_access.version;
    // Fills in what a new event needs: revision 0 and a fresh mutation id. The command is spread
    // last, so a test can override either, for instance to repeat a mutation id.
    const change = (command: object) =>
      act('manage_context_agenda', {
        ...{ expected_write_version, expected_revision: 0, mutation_id: crypto.randomUUID() },
        ...command,
      });
    return { id: party.id, act, look, read, change };
  }
  return { db, command, hints, agendaOf };
}

it('makes an event once, keeps its times as written, and refuses stale and foreign changes', async () => {
  const { agendaOf } = await openAgendas();
  const [sara, luca] = [await agendaOf('sara'), await agendaOf('luca')];
  // The mutation id is fixed here, so sending this object twice is one mutation repeated and not
  // two events.
  const create = { action: 'create_event', event, mutation_id: crypto.randomUUID() };
  const { event_id } = await sara.change(create);
  // The repeat returns the first event's id and reports no change, since the stored receipt is
  // replayed.
  expect(await sara.change(create)).toMatchObject({ event_id, changed: false, replayed: true });
  expect((await sara.read(february)).events).toMatchObject([event]);

  const update = { action: 'update_event', event_id, expected_revision: 1 };
  // Sending the content that is already stored leaves the revision at 1. This is a new mutation,
  // so the result comes from comparing the content and not from a replay.
  expect(await sara.change({ ...update, event })).toMatchObject({
    changed: false,
    event_revision: 1,
  });
  const renamed = { ...update, event: { ...event, title: 'Rilievo' } };
  // The event is looked up within the caller's own context, so somebody else's event is not found
  // rather than forbidden.
  expect(await luca.change(renamed)).toBe(404);
  // The title begins with a right-to-left override, an invisible character that changes the order
  // in which text is displayed. Titles have to be visible text, so the command is refused before
  // the handler runs.
  const turned = { ...update, event: { ...event, title: '\u202eRilievo' } };
  expect(await sara.change(turned)).toBe(400);
  // Revision 1 still matches here, because the refused attempts before it changed nothing.
  expect(await sara.change(renamed)).toMatchObject({ changed: true, event_revision: 2 });
  // The update still carries revision 1 while the event is now at 2, so the deletion is refused as
  // stale.
  expect(await sara.change({ ...update, action: 'delete_event' })).toBe(409);
});

it('lets a company’s viewer read but not write', async () => {
  const { agendaOf } = await openAgendas();
  const [marco, irina] = [
    await agendaOf('marco', 'ferrerolegno'),
    await agendaOf('irina', 'ferrerolegno'),
  ];
  await marco.change({ action: 'create_event', event });
  // A company has no availability schedule, so its revision is null, where a worker without one
  // would get 0.
  expect(await irina.read(february)).toMatchObject({
    schedule_revision: null,
    events: [{ can_edit: false }],
  });
  expect(await irina.change({ action: 'create_event', event })).toBe(403);
});

it('shows every confirmed agreement to its worker, read-only', async () => {
  const { db, agendaOf } = await openAgendas();
  // The agreements come straight from the table, whatever their status, so the test also covers
  // those that must not be shown.
  const agreements = db.all<{ id: string; status: string; worker_id: string; date: string }>(
    `SELECT id, status, worker_id, document ->> '$.terms.date' AS date FROM work_agreement`,
  );
  const agendas = await Promise.all(workers.map(({ login }) => agendaOf(login)));
  expect(agreements.length).toBeGreaterThan(1);
  for (const { id, status, date, worker_id } of agreements) {
    // The start is written at +02:00, which is 22:00 UTC on the day before. Work that begins just
    // after local midnight in summer is thus still inside the range.
    const range = { range_start: `${date}T00:00:00+02:00`, range_end: `${date}T23:59:00Z` };
    const { events } = await agendas.find((one) => one.id === worker_id)!.read(range);
    // An entry counts only if it is tied to this agreement and cannot be edited.
    const isShown = events.some((one) => one.work_agreement_id === id && !one.can_edit);
    // One comparison checks both directions: an agreement that waits for the worker must be
    // absent, any other must be present.
    expect(isShown).toBe(status !== 'pending_worker');
  }
});

it('shows the company that published a Flash job each of its days once', async () => {
  const { db, agendaOf } = await openAgendas();
  // Joining on alias keeps the agreements whose employer has one and gives the name by which the
  // test picks a login.
  const agreed = db.all<{ id: string; date: string; who: string }>(
    `SELECT a.id, a.document ->> '$.terms.date' AS date, alias AS who FROM work_agreement a
     JOIN alias ON context_id = employer_id
     WHERE opportunity_scope = 'flash' AND status <> 'pending_worker'`,
  );
  // Guards against passing on an empty list, in which case the loop below would check nothing.
  expect(agreed.length).toBeGreaterThan(1);
  // Maps a company's alias to the login of somebody who can open its agenda. Agreements of other
  // employers are skipped.
  const bosses: Record<string, string> = { ferrerolegno: 'giulia', fornovesuvio: 'davide' };
  for (const { id, date, who } of agreed.filter((one) => one.who in bosses)) {
    const agenda = await agendaOf(bosses[who]!, who);
    const { events } = await agenda.read({
      range_start: `${date}T00:00:00Z`,
      range_end: `${date}T23:59:00Z`,
    });
    // Only entries tied to a job count. Among them none may come from the announcement itself,
    // since the agreement already covers that day and the two would show the work twice.
    const jobs = events.filter((one) => one.job_request_id);
    expect(jobs.map(({ source }) => source)).not.toContain('flash');
    expect(jobs.some((one) => one.work_agreement_id === id)).toBe(true);
  }
});

it('takes a closed company’s job out of the agenda of who waits, and says to who was accepted that it has left', async () => {
  const { db, command, hints, agendaOf } = await openAgendas();
  const [sara, giulia] = [await agendaOf('sara'), await agendaOf('giulia', 'ferrerolegno')];
  const accepted = await agendaOf('chiara');
  const job = db.get<{ id: string; date: string }>(
    `SELECT id, details ->> '$.date' AS date FROM job_request WHERE title LIKE '%stand in fiera'`,
  )!;
  // Both apply in the same way, and only one of them is accepted below, so the closing can be
  // compared for somebody who waits and somebody who was taken.
  for (const { act } of [sara, accepted]) {
    await act('manage_job_applications', {
      ...{ action: 'apply', job_request_id: job.id, opportunity_scope: 'flash' },
      ...{ expected_revision: 1, submission_id: crypto.randomUUID() },
    });
  }
  // Sets the acceptance directly in the table. Only the applicant_id given here is affected, so
  // the other application keeps waiting.
  db.run(
    "UPDATE job_application SET status = 'accettata', decided_at = created_at WHERE applicant_id = ? AND job_id = ?",
    accepted.id,
    job.id,
  );
  const range = { range_start: `${job.date}T00:00:00Z`, range_end: `${job.date}T23:59:00Z` };
  const isShown = async () =>
    (await sara.read(range)).events.some((one) => one.job_request_id === job.id);
  expect(await isShown()).toBe(true);
  // Without hours it takes the whole day, which ends where the next one begins.
  db.run(
    `UPDATE job_request SET details = json_set(details, '$.time_start', null, '$.date_end', null)
     WHERE id = ?`,
    job.id,
  );
  // The job date is parsed as midnight UTC and one day is added, giving the exact instant at which
  // the whole-day entry ends. The overlap test is strict, so an entry that ends there does not
  // belong to the next day.
  const nextDay = Date.parse(job.date) + day;
  const { events } = await sara.read({
    range_start: new Date(nextDay).toISOString(),
    range_end: new Date(nextDay + day).toISOString(),
  });
  expect(events.some((one) => one.job_request_id === job.id)).toBe(false);

  // Drops the hints of the steps so far, so that what is left afterwards comes from the closing.
  hints.length = 0;
  // The closing is carried out in the name of the owner, whose account is found through the
  // membership.
  const owner = db.get<{ id: string }>(
    "SELECT account_id AS id FROM company_member WHERE company_id = ? AND role = 'owner'",
    giulia.id,
  )!;
  command((tools) => closeCompany(tools, giulia.id, owner.id));
  const told = hints.filter(({ channel }) => channel === agendaChannel).map(({ key }) => key);
  // The company, the applicant who waits and the one who was accepted must all be told to reload.
  // Other keys are allowed, as arrayContaining only asks for these.
  expect(told).toEqual(expect.arrayContaining([sara.id, giulia.id, accepted.id]));
  expect(await isShown()).toBe(false);
  // The accepted worker keeps the entry, now with a description saying that the other side has
  // left. For the waiting applicant the line above expects it to be gone.
  const shown = (await accepted.read(range)).events.find((one) => one.job_request_id === job.id);
  expect(shown?.description).toContain('ha lasciato Quillorant');
});

it('leaves accepted work in the agenda when its private employer erases their account, without their words', async () => {
  const { db, command, agendaOf } = await openAgendas();
  const [sara, tommaso] = [await agendaOf('sara'), await agendaOf('tommaso')];
  // Under way since yesterday, and with a shift that keeps its own hours, as after an edit.
  const job = db.get<{ id: string }>(
    `UPDATE job_request SET details = json_set(details, '$.date', date('now', '-1 day'),
       '$.date_end', date('now', '+2 days'), '$.time_start', '00:00', '$.time_end', '00:00',
       '$.past_shifts[0]', json_object('date', date('now', '+2 days'), 'time_start', '08:00'))
     WHERE title LIKE 'Revisione del quadro%' RETURNING id`,
  )!;
  const submission = { expected_revision: 1, submission_id: crypto.randomUUID() };
  const { application } = await sara.act('manage_job_applications', {
    ...{ action: 'apply', job_request_id: job.id, opportunity_scope: 'flash', ...submission },
  });
  await tommaso.act('manage_job_applications', {
    ...{ action: 'decide', application_id: application.id, status: 'accettata' },
    ...{ expected_revision: 1, mutation_id: crypto.randomUUID() },
  });
  // Reads without a range, so it gets the default window around the current month, and keeps each
  // entry of this job.
  const find = async () =>
    (await sara.read()).events.filter(({ job_request_id }) => job_request_id === job.id);
  // Has to be read before the erasure, as it supplies the times that must survive it.
  const before = await find();
  command((tools) => eraseData(tools, demoAccountId('tommaso')));
  // The number of entries and their times stay as they were, while title, location and description
  // are replaced by neutral words.
  expect(await find()).toMatchObject(
    before.map(({ start_date, end_date }) => ({
      ...{ start_date, end_date, title: 'Lavoro', location: '' },
      description: expect.stringContaining('ha lasciato Quillorant'),
    })),
  );
  const get = { action: 'get', application_id: application.id };
  // The erasure must not look to the worker like an edit of the announcement, so no changed terms
  // are offered.
  expect((await sara.act('manage_job_applications', get)).application.changed_job).toBeUndefined();
});

it('tells every open agenda that somebody who leaves has changed', async () => {
  const { db, command, hints } = await openAgendas();
  const now = new Date().toISOString();
  const parties = db.all<{ id: string }>('SELECT id FROM worker UNION ALL SELECT id FROM company');
  // Serialises the automatic entries of each party, so that any difference between two readings
  // shows as unequal strings. The order of parties is fixed, which lets the readings be compared
  // by index.
  const read = () => parties.map(({ id }) => JSON.stringify(automaticEventsOf({ db, now }, id)));
  let changed = 0;
  for (const login of ['sara', 'luca', 'elena']) {
    const before = read();
    hints.length = 0;
    // The erasures build on one another in the same database, which is why the state before is
    // read anew in each round.
    command((tools) => eraseData(tools, demoAccountId(login)));
    const told = hints.filter(({ channel }) => channel === agendaChannel).map(({ key }) => key);
    const gone = db.all<{ id: string }>('SELECT id FROM worker WHERE account_id IS NULL');
    for (const [at, events] of read().entries()) {
      const { id } = parties[at]!;
      // Skips parties whose agenda stayed the same and workers without an account, who have no
      // agenda open. Everybody else whose entries differ must have been told.
      if (events === before[at] || gone.some((one) => one.id === id)) continue;
      changed += 1;
      expect(told).toContain(id);
    }
  }
  // Without this count the test would also pass if no erasure ever touched another agenda.
  expect(changed).toBeGreaterThan(2);
});

it('tells others of a schedule only once it is published, and never a title', async () => {
  const { db, agendaOf } = await openAgendas();
  const [sara, luca] = [await agendaOf('sara'), await agendaOf('luca')];
  // Looks at the agenda as a second worker does, through the public procedure and at the fullest
  // detail, so whatever is missing is missing even there.
  const seen = async () => {
    const asked = { context_type: 'worker', context_id: sara.id, detail: 'full' };
    return (await luca.look('get_public_worker_availability', asked)).agenda;
  };
  const bareTime = { start: expect.any(String), end: expect.any(String) };
  // toEqual allows no further keys, so a title or any other field beside start and end would fail
  // the test.
  expect((await seen()).busy_times).toEqual([bareTime, bareTime]);
  const shareCalendar = (availability_calendar: string) =>
    db.update('worker', sara.id, { visibility: { availability_calendar } });
  shareCalendar('private');
  // A private calendar yields null and not an empty agenda, so it can't be mistaken for a free
  // one.
  expect(await seen()).toBeNull();
  shareCalendar('public');

  const { details } = db.get<{ details: string }>(
    'SELECT * FROM agenda_schedule WHERE id = ?',
    sara.id,
  )!;
  // Starts each time from the schedule as first stored, not from the last save, so every call
  // states all that differs from the original.
  const save = (expected_revision: number, change: object) =>
    sara.change({
      action: 'save_schedule',
      expected_revision,
      schedule: { ...JSON.parse(details), ...change },
    });
  // The refused time zone leaves the revision at 1, so the next save can still expect 1.
  expect(await save(1, { timezone: 'Europa/Roma' })).toBe(400);
  await save(1, { status: 'paused' });
  expect(isAvailabilityPaused(db, sara.id)).toBe(true);
  // The schedule is still paused, but its summary is no longer published. A pause counts only
  // while others may see it, so isAvailabilityPaused turns false and the public agenda becomes
  // null.
  await save(2, { status: 'paused', public_summary_enabled: false });
  expect([isAvailabilityPaused(db, sara.id), await seen()]).toEqual([false, null]);

  // Detaching the account in this single statement must take the manual events with it. No
  // procedure runs here that could delete them.
  db.run('UPDATE worker SET account_id = NULL WHERE id = ?', sara.id);
  expect(db.all('SELECT 1 FROM agenda_event WHERE context_id = ?', sara.id)).toEqual([]);
});

it('offers nobody the work of somebody who pauses in public, on any screen', async () => {
  const { db, hints, agendaOf } = await openAgendas();
  const [sara, luca] = [await agendaOf('sara'), await agendaOf('luca')];
  const offers = { available: 1, available_contract: 1, available_for_opportunities: 1 };
  // Switches on every kind of offer first, so that each false further down can only come from the
  // pause.
  db.update('worker_profile', sara.id, { ...offers, available_for_flash: 1 });
  const { details, revision } = db.get<{ details: string; revision: number }>(
    'SELECT * FROM agenda_schedule WHERE id = ?',
    sara.id,
  )!;
  // The second argument is how many saves came before: each raises the revision by one, so pausing
  // passes 0 and resuming passes 1.
  const setStatus = (status: string, later: number) =>
    sara.change({
      ...{ action: 'save_schedule', expected_revision: revision + later },
      schedule: { ...JSON.parse(details), public_summary_enabled: true, status },
    });
  // Collects six answers: three flags from the public profile, two from the career search, and
  // whether the Flash search finds the worker at all. In the last one a pause removes the person
  // from the results instead of clearing a flag.
  async function seen() {
    const target = { context_type: 'worker', context_id: sara.id };
    const { availability } = await luca.look('get_public_worker_profile', target);
    const asked = { opportunity_scope: 'career', worker_ids: [sara.id] };
    const [found] = (await luca.act('search_public_identities', asked)).workers;
    const inFlash = await luca.act('search_public_identities', {
      ...{ opportunity_scope: 'flash', worker_ids: [sara.id] },
    });
    const { available_contract, available_for_flash, available_for_opportunities } = availability;
    return [
      ...[available_contract, available_for_flash, available_for_opportunities],
      ...[found.available, found.available_contract, inFlash.workers.length > 0],
    ];
  }
  expect(await seen()).toEqual(Array(6).fill(true));
  hints.length = 0;
  await setStatus('paused', 0);
  expect(await seen()).toEqual(Array(6).fill(false));
  // Joins channel and key, so the check needs the right kind of hint for the right worker. Screens
  // that show the profile depend on it to drop the offers.
  const heard = hints.map(({ channel, key }) => `${channel.name} ${key}`);
  expect(heard).toContain(`${workerProfile.name} ${sara.id}`);
  await setStatus('active', 1);
  // The flags come back without being set again, so the pause hides them and does not overwrite
  // them.
  expect(await seen()).toEqual(Array(6).fill(true));
});
