/*
 * Tests the job procedures through the client's own adapter against a test backend with demo data.
 * openJobs opens that backend, and author signs somebody in and gives them a send function that
 * publishes or edits a demo job. Tests move the clock, run the scheduled tasks by hand, and read
 * or change the database directly where the adapter shows too little. Several expectations rest on
 * the demo data, such as giulia and marco being able to edit the same job.
 */
import { expect, it } from 'vitest';
import { createOwnedJobsFacade } from '#backend/facades/actions.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { toPublicationRequest } from '#features/job-publication/rules/attempt.records.ts';
import { createJobsAdapter } from '#features/jobs/adapter/jobs.adapter.ts';
import type { OwnedJobsService } from '#features/jobs/adapter/ownedJobs.records.ts';
import { publicJob } from '#features/jobs/announcement/job.records.ts';
import { day, hour } from '../../core/clock.ts';
import { setLifecycleState } from '../../domain/companies/lifecycle.ts';
import { activeUntil } from '../../domain/jobs/activity.ts';
import { findJob, publicJobRecords } from '../../domain/jobs/announcements.ts';
import {
  allOpenJobs,
  countOpenJobs,
  findOpenJob,
  type JobFilters,
  readOpenJobs,
} from '../../domain/jobs/search.ts';
import { careers } from '../../seed/jobs/careers.ts';
import { type DemoJob, publicationOf } from '../../seed/jobs/demoJob.ts';
import { flashJobs } from '../../seed/jobs/engagements.ts';
import { openTestBackend } from '../../testing.ts';

/**
 * The assertion lets the tests rely on there being such a job; the pay test further down depends
 * on its 24 weekly hours.
 */
const partTime = careers.find(({ conditions }) => conditions.weekly_hours === 24)!;
const gardening = flashJobs.find(({ by }) => by[1] === 'saraconti')!;
const newId = () => crypto.randomUUID();
const refused = (status: number) => ({ status, code: `BACKEND_${status}` });

/** Somebody at the client's own adapter, with a demo job as the content of the form. */
async function openJobs() {
  const backend = await openTestBackend();
  async function author(login: string, demo: DemoJob) {
    const jobs = createJobsAdapter(await backend.clientFor(login));
    // Taken at the backend's clock, when the author is opened. A test that needs another day fixes
    // the clock first or passes its own dates.
    const data = publicationOf(backend.db, backend.clock.ms(), demo)!;
    const scope = { context_type: data.context_type, context_id: data.context_id };
    const accountId = backend.auth.byEmail(`${login}@example.com`)!.id;
    // The first argument overrides fields of the form, the second goes beside the form and holds a
    // target to edit or a confirmed position. Each call is a new attempt unless an id is given, so
    // repeating an attempt means passing the same id.
    const send = (change: object = {}, rest: object = {}, id: string = newId()) =>
      jobs.create(
        toPublicationRequest(
          { id, payload: { data: { ...data, ...change }, ...rest } },
          actingOf({ accountId, scope }),
        ),
      );
    return { accountId, jobs, owned: createOwnedJobsFacade(jobs) as OwnedJobsService, scope, send };
  }
  // A function, because now has to be read again after the clock has moved.
  return { ...backend, author, moment: () => ({ db: backend.db, now: backend.clock.now() }) };
}

it('publishes once, and answers a repeated attempt with the job as it is today', async () => {
  const { author, db } = await openJobs();
  const { send, owned, scope } = await author('giulia', partTime);
  // Used three times below: once to publish, and twice to repeat.
  const attempt = newId();
  const { job, replayed } = await send({}, {}, attempt);
  expect([replayed, job.ccnl_level_code, job.ccnl_compliance_status]).toEqual([
    false,
    'D',
    'compliant',
  ]);
  // Closing raises the revision to 2, so a repeat that gave back the first answer would show.
  await owned.close({ ...scope, job_id: job.id, expected_revision: 1 });

  const today = { replayed: true, job: { id: job.id, status: 'cancellata', revision: 2 } };
  expect(await send({}, {}, attempt)).toMatchObject(today);
  // Without the stored reply the repeat runs through the handler again, which has to find the job
  // by its publication_id.
  db.run('DELETE FROM core_reply');
  expect(await send({}, {}, attempt)).toMatchObject(today);
});

it('lets the second of two editors know, and keeps no position that was not confirmed', async () => {
  const { author } = await openJobs();
  // Both can edit the same job, so the second to save can be behind the first.
  const [giulia, marco] = [await author('giulia', partTime), await author('marco', partTime)];
  const { job: target } = await giulia.send(
    {},
    { position: { latitude: 40.85, longitude: 14.27 } },
  );
  expect(target).toMatchObject({ latitude: 40.85, location_coordinates_confirmed: true });

  const attempt = newId();
  // The town changes and no position comes with it, so the old coordinates must not stay on a job
  // in Milano.
  const { job } = await marco.send({ location: 'Milano' }, { target }, attempt);
  expect(job).toMatchObject({ revision: 2, latitude: null, location_coordinates_confirmed: false });
  // Her target is still the job at revision 1, while marco's edit has made it 2.
  await expect(giulia.send({ title: 'Altro' }, { target })).rejects.toMatchObject(refused(409));
  // With the job as marco left it the edit goes through and makes revision 3.
  await giulia.send({ title: 'Altro' }, { target: job });
  // The target is two revisions behind by now, yet this is a repeat and not a conflict. It tells
  // the revision it made then, 2, beside the job as it is today, 3.
  expect(await marco.send({ location: 'Milano' }, { target }, attempt)).toMatchObject({
    replayed: true,
    applied_revision: 2,
    job: { revision: 3 },
  });
});

it('tells whoever was accepted what has changed, and nobody of another title', async () => {
  const { author, db } = await openJobs();
  const [giulia, sara] = [await author('giulia', partTime), await author('sara', gardening)];
  const { job } = await giulia.send();
  // The worker applies before the first change, while the job is at revision 1.
  const { id: application_id } = await sara.jobs.apply({
    ...{ ...sara.scope, expected_account_id: sara.accountId },
    ...{ job_request_id: job.id, opportunity_scope: 'career', expected_revision: 1 },
    ...{ submission_id: newId(), message: '' },
  });
  // At this point the application has not been accepted, so this change must not be told.
  const { job: renamed } = await giulia.send({ title: 'Falegname' }, { target: job });
  await giulia.jobs.updateApplication({
    ...{ ...giulia.scope, expected_account_id: giulia.accountId },
    ...{ application_id, mutation_id: newId(), expected_revision: 1, status: 'accettata' },
  });
  // Now it is accepted, but a new title alone is no change of conditions.
  const { job: again } = await giulia.send({ title: 'Ebanista' }, { target: renamed });
  // Only this edit may leave a notice. It names the job by its latest title and gives the old
  // hours beside the new ones.
  await giulia.send({ title: 'Ebanista', time_start: '06:45' }, { target: again });
  const told = "SELECT message FROM notification WHERE title = 'Condizioni cambiate'";
  // The list must hold exactly one message, which also proves that the two renamings were silent.
  // The end of the hours comes from the demo job, so only its form is checked.
  expect(db.all<{ message: string }>(told).map(({ message }) => message)).toEqual([
    expect.stringMatching(
      /^Ferrero Legno ha cambiato «Ebanista»\. Orario: prima .+, adesso 06:45–\d\d:\d\d\.$/,
    ),
  ]);
});

it('records pay below the minimum for the hours, and refuses what the form would', async () => {
  const { author, db } = await openJobs();
  const { send } = await author('giulia', partTime);
  // Sends a new publication each time, so the verdicts do not affect one another.
  const verdict = async (pay: number) =>
    (await send({ compensation_min: pay })).job.ccnl_compliance_status;
  // The minimum for 24 hours lies at 992.65: one cent less is recorded as non-compliant, but the
  // job is published all the same.
  expect([await verdict(992.65), await verdict(992.64)]).toEqual(['compliant', 'non_compliant']);

  const sara = await author('sara', gardening);
  // Functions rather than promises, so that a request starts only when its turn comes and its
  // refusal is awaited at once.
  for (const faulty of [
    () => send({ conditions: {} }),
    () => send({ collective_agreement_level_id: undefined }),
    () => send({ specific_requirements: [{ kind: 'license', name: 'Z', importance: 'required' }] }),
    () => sara.send({ title: 'Sostituire la caldaia' }),
    () => sara.send({ date_end: '2001-01-01' }),
  ]) {
    await expect(faulty()).rejects.toMatchObject(refused(400));
  }
  // Expecting a revision the catalogue does not have is a conflict, not a faulty form, hence 409
  // instead of 400.
  await expect(send({ expected_level_revision: 7 })).rejects.toMatchObject(refused(409));
  // The agreement moves on to version 2 behind the form's back, and naming that version does not
  // get the publication through.
  db.run('UPDATE ccnl_agreement SET record_version = 2');
  await expect(send({ expected_agreement_revision: 2 })).rejects.toMatchObject(refused(409));
});

it('shows a viewer the list and lets her change nothing; others see neither', async () => {
  const { author } = await openJobs();
  const { owned, scope, send } = await author('irina', partTime);
  // She may read the list, and can_manage tells the client to offer no changes.
  const { jobs, can_manage } = await owned.listOwned(scope);
  // A real job at its real revision, so that the refusals below come from her role and not from a
  // wrong id.
  const change = { ...scope, job_id: jobs[0]!.id, expected_revision: 1 };
  expect(can_manage).toBe(false);
  await expect(send()).rejects.toMatchObject(refused(403));
  await expect(owned.close(change)).rejects.toMatchObject(refused(403));

  const sara = await author('sara', gardening);
  // Her own scope is spread last and replaces irina's. The job is then looked for among her own,
  // so the answer is 404, which does not give away that it exists.
  await expect(sara.owned.getOwned({ ...change, ...sara.scope })).rejects.toMatchObject(
    refused(404),
  );
  // Here she names the company itself, and is refused for not belonging to it.
  await expect(sara.jobs.catalog({ company_id: scope.context_id })).rejects.toMatchObject(
    refused(403),
  );
});

it('filters and pages the own announcements', async () => {
  const { owned, scope } = await (await openJobs()).author('giulia', partTime);
  // Spells out the filters that the later calls leave out. The comparison below therefore checks
  // the defaults as well as the paging.
  const { jobs: all } = await owned.listOwned({
    ...scope,
    status: 'all',
    search: '',
    cursor: null,
  });
  // Three jobs make the first page and the second call takes up its cursor. Put together they must
  // equal the full list, without gap, repetition or change of order.
  const first = await owned.listOwned({ ...scope, limit: 3 });
  const rest = await owned.listOwned({ ...scope, cursor: first.next_cursor });
  expect([...first.jobs, ...rest.jobs]).toEqual(all);

  const titles = async (filters: object) =>
    (await owned.listOwned({ ...scope, ...filters })).jobs.map(({ title }) => title);
  expect(await titles({ search: 'CONTABILITA part-time' })).toEqual([partTime.title]);
  expect(await titles({ scope: 'flash', status: 'completata' })).toHaveLength(1);
  // The percent sign is looked for as a character. As a wildcard it would match every title.
  expect(await titles({ search: '%' })).toEqual([]);
});

it('takes a job out of the search after thirty days, until it is confirmed', async () => {
  const { author, clock, moment, db } = await openJobs();
  const { job } = await (await author('giulia', partTime)).send();
  // One day beyond the thirty.
  clock.advance(31 * day);
  // A null viewer is nobody in particular, so it is the age of the job that hides it.
  expect(findOpenJob(moment(), null, job.id)).toBeUndefined();

  const { owned, scope } = await author('giulia', partTime);
  // Kept for the confirmation and its repeat, with the same mutation_id and the revision before
  // it.
  const confirmation = { ...scope, job_id: job.id, expected_revision: 1, mutation_id: newId() };
  expect((await owned.getOwned(confirmation)).job.activity_confirmation?.state).toBe('expired');
  expect((await owned.confirmActive(confirmation)).job.activity_confirmation?.state).toBe(
    'confirmed',
  );
  // The repeat does not confirm a second time: the revision is 2, not 3.
  expect(await owned.confirmActive(confirmation)).toMatchObject({
    replayed: true,
    job: { revision: 2 },
  });
  expect(findOpenJob(moment(), null, job.id)).toBeDefined();

  // Once the company no longer applies the agreement, the job cannot be confirmed as it stands.
  // The revision is right and the mutation new, so the 409 can only come from the missing link.
  db.run("UPDATE ccnl_company_link SET status = 'removed'");
  await expect(
    owned.confirmActive({ ...confirmation, expected_revision: 2, mutation_id: newId() }),
  ).rejects.toMatchObject(refused(409));
});

it('publishes nothing while a company pauses, and still asks about what it has published', async () => {
  const { author, db, clock, command, runTasks } = await openJobs();
  const { send, owned, scope } = await author('giulia', partTime);
  // Keeps the id of the publication made before the pause, to repeat it during the pause.
  const attempt = newId();
  const { job } = await send({}, {}, attempt);
  command((tools) => setLifecycleState(tools, scope.context_id, 'paused'));
  // A new attempt, unlike the repeat further down.
  await expect(send()).rejects.toMatchObject(refused(403));
  expect((await owned.listOwned(scope)).is_paused).toBe(true);
  // What arrived before the pause is still known.
  db.run('DELETE FROM core_reply');
  // The handler looks for the publication_id before it checks for a pause; the other way round
  // this would be a 403.
  expect(await send({}, {}, attempt)).toMatchObject({ replayed: true, job: { id: job.id } });

  // Late enough for the question whether the job is still open, which is put before the thirty
  // days are over.
  clock.advance(26 * day);
  runTasks();
  const asked = "SELECT message FROM notification WHERE type = 'job_expiring' AND entity_id = ?";
  // The wording differs during a pause: the job is hidden, but still has to be confirmed.
  expect(db.all(asked, job.id)).toEqual([
    { message: expect.stringContaining('nascosto finché l’azienda è in pausa, ma va confermato') },
  ]);
});

it('asks once in time whether a lasting job is still open, and again a month after the answer', async () => {
  const { author, clock, db, runTasks } = await openJobs();
  const { job } = await (await author('giulia', partTime)).send();
  // Runs the tasks twice, so a question asked again on each run would show up as a second row. A
  // row waits until it is archived.
  const asked = () => {
    runTasks();
    runTasks();
    return db.all<{ waits: number }>(
      `SELECT archived_at IS NULL AS waits FROM notification
       WHERE type = 'job_expiring' AND entity_id = ? ORDER BY rowid`,
      job.id,
    );
  };
  // Day 24 is too early, and day 26 brings the question.
  clock.advance(24 * day);
  expect(asked()).toEqual([]);
  clock.advance(2 * day);
  expect(asked()).toEqual([{ waits: 1 }]);
  // Day 31: the job has run out, but the question stays and is not put again.
  clock.advance(5 * day);
  expect(asked()).toEqual([{ waits: 1 }]);

  const { owned, scope } = await author('giulia', partTime);
  const confirmation = { ...scope, job_id: job.id, expected_revision: 1, mutation_id: newId() };
  // The answer archives the question, so nothing waits any more.
  await owned.confirmActive(confirmation);
  expect(asked()).toEqual([{ waits: 0 }]);
  // Counted from the confirmation on day 31, not from the publication. The first question stays in
  // the list, archived, and a second one waits.
  clock.advance(26 * day);
  expect(asked()).toEqual([{ waits: 0 }, { waits: 1 }]);
});

// Italy is one hour ahead of UTC in January and two in July. So 12:00 becomes 11:00Z in the first
// case. In the second the last shift starts on 3 July at 22:00 and ends at 04:00 the next morning,
// which is 02:00Z on 4 July.
it.each([
  [{ date: '2027-01-10', time_start: '09:00', time_end: '12:00' }, '2027-01-10T11:00:00.000Z'],
  [
    { date: '2027-07-01', date_end: '2027-07-03', time_start: '22:00', time_end: '04:00' },
    '2027-07-04T02:00:00.000Z',
  ],
])('holds a Flash job to its end in Italy', (job, end) => {
  expect(activeUntil({ ...job, opportunity_scope: 'flash' }, '2027-01-01T00:00:00Z')).toBe(end);
});

it('finds, counts and takes applications for a Flash job until its work ends, and no longer', async () => {
  const { author, clock, moment, db } = await openJobs();
  // Half past two in Italy. The job below ends at 15:00 there, which is 14:00Z, so half an hour is
  // left.
  clock.fix('2027-01-13T13:30:00Z');
  const sara = await author('sara', gardening);
  const electrician = flashJobs.find(({ by }) => by[0] === 'tommaso')!;
  const tommaso = await author('tommaso', electrician);
  const today = { date: '2027-01-13', time_start: '08:00', time_end: '15:00' };
  const { job } = await sara.send(today);
  // Only prepared here and called after the end of the work.
  const apply = () =>
    tommaso.jobs.apply({
      ...{ ...tommaso.scope, expected_account_id: tommaso.accountId },
      ...{ job_request_id: job.id, opportunity_scope: 'flash', expected_revision: 1 },
      ...{ submission_id: newId(), message: '' },
    });
  const open = () => countOpenJobs(moment(), sara.scope.context_id);
  // Counted while the job is open; the difference afterwards is this one job, whatever else the
  // demo data holds.
  const before = open();

  // Exactly the end, which no longer counts as open.
  clock.fix('2027-01-13T14:00:00Z');
  expect(findOpenJob(moment(), null, job.id)).toBeUndefined();
  // Nothing has written to the row: the time alone takes the job out of the search.
  expect(findJob(db, job.id)!.status).toBe('aperta');
  expect(open()).toBe(before - 1);
  await expect(apply()).rejects.toMatchObject(refused(404));
  // The same hours are over by now, so they cannot be published again.
  await expect(sara.send(today)).rejects.toMatchObject(refused(400));
  // From 22:00 to 15:00 runs into the next day, so this work is still ahead.
  expect((await sara.send({ ...today, time_start: '22:00' })).job.status).toBe('aperta');
});

it('tells those nearby of a Flash job, and its author once when it is about to end', async () => {
  const { author, db, clock, hints, runTasks } = await openJobs();
  const stand = flashJobs.find(({ by }) => by[0] === 'marco')!;
  const { send } = await author('marco', stand);
  const place = { category: 'ristorazione', location: 'Bologna, Porto' };
  const { job } = await send(place);
  await send({ ...place, location: 'Modena' });
  // A recipient is a worker or a company. Both are joined loosely and coalesce takes the name of
  // the one that was found. The query is about the first job, so notices of the second do not
  // appear.
  const inboxes = () =>
    db.all(
      `SELECT type, coalesce(full_name, name) AS who, archived_at IS NULL AS waits
       FROM notification LEFT JOIN worker ON worker.id = recipient_context_id
         LEFT JOIN company ON company.id = recipient_context_id
       WHERE entity_id = ? ORDER BY notification.rowid`,
      job.id,
    );
  const nearby = { type: 'flash_nearby', who: 'Sara Conti' };
  const ending = { type: 'flash_expiring', who: 'Ferrero Legno' };
  // Brings no reminder for the author yet; only the notice to the worker nearby is there.
  runTasks();
  expect(inboxes()).toEqual([{ ...nearby, waits: 1 }]);

  const { active_until } = findJob(db, job.id)!;
  // Three hours before the end the author is told, and the second run must not tell them again.
  clock.fix(Date.parse(active_until) - 3 * hour);
  runTasks();
  runTasks();
  expect(inboxes()).toEqual([
    { ...nearby, waits: 1 },
    { ...ending, waits: 1 },
  ]);
  // At the end both notices are archived, as neither has anything left to act on.
  clock.fix(active_until);
  // Emptied so that what is found below comes from this run of the tasks.
  hints.length = 0;
  runTasks();
  expect(inboxes()).toEqual([
    { ...nearby, waits: 0 },
    { ...ending, waits: 0 },
  ]);
  // An open page would go on showing them.
  const owners = db.all<{ id: string }>(
    'SELECT recipient_context_id AS id FROM notification WHERE entity_id = ?',
    job.id,
  );
  const told = hints.filter(({ channel }) => channel.event === 'notifications_changed');
  // Both recipients must get a hint. Others may be among them, since the tasks also deal with
  // other jobs.
  expect(told.map(({ key }) => key)).toEqual(expect.arrayContaining(owners.map(({ id }) => id)));
});

it('shows others no declarations, no position and nothing across a block or an erasure', async () => {
  const { author, moment, db } = await openJobs();
  const open = publicJobRecords(moment(), allOpenJobs(moment(), null));
  // Read without a viewer. The coordinates must be empty even for jobs that have a confirmed
  // position.
  expect(open.every((job) => publicJob(job) && job.latitude === null)).toBe(true);
  // Searching the text of the answer also finds such fields deep inside the details.
  expect(JSON.stringify(open)).not.toMatch(/_acknowledged|_reviewed|private_use/);
  const found = (filters: JobFilters) =>
    readOpenJobs(moment(), null, filters, { cursor: null, limit: 20 }).items;
  expect(found({ location: 'genova', careerAccess: 'junior' })).toHaveLength(1);

  const { send, scope } = await author('sara', gardening);
  const { job } = await send();
  // Blocks between the author and the worker w9, after which the job is gone for w9 although it is
  // still open.
  db.run("INSERT INTO network_block VALUES ('worker', ?, 'worker', 'w9', '')", scope.context_id);
  expect(findOpenJob(moment(), 'w9', job.id)).toBeUndefined();
  // Clearing the account is the only statement before the job is read again, and that is enough to
  // cancel it and empty its title and details.
  db.run('UPDATE worker SET account_id = NULL WHERE id = ?', scope.context_id);
  expect(findJob(db, job.id)).toMatchObject({ status: 'cancellata', title: '', details: '{}' });
});

it('lists the agreements of a company with their levels, and pages the catalogue', async () => {
  const { jobs, scope } = await (await openJobs()).author('marco', partTime);
  // With the company named and current_only set, these members serve both the list of its own
  // agreements and the look at one of them.
  const company = { company_id: scope.context_id, current_only: true };
  const { agreements } = await jobs.catalog({ ...company, company_only: true });
  expect(
    agreements.map(({ cnel_code, company_link }) => [cnel_code, company_link?.catalog_changed]),
  ).toEqual([
    ['DM01', false],
    ['DM06', false],
  ]);
  // Taken from the answer, so the next request names an agreement that the company applies. Its
  // levels come back under that same id.
  const { id } = agreements[0]!;
  const { levels_by_agreement } = await jobs.catalog({
    ...company,
    collective_agreement_id: id,
    include_levels: true,
    limit: 1,
  });
  expect(levels_by_agreement?.[id]?.[0]).toMatchObject({
    verified_economic_data: true,
    effective_on_requested_date: true,
  });

  // Five agreements, then what follows the cursor. Together they must equal the list asked for in
  // one go, in the same order.
  const first = await jobs.catalog({ limit: 5 });
  const rest = await jobs.catalog({ cursor: first.next_cursor });
  expect([...first.agreements, ...rest.agreements]).toEqual((await jobs.catalog({})).agreements);
  // The word is found in the catalogue, but no match is valid today, and the answer says so rather
  // than looking like a search without matches.
  expect((await jobs.catalog({ search: 'ceramica', current_only: true })).empty_reason).toBe(
    'matches_not_effective',
  );
});
