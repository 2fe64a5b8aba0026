/*
 * Takes work agreements from an accepted application to the final receipt of the money, with the
 * worker and the company in separate pages. Some steps are pressed in the browser, others come
 * through `take`, as if from another device, to see how an open page copes with a change it did
 * not make. Most browser commands go through `sendTwice`, so a lost reply must not count a step
 * double. Tests that need work already under way call `letStandBegin` before Sara applies.
 */
import {
  expect,
  loseReply,
  navigate,
  type Page,
  press,
  setHidden,
  test,
  untilKept,
} from '../harness/index.ts';
import {
  chooseFlashConditions,
  describeJob,
  field,
  inDays,
  jobCard,
} from '../job-publication/steps.ts';
import { draftForSara } from './agreementSteps.ts';
import { acceptAs, applyAsSara, letStandBegin, stand } from './applicationSteps.ts';

const sheet = (page: Page) => page.getByRole('dialog', { name: 'Scheda d’incarico', exact: true });
/**
 * A row is told apart by the other party's name, so Sara looks for the company and Giulia for
 * Sara.
 */
const openRow = (page: Page, other: string) =>
  page.getByRole('button', { name: stand }).filter({ hasText: other }).click();

/** Its reply is lost, so the same command goes out twice. */
async function sendTwice(page: Page, button: string, status: string) {
  await expect(page.getByRole('button', { name: button })).toBeEnabled();
  // The loss is set up before the press, so that it strikes the reply to this very command. The
  // page then offers to send it again, and the status expected below must come out of that second
  // sending.
  await loseReply(page, 'manage_work_agreements');
  await press(page, button);
  await press(page, 'Verifica lo stesso invio');
  await expect(sheet(page).getByText(status, { exact: true })).toBeVisible();
}

test('Giulia records the agreement, and both take it to its end and print it', async ({
  world,
}) => {
  // The work has to have begun, or Sara would not be offered the button that declares it
  // concluded.
  letStandBegin(world);
  const id = await applyAsSara(world);
  const giulia = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Accordi' });
  await giulia.getByText('Contestato').waitFor();
  await press(giulia, 'Crea da candidatura accettata');
  await giulia.getByRole('button', { name: stand }).waitFor();
  // The page is parked while she accepts, and must not go on offering the old choice.
  await navigate(giulia, `/Candidature?application_id=${id}`);
  await press(giulia, 'Accetta');
  await press(giulia, 'Conferma');
  await expect(giulia.getByText('La proposta è stata accolta.')).toBeVisible();
  await navigate(giulia, '/Accordi');
  await openRow(giulia, 'Sara Conti');
  // The amount is left as the form proposes it: 24.5 hours at 12,50 € give the 306,25 € that the
  // printed sheet must show.
  await giulia.getByLabel('Ore totali concordate').fill('24,5');
  await giulia.getByRole('checkbox').check();
  await sendTwice(giulia, 'Crea scheda condivisa', 'Conferma del lavoratore');
  await press(giulia, 'Chiudi');

  const sara = await world.visit({ as: 'sara', path: '/Accordi' });
  // Each entry names who acts, the button pressed and the status that the same page reads
  // afterwards. The order is the life of the agreement: each step is offered only once the one
  // before is recorded. Both pages stay open throughout, so each must pick up what the other did.
  for (const [page, action, status] of [
    [sara, 'Conferma i termini', 'Attivo'],
    [sara, 'Dichiara lavoro concluso', 'Conclusione da confermare'],
    [giulia, 'Conferma lavoro concluso', 'Pagamento da dichiarare'],
    [giulia, 'Dichiara pagamento eseguito', 'Ricezione da confermare'],
    [sara, 'Conferma somma ricevuta', 'Concluso'],
  ] as const) {
    await openRow(page, page === sara ? 'Ferrero Legno' : 'Sara Conti');
    await press(page, action);
    // Only this step asks for more than a confirmation: without a reference the button stays
    // disabled, and `sendTwice` would wait for it in vain.
    if (action === 'Dichiara pagamento eseguito') {
      await expect(page.getByRole('button', { name: 'Conferma dichiarazione' })).toBeDisabled();
      await page.getByLabel('Riferimento del pagamento').fill('Saldo fiera');
    }
    await sendTwice(page, 'Conferma dichiarazione', status);
    // The sheet is closed because the page's next turn starts from the list again.
    await press(page, 'Chiudi');
  }

  await openRow(sara, 'Ferrero Legno');
  // The creation and the five steps of the loop make six entries, although each command was sent
  // twice.
  await expect(sheet(sara).getByRole('listitem')).toHaveCount(6);
  await sara.getByText('Versione della scheda e copia').click();
  await expect(sara.getByRole('button', { name: 'Stampa o salva PDF' })).toBeEnabled();
  // Under print media the sum and the payment must remain, while buttons and main headings
  // disappear from the paper.
  await sara.emulateMedia({ media: 'print' });
  await expect(sara.getByText('306,25 €')).toBeVisible();
  await expect(sara.getByText('Riferimento dichiarato: Saldo fiera · Bonifico')).toBeVisible();
  await expect(sara.locator('button:visible, h1:visible')).toHaveCount(0);
});

test('Sara, left by the company that owes her money, records that it came', async ({ world }) => {
  letStandBegin(world);
  const { take } = await draftForSara(world);
  // Sara has confirmed the terms and nothing more: neither the end of the work nor a payment has
  // been declared when the company closes.
  await take('sara', 'confirm_terms');
  const sara = await world.visit({ as: 'sara', path: '/Notifiche' });
  // The company closes while Sara's page is already open on her notifications.
  await world.as('giulia').call('manage_company_lifecycle', {
    ...{ action: 'close', company_id: world.companyOf('Ferrero Legno').context_id },
    confirmation: 'CLOSE_COMPANY',
    ...{ operation_id: crypto.randomUUID(), expected_revision: 1 },
  });
  await sara.getByText('Compenso da verificare').click();
  await expect(sara.getByText('Chi ti ha affidato il lavoro ha lasciato')).toBeVisible();
  await press(sara, 'Conferma somma ricevuta');
  await expect(sara.getByText('Confermi di aver ricevuto la somma?')).toBeVisible();
  // With nobody left to declare the payment, her word alone takes the agreement straight to its
  // end.
  await sendTwice(sara, 'Conferma dichiarazione', 'Concluso');
});

test('Sara refuses wrong terms, and Giulia sets them right', async ({ world }) => {
  await acceptAs(world, 'giulia', await applyAsSara(world));
  const giulia = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Accordi' });
  await press(giulia, 'Crea da candidatura accettata');
  await openRow(giulia, 'Sara Conti');
  // Locators look the element up at each use, so these three also serve when the form opens again
  // for the correction.
  const hours = giulia.getByLabel('Ore totali concordate');
  const amount = giulia.getByLabel('Importo per l’unità');
  const create = giulia.getByRole('button', { name: 'Crea scheda condivisa' });
  await hours.fill('2');
  await giulia.getByRole('checkbox').check();
  // 1,25 € is below the 12,50 € of the job. Hours and checkbox are already filled in, so the
  // amount is what keeps the button disabled.
  await amount.fill('1,25');
  await expect(giulia.getByText('Meno del minimo dell’annuncio, 12,50 €')).toBeVisible();
  await expect(create).toBeDisabled();
  await amount.fill('12,50');
  await create.click();
  // Two hours at 12,50 € make 25,00 €.
  await expect(sheet(giulia).getByText('25,00 €', { exact: true })).toBeVisible();
  await press(giulia, 'Chiudi');

  const sara = await world.visit({ as: 'sara', path: '/Accordi' });
  await openRow(sara, 'Ferrero Legno');
  await press(sara, 'Segnala una contestazione');
  await press(sara, 'Conferma dichiarazione');
  await expect(sheet(sara).getByText('Hai contestato i termini.')).toBeVisible();
  await press(sara, 'Chiudi');

  await openRow(giulia, 'Sara Conti');
  await press(giulia, 'Correggi i termini');
  // The correction starts from the disputed terms, so only the hours change: 24 at the 12,50 €
  // kept from before make 300,00 €. The checkbox has to be ticked anew.
  await expect(hours).toHaveValue('2');
  await hours.fill('24');
  await giulia.getByRole('checkbox').check();
  await sendTwice(giulia, 'Crea scheda condivisa', 'Conferma del lavoratore');

  await openRow(sara, 'Ferrero Legno');
  await expect(sheet(sara).getByText('300,00 €')).toBeVisible();
  await press(sara, 'Conferma i termini');
  await sendTwice(sara, 'Conferma dichiarazione', 'Attivo');

  // The work lies ahead: it can be disputed, but nobody declares it concluded.
  await expect(sara.getByText('Potrai dichiarare concluso il lavoro')).toBeVisible();
  await expect(sara.getByRole('button', { name: 'Dichiara lavoro concluso' })).toBeHidden();
  await press(sara, 'Segnala una contestazione');
  await sendTwice(sara, 'Conferma dichiarazione', 'Contestato');
  // Her sheet has been open since she sent the correction. She opens it again from the list after
  // Sara's dispute, and can declare the payment although the agreement is disputed.
  await press(giulia, 'Chiudi');
  await openRow(giulia, 'Sara Conti');
  await press(giulia, 'Dichiara pagamento eseguito');
  const reference = giulia.getByLabel('Riferimento del pagamento');
  // The reload below would lose an entry not yet kept, so the fill runs inside `untilKept`.
  await untilKept(giulia, undefined, () => reference.fill('Saldo fiera'));
  // The phone ended the application while she looked something up at her bank's.
  await giulia.reload();
  await openRow(giulia, 'Sara Conti');
  await press(giulia, 'Dichiara pagamento eseguito');
  await expect(reference).toHaveValue('Saldo fiera');
  await sendTwice(giulia, 'Conferma dichiarazione', 'Ricezione da confermare');
});

test('the steps of a colleague and of the worker show by themselves, and nobody pays twice', async ({
  world,
}) => {
  letStandBegin(world);
  const { take } = await draftForSara(world);
  await take('sara', 'confirm_terms');
  await take('sara', 'request_completion');
  const visit = { as: 'giulia', company: 'Ferrero Legno', path: '/Accordi' };
  const giulia = await world.visit(visit);
  // The second page of the same person has its sockets blocked and is hidden below, so it hears
  // nothing of the coming steps until it is shown again.
  const away = await world.visit({ ...visit, blockSockets: true });
  for (const page of [giulia, away]) await openRow(page, 'Sara Conti');
  await world.settle();
  await setHidden(away);

  // Marco acts for the same company. Giulia's open sheet must move on without a press of hers.
  await take('marco', 'confirm_completion');
  await expect(sheet(giulia).getByText('Pagamento da dichiarare')).toBeVisible();
  await press(giulia, 'Dichiara pagamento eseguito');
  const reference = giulia.getByLabel('Riferimento del pagamento');
  await reference.fill('Saldo fiera');

  // Marco declares the payment while Giulia is still filling in the same declaration. Her page
  // warns her and keeps what she typed; only "Aggiorna accordo" brings in his reference and takes
  // her form away, so she cannot declare a second payment.
  await take('marco', 'report_payment', {
    payment_method: 'bank_transfer',
    payment_reference: 'CRO 4711',
  });
  await expect(giulia.getByText('L’accordo è cambiato mentre lo leggevi.')).toBeVisible();
  await expect(reference).toHaveValue('Saldo fiera');
  await press(giulia, 'Aggiorna accordo');
  await expect(giulia.getByText('Riferimento dichiarato: CRO 4711')).toBeVisible();
  await expect(reference).toBeHidden();

  await take('sara', 'confirm_payment');
  // The second page has missed three steps: the confirmed completion, the payment and its receipt.
  // Once visible it must show the last status, both in the sheet and in the row behind it.
  for (const page of [giulia, away]) {
    await setHidden(page, false);
    await expect(sheet(page).getByText('Concluso', { exact: true })).toBeVisible();
    await press(page, 'Chiudi');
    const row = page.getByRole('button', { name: stand }).filter({ hasText: 'Sara Conti' });
    await expect(row).toContainText('Concluso');
  }
});

test('Sara hears that the terms which she reads have changed before she confirms them', async ({
  world,
}) => {
  const { take, draft } = await draftForSara(world);
  const sara = await world.visit({ as: 'sara', path: '/Accordi', blockSockets: true });
  await openRow(sara, 'Ferrero Legno');
  await expect(sheet(sara).getByText('100,00 €')).toBeVisible();
  // Hidden and without sockets, the page goes on showing the terms of eight hours.
  await setHidden(sara);
  // The dispute comes before the new draft, which puts four hours in place of eight.
  await take('sara', 'dispute');
  await draft(4);
  await setHidden(sara, false);
  await expect(sara.getByText('L’accordo è cambiato mentre lo leggevi.')).toBeVisible();
  // The old 100,00 € stays in view beside the warning until Sara asks for the update. What she
  // then confirms is the 50,00 € she has read.
  await expect(sheet(sara).getByText('100,00 €')).toBeVisible();
  await press(sara, 'Aggiorna accordo');
  await expect(sheet(sara).getByText('50,00 €')).toBeVisible();
  await press(sara, 'Conferma i termini');
  await sendTwice(sara, 'Conferma dichiarazione', 'Attivo');
});

test('one night between two dates reads as two shifts, until the agreement names its sum', async ({
  world,
}) => {
  const title = 'Camerieri per San Silvestro';
  const sara = await world.visit({ as: 'sara', path: '/NuovaRichiesta' });
  await describeJob(sara, title);
  await sara.getByRole('button', { name: 'Più giorni' }).click();
  // `describeJob` set the first day ten days ahead, so day eleven makes two dates and therefore
  // two shifts.
  await field(sara, 'date_end').fill(inDays(11));
  await expect(sara.getByText('2 turni, uno per ogni giorno.', { exact: true })).toBeVisible();
  // From 20:00 to 04:00 each shift crosses midnight, so two dates mean two nights. Someone who
  // meant a single night is told to choose one day.
  await field(sara, 'time_start').fill('20:00');
  await field(sara, 'time_end').fill('04:00');
  await expect(sara.getByText('Per una sola notte scegli «Un giorno».')).toBeVisible();
  await press(sara, 'Continua');
  await chooseFlashConditions(sara);
  await sara.getByRole('radio', { name: 'Ogni giorno' }).check();
  // This replaces the 14.5 that `chooseFlashConditions` entered, now that the pay is by the day.
  await field(sara, 'compensation_min').fill('120');
  await press(sara, 'Continua');
  await expect(sara.getByRole('article', { name: 'Anteprima' })).toContainText('2 turni');
  await press(sara, 'Pubblica annuncio');
  await expect(jobCard(sara, title)).toContainText('2 turni · 20:00–04:00');

  const luca = await world.visit({ as: 'luca', path: '/Esplora' });
  await luca.getByLabel('Cosa cerchi?').fill(title);
  await press(luca, 'Cerca annunci');
  await jobCard(luca, title).getByRole('button').click();
  await expect(luca.getByRole('dialog')).toContainText('2 turni');
  await press(luca, 'Invia candidatura');
  await press(luca, 'Apri candidatura');
  await expect(luca.getByRole('dialog')).toContainText('2 turni');

  await navigate(sara, '/Candidature');
  await sara.getByRole('button', { name: title }).click();
  await press(sara, 'Accetta');
  await press(sara, 'Conferma');
  await expect(sara.getByText('La proposta è stata accolta.')).toBeVisible();
  await navigate(sara, '/Accordi');
  await press(sara, 'Crea da candidatura accettata');
  await sara.getByRole('button', { name: title }).click();
  const sum = sara.getByRole('definition');
  // The two definitions are the number of shifts and the sum: 2 × 120 = 240, and with 130 agreed 2
  // × 130 = 260.
  await expect(sum).toHaveText(['2', '240,00 €']);
  await sara.getByLabel('Importo per l’unità').fill('130');
  await expect(sum).toHaveText(['2', '260,00 €']);
  await sara.getByRole('checkbox').check();
  await press(sara, 'Crea scheda condivisa');
  await expect(sheet(sara).getByText('260,00 €')).toBeVisible();
});
