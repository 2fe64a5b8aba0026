/*
 * Follows job applications and proposals between Sara and Ferrero Legno, and checks who may send
 * or answer them. The tests press through the pages, but change the database or call the backend
 * in between, so that a page acts on something already out of date. Lost replies and reloads are
 * mixed in, and the rows read at the end show that one decision was recorded once.
 */
import { send } from '../chat/conversationSteps.ts';
import { expect, loseReply, navigate, press, test, type World } from '../harness/index.ts';
import { acceptAs, applyAsSara, stand } from './applicationSteps.ts';

const procedure = 'manage_job_applications';
/**
 * Reads the rows from the database itself. Comparing the whole list with a single entry also fails
 * on a duplicate, which a page might not show.
 */
const sarasWithFerrero = (world: World) =>
  world.backend.db.all(
    'SELECT status, message FROM job_application WHERE applicant_id = ? AND job_author_id = ?',
    world.as('sara').workerId,
    world.companyOf('Ferrero Legno').context_id,
  );

test('Sara applies, Marco accepts and they chat; lost replies and reloads double nothing', {
  tag: '@sparing',
}, async ({ world }) => {
  const path = `/ProfiloAzienda?companyId=${world.companyOf('Ferrero Legno').context_id}`;
  const sara = await world.visit({ as: 'sara', path });
  // Also needed after the reload, when the tab and the job have to be opened again.
  async function openJob() {
    await sara.getByRole('tab', { name: 'Annunci' }).click();
    await sara.getByRole('article', { name: stand }).getByRole('button').first().click();
  }
  await openJob();
  await sara.getByLabel('Messaggio facoltativo').fill('Sono libera in quei giorni.');
  // The company edits the job that she has open.
  const edit = "UPDATE job_request SET revision = 2, location = 'Torino, Oval' WHERE title = ?";
  // Sara's page still holds revision 1, so her first sending is turned down and she is asked to
  // update. She sees the new place before she can send again. The message is typed only once, yet
  // must reach the stored row.
  world.backend.db.run(edit, stand);
  await press(sara, 'Invia candidatura');
  await press(sara, 'Aggiorna disponibilità');
  await expect(sara.getByText('Torino, Oval')).toBeVisible();
  await expect(sara.getByRole('button', { name: 'Invia candidatura' })).toBeVisible();
  await loseReply(sara, procedure);
  await press(sara, 'Invia candidatura');
  await expect(sara.getByText('Risposta non ricevuta.')).toBeVisible();
  // The application has arrived, but Sara has not heard so. After the reload the page must still
  // know of the unanswered command and offer to send the same one, not a new application.
  await sara.reload();
  await openJob();
  await press(sara, 'Verifica lo stesso invio');
  await press(sara, 'Apri candidatura');
  await expect(sara.getByText('La proposta è stata inviata.')).toBeVisible();

  const marco = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Candidature' });
  const openApplication = () => press(marco, `Apri candidatura di Sara Conti per ${stand}`);
  await openApplication();
  await expect(marco.getByText('Sono libera in quei giorni.')).toBeVisible();
  // The same holds for Marco's answer: the reload falls between the lost reply and the second
  // sending.
  await loseReply(marco, procedure);
  await press(marco, 'Accetta');
  await press(marco, 'Conferma');
  await expect(marco.getByText('Risposta non ricevuta.')).toBeVisible();
  await marco.reload();
  await openApplication();
  await press(marco, 'Verifica la stessa risposta');
  await press(marco, 'Apri chat');
  await send(marco, 'Ci vediamo in fiera alle otto.');
  await expect(marco.getByRole('log').getByText('Ci vediamo in fiera alle otto.')).toBeVisible();

  await sara.getByTitle('Torna alle candidature').click();
  await press(sara, `Apri candidatura di Ferrero Legno per ${stand}`);
  await press(sara, 'Apri chat');
  await expect(sara.getByRole('log').getByText('Ci vediamo in fiera alle otto.')).toBeVisible();
  expect(sarasWithFerrero(world)).toEqual([
    { status: 'accettata', message: 'Sono libera in quei giorni.' },
  ]);
});

test('the company offers a job on Sara’s page, and she refuses it', { tag: '@sparing' }, async ({
  world,
}) => {
  const profile = `/ProfiloLavoratore?workerId=${world.as('sara').workerId}`;
  const giulia = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: profile });
  await press(giulia, 'Proponi Flash');
  // A closed job is listed but cannot be offered.
  await expect(giulia.getByRole('button', { name: /Inventario.*Chiuso/ })).toBeDisabled();
  await giulia.getByRole('button', { name: stand }).click();
  await giulia.getByLabel('Messaggio facoltativo').fill('Ci daresti una mano?');
  await loseReply(giulia, procedure);
  await press(giulia, 'Invia proposta');
  await press(giulia, 'Verifica lo stesso invio');
  await press(giulia, 'Apri proposta');
  await expect(giulia.getByText('Destinatario della proposta')).toBeVisible();

  const sara = await world.visit({ as: 'sara', path: '/Lavoro' });
  await press(sara, 'Apri candidature');
  await press(sara, 'Ricevute');
  await press(sara, `Apri proposta di lavoro di Ferrero Legno per ${stand}`);
  await press(sara, 'Visualizza profilo completo');
  await expect(sara).toHaveURL(/ProfiloAzienda/);
  // Back from the profile, she must find the same proposal, still open for her answer.
  await sara.goBack();
  await press(sara, 'Rifiuta');
  await press(sara, 'Conferma');
  await expect(sara.getByText('Questa proposta non è stata accolta.')).toBeVisible();
  expect(sarasWithFerrero(world)).toEqual([
    { status: 'rifiutata', message: 'Ci daresti una mano?' },
  ]);
  await sara.getByTitle('Torna alle candidature').click();
  const received = sara.getByRole('button', { name: 'Ricevute' });
  // The list comes back with the filter she had chosen, and the last step back leads to the page
  // where she started, not to the profile seen on the way.
  await expect(received).toHaveAttribute('aria-pressed', 'true');
  await press(sara, 'Torna alla schermata precedente');
  await expect(sara).toHaveURL(/\/Lavoro$/);
});

test('the second of two recruiters learns of the first answer; without his role none passes', async ({
  world,
}) => {
  const id = await applyAsSara(world);
  const marco = await world.visit({
    as: 'marco',
    company: 'Ferrero Legno',
    path: `/Candidature?application_id=${id}`,
  });
  await press(marco, 'Rifiuta');
  // Giulia accepts between Marco's two presses, so his confirmation rests on a revision that has
  // passed. The first answer stands, and he is shown it once he updates.
  await acceptAs(world, 'giulia', id);
  await press(marco, 'Conferma');
  await press(marco, 'Aggiorna candidatura');
  await expect(marco.getByText('La proposta è stata accolta.')).toBeVisible();

  const { db } = world.backend;
  // Only an undecided application matches, so running the query again at the end shows whether an
  // answer got through.
  const waiting =
    "SELECT id FROM job_application WHERE message LIKE '%due rifugi%' AND decided_at IS NULL";
  await navigate(marco, `/Candidature?application_id=${db.get<{ id: string }>(waiting)!.id}`);
  await press(marco, 'Accetta');
  // The role is taken away after the page has offered the answer, so the refusal has to come when
  // he confirms.
  db.run("UPDATE company_member SET role = 'viewer' WHERE role = 'recruiter'");
  await press(marco, 'Conferma');
  await expect(marco.getByText('Impossibile leggere le candidature.')).toBeVisible();
  expect(db.get(waiting)).toBeDefined();
});

test('Giulia neither applies to her company’s work nor proposes it to herself', async ({
  world,
}) => {
  // Without a company she visits as a private person, looking at a job of the company she also
  // acts for.
  const page = await world.visit({ as: 'giulia', path: '/Esplora' });
  await page
    .getByRole('article', { name: stand })
    .getByRole('button', { name: 'Dettagli' })
    .click();
  await expect(page.getByText('Non puoi inviare una proposta a questo annuncio')).toBeVisible();
  // This check comes after the explanation is visible, since a button also counts as hidden while
  // the page is loading.
  await expect(page.getByRole('button', { name: 'Invia candidatura' })).toBeHidden();

  const company = await world.visit({
    as: 'giulia',
    company: 'Ferrero Legno',
    path: `/ProfiloLavoratore?workerId=${world.as('giulia').workerId}`,
  });
  await expect(company.getByRole('heading', { name: 'Giulia Ferrero' }).first()).toBeVisible();
  // A count of zero would hold at once on a half-loaded page, so the page has to settle first.
  await world.settle();
  await expect(company.getByRole('button', { name: /^Proponi/ })).toHaveCount(0);
});
