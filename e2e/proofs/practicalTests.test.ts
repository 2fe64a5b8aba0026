/*
 * A practical test is followed from a company's proposal through the worker's consent, delivery
 * and human assessment to a verified skill on the profile. Other cases close the company midway,
 * open the tests to a viewer, or start from the Radar, whose own consent is checked last. Some
 * tests prepare their state through direct backend calls or SQL and use pages just for the part
 * under test; longer ones keep both sides open and wait for each other's changes.
 */
import notifications from '#local/channels/notifications.ts';
import {
  dropCall,
  expect,
  navigate,
  nextReply,
  type Page,
  press,
  recordCalls,
  restart,
  test,
  untilKept,
} from '../harness/index.ts';
import { button, disturb } from './steps.ts';

const procedure = 'manage_practical_test_result';
const title = 'Sfoglia per cento';

test('a proposal without an answer waits while the dialog is closed, and makes one test, which ends as a verified skill', async ({
  world,
}) => {
  test.slow();
  const marco = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/@saraconti' });
  await press(marco, 'Proponi una prova');
  await marco.getByLabel('Competenza della prova').fill('Pasta fresca');
  await marco.getByLabel('Titolo della prova').fill(title);
  await marco.getByLabel('Obiettivo della prova').fill('Organizzare la linea.');
  await marco.getByLabel('Istruzioni della prova').fill('Indica dosi e tempi.');
  await marco.getByLabel('Uso commerciale della prova').selectOption('Proposto con compenso');
  // The decimal comma is accepted and one decimal is enough: '80,5' comes back to Sara as 80,50 €.
  await marco.getByLabel('Compenso proposto in euro').fill('80,5');
  // One proposal gets no answer, so the page cannot tell whether it was accepted and has to keep
  // it as waiting.
  await dropCall(marco, procedure, { only: '"propose"', times: 1 });
  await press(marco, 'Proponi prova');
  await expect(marco.getByText('attende conferma')).toBeVisible();
  await press(marco, 'Chiudi prove pratiche');
  await press(marco, 'Proponi una prova');
  // Checking again must settle the same proposal and not make a second one: the form is emptied
  // and exactly one article bears the title.
  await press(marco, 'Verifica invio della proposta');
  await expect(marco.getByLabel('Titolo della prova')).toHaveValue('');
  await expect(marco.getByRole('article', { name: title })).toHaveCount(1);

  const sara = await world.visit({ as: 'sara', path: '/Notifiche' });
  await sara.getByText('Nuova proposta di prova pratica').click();
  await press(sara, 'Accetta anche l’uso commerciale per 80,50 €');
  const answer = sara.getByLabel(`Consegna ${title}`);
  await answer.fill('Dieci chili di farina e cento uova, in tre turni.');
  // Waiting for this reply before looking at the field proves that a rereading does not overwrite
  // an unsent delivery.
  const reread = nextReply(sara, procedure);
  await disturb(world, 'sara');
  await reread;
  await expect(answer).toHaveValue(/Dieci chili/);
  await press(sara, 'Invia consegna');

  await marco.getByLabel(`Valutazione ${title}`).fill('Dosi giuste, tempi realistici.');
  // The written assessment alone is not enough; confirmation stays closed until the human review
  // is ticked.
  await expect(button(marco, 'Conferma valutazione')).toBeDisabled();
  await marco.getByLabel('Confermo la revisione umana della consegna').check();
  await press(marco, 'Conferma valutazione');
  await expect(sara.getByText('Revisione umana: Dimostrata')).toBeVisible();
  await press(marco, 'Chiudi prove pratiche');
  await press(sara, 'Chiudi prove pratiche');

  await navigate(sara, '/ProfiloLavoratore');
  await press(sara, 'Prove');
  await press(sara, 'Prove pratiche verificate');
  await press(sara, 'Salva nuovo collegamento');
  await expect(sara.getByText('Verifica indipendente della fonte disponibile')).toBeVisible();
  // A saved link does not yet show the skill as verified to others. The loop below makes public
  // first the test's consents, then the link; after both the mark appears, and removing the link
  // takes it away.
  await expect(marco.getByText('Verificata · 1 prova')).toBeHidden();
  for (const label of ['consensi della prova', 'collegamento Prova pratica']) {
    const visibility = sara.getByLabel(`Visibilità ${label}`);
    await visibility.selectOption('Pubblico');
    // Somebody likes a post of hers, which must not undo the choice before it is saved.
    const reread = nextReply(sara, 'manage_skill_evidence');
    world.backend.command(({ hint }) => hint(notifications, world.as('sara').workerId));
    await reread;
    await press(sara, `Salva ${label}`);
    // The button being enabled again marks the end of the save, so the value read next is the one
    // that outlasted it.
    await expect(button(sara, `Salva ${label}`)).toBeEnabled();
    await expect(visibility).toHaveValue('public');
  }
  await expect(marco.getByText('Verificata · 1 prova')).toBeVisible();
  await press(sara, 'Rimuovi collegamento Prova pratica');
  await expect(marco.getByText('Verificata · 1 prova')).toBeHidden();
});

test('whoever writes an accepted test while its company closes is told, and keeps the words', async ({
  world,
}) => {
  const { acting } = world.as('sara');
  const manage = (who: string, command: object) =>
    world.as(who).call<{ item: { id: string } }>(procedure, command);
  // The proposal is made by direct call, for the company's context and addressed to Sara's. Its
  // answer supplies the id that the later command and the page's path need.
  const { item } = await manage('marco', {
    ...world.companyOf('Ferrero Legno'),
    ...{ action: 'propose', worker_context_id: acting.context_id, request_id: crypto.randomUUID() },
    ...{ title, skill_name: 'Pasta fresca', objective: 'Una sfoglia', instructions: 'Descrivila' },
    ...{ expected_duration_minutes: 30, commercial_use_policy: 'prohibited' },
  });
  // A fresh proposal stands at revision 1, and the response must name the revision it answers.
  const onTest = { ...acting, practical_test_id: item.id, expected_revision: 1 };
  await manage('sara', {
    ...{ ...onTest, action: 'respond', accepted: true, commercial_use_consent: false },
  });
  const path = `/ProvePratiche?practical_test_id=${item.id}`;
  const first = await world.visit({ as: 'sara', path });
  const words = 'Dieci chili di farina.';
  const answer = (page: Page) => page.getByLabel(`Consegna ${title}`);
  // The draft must really be kept before the company closes, since it is looked for again after a
  // restart.
  await untilKept(first, undefined, () => answer(first).fill(words));

  const giulia = await world.visit({ as: 'giulia', path: '/Impostazioni?group=company' });
  await press(giulia, 'Metti in pausa');
  // A pause merely postpones the delivery, and the page says so; closing the company ends the test
  // for good.
  await expect(first.getByText('potrai inviare la consegna quando riprende')).toBeVisible();
  await expect(button(first, 'Invia consegna')).toBeDisabled();
  await press(giulia, 'Chiudi l’azienda');
  await expect(giulia.getByText('prove pratiche già accettate')).toBeVisible();
  await giulia.getByLabel('Scrivi CHIUDI').fill('CHIUDI');
  await press(giulia, 'Conferma chiusura dell’azienda');
  await expect(first.getByText('L’azienda ha chiuso')).toBeVisible();
  await expect(answer(first)).toHaveValue(words);

  // From here the restarted page replaces the first one, so the answer is looked up on it.
  const page = await restart(first, '/Notifiche');
  await expect(page.getByText('Prova pratica interrotta')).toBeVisible();
  await page.goto(path);
  await expect(answer(page)).toHaveValue(words);
  await expect(button(page, 'Invia consegna')).toBeDisabled();
  // The field remained just for the sake of the kept words: once emptied it goes away, while the
  // explanation stays.
  await answer(page).clear();
  await expect(answer(page)).toBeHidden();
  await expect(page.getByText('L’azienda ha chiuso')).toBeVisible();
});

test('a company’s viewer reads its tests and its consent, and can change neither', async ({
  world,
}) => {
  // Verified tests are put back to awaiting assessment, the state in which Marco was offered a
  // button. Without this, finding no buttons on the card would prove little.
  world.backend.db.run(
    "UPDATE proof_practical_test SET status = 'submitted' WHERE status = 'verified'",
  );
  const irina = await world.visit({
    as: 'irina',
    company: 'Ferrero Legno',
    path: '/GestioneAzienda',
  });
  await press(irina, 'Prove pratiche');
  await expect(irina.getByRole('dialog')).toContainText('Accesso in sola lettura.');
  const card = irina.getByRole('article', { name: 'Il colore del rovere' });
  // The status is awaited first, so the count of zero is taken on a card that has loaded.
  await expect(card).toContainText('Da valutare');
  await expect(card.getByRole('button')).toHaveCount(0);
  await press(irina, 'Chiudi prove pratiche');

  await navigate(irina, '/Impostazioni?group=profile&section=radar');
  await expect(irina.getByLabel('Identità nei segnali')).toBeDisabled();
  await expect(button(irina, 'Salva preferenze Radar')).toHaveCount(0);
});

test('the Radar opens a test for its talent and the chosen opportunity', async ({ world }) => {
  const marco = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/CompanyRadar' });
  // The opportunity is chosen before the talent, so that the proposal form has an advert to link.
  await press(marco, 'Annuncio · Falegname per arredi su misura');
  await expect(marco.getByText('Confronto selezionato: Falegname')).toBeVisible();
  await press(marco, 'Apri talento: Luca Gattuso');
  await press(marco, 'Proponi o rivedi una prova pratica');
  // The same words fill all four fields, so the title is also the name by which Marco's article is
  // found at the end.
  for (const field of ['Competenza', 'Titolo', 'Obiettivo', 'Istruzioni']) {
    await marco.getByLabel(`${field} della prova`).fill('Foto di bottega');
  }
  await marco.getByLabel('Collega l’annuncio').check();
  await press(marco, 'Proponi prova');
  await expect(marco.getByLabel('Opportunità della prova')).toContainText('Annuncio collegato');

  const luca = await world.visit({ as: 'luca', path: '/Notifiche' });
  await luca.getByText('Nuova proposta di prova pratica').first().click();
  await press(luca, 'Accetta senza uso commerciale');
  await expect(marco.getByRole('article', { name: 'Foto di bottega' })).toContainText('Accettata');
});

test('the Radar is not activated without the identity, nor by a draft', async ({ world }) => {
  const path = '/Impostazioni?group=profile&section=radar';
  const page = await world.visit({ as: 'davide', path });
  const participation = page.getByLabel('Partecipazione');
  await participation.selectOption('active');
  // Recording begins before the press, so the empty list proves that the missing consent was
  // caught in the page.
  const sent = recordCalls(page, 'manage_radar_preferences');
  await press(page, 'Salva preferenze Radar');
  await expect(page.getByText('Per attivare il Radar, consenti esplicitamente')).toBeVisible();
  expect(sent).toEqual([]);

  await navigate(page, '/Impostazioni?group=support');
  await expect(participation).toBeHidden();
  await navigate(page, '/Aiuto');
  await expect(page.getByRole('heading', { name: 'Aiuto' })).toBeVisible();
  await navigate(page, path);
  await expect(page.getByText('Le nuove scelte di consenso vanno confermate qui')).toBeVisible();
  // Leaving the settings drops the unsaved activation: the choice is back at 'off', and the notice
  // asks for consent to be confirmed here.
  await expect(participation).toHaveValue('off');

  await participation.selectOption('active');
  await page.getByLabel('Matching: Identità').check();
  await press(page, 'Salva preferenze Radar');
  await expect(page.getByText('Preferenze Radar salvate.')).toBeVisible();
  // One entry in the history shows that neither the refused attempt nor the abandoned draft was
  // recorded as consent.
  await expect(page.getByText('Cronologia consenso (1)')).toBeVisible();
});
