/*
 * Follows one new person through the application, from an empty profile to a printed CV. It is a
 * single test because the steps build on each other: the agreement needs the accepted application,
 * and the reference is asked of the Giulia who was connected earlier. Pietro acts in the browser,
 * while playGiulia answers for the other side by calling the backend directly and reading the ids
 * she needs from its database. Her methods expect certain revisions, so they must run in the order
 * of the story.
 */
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { describeSpace } from '../account/steps.ts';
import { cardOf } from '../agenda/steps.ts';
import { send } from '../chat/conversationSteps.ts';
import { chooseAudience, feedPost, postText } from '../composer/steps.ts';
import { content, expect, type Page, press, tabBar, test, type World } from '../harness/index.ts';
import { askToConnect, changeConnection, rowOf } from '../network/steps.ts';
import { openTool } from '../worker-editor/ownProfile.ts';

/**
 * One wording finds the announcement, the agreement and the card in the agenda, so all three must
 * go by this title.
 */
const job = 'Falegname per arredi su misura';
/** The agenda opens on the month of the UTC clock. */
const thisMonth = () => new Date().toISOString().slice(0, 7);

const openTab = (page: Page, tab: string) => tabBar(page).getByRole('link', { name: tab }).click();

/** The header makes way while somebody reads on. */
async function pressInHeader(page: Page, name: RegExp) {
  await content(page).evaluate((main) => main.scrollTo(0, 0));
  await page.getByRole('button', { name }).click();
}

/** What has nothing to open says where to go on. */
async function expectNotice(page: Page, title: string) {
  await pressInHeader(page, /^Notifiche/);
  await expect(page.getByText(title, { exact: true })).toBeVisible();
}

/** Pages that were left stay in the background, with entries of the same name. */
const openEntry = (page: Page, name: string | RegExp) =>
  page
    .getByRole('link', { name })
    .or(page.getByRole('button', { name }))
    .filter({ visible: true })
    .first()
    .click();

/** What Giulia does meanwhile, for herself and for Ferrero Legno. */
function playGiulia(world: World) {
  // The calls with `company` are made for the firm; only writeReference uses `acting`.
  const { call, acting } = world.as('giulia');
  const { db } = world.backend;
  const company = world.companyOf('Ferrero Legno');
  // Looked up at each call, because neither the application nor the worker's profile need exist
  // when playGiulia runs. The `!` holds only once Pietro has applied.
  const application = () =>
    db.get<{ id: string; job_id: string }>(
      'SELECT * FROM job_application WHERE applicant_id = ?',
      world.as('nuovo').workerId,
    )!;
  return {
    async acceptApplication(welcome: string) {
      const { id: application_id } = application();
      // The decision comes first and expects the application as it was sent, at revision 1. Then
      // the conversation is started, which yields the id that the welcome message needs.
      await call('manage_job_applications', {
        ...{ ...company, application_id, action: 'decide', status: 'accettata' },
        ...{ expected_revision: 1, mutation_id: crypto.randomUUID() },
      });
      const { conversation_id } = await call<{ conversation_id: string }>(
        'start_application_conversation',
        { ...company, application_id },
      );
      await call('manage_chat_messages', {
        ...{ ...company, conversation_id, action: 'send', content: welcome },
        client_id: crypto.randomUUID(),
      });
    },
    // Takes the terms from the announcement itself, so that the agreement repeats what was
    // advertised. The place has a column of its own, while date, hours and pay are in the JSON
    // text of `details`.
    async recordAgreement() {
      const { id: application_id, job_id } = application();
      const { details, location } = db.get<{ details: string; location: string }>(
        'SELECT details, location FROM job_request WHERE id = ?',
        job_id,
      )!;
      const { date, time_start, time_end, compensation_min } = JSON.parse(details) as JobRequest;
      // Expects revision 2 where acceptApplication expected 1: the decision counts as one change.
      // A further change to the application in between would need another number here.
      await call('manage_work_agreements', {
        ...{ ...company, application_id, action: 'create' },
        ...{ expected_revision: 2, mutation_id: crypto.randomUUID() },
        terms: {
          ...{ date, time_start, time_end, location },
          ...{ unit_amount: compensation_min, total_hours: 0 },
        },
      });
      // The caller needs it to find the right month in the agenda. The announcement must therefore
      // carry a date.
      return date!;
    },
    // Answers the request that Pietro has made, still at its first revision. Without one there is
    // no row, and reading its id fails.
    async writeReference(reference_text: string) {
      const { id } = db.get<{ id: string }>(
        'SELECT id FROM proof_reference WHERE worker_id = ?',
        world.as('nuovo').workerId,
      )!;
      await call('manage_professional_reference', {
        ...{ ...acting, action: 'submit', source_scope: 'connections', reference_id: id },
        ...{ expected_revision: 1, relationship_type: 'manager', relationship_label: 'Titolare' },
        ...{ reference_text, highlighted_skills: [] },
      });
    },
  };
}

test('somebody new finds work, signs, is recommended and prints a CV', async ({ world }) => {
  // Triples the time limit, which all seven steps share.
  test.slow();
  const page = await world.visit({ as: 'nuovo' });
  const giulia = playGiulia(world);

  await test.step('makes a profile', async () => {
    await describeSpace(page, 'Lavoratore', 'Pietro Gallo', 'Torino, Piemonte');
    await press(page, 'Continua');
    await press(page, 'Continua');
    await press(page, 'Entra in Vesk');
    await openTab(page, 'Profilo');
    await openTool(page, 'Modifica');
    await page.getByLabel('Professione o ruolo principale').fill('Falegname');
    await page.getByLabel('Presentazione professionale').fill('Mobili, dal disegno alla posa.');
    await press(page, 'Salva e chiudi');
    // The sheet has to be closed before the next step uses the tab bar.
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });

  await test.step('posts', async () => {
    await openTab(page, 'Home');
    await postText(page).fill('Primo giorno qui, con la segatura ancora addosso.');
    await chooseAudience(page, 'Tutti');
    await press(page, 'Pubblica');
    await expect(feedPost(page, 'con la segatura ancora addosso')).toBeVisible();
  });

  await test.step('connects, and the notification leads to the connection', async () => {
    await pressInHeader(page, /^Network/);
    await askToConnect(page, 'Giulia Ferrero');
    await expect(page.getByText('Richiesta inviata a Giulia Ferrero.')).toBeVisible();
    // Giulia accepts behind the scenes while Pietro's page stays open, so the notification has to
    // reach a page that is already running.
    await changeConnection(world, 'accept', 'giulia', 'nuovo');
    await pressInHeader(page, /^Notifiche/);
    await page.getByRole('button', { name: /Apri collegamenti/ }).click();
    await expect(rowOf(page, 'Giulia Ferrero')).toBeVisible();
  });

  await test.step('finds a job, applies and chats', async () => {
    await openTab(page, 'Lavoro');
    await page.getByLabel('Cosa cerchi?').fill('falegname');
    await press(page, 'Cerca annunci');
    await page
      .getByRole('article', { name: job })
      .getByRole('button', { name: 'Dettagli' })
      .click();
    await press(page, 'Invia candidatura');
    await press(page, 'Apri candidatura');
    // Waiting for this state makes sure that the application is stored before acceptApplication
    // looks for it.
    await expect(page.getByRole('dialog')).toContainText('In attesa');
    await giulia.acceptApplication('Ciao Pietro, quando passi in laboratorio?');
    // Closes the dialog, so that the header can be pressed.
    await page.keyboard.press('Escape');
    await expectNotice(page, 'Candidatura accettata');
    await openTab(page, 'Lavoro');
    await press(page, 'Apri candidature');
    await openEntry(page, `Apri candidatura di Ferrero Legno per ${job}`);
    await press(page, 'Apri chat');
    // The welcome text shows that this is the conversation acceptApplication started.
    await expect(page.getByRole('log')).toContainText('quando passi in laboratorio?');
    await send(page, 'Domani mattina!');
    await expect(page.getByRole('log')).toContainText('Domani mattina!');
  });

  await test.step('signs the agreement and sees it in the agenda', async () => {
    const date = await giulia.recordAgreement();
    await expectNotice(page, 'Accordo da confermare');
    await openTab(page, 'Lavoro');
    await openEntry(page, /^Accordi/);
    await page.getByRole('heading', { name: 'I miei accordi' }).waitFor();
    await openEntry(page, job);
    await press(page, 'Conferma i termini');
    await press(page, 'Conferma dichiarazione');
    // Without `exact` any text that merely contains the word, in capitals or not, would do.
    await expect(page.getByRole('dialog').getByText('Attivo', { exact: true })).toBeVisible();
    await press(page, 'Chiudi');
    await openTab(page, 'Lavoro');
    await openEntry(page, /^Agenda/);
    // The date begins with year and month, as thisMonth does. For a job on the 3rd, looked at on
    // the 28th of the month before, the two differ and one press leads there. A job two months
    // away would need more than this.
    if (!date.startsWith(thisMonth())) await press(page, 'Mese successivo');
    await expect(cardOf(page, job)).toContainText('Accordo confermato.');
  });

  await test.step('gets a reference', async () => {
    await pressInHeader(page, /^Apri menu/);
    await press(page, 'Profilo & Identità');
    await openEntry(page, /^Referenze professionali/);
    await press(page, 'Chiedi una referenza');
    await page.getByRole('radio', { name: /Giulia Ferrero/ }).check();
    await press(page, 'Invia richiesta');
    // The count proves that the request has arrived, which writeReference relies on to find its
    // id.
    await expect(page.getByRole('tab', { name: 'Richieste · 1' })).toBeVisible();
    await giulia.writeReference(
      'Pietro lavora con cura, chiede quando non sa e lascia il banco più pulito di come lo trova.',
    );
    await expectNotice(page, 'Nuova referenza da approvare');
    // expectNotice has left for the notifications; this returns to the references.
    await page.goBack();
    await page.getByRole('tab', { name: 'Richieste · 1' }).click();
    // Anchored at both ends, since a plain string would also match longer names that contain the
    // word.
    await openEntry(page, /^Pubblica$/);
    // Once published, the reference counts among those received, so the number is now on the other
    // tab.
    await page.getByRole('tab', { name: 'Ricevute · 1' }).click();
    await expect(page.getByLabel('Referenza di Giulia Ferrero')).toContainText('Pubblica');
  });

  await test.step('prints a CV', async () => {
    await openTab(page, 'Profilo');
    await openTool(page, 'CV');
    // Listening starts before the press, or a quick download could be missed.
    const downloading = page.waitForEvent('download');
    await press(page, 'Genera e salva');
    // The name typed in the first step, “Pietro Gallo”, ends up in the file name with a hyphen for
    // its space.
    expect((await downloading).suggestedFilename()).toBe('CV-Pietro-Gallo.pdf');
  });
});
