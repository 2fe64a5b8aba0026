/*
 * These tests cover the company's Radar from search to signal, selection and saved searches,
 * together with what the talent gets to see. The company's page is opened through `openRadar`, and
 * the other side acts either in a page of its own or by direct calls to the backend, which change
 * things behind the open page. Much of it turns on a page that holds old data or an unknown
 * outcome: it has to read again and must neither repeat a command nor show someone who has
 * withdrawn.
 */
import type { Page } from '@playwright/test';
import {
  expect,
  loseReply,
  navigate,
  press,
  recordCalls,
  test,
  type World,
} from '../harness/index.ts';

/**
 * Opens the page as Marco unless told otherwise; the wishes are spread last and go to `visit` as
 * they are.
 */
const openRadar = (world: World, as = 'marco', wishes: { blockSockets?: boolean } = {}) =>
  world.visit({ as, company: 'Ferrero Legno', path: '/CompanyRadar', ...wishes });

async function openSignalNotice(page: Page): Promise<void> {
  await page.getByRole('button', { name: /Notifiche/ }).click();
  await page.getByText('Nuovo segnale Radar').click();
}

test('a company finds a talent, compares and signals once; she answers from the notification', async ({
  world,
}) => {
  const page = await openRadar(world);
  await page.getByLabel('Cerca nei dati condivisi').fill('pasta fresca');
  await press(page, 'Cerca talenti');
  await expect(page.getByText('1 talento in questa pagina · pagina 1')).toBeVisible();
  await press(page, 'Annuncio · Falegname per arredi su misura');
  await expect(page.getByText('Confronto selezionato: Falegname')).toBeVisible();
  await press(page, 'Apri talento: Sara Conti');
  await expect(page.getByLabel('Confronto dichiarazioni')).toContainText('Condiviso: Bologna');

  await press(page, 'Invia o rivedi segnali');
  await page.getByLabel('Tipo di segnale').selectOption('Interesse diretto');
  await page.getByLabel('Collega l’annuncio').check();
  // Loses only the reply to the call that contains "send", so other calls of the same function
  // still get theirs.
  await loseReply(page, 'manage_opportunity_signals', { only: '"send"' });
  await press(page, 'Invia segnale');
  await expect(page.getByText('Esito non verificato.')).toBeVisible();
  await press(page, 'Verifica segnali');
  await press(page, 'Verifica invio precedente');
  await expect(page.getByText('Un invio precedente')).toBeHidden();
  // The signal was stored although its reply was lost, and checking the earlier sending must not
  // have made a second one.
  await expect(page.getByText('Interesse diretto · Sara Conti')).toHaveCount(1);

  const sara = await world.visit({ as: 'sara', path: '/Network' });
  await openSignalNotice(sara);
  await expect(sara.getByText('Interesse diretto · Ferrero Legno')).toBeVisible();
  await expect(sara.getByText('Annuncio collegato · Falegname')).toBeVisible();
  await press(sara, 'Accetta interesse');
  // The company's page was left open and hears of the answer without a press.
  await expect(page.getByText('Interesse accettato')).toBeVisible();
  await expect(sara.getByRole('button', { name: 'Accetta interesse' })).toBeHidden();
  await press(sara, 'Chiudi segnali');
  await expect(sara).toHaveURL(/\/Notifiche$/);
  await sara.goBack();
  // One step back from the notifications leads to the network page where she began, so the closed
  // signals must not stay in the history.
  await expect(sara).toHaveURL(/\/Network$/);
});

test('a signal is refused or ended without an answer only by whoever confirms it, and the other side hears of it', async ({
  world,
}) => {
  const sara = world.as('sara');
  // Sends as Giulia for the company, past the interface. Each call has a new request identifier,
  // so two sendings are not taken for a repeat of one.
  const send = async (signal_type: string) =>
    (
      await world.as('giulia').call<{ signal_id: string }>('manage_opportunity_signals', {
        ...world.companyOf('Ferrero Legno'),
        ...{ opportunity_scope: 'career', action: 'send', signal_type },
        ...{ talent_context_id: sara.acting.context_id, client_request_id: crypto.randomUUID() },
      })
    ).signal_id;
  const pathOf = (id: string) => `/SignalCenter?signal_id=${id}&opportunity_scope=career`;
  const question = (page: Page) => page.getByRole('alertdialog');

  const page = await world.visit({ as: 'sara', path: pathOf(await send('hiring_intent')) });
  await press(page, 'Rifiuta interesse');
  await expect(question(page)).toContainText('non potrai più accettarlo');
  // Cancelling must leave the signal open. That it can still be accepted further down proves it
  // for both questions.
  await press(page, 'Annulla');
  await press(page, 'Archivia segnale');
  await expect(question(page)).toContainText('Non potrai più accettarlo né rifiutarlo');
  await press(page, 'Annulla');
  await press(page, 'Accetta interesse');
  await expect(page.getByText('Interesse accettato')).toBeVisible();
  // Once accepted, the signal is archived without the question that came while it was still
  // waiting for an answer.
  await press(page, 'Archivia segnale');
  await expect(page.getByText('Segnale archiviato')).toBeVisible();

  await send('soft_interest');
  const radar = await openRadar(world);
  await press(radar, 'Apri segnali Radar · Carriera');
  // Picks the signal still waiting, not the accepted one to the same person, by its kind and name
  // together.
  const waiting = radar
    .getByRole('article')
    .filter({ hasText: 'Interesse riservato · Sara Conti' });
  await waiting.getByRole('button', { name: 'Archivia segnale' }).click();
  await expect(question(radar)).toContainText('Sara Conti lo saprà');
  // The button in the question has the same name as the one on the card, so the search is kept
  // within the dialog.
  await question(radar).getByRole('button', { name: 'Archivia segnale' }).click();
  await expect(waiting).toContainText('Segnale archiviato');
  await page.goto('/Notifiche');
  await expect(page.getByText('Segnale Radar chiuso')).toBeVisible();
});

test('an anonymous company stays unnamed', async ({ world }) => {
  // Sent by a direct call, since this test is about what the receiver reads and not about the
  // sending.
  const { signal_id } = await world
    .as('elena')
    .call<{ signal_id: string }>('manage_opportunity_signals', {
      ...world.companyOf('Casa Adige'),
      opportunity_scope: 'career',
      action: 'send',
      talent_context_id: world.as('sara').acting.context_id,
      signal_type: 'soft_interest',
      client_request_id: crypto.randomUUID(),
    });
  const path = `/SignalCenter?signal_id=${signal_id}&opportunity_scope=career`;
  const page = await world.visit({ as: 'sara', path });
  // Checked first, so that the missing name below is looked for on a page that has loaded the
  // signal.
  await expect(page.getByText('Interesse riservato · Azienda anonima')).toBeVisible();
  await expect(page.getByText('Casa Adige')).toBeHidden();
});

test('a note outlives stages and conflicts, stays private, and goes with the consent', async ({
  world,
}) => {
  const sara = world.as('sara');
  const ofSara = {
    ...world.companyOf('Ferrero Legno'),
    opportunity_scope: 'career',
    talent_context_id: sara.acting.context_id,
  };
  // A colleague from the same company working on the same talent. The command is spread last, so
  // it adds to the shared fields.
  const asGiulia = (command: object) =>
    world.as('giulia').call('manage_company_talent_pipeline', { ...ofSara, ...command });
  const page = await openRadar(world);
  await press(page, 'Apri talento: Sara Conti');
  await press(page, 'Apri selezione del talento');
  await press(page, 'Salva talento');
  const note = page.getByLabel('Testo della nota');
  // Typed but not saved; the change of stage that follows must leave the draft alone.
  await note.fill('Chiedere del venerdì');
  await page.getByLabel('Nuova fase').selectOption('Contattato');
  await press(page, 'Conferma fase');
  await expect(page.getByText('Fase attuale: Contattato')).toBeVisible();

  // Moves the stage behind Marco's open page, which still holds the state from before. His next
  // save is therefore refused, and after rereading his text must still be in the field.
  await asGiulia({ action: 'stage', stage: 'interviewing', expected_revision: 2 });
  await press(page, 'Salva nota');
  await expect(page.getByText('Talento, consensi o permessi non disponibili.')).toBeVisible();
  await press(page, 'Aggiorna selezione');
  await expect(note).toHaveValue('Chiedere del venerdì');

  // This time the note is stored and only the reply is lost, so the page has to keep the text and
  // the doubt about it.
  await loseReply(page, 'manage_company_talent_pipeline');
  await press(page, 'Salva nota');
  await expect(page.getByText('Risultato non confermato.')).toBeVisible();
  // Who comes back from elsewhere finds the text, and must not store it a second time.
  await press(page, 'Chiudi selezione talenti');
  await press(page, 'Chiudi');
  await navigate(page, '/Annunci');
  await expect(page.getByRole('heading', { name: 'I tuoi annunci' })).toBeVisible();
  await navigate(page, '/CompanyRadar');
  await press(page, 'Apri talento: Sara Conti');
  await press(page, 'Apri selezione del talento');
  await press(page, 'Verifica invio precedente');
  // The check finds that the note was stored: the field is emptied, and the next line counts one
  // note, not two.
  await expect(note).toHaveValue('');
  await expect(page.getByText('Solo io · Scritta da te')).toHaveCount(1);
  // An empty array matches only an empty one here, so Giulia gets none of Marco's private notes
  // although she works for the same company.
  expect(await asGiulia({ action: 'list' })).toMatchObject({ notes: [] });

  await page.getByLabel('Nuova fase').selectOption('Non prosegue');
  await page.getByRole('combobox', { name: 'Motivazione' }).selectOption('Posizione coperta');
  // A reason alone is not enough to end a selection; the button waits for the confirmation that a
  // person has done the assessment.
  await expect(page.getByRole('button', { name: 'Conferma fase' })).toBeDisabled();
  await page.getByLabel('Confermo di avere svolto').check();
  await press(page, 'Conferma fase');
  await expect(page.getByText('Decisione umana: Posizione coperta')).toBeVisible();

  await press(page, 'Chiudi selezione talenti');
  await press(page, 'Chiudi');
  // Sara withdraws through the backend while the company's list still shows her, so the next press
  // opens a talent that is no longer there.
  await sara.call('manage_radar_preferences', {
    ...sara.acting,
    action: 'update',
    participation: 'off',
  });
  await press(page, 'Apri talento: Sara Conti');
  await expect(page.getByText('Talento non più disponibile')).toBeVisible();
  await press(page, 'Chiudi');
  await expect(page.getByText('Radar non disponibile.')).toBeVisible();
  await press(page, 'Aggiorna Radar');
  await press(page, 'Apri talenti salvati');
  // Luca's entry shows that the saved talents have loaded, so the count of 0 below means that Sara
  // has gone from them, and her note with her.
  await expect(page.getByRole('button', { name: 'Luca Gattuso · Contattato' })).toBeVisible();
  await expect(page.getByText('Sara Conti')).toHaveCount(0);
});

test('another path forgets the comparison, and a paused Radar or company finds nobody', async ({
  world,
}) => {
  // A live channel that joins late would make it read once more than is counted here.
  const page = await openRadar(world, 'giulia', { blockSockets: true });
  await press(page, 'Annuncio · Falegname per arredi su misura');
  await expect(page.getByText('Confronto selezionato')).toBeVisible();
  // Begins after the comparison is shown, so only the reads caused by the change of path are
  // counted.
  const sent = recordCalls(page, 'get_company_radar_data');
  await page.getByText('Lavori Flash').click();
  await expect(page.getByText('Cuoca per eventi · Pasta fresca')).toBeVisible();
  await expect(page.getByText('Rimuovi confronto')).toBeHidden();
  expect(sent).toHaveLength(2);

  // The pause takes effect although the page does not hear so. Refreshing must show the true state
  // instead of leaving the doubt.
  await loseReply(page, 'manage_radar_preferences');
  await press(page, 'Metti in pausa');
  await expect(page.getByText('Risposta al consenso non verificata.')).toBeVisible();
  await press(page, 'Aggiorna Radar');
  await expect(page.getByText('Radar in pausa')).toBeVisible();
  await expect(page.getByText('Sara Conti')).toBeHidden();
  await press(page, 'Attiva Radar');
  await expect(page.getByText('Sara Conti')).toBeVisible();
  // The pressed button goes away with the change, so the focus has to move to the region around
  // it.
  await expect(page.getByRole('region', { name: 'Partecipazione Radar' })).toBeFocused();

  // Pauses the company itself, straight in the database. Unlike a paused Radar, this cannot be
  // undone here, so the button to activate is not offered.
  world.backend.db.run(
    "UPDATE company SET lifecycle_state = 'paused' WHERE name = 'Ferrero Legno'",
  );
  await press(page, 'Aggiorna Radar');
  await expect(page.getByText('Finché lo resta non partecipa al Radar.')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Attiva Radar' })).toBeHidden();
});

test('a saved search brings back its words and category, and no comparison', async ({ world }) => {
  const page = await openRadar(world);
  const words = page.getByLabel('Cerca nei dati condivisi');
  await words.fill('restauro');
  await press(page, 'Cerca talenti');
  await press(page, 'Salva i filtri correnti');
  await page.getByLabel('Nome ricerca').fill('Restauratori');
  await page.getByLabel('Categoria').fill('Restauro');
  await press(page, 'Salva ricerca');
  // Empties the words and picks a comparison, so that the page differs from the saved search in
  // both when it is applied.
  await words.fill('');
  await press(page, 'Cerca talenti');
  await press(page, 'Annuncio · Falegname per arredi su misura');
  await expect(page.getByText('Sara Conti')).toBeVisible();

  await press(page, 'Applica ricerca Restauratori');
  await expect(words).toHaveValue('restauro');
  await expect(page.getByText('1 talento in questa pagina')).toBeVisible();
  await expect(page.getByText('Rimuovi confronto')).toBeHidden();

  // The category has no field here, but it is seen and can be taken away.
  await words.fill('');
  // The words are gone but the category of the saved search still narrows the list; Sara comes
  // back once that is removed as well.
  await press(page, 'Cerca talenti');
  await press(page, 'Rimuovi categoria');
  await expect(page.getByText('Sara Conti')).toBeVisible();
});
