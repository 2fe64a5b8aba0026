/*
 * Takes the form for a new or edited announcement from the first field to the list, for companies,
 * private persons and a viewer. Several tests change the backend between two steps, by a
 * colleague's edit, a raised version or a paused company, so that what the page has read is out of
 * date when it sends. They then check that the refusal is explained and what becomes of the text
 * already written. The order of the steps matters: a change made too early would simply be read
 * along with the rest.
 */
import type { Page } from '@playwright/test';
import { expect, loseReply, nextReply, press, recordCalls, test } from '../harness/index.ts';
import { letStandBegin, stand } from '../jobs/applicationSteps.ts';
import {
  chooseContract,
  chooseFlashConditions,
  chooseLevel,
  describeCareerJob,
  describeJob,
  field,
  inDays,
  jobCard,
  openJob,
  writeFlashJob,
} from './steps.ts';

const path = '/NuovaRichiesta';

/**
 * Passes through the steps of an edit without changing anything. `level` is the one the
 * announcement already has; its minimum is awaited because it shows that the agreement has been
 * read before the form moves on.
 */
async function saveEdit(page: Page, level = 'C'): Promise<void> {
  await press(page, 'Continua');
  await expect(page.getByText(`Minimo del livello ${level}`)).toBeVisible();
  await press(page, 'Continua');
  await press(page, 'Salva modifiche');
}

test('a company publishes a part-time job by its CCNL, and is told of a colleague’s edit', async ({
  world,
}) => {
  const title = 'Falegname per le mattine';
  const giulia = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path });
  await describeCareerJob(giulia, title);
  await giulia.getByLabel('Aggiungi una competenza').fill('Pialla');
  await giulia.keyboard.press('Enter');
  // The list's text is that of its entries run together, which also fixes their order.
  await expect(giulia.getByRole('list', { name: 'Competenze aggiunte' })).toHaveText(
    '#LavoroDiSquadra#Pialla',
  );
  // Typed but not added, it counts as well.
  await giulia.getByLabel('Aggiungi una competenza').fill('Tornio');
  await press(giulia, 'Continua');

  await chooseContract(giulia, 'part_time', '20');
  // Sent on without an amount on purpose, to see the message before a level fills the field.
  await press(giulia, 'Continua');
  await expect(giulia.getByText('Inserisci un importo maggiore di zero.').first()).toBeInViewport();
  await chooseLevel(giulia, 'DM01 · Legno e arredo', 2);
  await expect(field(giulia, 'compensation_min')).toHaveValue('891,15');
  await giulia.getByLabel('Ore settimanali').fill('30,5');
  await press(giulia, 'Usa il minimo per queste ore');
  // The minimum follows the hours: 891,15 × 30,5 / 20 is 1359,00375. The expected 1359,01 does not
  // fall below that, as 1359,00 would.
  await expect(field(giulia, 'compensation_min')).toHaveValue('1359,01');
  // Above the minimum of 1359,01, so it is accepted, and different from it, so that a later
  // overwrite by the minimum would be noticed.
  await field(giulia, 'compensation_min').fill('1400');
  await press(giulia, 'Continua');
  await press(giulia, 'Pubblica annuncio');
  await openJob(giulia, title);
  await expect(giulia.getByRole('dialog')).toContainText('CNEL DM01 · Livello C');
  await expect(giulia.getByRole('dialog')).toContainText('Lavoro di squadra, Pialla, Tornio');
  await press(giulia, 'Modifica');
  // Giulia's form is open from before Marco's edit and stays unsaved, so her later save rests on a
  // version that his has replaced.
  await field(giulia, 'location').fill('Torino, Aurora');

  const marco = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Annunci' });
  await openJob(marco, title);
  await press(marco, 'Modifica');
  await field(marco, 'title').fill('Ebanista per le mattine');
  await saveEdit(marco);
  // Reading the level again has not put its minimum in place of the pay.
  await expect(jobCard(marco, 'Ebanista per le mattine')).toContainText('€1.400 /mese');

  await saveEdit(giulia);
  await expect(giulia.getByText('L’annuncio o il CCNL sono cambiati.')).toBeInViewport();
  await press(giulia, 'Ricarica annuncio e catalogo');
  await press(giulia, 'Scarta bozza e carica versione aggiornata');
  // Marco's title shows that the announcement was read again and that her draft gave way to it.
  await expect(field(giulia, 'title')).toHaveValue('Ebanista per le mattine');
});

test('a changed CCNL leads to the company’s agreements, and the edit goes on from there', async ({
  world,
}) => {
  const title = 'Impiegato amministrativo part-time';
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Annunci' });
  // The raised version makes every agreement count as changed, though its content stays the same.
  world.backend.db.all(
    'UPDATE ccnl_agreement SET record_version = record_version + 1 RETURNING id',
  );
  await openJob(page, title);
  await press(page, 'Modifica');
  await field(page, 'location').fill('Torino, Aurora');
  await press(page, 'Continua');
  await press(page, 'Configura CCNL');
  await press(page, 'Gestisci');
  await press(page, 'Modifica CCNL Legno e arredo (dati dimostrativi)');
  // Saved just as it was opened: the visit to the agreement is what counts here, not a new value.
  await press(page, 'Salva contratto');
  await expect(page.getByText('Il catalogo è cambiato')).toHaveCount(1);
  await page.goBack();
  // This announcement is at level D, so waiting for the default C would never end well.
  await saveEdit(page, 'D');
  // The place was typed before the detour to the agreements, so it must have outlasted the way
  // there and back.
  await expect(jobCard(page, title)).toContainText('Torino, Aurora');
  // Back leads past the form, which has nothing left to do.
  await page.goBack();
  await expect(page).toHaveURL(/\/Annunci$/);
});

test('a new job is told of a changed CCNL, with the way to go on', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path });
  await describeCareerJob(page, 'Falegname per le mattine');
  await press(page, 'Continua');
  await chooseContract(page, 'full_time', '40');
  await chooseLevel(page, 'DM01 · Legno e arredo', 2);
  await press(page, 'Continua');
  // Comes after the level was chosen and the step left, so that publishing is the first to meet
  // the new version. Raised any earlier, it might have been read with the catalogue.
  world.backend.db.all('UPDATE ccnl_level SET record_version = record_version + 1 RETURNING id');
  await press(page, 'Pubblica annuncio');
  const notice = page.getByRole('alert').filter({ hasText: 'I dati sono cambiati.' });
  await notice.getByRole('button', { name: 'Aggiorna catalogo CCNL' }).click();
  await expect(notice).toHaveCount(0);
  await expect(page.getByLabel('CCNL applicato')).toBeInViewport();
  // Refreshing leads back to the step with the agreement, so this step is passed a second time.
  // Nothing is chosen again: the earlier choices must still be there.
  await press(page, 'Continua');
  await press(page, 'Pubblica annuncio');
  await expect(jobCard(page, 'Falegname per le mattine')).toBeVisible();
});

test('what is written for a company that was paused meanwhile waits until it is active again', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path });
  await describeCareerJob(page, 'Aiuto in magazzino');
  await press(page, 'Continua');
  await chooseContract(page, 'full_time', '40');
  await chooseLevel(page, 'DM01 · Legno e arredo', 2);
  await press(page, 'Continua');
  const setState = (state: string) =>
    world.backend.db.run(
      "UPDATE company SET lifecycle_state = ? WHERE name = 'Ferrero Legno'",
      state,
    );
  // The pause falls between the writing and the sending, so the form could still be opened and
  // filled in.
  setState('paused');
  await press(page, 'Pubblica annuncio');
  await expect(page.getByText('Azienda temporaneamente in pausa')).toBeVisible();
  await press(page, 'Torna ai tuoi annunci');
  await expect(page.getByRole('heading', { name: 'I tuoi annunci' })).toBeVisible();
  setState('active');
  // A full load, so the title can only come from what was kept and not from the page's memory.
  await page.goto(path);
  await expect(field(page, 'title')).toHaveValue('Aiuto in magazzino');
});

test('a company that pauses confirms what it has published, and reads why new days have to wait', async ({
  world,
}) => {
  letStandBegin(world);
  const { backend } = world;
  const joiner = 'Falegname per arredi su misura';
  const lapse = 'UPDATE job_request SET active_until = ? WHERE title = ?';
  // The announcement runs out at this moment, and the pause follows before the tasks run: the
  // notice has to speak of both.
  backend.db.run(lapse, new Date().toISOString(), joiner);
  backend.db.run("UPDATE company SET lifecycle_state = 'paused' WHERE name = 'Ferrero Legno'");
  // Does the backend's timed work now, so that the notice is there when Marco opens the page.
  backend.runTasks();
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Notifiche' });
  await page.getByText(`«${joiner}» è nascosto finché l’azienda è in pausa`).click();
  await expect(page.getByText('Se lo confermi, poi torna nella ricerca.')).toBeVisible();
  await press(page, 'Conferma attivo');
  await expect(page.getByText('Disponibilità dell’annuncio confermata.')).toBeVisible();

  await openJob(page, stand);
  await press(page, 'Modifica');
  // Start and end move together, to a day 20 days ahead: these are the new days that a paused
  // company may not offer yet.
  for (const name of ['date', 'date_end']) await field(page, name).fill(inDays(20));
  await press(page, 'Continua');
  await press(page, 'Continua');
  await press(page, 'Salva modifiche');
  const refusal = page.getByRole('alert').filter({ hasText: 'temporaneamente in pausa' });
  await expect(refusal).toContainText('Quello che hai scritto resta su questo dispositivo.');
});

test('a worker who may not employ reads so where they are', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path });
  await describeCareerJob(page, 'Aiuto in cucina');
  await press(page, 'Continua');
  await chooseContract(page, 'full_time', '40');
  // Without an amount the step would stop at the missing pay and not reach the reason looked for
  // here.
  await field(page, 'compensation_min').fill('1500');
  await press(page, 'Continua');
  const reason = 'Un rapporto subordinato deve essere pubblicato da un profilo azienda';
  // Searched inside the form only, so that the same words elsewhere on the page would not do.
  await expect(page.locator('form').getByText(reason)).toBeInViewport();
});

test('a private person publishes a Flash job with its position, never as an employer', async ({
  world,
}) => {
  const device = {
    permissions: ['geolocation'],
    geolocation: { latitude: 44.49, longitude: 11.34 },
  };
  const page = await world.visit({ as: 'sara', path, device });
  await describeJob(page, 'Aiuto per una cena');
  // `Continua` can lead on only if the description outlasted this reload.
  await page.reload();
  await press(page, 'Continua');
  await expect(page.getByRole('radio', { name: /Libretto Famiglia/ })).toBeVisible();
  // Checked after a permitted choice is visible, as the count is zero before the choices are
  // drawn, too.
  await expect(page.getByRole('radio', { name: /dipendente|PrestO/ })).toHaveCount(0);
  await chooseFlashConditions(page);
  await field(page, 'compensation_min').fill('');
  // Typed key by key, so the field has to cope with each state on the way. The point groups
  // thousands and the comma starts the decimals: `1.300,5` becomes `€1.300,50`.
  await field(page, 'compensation_min').pressSequentially('1.300,5');
  await press(page, 'Continua');
  await expect(page.getByRole('article', { name: 'Anteprima' })).toContainText('€1.300,50 /ora');
  await press(page, 'Il lavoro si svolge qui');
  await expect(page.getByText('Posizione selezionata')).toBeVisible();
  await press(page, 'Pubblica annuncio');
  await expect(page.getByText('Annuncio pubblicato')).toBeVisible();
  const latitude = () =>
    world.backend.db.all('SELECT latitude FROM job_request WHERE title = ?', 'Aiuto per una cena');
  expect(latitude()).toEqual([{ latitude: 44.49 }]);

  await openJob(page, 'Aiuto per una cena');
  await press(page, 'Modifica');
  await field(page, 'location').fill('Milano');
  for (const name of ['Continua', 'Continua', 'Salva modifiche']) await press(page, name);
  await expect(jobCard(page, 'Aiuto per una cena')).toContainText('Milano');
  // The coordinates belonged to the old place. Once the place is changed by hand they must go, or
  // the job would be in Milano by name and at 44.49 by position.
  expect(latitude()).toEqual([{ latitude: null }]);
});

test('a lost reply, typing in a second tab and a reload leave one announcement', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path });
  await writeFlashJob(page, 'Aiuto per un banchetto');
  // A page of the same context shares its storage, which is how the second tab comes to show the
  // draft.
  const second = await page.context().newPage();
  await second.goto(page.url());
  await expect(field(second, 'title')).toHaveValue('Aiuto per un banchetto');
  await loseReply(page, 'create_job_request');
  await press(page, 'Pubblica annuncio');
  await expect(page.getByText('L’invio è stato conservato')).toBeInViewport();

  // Typing here must not replace the announcement that the first tab still has to send again.
  await field(second, 'title').fill('Aiuto per un pranzo');
  await expect(second.getByText('Un’altra scheda ha un invio in sospeso')).toBeVisible();
  await page.reload();
  // Starts listening before the press, so that a quick reply is not missed.
  const reply = nextReply(page, 'create_job_request');
  await press(page, 'Riprova lo stesso invio');
  await reply;
  // Both titles, the one sent and the one typed in the second tab, begin like this, so a second
  // announcement under either would make the count two.
  await expect(jobCard(page, 'Aiuto per un')).toHaveCount(1);
  await press(page, 'Nuovo');
  await expect(field(page, 'title')).toHaveValue('');
});

test('with storage refused nothing is sent, and the page says why', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path });
  const sent = recordCalls(page, 'create_job_request');
  // The page loads with working storage; only then is writing to it made to fail.
  await field(page, 'title').waitFor();
  await page.evaluate(() => {
    // Set on the prototype, this covers `localStorage` and `sessionStorage` alike, until the next
    // load of the page.
    Storage.prototype.setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError');
    };
  });
  await writeFlashJob(page, 'Aiuto per una cena');
  await expect(page.getByText('Salvataggio locale non disponibile')).toBeVisible();
  await press(page, 'Pubblica annuncio');
  await expect(
    page.getByText('La bozza non può essere salvata su questo dispositivo.'),
  ).toBeInViewport();
  // Read after the message has appeared, when the press has been dealt with. An empty list means
  // that not even an attempt went out.
  expect(sent).toEqual([]);
});

test('a viewer reads the company’s announcements and gets no form', async ({ world }) => {
  const page = await world.visit({ as: 'irina', company: 'Ferrero Legno', path: '/Annunci' });
  await page
    .getByRole('button', { name: /^Gestisci annuncio/ })
    .first()
    .click();
  // The details have to be open first; before that the buttons would be missing for anybody.
  await expect(page.getByText('Informazioni essenziali')).toBeVisible();
  await expect(page.getByRole('button', { name: /Modifica|Chiudi annuncio/ })).toHaveCount(0);
  await page.goto(path);
  await expect(
    page.getByText('Questo profilo non ha il permesso di pubblicare annunci.'),
  ).toBeVisible();
  // The refusal is already on screen, so the missing field is not merely one that has yet to load.
  await expect(field(page, 'title')).toHaveCount(0);
});
