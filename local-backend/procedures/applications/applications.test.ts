/*
 * Follows applications, offers and the agreements that grow out of them, from the first submission
 * to payment, closing or erasure. openStand sets up one Flash job with a worker and a company at
 * the client's own adapters, and openAcceptedOffer builds on it up to the point where terms can be
 * drafted. Each step raises a revision that the next one must name, so the literal numbers record
 * how many steps came before. Tests that depend on time move the shared clock, and many open their
 * sides again afterwards.
 */
import { expect, it } from 'vitest';
import { isCandidate, type WorkAgreement } from '#features/jobs/agreements/agreement.records.ts';
import type { AgreementChange } from '#features/jobs/agreements/agreementCalls.records.ts';
import { createAgreementsAdapter } from '#features/jobs/agreements/agreements.adapter.ts';
import { createAgreementService } from '#features/jobs/agreements/agreementService.adapter.ts';
import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { workBegins, workEnds } from '#features/jobs/announcement/workHours.records.ts';
import { createJobsAdapter } from '#features/jobs/adapter/jobs.adapter.ts';
import { day } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import { automaticEventsOf } from '../../domain/agenda/automaticEvents.ts';
import { block } from '../../domain/network.ts';
import { tellOfLapse } from '../../domain/applications/endings.ts';
import { tellOfLeaving } from '../../domain/applications/leaving.ts';
import { tellOfNewTerms } from '../../domain/applications/notices.ts';
import { eraseData } from '../../domain/erasure.ts';
import { closeCompany } from '../../domain/companies/lifecycle.ts';
import { changeJob, type JobRow, requireOwnJob } from '../../domain/jobs/announcements.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';
import { demoAccountId } from '../../seed/people.ts';

/**
 * Expects a call to fail with exactly this status, so a refusal for another reason does not pass.
 */
const refused = (promise: Promise<unknown>, status: number) =>
  expect(promise).rejects.toMatchObject({ status });

/** People at the client's own adapters, around a Flash job of Ferrero Legno that is paid by the hour. */
async function openStand() {
  const backend = await openPeople();
  const row = backend.db.get<JobRow>("SELECT * FROM job_request WHERE title LIKE 'Aiuto mont%'")!;
  // Both fields come from the stored row, so each request names the job together with its real
  // scope.
  const job = { job_request_id: row.id, opportunity_scope: row.opportunity_scope };
  // Signs a person in and returns the calls they can make. With an alias they act for that
  // company, and the same login can be opened on both sides within one test.
  async function side(login: string, alias?: string) {
    const { client, acting, account, party } = await backend.person(login, alias);
    const me = { ...acting, expected_account_id: account.id };
    const jobs = createJobsAdapter(client);
    const { manageAgreements } = createAgreementService(createAgreementsAdapter(client));
    const sent = (submission_id: string) => ({ ...me, ...job, submission_id, message: 'Ci sono' });
    return {
      me,
      jobs,
      party,
      // A fresh id makes every call a new submission. Passing an id lets a test repeat one and
      // check that it is taken only once.
      apply: (id: string = newId(), expected_revision = 1) =>
        jobs.apply({ ...sent(id), expected_revision }),
      offer: (worker_profile_id: string) =>
        jobs.offer({ ...sent(newId()), expected_revision: 1, worker_profile_id }),
      read: async (application_id: string) =>
        (await jobs.applications({ ...me, application_id })).items[0]!,
      // Serves both directions: a company accepts an application with it, and a worker accepts an
      // offer. It expects revision 1, the state before any answer.
      accept: (application_id: string, mutation_id: string = newId()) =>
        jobs.updateApplication({
          ...{ ...me, application_id, mutation_id, expected_revision: 1 },
          status: 'accettata',
        }),
      page: (action: 'list' | 'eligible') =>
        manageAgreements({ ...me, action, cursor: null, limit: 20 }),
      write: (change: AgreementChange, mutation_id: string = newId()) =>
        manageAgreements({ ...me, ...change, mutation_id }),
    };
  }
  return {
    ...backend,
    job,
    side,
    sara: await side('sara'),
    marco: await side('marco', 'ferrerolegno'),
  };
}

it('makes an application and its answer once, and only for who may', async () => {
  const { db, job, side, sara, marco } = await openStand();
  const [submission, decision] = [newId(), newId()];
  // The job is at revision 1, so expecting 2 is refused. No application is left behind, as the
  // next call succeeds.
  await refused(sara.apply(submission, 2), 409);
  const { id } = await sara.apply(submission);
  // The same submission id returns the application already made, while a new id for the same job
  // is a conflict.
  expect((await sara.apply(submission)).id).toBe(id);
  await refused(sara.apply(), 409);
  await refused(marco.apply(), 404);
  // The company can't send an offer to somebody whose application for the job is already waiting.
  await refused(marco.offer(sara.party.id), 409);

  const viewer = await side('irina', 'ferrerolegno');
  const rival = await side('davide', 'fornovesuvio');
  expect(await viewer.read(id)).toMatchObject({ direction: 'received', can_decide: false });
  // A viewer and the applicant can read the application but not accept it, hence 403. The other
  // company may not even learn of it, hence 404.
  await refused(viewer.accept(id), 403);
  await refused(sara.accept(id), 403);
  await refused(rival.read(id), 404);
  await refused(rival.offer(sara.party.id), 404);
  // The look-up answers calmly where the action is refused: a company that doesn't own the job is
  // told that it can't send, without an error.
  expect(
    await rival.jobs.existingOffer({ ...rival.me, ...job, worker_profile_id: sara.party.id }),
  ).toEqual({ canSend: false, application: null });
  const chatOf = (one: typeof sara) =>
    one.jobs.applicationConversation({ ...one.me, application_id: id });
  // There is no conversation before somebody has been accepted.
  await refused(chatOf(sara), 409);

  await marco.accept(id, decision);
  // Repeating the decision with its own id is harmless. A new id is a second decision on an
  // application already answered, and is refused.
  await marco.accept(id, decision);
  await refused(marco.accept(id), 409);
  expect((await chatOf(sara)).conversation_id).toBe((await chatOf(marco)).conversation_id);
  // Once it has been answered, it waits in nobody's inbox.
  const told = 'SELECT title, archived_at IS NULL AS waits FROM notification WHERE entity_id = ?';
  expect(db.all(told, id)).toEqual([
    { title: 'Nuova candidatura', waits: 0 },
    { title: 'Candidatura accettata', waits: 1 },
  ]);
});

it('lets nobody who answers for a company take its work, or answer themselves', async () => {
  const { db, job, side, marco } = await openStand();
  const giulia = await side('giulia');
  // This person also belongs to the company that published the job, so it can't be applied for
  // even when they act as themselves.
  await refused(giulia.apply(), 404);
  expect(await giulia.jobs.existingApplication({ ...giulia.me, ...job })).toEqual({
    canSend: false,
    application: null,
  });
  await refused((await side('giulia', 'ferrerolegno')).offer(giulia.party.id), 404);

  // The second value is a worker's id, from which the account is found. The conflict clause
  // matters because one of those promoted is a member already and only changes role.
  const promote = (login: string) =>
    db.run(
      `INSERT INTO company_member (company_id, account_id, role, authority, created_at)
       SELECT ?, account_id, 'recruiter', 'test', '' FROM worker WHERE id = ?
       ON CONFLICT DO UPDATE SET role = 'recruiter'`,
      marco.party.id,
      login,
    );
  const irina = await side('irina');
  // Applies while still a viewer, which is allowed, and becomes a recruiter afterwards. This gives
  // an application whose author could now decide on it.
  const { id } = await irina.apply();
  promote(irina.party.id);
  const asCompany = await side('irina', 'ferrerolegno');
  // The applicant can read the application from the company's side but not answer it. A colleague
  // still can.
  expect(await asCompany.read(id)).toMatchObject({ can_decide: false, message: 'Ci sono' });
  await refused(asCompany.accept(id), 403);
  expect(await marco.accept(id)).toMatchObject({ status: 'accettata' });

  promote((await side('davide')).party.id);
  // The check looks at the person's account and not at the acting context, so switching to another
  // company doesn't help.
  await refused((await side('davide', 'fornovesuvio')).apply(), 404);
});

it('lets a waiting application lapse with its job, and none be accepted across a block', async () => {
  const { clock, command, side, sara, marco } = await openStand();
  const { id } = await sara.apply();
  command((tools) => block(tools, sara.party, marco.party));
  // A block leaves the application open to an answer but not to acceptance, so a refusal remains
  // possible.
  expect(await marco.read(id)).toMatchObject({ can_decide: true, can_accept: false });
  await refused(marco.accept(id), 409);
  clock.advance(20 * day);
  // The status has changed while the revision is still 1, so lapsing is not counted as a decision
  // by either side.
  expect(await (await side('sara')).read(id)).toMatchObject({
    status: 'scaduta',
    history_reason: 'job_expired',
    revision: 1,
  });
});

type Stand = Awaited<ReturnType<typeof openStand>>;

/** Ferrero Legno edits the announcement, and whoever counts on it is told. */
function edit(
  { command, job, marco }: Stand,
  changeOf: (details: JobDetails) => JobDetails,
  location?: string,
) {
  // The old row is read before the change, because tellOfNewTerms needs both versions to say what
  // differs. Everything happens in one command, as it would for a real edit.
  command((tools) => {
    const before = requireOwnJob(tools.db, marco.party.id, job.job_request_id);
    const details = JSON.parse(before.details) as JobDetails;
    const changed = { ...details, ...changeOf(details) } as Record<string, unknown>;
    tellOfNewTerms(tools, before, changeJob(tools, before, { location, details: changed }));
  });
}

/**
 * Counts in UTC from a plain date, so no local clock change can shift the result: two days after
 * 2031-02-27 gives 2031-03-01.
 */
const daysAfter = (date: string, days: number) =>
  new Date(Date.parse(date) + days * day).toISOString().slice(0, 10);

/** It pays less, elsewhere and a week later. */
const changeTerms = (stand: Stand) =>
  edit(
    stand,
    ({ date }) => {
      // First and last day are set to the same date, so the job becomes a single day a week after
      // its earlier start.
      const later = daysAfter(date!, 7);
      return { date: later, date_end: later, compensation_min: 11 };
    },
    'Asti',
  );

/**
 * Reads the open application notices about this job for one recipient. Archived ones are left out,
 * so the list also shows whether an earlier notice has been cleared away.
 */
const inboxOf = (stand: Stand, id: string) =>
  stand.db.all<{ title: string; message: string }>(
    `SELECT title, message FROM notification WHERE recipient_context_id = ? AND archived_at IS NULL
       AND type = 'application_status' AND metadata ->> 'job_request_id' = ?`,
    id,
    stand.job.job_request_id,
  );

it('takes a yes to an offer only for the terms that were read, and keeps those', async () => {
  const stand = await openStand();
  const { sara, marco } = stand;
  const { id, job: offered } = await marco.offer(sara.party.id);
  changeTerms(stand);
  // The notice names the old value next to the new one for each term that changed.
  expect(inboxOf(stand, sara.party.id).at(-1)).toEqual({
    title: 'Condizioni cambiate',
    message: expect.stringMatching(
      /Quando: prima .+ Luogo: prima Torino.*, adesso Asti\. Compenso: /,
    ),
  });
  // The same call is refused here and succeeds below, with only a reading in between. The worker
  // must have been shown the new terms before a yes can count for them.
  await refused(sara.accept(id), 409);
  const read = await sara.read(id);
  expect(read.job).toMatchObject({ location: 'Asti', compensation_min: 11 });
  await sara.accept(id);

  // This second edit comes after the acceptance. The accepted date stays one week after the
  // offered one, and the newer date appears beside it as changed_job.
  changeTerms(stand);
  const accepted = await sara.read(id);
  expect(accepted.job.date).toBe(read.job.date);
  expect(accepted.job.date).not.toBe(offered.date);
  // Dates in the form year-month-day sort as text in the order of time, so comparing the strings
  // is enough.
  expect(accepted.changed_job!.date! > read.job.date!).toBe(true);
});

// Each row gives the edit, the pay named to the applicant and the fields that differ from the
// original 12.50 an hour. Only a raise in the same unit replaces the original pay. A daily amount
// of 90 or a professional's 20 can't be compared with it, so the original stands.
it.each<[string, JobDetails, string, JobDetails]>([
  ['lowered', { compensation_min: 5, compensation_max: 5 }, '€12,50 /ora', {}],
  ['raised', { compensation_min: 20, compensation_max: 20 }, '€20 /ora', { compensation_min: 20 }],
  ['for the day', { compensation_min: 90, compensation_period: 'daily' }, '€12,50 /ora', {}],
  [
    'for a professional',
    { compensation_min: 20, compensation_max: 20, employment_regime: 'freelance' },
    '€12,50 /ora',
    { employment_regime: 'subordinate' },
  ],
])('accepts nobody for less than they applied for: pay that is %s', async (...row) => {
  const [, change, told, accepted] = row;
  const stand = await openStand();
  const { sara, marco } = stand;
  // The application is sent before the edit, which is what ties the pay to the original
  // announcement.
  const { id } = await sara.apply();
  edit(stand, () => change, 'Asti');
  // Starts from the pay at the time of applying and lets the row replace parts of it. Only the
  // raise brings its own amount, giving 20 instead of 12.5.
  const pay = { compensation_min: 12.5, compensation_period: 'hourly', ...accepted };
  const changeTold = inboxOf(stand, sara.party.id).at(-1)!.message;
  // The sentence that the old pay still holds must appear exactly where the row keeps the original
  // amount, so it is missing only for the raise.
  expect(changeTold.includes(`Per te vale ancora: Compenso ${told}`)).toBe(
    !accepted.compensation_min,
  );
  // Whoever answers reads it first.
  expect((await marco.read(id)).job).toMatchObject(pay);
  expect((await marco.accept(id)).job).toMatchObject(pay);
  const { message } = inboxOf(stand, sara.party.id).at(-1)!;
  // The work moves also where the pay can't be compared.
  expect(message.split('. Cambiato')[0]).toContain(`Asti, ${told}`);
});

it('gives terms back that the announcement left before the worker confirmed them', async () => {
  const stand = await openAcceptedOffer();
  const { db, sara, marco, creation, findCandidate } = stand;
  const { id } = (await marco.write(creation())) as WorkAgreement;
  // Asking for more people or raising the pay does the worker no harm, so the draft stands and the
  // person is not offered as a candidate again.
  edit(stand, () => ({ workers_needed: 9, compensation_min: 13 }));
  const step = { action: 'confirm_terms', agreement_id: id } as const;
  expect(await findCandidate()).toBeUndefined();

  changeTerms(stand);
  // Both the revision the worker knew and the next one are refused. The draft has been given back,
  // so it isn't a matter of guessing the right number.
  await refused(sara.write({ ...step, expected_revision: 1 }), 409);
  await refused(sara.write({ ...step, expected_revision: 2 }), 409);
  expect(inboxOf(stand, sara.party.id).at(-1)!.message).toMatch(
    /resta come accettato: Compenso\. .+ va preparata di nuovo\.$/,
  );
  const asked = 'SELECT title FROM notification WHERE entity_id = ? AND archived_at IS NULL';
  // The request to confirm has been archived, and the only notice still open tells that the
  // agreement has to be prepared again.
  expect(db.all(asked, id)).toEqual([{ title: 'Accordo da preparare di nuovo' }]);
  const { job, changed_job } = (await findCandidate())!;
  expect(changed_job!.date! > job.date!).toBe(true);
  // The draft can be written with the terms first accepted, even though the announcement has moved
  // on. Giving it back took revision 2, so the new draft is revision 3.
  expect(await marco.write(creation())).toMatchObject({ status: 'pending_worker', revision: 3 });
  await sara.write({ ...step, expected_revision: 3 });
});

it('lets an agreement follow a new last day, also into the agenda', async () => {
  const stand = await openAcceptedOffer();
  const { db, clock, sara, marco, terms, creation, findCandidate } = stand;
  // The accepted job may have no last day, in which case the first day serves as the last one
  // below.
  const { date, date_end: accepted } = (await findCandidate())!.job;
  const later = daysAfter(accepted ?? date!, 2);
  edit(stand, () => ({ date_end: later }));
  const until = (date_end?: string) => creation({ terms: { ...terms, date_end } });
  // The agreement may run as far as the announcement now does, but a day beyond it is refused.
  await refused(marco.write(until(daysAfter(later, 1))), 409);
  const agreement = (await marco.write(until(later))) as WorkAgreement;
  expect(agreement.terms).toMatchObject({ date, date_end: later });
  await sara.write({ action: 'confirm_terms', agreement_id: agreement.id, expected_revision: 1 });
  // Takes the date as written in each entry, so the first and last can be compared with the terms.
  // The agenda must cover the added days and not stop at the day first accepted.
  const days = automaticEventsOf({ db, now: clock.now() }, sara.party.id)
    .filter((event) => event.work_agreement_id === agreement.id)
    .map(({ start_date }) => start_date.slice(0, 10));
  expect([days[0], days.at(-1)]).toEqual([date, later]);
});

it('starts an agreement from what was accepted, and lets it follow what was told since', async () => {
  const stand = await openAcceptedOffer();
  const { sara, marco, terms, creation, findCandidate } = stand;
  changeTerms(stand);
  const { job, changed_job } = (await findCandidate())!;
  // The candidate keeps the accepted terms as a starting point, and the later announcement is held
  // separately in changed_job.
  expect(job).toMatchObject({ date: terms.date, location: terms.location });
  const { date, location } = changed_job!;
  // Takes over the announced date and place but keeps the accepted pay of 12.5, which is the
  // combination that must be allowed.
  const moved = (change = {}) => creation({ terms: { ...terms, date, location, ...change } });
  // Less than was accepted is nothing that a new announcement could bring about.
  await refused(marco.write(moved({ unit_amount: 11 })), 400);
  // A place that appears neither in the accepted terms nor in the announcement can't be brought in
  // through a draft.
  await refused(marco.write(moved({ location: 'Altrove' })), 409);
  const agreement = (await marco.write(moved())) as WorkAgreement;
  // No last day was sent, and the result has one equal to the first, so a single day is filled in.
  // The company then has no action left, as the next step is the worker's.
  expect(agreement.terms).toMatchObject({ date, date_end: date, location: 'Asti' });
  expect(agreement.actions).toEqual([]);
  // Once the draft asks for the worker's confirmation, the earlier notice about changed conditions
  // no longer waits.
  expect(inboxOf(stand, sara.party.id)).toEqual([]);
});

it('lets a confirmed agreement stand, whatever its announcement says later', async () => {
  const stand = await openAcceptedOffer();
  const { db, clock, command, job, sara, marco, application_id, creation } = stand;
  // Leaves a single application on the job, so other applicants can't contribute entries to the
  // company's agenda at the end.
  db.run(
    'DELETE FROM job_application WHERE job_id = ? AND id <> ?',
    job.job_request_id,
    application_id,
  );
  const { id } = (await marco.write(creation())) as WorkAgreement;
  await sara.write({ action: 'confirm_terms', agreement_id: id, expected_revision: 1 });
  changeTerms(stand);
  // After the confirmation, edits to the announcement are no longer put to the worker as changed
  // terms.
  expect((await sara.read(application_id)).changed_job).toBeUndefined();
  command((tools) => {
    const own = requireOwnJob(tools.db, marco.party.id, job.job_request_id);
    changeJob(tools, own, { status: 'cancellata' });
  });
  // Nobody comes on the new day.
  const shown = automaticEventsOf({ db, now: clock.now() }, marco.party.id)
    .filter((event) => event.job_request_id === job.job_request_id)
    .map(({ source }) => source);
  // Work over several days gives several entries, so the sources are reduced to distinct ones.
  // Only the agreement may be left, with nothing from the cancelled announcement.
  expect([...new Set(shown)]).toEqual(['agreement']);
});

it('tells whoever waits, once, that a lasting announcement was not confirmed', async () => {
  const { db, clock, command } = await openStand();
  const waiting = db.get<{ active_until: string; applicant_id: string }>(
    `SELECT active_until, applicant_id FROM job_application a JOIN job_request j ON j.id = job_id
     WHERE title = 'Falegname per arredi su misura' AND decided_at IS NULL`,
  )!;
  const told = () =>
    db.all<{ message: string }>(
      "SELECT message FROM notification WHERE recipient_context_id = ? AND title = 'Annuncio non confermato'",
      waiting.applicant_id,
    );
  // Running it early must do nothing, as the announcement is still active.
  command(tellOfLapse);
  expect(told()).toEqual([]);
  // Sets the clock to the very moment at which the announcement ends, so the limit itself already
  // counts as lapsed.
  clock.fix(Date.parse(waiting.active_until));
  command(tellOfLapse);
  // Run a second time on purpose: the result must still be one message.
  command(tellOfLapse);
  expect(told()).toEqual([
    { message: expect.stringMatching(/^Ferrero Legno .+candidatura è scad/) },
  ]);
});

it('tells whoever counts on somebody that they have left', async () => {
  const stand = await openAcceptedOffer();
  const { command, marco, sara } = stand;
  command((tools) => tellOfLeaving(tools, { type: 'worker', id: sara.party.id }));
  // The notice says "Chi avevi accettato" and names the job, so it tells the company what to check
  // without naming the person who left.
  expect(inboxOf(stand, marco.party.id).at(-1)).toEqual({
    title: 'Lavoro da verificare',
    message: expect.stringMatching(/^Chi avevi accettato per «Aiuto montatore/),
  });
});

// The second value is the distance in milliseconds from the end of the work, the third whether the
// two sides are blocked. Before the end the worker is told to check the work, soon after it to
// check the pay, and 100 days later nothing. The block makes no difference.
it.each([
  ['before the work ends', -day, false, ['Lavoro da verificare']],
  ['before it ends, across a block', -day, true, ['Lavoro da verificare']],
  ['after it, across a block', day, true, ['Compenso da verificare']],
  ['long after it', 100 * day, false, []],
])(
  'tells whoever was accepted without an agreement that the employer leaves: %s',
  async (_when, sinceEnd, isBlocked, told) => {
    const stand = await openAcceptedOffer();
    const { clock, command, marco, sara, findCandidate } = stand;
    const { job } = (await findCandidate())!;
    if (isBlocked) command((tools) => block(tools, sara.party, marco.party));
    // The clock is set relative to the end of this job, so the cases don't depend on the seeded
    // dates.
    clock.fix(workEnds(job)! + sinceEnd);
    command((tools) => tellOfLeaving(tools, marco.party));
    const titles = inboxOf(stand, sara.party.id).map(({ title }) => title);
    // Keeps only the notices that ask for a check, as the inbox may hold others from the steps
    // before.
    expect(titles.filter((title) => title.endsWith('da verificare'))).toEqual(told);
  },
);

it('tells whoever waits that the search has ended, and nobody else', async () => {
  const stand = await openStand();
  const { db, job, sara, marco, side } = stand;
  // Gives the job three different ties: an application that waits, an offer that waits and an
  // application that was accepted. Closing must end the first two, in different words, and leave
  // the third alone.
  const [luca, nadia] = [await side('luca'), await side('nadia')];
  const { id } = await sara.apply();
  await marco.offer(luca.party.id);
  const { id: taken } = await nadia.apply();
  await marco.accept(taken);
  const before = inboxOf(stand, nadia.party.id);
  // The revision is read just before closing, as earlier steps may have raised it.
  const { revision } = requireOwnJob(db, marco.party.id, job.job_request_id);
  const { me, jobs } = marco;
  const ofJob = { job_id: job.job_request_id, expected_revision: revision };
  await jobs.manage({ ...me, ...ofJob, action: 'close' } as never);
  expect([sara, luca].map(({ party }) => inboxOf(stand, party.id))).toEqual([
    [{ title: 'Annuncio chiuso', message: expect.stringContaining('candidatura finisce') }],
    [{ title: 'Annuncio chiuso', message: expect.stringContaining('non è più valida') }],
  ]);
  // Comparing the whole inbox shows both that no new notice came and that none was archived.
  expect(inboxOf(stand, nadia.party.id)).toEqual(before);
  expect(await sara.read(id)).toMatchObject({ status: 'annullata', history_reason: 'job_closed' });
  expect(await nadia.read(taken)).toMatchObject({ status: 'accettata' });
});

it('pages through one direction and path', async () => {
  const { marco } = await openStand();
  const asked = { ...marco.me, direction: 'received', opportunity_scope: 'flash' } as const;
  const first = await marco.jobs.applications({ ...asked, limit: 3 });
  const rest = await marco.jobs.applications({ ...asked, cursor: first.next_cursor });
  // The first three and the rest together must equal the list read in one go, so the cursor
  // neither skips nor repeats an item at the boundary.
  expect([...first.items, ...rest.items]).toEqual((await marco.jobs.applications(asked)).items);
  const { items } = await marco.jobs.applications({ ...marco.me, direction: 'sent' });
  expect(items.map((item) => item.application_type)).toEqual(['collaboration_offer']);
});

/** Sara has taken the job, and Ferrero Legno can write down the terms. */
async function openAcceptedOffer() {
  const stand = await openStand();
  const { sara, marco } = stand;
  const { id: application_id } = await marco.offer(sara.party.id);
  await sara.accept(application_id);
  // Asks the server again on every call, so tests can watch the candidate disappear when a draft
  // is written and return when it is given back.
  const findCandidate = async () =>
    (await marco.page('eligible')).items
      .filter(isCandidate)
      .find((one) => one.id === application_id);
  const { date, time_start, time_end, location } = (await findCandidate())!.job;
  // At 12.5 for each of 20.5 hours the total is 256.25, the sum that later tests look for in
  // messages and agreements.
  const terms = { date, time_start, time_end, location, unit_amount: 12.5, total_hours: 20.5 };
  // The application was created at revision 1 and its acceptance raised it to 2, so that is what a
  // draft has to expect.
  const create = { action: 'create', application_id, expected_revision: 2, terms, notes: '' };
  // The change replaces top-level fields whole. A test that alters one term must therefore spread
  // the other terms in itself.
  const creation = (change = {}) => ({ ...create, ...change }) as AgreementChange;
  return { ...stand, application_id, terms, creation, findCandidate };
}

it('has wrong terms drafted anew after the worker refused them, also across a block', async () => {
  const { db, command, sara, marco, terms, creation, findCandidate } = await openAcceptedOffer();
  // The accepted pay was 12.5, so an hourly 1.25 is refused outright. The wrong number of hours
  // below contradicts nothing that was accepted and gets through, which leaves it to the worker to
  // object.
  await refused(marco.write(creation({ terms: { ...terms, unit_amount: 1.25 } })), 400);
  const wrong = creation({ terms: { ...terms, total_hours: 2 } });
  const { id, document_sha256 } = (await marco.write(wrong)) as WorkAgreement;
  const step = (action: 'dispute' | 'confirm_terms', expected_revision: number) =>
    ({ action, agreement_id: id, expected_revision }) as const;
  expect(await findCandidate()).toBeUndefined();
  // The draft waits for the worker, so the company can't dispute it.
  await refused(marco.write(step('dispute', 1)), 409);
  expect(await sara.write(step('dispute', 1))).toMatchObject({
    status: 'pending_employer',
    actions: [],
  });
  // The revision is right, but after the dispute it is the company's turn, so the old terms can't
  // be confirmed any more.
  await refused(sara.write(step('confirm_terms', 2)), 409);
  command((tools) => block(tools, sara.party, marco.party));
  // The block comes after the acceptance, and the company must still be able to correct its draft.
  expect(await findCandidate()).toBeDefined();

  const right = (await marco.write(creation())) as WorkAgreement;
  // Correcting keeps the agreement's id and counts on: 1 for the draft, 2 for the dispute, 3 for
  // the new version.
  expect(right).toMatchObject({ id, revision: 3, terms: { total_amount: 256.25 } });
  // The hash covers the terms, so different hours give a different document.
  expect(right.document_sha256).not.toBe(document_sha256);
  // Nobody confirms terms that they have not seen.
  await refused(sara.write(step('confirm_terms', 1)), 409);
  expect(await sara.write(step('confirm_terms', 3))).toMatchObject({ status: 'accepted' });
  expect(
    db.all('SELECT title FROM notification WHERE entity_id = ? ORDER BY created_at, rowid', id),
  ).toEqual([
    { title: 'Accordo da confermare' },
    { title: 'Termini da correggere' },
    { title: 'Accordo da confermare' },
    { title: 'Termini confermati' },
  ]);
});

it('lets nobody draft the terms of their own work, and leaves all later steps open', async () => {
  const { db, clock, side, sara, marco, creation } = await openAcceptedOffer();
  const join = `INSERT INTO company_member (company_id, account_id, role, authority, created_at)
    SELECT ?, account_id, 'recruiter', 'test', '' FROM worker WHERE id = ?`;
  // Makes the worker a recruiter of the company they work for, after the offer was accepted. The
  // same person is then opened on the company's side as colleague.
  db.run(join, marco.party.id, sara.party.id);
  const colleague = await side('sara', 'ferrerolegno');
  const offered = async (who: typeof marco) => (await who.page('eligible')).items.length;
  // Both see the same candidates but for one: the colleague is not offered themselves.
  expect((await offered(marco)) - (await offered(colleague))).toBe(1);
  await refused(colleague.write(creation()), 403);

  const { id } = (await marco.write(creation())) as WorkAgreement;
  await sara.write({ action: 'dispute', agreement_id: id, expected_revision: 1 });
  // Tried again after the dispute, because a correction is also a draft and has to be refused in
  // the same way.
  await refused(colleague.write(creation()), 403);
  await marco.write(creation());
  const confirm = { action: 'confirm_terms', agreement_id: id, expected_revision: 3 } as const;
  // This confirmation, at revision 3, takes the agreement to 4, where the completion steps begin.
  const { terms } = (await sara.write(confirm)) as WorkAgreement;

  clock.fix(workEnds(terms)!);
  const done = { agreement_id: id, expected_revision: 4 };
  await (await side('sara')).write({ ...done, action: 'request_completion' });
  const completion = { ...done, action: 'confirm_completion', expected_revision: 5 } as const;
  // The person asked for completion as the worker and now confirms it for the company. Only
  // drafting the terms is kept from them.
  await (await side('sara', 'ferrerolegno')).write(completion);
});

// The patterns show who is named. A company that closes keeps its name in the message, while a
// person who erases their account appears only as "Chi". Both give the date and the 256.25 that is
// owed.
it.each([
  ['a company that closes', false, /^Ferrero Legno, che .+ 2\d{3}.*, 256,25\s€\), ha lasciato/],
  ['somebody who erases their account', true, /^Chi .+ 2\d{3}.*, 256,25\s€\) ha lasciato/],
])(
  'has whoever worked for %s told what they are owed, and confirm that it came',
  async (_who, isPerson, words) => {
    const { db, clock, command, side, creation, ...early } = await openAcceptedOffer();
    const { id, terms } = (await early.marco.write(creation())) as WorkAgreement;
    await early.sara.write({ action: 'confirm_terms', agreement_id: id, expected_revision: 1 });
    const luca = (await side('luca')).party.id;
    if (isPerson) {
      // Turns the employer into a person directly in the table, which spares the test a second job
      // published by a worker.
      db.run(
        "UPDATE work_agreement SET employer_type = 'worker', employer_id = ? WHERE id = ?",
        luca,
        id,
      );
    }
    clock.fix(workEnds(terms)! + day);
    command((tools) => {
      // The two ways of leaving differ: closing a company is one call, while for a person the test
      // tells the others first and then detaches the account, so the notice is made while the
      // account still exists.
      if (!isPerson) return closeCompany(tools, early.marco.party.id, demoAccountId('giulia'));
      tellOfLeaving(tools, { type: 'worker', id: luca });
      db.run('UPDATE worker SET account_id = NULL WHERE id = ?', luca);
    });
    const sara = await side('sara');
    const told =
      "SELECT message FROM notification WHERE title = 'Compenso da verificare' AND entity_id = ?";
    expect(db.all(told, id)).toEqual([{ message: expect.stringMatching(words) }]);

    const { items } = await sara.page('list');
    const left = items.find((item) => item.id === id) as WorkAgreement;
    // With no employer left to confirm completion or declare payment, the worker may confirm the
    // payment straight from the accepted state.
    expect(left).toMatchObject({ status: 'accepted', actions: ['confirm_payment', 'dispute'] });
    // The agreement must still contain the company's name after it closed, and must not contain it
    // where the employer was a person.
    expect(JSON.stringify(left).includes('Ferrero')).toBe(!isPerson);
    const paid = {
      action: 'confirm_payment',
      agreement_id: id,
      expected_revision: left.revision,
    } as const;
    expect(await sara.write(paid)).toMatchObject({ status: 'completed', actions: [] });
  },
);

it('tells both sides of each step of their agreement across a block, and of nothing else', async () => {
  const { db, clock, command, side, creation, ...early } = await openAcceptedOffer();
  const { id, terms } = (await early.marco.write(creation())) as WorkAgreement;
  // This applicant has no agreement, only an application that waits, and serves as the
  // counterexample: across a block their refusal is not announced.
  const { id: waiting } = await (await side('nadia')).apply();
  command((tools) => {
    for (const login of ['Sara Conti', 'Nadia Sanna']) {
      const worker = db.get<{ id: string }>('SELECT id FROM worker WHERE full_name = ?', login)!;
      block(tools, { type: 'worker', id: worker.id }, early.marco.party);
    }
  });
  // Everything told so far is removed, so the list at the end holds exactly what was sent after
  // the blocks.
  db.run('DELETE FROM notification');
  await early.marco.jobs.updateApplication({
    ...{ ...early.marco.me, application_id: waiting, mutation_id: newId(), expected_revision: 1 },
    status: 'rifiutata',
  });
  await early.sara.write({ action: 'confirm_terms', agreement_id: id, expected_revision: 1 });
  clock.fix(workEnds(terms)!);
  const [sara, marco] = [await side('sara'), await side('marco', 'ferrerolegno')];
  const payment = { payment_method: 'bank_transfer', payment_reference: 'Saldo fiera' };
  await sara.write({ action: 'request_completion', agreement_id: id, expected_revision: 2 });
  await marco.write({ action: 'confirm_completion', agreement_id: id, expected_revision: 3 });
  const paid = { action: 'report_payment', agreement_id: id, expected_revision: 4 } as const;
  await marco.write({ ...paid, ...payment });
  const [worker, employer] = [sara.party.id, marco.party.id];
  // The refused applicant does not appear. The agreement's steps are each told to the other side,
  // in the order in which they happen.
  expect(db.all('SELECT recipient_context_id AS told, title FROM notification')).toEqual([
    { told: employer, title: 'Termini confermati' },
    { told: employer, title: 'Conclusione da confermare' },
    { told: worker, title: 'Lavoro concluso' },
    { told: worker, title: 'Pagamento dichiarato' },
  ]);
});

// The number is the revision reached when the worker is erased: 3 after they asked for completion,
// 4 once the company confirmed it, 5 once it declared the payment.
it.each([
  ['due, by their own word', 3, 'Il pagamento non risulta ancora dichiarato'],
  ['due', 4, 'Il pagamento non risulta ancora dichiarato'],
  ['declared', 5, 'con il riferimento «Saldo fiera»'],
])(
  'tells an employer what they know no more once somebody is erased whose pay is %s',
  async (_state, revision, words) => {
    const { clock, command, db, side, creation, ...early } = await openAcceptedOffer();
    const { id, terms } = (await early.marco.write(creation())) as WorkAgreement;
    const step = (expected_revision: number) => ({ agreement_id: id, expected_revision });
    await early.sara.write({ action: 'confirm_terms', ...step(1) });
    clock.fix(workEnds(terms)!);
    const [sara, marco] = [await side('sara'), await side('marco', 'ferrerolegno')];
    await sara.write({ action: 'request_completion', ...step(2) });
    // Each guard stops the sequence at the row's revision. Row 3 skips both steps, row 4 only the
    // declaration.
    if (revision > 3) await marco.write({ action: 'confirm_completion', ...step(3) });
    const payment = { payment_method: 'bank_transfer', payment_reference: 'Saldo fiera' };
    if (revision > 4) await marco.write({ action: 'report_payment', ...step(4), ...payment });
    // The worker's own view is gone after this, so the notice to the company has to carry all it
    // needs to settle the pay.
    command((tools) => eraseData(tools, demoAccountId('sara')));
    const told = db.all<{ message: string }>(
      `SELECT message FROM notification WHERE recipient_context_id = ? AND archived_at IS NULL
         AND title = 'Compenso da verificare'`,
      marco.party.id,
    );
    // Exactly one open notice, with the date and the 256.25, whatever state the payment was in.
    expect(told).toEqual([{ message: expect.stringMatching(/ 2\d{3}, 256,25\s€\) ha lasciato/) }]);
    expect(told[0]!.message).toContain(words);
    expect(told[0]!.message).not.toContain('Sara');
  },
);

it('still has the payment of a disputed job declared and confirmed', async () => {
  const { sara, marco, creation } = await openAcceptedOffer();
  const { id } = (await marco.write(creation())) as WorkAgreement;
  const payment = { payment_method: 'bank_transfer', payment_reference: 'Saldo fiera' };
  // Walks from a confirmed agreement through two disputes to the end. A dispute stops neither the
  // company from declaring the payment nor the worker from confirming it.
  const steps = [
    [sara, 'confirm_terms', 'accepted'],
    [sara, 'dispute', 'disputed'],
    [marco, 'report_payment', 'payment_reported'],
    [sara, 'dispute', 'disputed'],
    [sara, 'confirm_payment', 'completed'],
  ] as const;
  for (const [index, [who, action, status]] of steps.entries()) {
    // Every step raises the revision by one and the draft is revision 1, so the step at index 0
    // expects 1 and the last, at index 4, expects 5.
    const step = { action, agreement_id: id, expected_revision: index + 1 };
    const change = action === 'report_payment' ? { ...step, ...payment } : step;
    expect(await who.write(change as AgreementChange)).toMatchObject({ status });
  }
});

it('takes an agreement turn by turn to its end, and leaves only a receipt after an erasure', async () => {
  const { db, clock, side, application_id, terms, creation, ...early } = await openAcceptedOffer();
  let { sara, marco } = early;
  await refused(sara.write(creation()), 403);
  // Without a changed announcement the place has to be the accepted one.
  await refused(marco.write(creation({ terms: { ...terms, location: 'Altrove' } })), 409);
  // This mutation id is kept, because the creation is sent again at the very end to see what a
  // replay returns.
  const first = newId();
  let agreement = (await marco.write(creation(), first)) as WorkAgreement;
  expect(agreement.terms).toMatchObject({ total_amount: 256.25, legal_path: 'subordinate' });
  // A second creation with a new id is refused while the first draft waits for the worker.
  await refused(marco.write(creation()), 409);

  const { id, document_sha256 } = agreement;
  const payment = { payment_method: 'bank_transfer', payment_reference: 'Saldo fiera' };
  const confirm = { action: 'confirm_terms', agreement_id: id, expected_revision: 1 } as const;
  await refused(marco.write(confirm), 409);
  agreement = (await sara.write(confirm)) as WorkAgreement;
  // Nobody concludes what has not begun.
  expect(agreement.actions).toEqual(['dispute']);
  // The clock goes to the beginning of the work, not its end: from then on completion can be
  // requested.
  clock.fix(workBegins(agreement.terms)!);
  [sara, marco] = [await side('sara'), await side('marco', 'ferrerolegno')];
  // Each row gives the step, who takes it and who must be refused it at that moment. For the first
  // step no refusal is tried.
  for (const [action, who, other] of [
    ['request_completion', marco, null],
    ['confirm_completion', sara, marco],
    ['report_payment', marco, sara],
    ['confirm_payment', sara, marco],
  ] as const) {
    const step = { action, agreement_id: id, expected_revision: agreement.revision };
    const change = action === 'report_payment' ? { ...step, ...payment } : step;
    // The wrong side tries first, with the right revision, so the refusal is about the turn. It
    // changes nothing, and the same change then succeeds for the right side.
    if (other) await refused(other.write(change), 409);
    agreement = (await who.write(change)) as WorkAgreement;
  }
  // The document's hash is still that of the draft, so none of the steps has altered the agreed
  // terms.
  expect(agreement).toMatchObject({ status: 'completed', actions: [], document_sha256 });
  const waiting =
    'SELECT title FROM notification WHERE entity_id IN (?, ?) AND archived_at IS NULL';
  // Of all notices about the application and the agreement only the last is still open, so each
  // step has cleared the one before.
  expect(db.all(waiting, application_id, id)).toEqual([{ title: 'Accordo concluso' }]);

  db.run('UPDATE worker SET account_id = NULL WHERE id = ?', sara.party.id);
  // Repeating the first creation after the erasure gives a redacted receipt and not the reply
  // first returned, so a replay can't bring the erased details back.
  expect(await marco.write(creation(), first)).toMatchObject({ id, redacted: true });
  // Searches every column of the table for the worker's name and the payment reference, and so
  // catches copies in stored documents too.
  expect(JSON.stringify(db.all('SELECT * FROM work_agreement'))).not.toMatch(/Sara|Saldo fiera/);
  expect(await marco.read(application_id)).toMatchObject({ message: '', can_open_chat: false });
});
