/*
 * Follows the terms of a job through application, acceptance, change, closing and a shared
 * agreement, with worker and employer in pages of their own. The order between the two pages is
 * the point of these tests: one side reads or starts to confirm, the other edits, and then the
 * first goes on with what it had read. Results are checked in the dialogs, the notices, the agenda
 * and, where the page could mislead, in the database. Dates are reckoned from today, so the agenda
 * may first have to be moved to a later month.
 */
import { cardOf, path as agenda } from '../agenda/steps.ts';
import {
  day as oneDay,
  expect,
  navigate,
  type Page,
  press,
  test,
  type World,
} from '../harness/index.ts';
import { field, inDays, jobCard, openJob } from '../job-publication/steps.ts';
import { applyAsSara, stand } from './applicationSteps.ts';

const tasting = 'Accoglienza per le giornate in cantina';

/**
 * Fills the two steps of the edit form. The pay is on the second step, so it is taken out of
 * `changes` and the other fields are filled first; without a pay the second step is passed
 * unchanged. The page must show the employer's jobs when this is called. It ends by waiting for
 * the job's card, so the save is through before the other side acts, and a further edit can start
 * from the same place.
 */
async function editTasting(page: Page, changes: Record<string, string>): Promise<void> {
  await openJob(page, tasting);
  await press(page, 'Modifica');
  const { compensation_min: pay, ...rest } = changes;
  for (const [name, value] of Object.entries(rest)) await field(page, name).fill(value);
  await press(page, 'Continua');
  if (pay) await field(page, 'compensation_min').fill(pay);
  await press(page, 'Continua');
  await press(page, 'Salva modifiche');
  await expect(jobCard(page, tasting)).toBeVisible();
}

/**
 * Takes the first match, since several notices can carry the same title.
 */
const openNotice = (page: Page, title: string) =>
  page
    .getByRole('article')
    .filter({ hasText: title })
    .first()
    .getByRole('button', { name: /Apri candidatura/ })
    .click();

/** The month of a day that may lie in the next one. The agenda opens on that of the UTC clock. */
async function showMonthOf(page: Page, date: string): Promise<void> {
  // Counting months from year zero keeps the difference right over a new year: December 2025 is
  // 24311 and January 2026 is 24312, so one press. A day in the current month or before it needs
  // none. A plain date is parsed as UTC, which suits the UTC getters.
  const months = (day: Date) => day.getUTCFullYear() * 12 + day.getUTCMonth();
  for (let left = months(new Date(date)) - months(new Date()); left > 0; left -= 1)
    await press(page, 'Mese successivo');
}

const dateOf = (world: World, title: string) =>
  world.backend.db.get<{ date: string }>(
    "SELECT details ->> '$.date' AS date FROM job_request WHERE title = ?",
    title,
  )!.date;

test('a yes counts for what was read; what changes later is told and stands beside it', {
  tag: '@sparing',
}, async ({ world }) => {
  const company = world.companyOf('Vigne di Sanluri').context_id;
  const sara = await world.visit({ as: 'sara', path: '/Candidature' });
  await press(sara, `Apri proposta di lavoro di Vigne di Sanluri per ${tasting}`);
  const detail = sara.getByRole('dialog');
  // The worker must have read €100 before the employer changes it, or there would be no outdated
  // acceptance to refuse.
  await expect(detail).toContainText('€100');
  const nadia = await world.visit({ as: 'nadia', company: 'Vigne di Sanluri', path: '/Annunci' });
  await editTasting(nadia, { compensation_min: '90', location: 'Cagliari' });

  await press(sara, 'Accetta');
  await press(sara, 'Conferma');
  await expect(sara.getByText('Il profilo o l’opportunità sono cambiati.')).toBeVisible();
  // A function, so that the row is read at the moment of the check.
  const status = () =>
    world.backend.db.get(
      'SELECT status FROM job_application WHERE applicant_id = ? AND job_author_id = ?',
      world.as('sara').workerId,
      company,
    );
  // The refusal is also checked in the backend: the acceptance given for €100 must not have been
  // stored for €90.
  expect(status()).toEqual({ status: 'in_attesa' });
  await press(sara, 'Aggiorna candidatura');
  await expect(detail).toContainText('€90');
  await press(sara, 'Accetta');
  await press(sara, 'Conferma');
  await expect(detail).toContainText('La proposta è stata accolta.');

  // A day this far ahead often falls in the next month, which is why `showMonthOf` comes before
  // the agenda's check.
  const day = inDays(25);
  await editTasting(nadia, { date: day, date_end: day, location: 'Oristano' });
  await navigate(sara, '/Notifiche');
  await expect(sara.getByText(/Luogo: prima Cagliari, adesso Oristano\./)).toBeVisible();
  await openNotice(sara, 'Condizioni cambiate');
  // The application keeps Cagliari, the place that was accepted, although the job now says
  // Oristano. The agenda further down shows the new place.
  await expect(detail).toContainText('Cagliari');
  // In the project called "sparing" the dialog is not expected to set the old and the new place
  // side by side, so this one check is left out there.
  const isSparing = test.info().project.name === 'sparing';
  if (!isSparing) await expect(detail).toContainText('prima Cagliari, adesso Oristano');
  await navigate(sara, agenda);
  await showMonthOf(sara, day);
  await expect(cardOf(sara, tasting)).toContainText('Oristano');
});

test('closing says who waits and tells them; whoever was accepted still comes', {
  tag: '@sparing',
}, async ({ world }) => {
  const sara = await world.visit({ as: 'sara', path: '/Notifiche' });
  // Applied before the job is closed, so that there is one candidate waiting to be counted and
  // told.
  await applyAsSara(world);
  const marco = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Annunci' });
  await openJob(marco, stand);
  await press(marco, 'Chiudi annuncio');
  await expect(marco.getByText(/In attesa di risposta: 1 candidatura\./)).toBeVisible();
  await press(marco, 'Conferma chiusura');
  await expect(jobCard(marco, stand)).toContainText('Chiuso');

  await openNotice(sara, 'Annuncio chiuso');
  await expect(sara.getByRole('dialog')).toContainText('L’opportunità è stata chiusa.');
  const davide = await world.visit({ as: 'davide', path: agenda });
  // The accepted worker and the employer must both still find the closed job on its day.
  for (const page of [davide, marco]) {
    await navigate(page, agenda);
    await showMonthOf(page, dateOf(world, stand));
    await expect(cardOf(page, stand).first()).toBeVisible();
  }
});

test('terms that the announcement has left go back, and follow its new last day', async ({
  world,
}) => {
  const company = world.companyOf('Vigne di Sanluri');
  const [sara, nadia] = [world.as('sara'), world.as('nadia')];
  const { id, date, location } = world.backend.db.get<Record<'id' | 'date' | 'location', string>>(
    `SELECT a.id, details ->> 'date' AS date, location FROM job_application a
     JOIN job_request j ON j.id = job_id WHERE title = ? AND applicant_id = ?`,
    tasting,
    sara.workerId,
  )!;
  // Makes a new `mutation_id` at each call, so that the two commands below are not taken for one.
  const attempt = () => ({ mutation_id: crypto.randomUUID(), application_id: id });
  await sara.call('manage_job_applications', { ...sara.acting, action: 'get', application_id: id });
  // Accepting turns the application's revision from 1 into 2, which is what the agreement's
  // creation expects next.
  await sara.call('manage_job_applications', {
    ...{ ...sara.acting, ...attempt(), action: 'decide', status: 'accettata' },
    expected_revision: 1,
  });
  const hours = { time_start: '10:00', time_end: '18:00' };
  await nadia.call('manage_work_agreements', {
    ...{ ...company, ...attempt(), action: 'create', expected_revision: 2 },
    terms: { date, location, ...hours, unit_amount: 100, total_hours: 0 },
  });

  const worker = await world.visit({ as: 'sara', path: '/Accordi' });
  await worker.getByRole('button', { name: tasting }).click();
  // Opens the confirmation but does not declare yet. The employer's edit comes in between, so the
  // declaration below is made on terms that the job has left.
  await press(worker, 'Conferma i termini');
  const employer = await world.visit({
    ...{ as: 'nadia', company: 'Vigne di Sanluri', path: '/Annunci' },
  });
  // Three days after the first make four days of work, both ends included: from the 10th to the
  // 13th. At 100 a day this gives the 400,00 € expected below.
  const lastDay = new Date(Date.parse(date) + 3 * oneDay).toISOString().slice(0, 10);
  await editTasting(employer, { date_end: lastDay });
  await press(worker, 'Conferma dichiarazione');
  await press(worker, 'Rileggi accordi');
  await worker.getByRole('button', { name: tasting }).click();
  await expect(worker.getByText('L’annuncio è cambiato. Il committente può')).toBeVisible();
  await press(worker, 'Chiudi');

  await navigate(employer, '/Accordi');
  await employer.getByRole('button', { name: tasting }).click();
  await press(employer, 'Correggi i termini');
  await press(employer, 'Proponi ultimo giorno nuovo');
  await employer.getByRole('checkbox').check();
  await press(employer, 'Crea scheda condivisa');
  await expect(employer.getByText('400,00 €')).toBeVisible();

  // The corrected terms need the worker's confirmation anew, and the agreement is active only
  // after it.
  await worker.getByRole('button', { name: tasting }).click();
  await press(worker, 'Conferma i termini');
  await press(worker, 'Conferma dichiarazione');
  await expect(worker.getByRole('dialog').getByText('Attivo', { exact: true })).toBeVisible();
  await press(worker, 'Chiudi');
  await navigate(worker, agenda);
  await showMonthOf(worker, lastDay);
  // The job now spans several days, so the last card in the month of the new final day is taken.
  await expect(cardOf(worker, tasting).last()).toContainText('Sanluri');
});

test('whoever is accepted on the third of five days reads so first, and is paid for three', async ({
  world,
}) => {
  // The Swedish format writes a date as year-month-day, which `Date.parse` reads as midnight UTC.
  // Taking the day in Rome matters around midnight: at 23:30 UTC on 9 June it is already 10 June
  // there.
  const today = Date.parse(new Date().toLocaleDateString('sv', { timeZone: 'Europe/Rome' }));
  // Two days back to two days ahead puts today third of five: on 10 June the job runs from the 8th
  // to the 12th.
  const [date, date_end] = [-2, 2].map((days) =>
    new Date(today + days * oneDay).toISOString().slice(0, 10),
  );
  // Times from midnight to midnight keep today among the remaining days at whatever hour the test
  // runs.
  const allDay = { time_start: '00:00', time_end: '00:00' };
  const paid = { compensation_period: 'daily', compensation_min: 100, compensation_max: 100 };
  // `json_patch` merges these keys into the stored details and leaves the others as they were. It
  // runs before the application, so that the worker applies to the changed dates and pay.
  world.backend.db.run(
    'UPDATE job_request SET details = json_patch(details, ?) WHERE title = ?',
    { date, date_end, ...allDay, ...paid },
    stand,
  );
  const id = await applyAsSara(world);
  const marco = await world.visit({
    ...{ as: 'marco', company: 'Ferrero Legno', path: `/Candidature?application_id=${id}` },
  });
  await press(marco, 'Accetta');
  await expect(marco.getByText('Vale per i giorni che restano: ')).toBeVisible();
  await press(marco, 'Conferma');
  await expect(marco.getByText('La proposta è stata accolta.')).toBeVisible();
  await navigate(marco, '/Accordi');
  await press(marco, 'Crea da candidatura accettata');
  // The title alone may fit more than one accepted candidate, so the worker's name narrows it
  // down.
  await marco.getByRole('button', { name: stand }).filter({ hasText: 'Sara Conti' }).click();
  await marco.getByRole('checkbox').check();
  await press(marco, 'Crea scheda condivisa');
  // Today and the two days after it, at 100 a day; five days would have come to 500.
  await expect(marco.getByRole('dialog').getByText('300,00 €')).toBeVisible();
});
