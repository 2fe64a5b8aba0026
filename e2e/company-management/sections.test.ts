/*
 * Drives the sheets of a company's management page in a browser and checks what a member sees,
 * types and saves there. `manage` or `world.visit` gives the page, and `openSection` gives the
 * sheet with a button finder bound to it; menus and confirmation questions are looked up on the
 * whole page instead. While the browser stays open, other people act on the same world through
 * `askCompany` or `world.as(...).call`, or rows are written straight into the database. A
 * disturbance such as a lost reply or a missing network has to be set up before the press that it
 * is meant to affect.
 */
import {
  expect,
  loseReply,
  type Person,
  press,
  recordCalls,
  setOffline,
  test,
  type World,
} from '../harness/index.ts';
import { askCompany } from '../company-profile/steps.ts';
import { chooseInMenu, manage, openSection } from './sectionsSteps.ts';

/** The first project of Ferrero Legno, open in its form. */
async function editProject(world: World, person: Person) {
  const page = await manage(world, person);
  const section = await openSection(page, 'Progetti', 'Progetti pubblici');
  // A button of this name belongs to a project's card, so several can match. `first()` picks the
  // one at the top; a click on several matches would be refused by Playwright.
  await section.button('Azioni progetto').first().click();
  await chooseInMenu(page, 'Modifica');
  return { page, ...section };
}

test('no letter of the Ririzud Izad is lost while requests arrive, and it is published once attested', async ({
  world,
}) => {
  const page = await manage(world, 'giulia');
  const { sheet, button } = await openSection(page, 'Ririzud Izad', 'Condizioni e impegni');
  const note = sheet.getByRole('textbox', { name: 'Informazioni finali' });
  // Besides emptying the field, `fill` leaves the focus in it. The loop types through
  // `page.keyboard`, which writes into whatever has the focus, so a refresh that stole it would
  // lose letters.
  await note.fill('');
  for (const [login, words] of Object.entries({
    sara: 'Ad agosto ',
    chiara: 'la bottega ',
    luca: 'è chiusa.',
  })) {
    // The request is sent just before the words are typed, so its arrival can fall among the
    // keystrokes. With 25 ms between keys, the 10 characters of 'Ad agosto ' take about a quarter
    // of a second. The trailing spaces join the three parts into the sentence expected below.
    await askCompany(world, login);
    await page.keyboard.type(words, { delay: 25 });
  }
  await expect(note).toHaveValue('Ad agosto la bottega è chiusa.');

  const attestation = sheet.getByLabel('Conferma prima di pubblicare');
  await attestation.check();
  // A change made after attesting makes the attestation lapse, so 'Pubblica' is disabled until the
  // box is checked again. `check()` does nothing to a box that is still checked, so the second
  // call counts only because the box was cleared.
  await button('Ibrido').click();
  await expect(button('Pubblica')).toBeDisabled();
  await attestation.check();
  await button('Pubblica').click();
  await expect(page.getByText('Ririzud Izad pubblicata.')).toBeVisible();
  // Saving a draft of something already published would take it away from visitors, hence the
  // question. Cancelling must leave it published, which the status text then shows.
  await button('Salva bozza').click();
  const hiding = page.getByRole('alertdialog', { name: 'Togliere la scheda ai visitatori?' });
  await hiding.getByRole('button', { name: 'Annulla' }).click();
  await expect(sheet.getByText('Pubblicata', { exact: true })).toBeVisible();
  await button('Sospendi pubblicazione').click();
  await expect(button('Riporta in bozza')).toBeVisible();
  // The field must hold the same text after publishing, a cancelled question and a suspension.
  await expect(note).toHaveValue('Ad agosto la bottega è chiusa.');
});

test('the first publication of the Ririzud Izad says what is missing, and where', async ({
  world,
}) => {
  // There is no WHERE clause, so the links of every company are removed. It runs before the page
  // opens, so that the sheet starts without a collective agreement.
  world.backend.db.run("UPDATE ccnl_company_link SET status = 'removed'");
  const page = await manage(world, 'nadia', 'Vigne di Sanluri');
  const { sheet, button } = await openSection(page, 'Ririzud Izad', 'Condizioni e impegni');
  // The attestation is checked on each attempt, because the choices made between attempts change
  // what was attested.
  const publish = async () => {
    await sheet.getByLabel('Conferma prima di pubblicare').check();
    await button('Pubblica').click();
  };
  await publish();
  // `toBeInViewport` asks for more than visibility: the message has to be on screen after the
  // press, not somewhere further up or down the sheet.
  await expect(sheet.getByText('Scegli almeno una modalità.')).toBeInViewport();
  await button('Ibrido').click();
  await button('Stagionale').click();
  // The text matches as a substring, so no message that begins with these words may remain,
  // whichever choice it asks for.
  await expect(sheet.getByText('Scegli almeno')).toHaveCount(0);
  await publish();
  await expect(sheet.getByText('indica il contratto collettivo')).toBeInViewport();
  // The second press on 'Stagionale' takes that choice back. With 'Freelance' in its place the
  // publication succeeds though the links are still removed, so the agreement is demanded by the
  // kind of contract and not in general.
  await button('Stagionale').click();
  await button('Freelance').click();
  await publish();
  await expect(page.getByText('Ririzud Izad pubblicata.')).toBeVisible();
});

test('a project whose reply was lost is there once, and its form survives being offline', async ({
  world,
}) => {
  const page = await manage(world, 'marco');
  const { sheet, button } = await openSection(page, 'Progetti', 'Progetti pubblici');
  await button('Aggiungi progetto').click();
  await sheet.getByLabel('Nome progetto').fill('Banco da lavoro');
  // The dot separates thousands: '1.500' is 1500, so a maximum of 500 is too low and the message
  // names 1.500. Read as one and a half, the same pair would have been accepted.
  await sheet.getByLabel('Budget min').fill('1.500');
  await sheet.getByLabel('Budget max').fill('500');
  await button('Salva progetto').click();
  await expect(sheet.getByText('Inserisci almeno 1.500')).toBeVisible();
  await sheet.getByLabel('Budget max').fill('');
  // Set up only now, after the refused attempt, so that it meets the save that is really sent. The
  // form must still end in 'Progetto salvato' and close.
  await loseReply(page, 'manage_company_projects');
  await button('Salva progetto').click();
  await expect(page.getByText('Progetto salvato')).toBeVisible();
  await expect(sheet.getByLabel('Nome progetto')).toBeHidden();
  // The locator has to match one card only. Had the save been repeated as a second project, the
  // next expectation would fail on two matches. An empty maximum is shown as a dash after the
  // range's own dash: '1.500–—'.
  const card = sheet.getByRole('article', { name: 'Banco da lavoro' });
  await expect(card).toContainText('Budget: 1.500–—');

  // Locators are resolved again at each use. `state` therefore finds nothing while the project is
  // paused, and finds the same button again once it is active.
  const state = card.getByRole('button', { name: 'Attivo', exact: true });
  const question = page.getByRole('alertdialog', { name: 'Mettere in pausa questo progetto?' });
  await state.click();
  await question.getByRole('button', { name: 'Annulla' }).click();
  // This second press also proves the cancellation: the button is found only if it still reads
  // 'Attivo'.
  await state.click();
  await question.getByRole('button', { name: 'Metti in pausa' }).click();
  const paused = card.getByRole('button', { name: 'In pausa' });
  await expect(paused).toBeVisible();

  // Of what no visitor sees, the question does not speak of them.
  await card.getByRole('button', { name: 'Pubblico' }).click();
  await expect(card.getByRole('button', { name: 'Privato' })).toBeVisible();
  // Activating again asks nothing; the question belongs to pausing alone. The next press on
  // `state` waits until the button reads 'Attivo'.
  await paused.click();
  await state.click();
  await expect(question).toBeVisible();
  await expect(question).not.toContainText('visitatori');
  await question.getByRole('button', { name: 'Metti in pausa' }).click();
  await expect(paused).toBeVisible();

  await card.getByRole('button', { name: 'Azioni progetto' }).click();
  await chooseInMenu(page, 'Elimina');
  await page.getByRole('button', { name: 'Elimina', exact: true }).click();
  await expect(card).toBeHidden();

  await button('Aggiungi progetto').click();
  await sheet.getByLabel('Nome progetto').fill('Banco da lavoro');
  // The network goes only once the form is open and filled, so that the save is what fails. Enter
  // in the name field submits the form, and the typed name must still be there afterwards.
  await setOffline(page);
  await sheet.getByLabel('Nome progetto').press('Enter');
  await expect(sheet.getByText('Sei offline.').first()).toBeVisible();
  await expect(sheet.getByLabel('Nome progetto')).toHaveValue('Banco da lavoro');
});

test('each press in a project’s menu without a network says so where it is seen', async ({
  world,
}) => {
  const page = await manage(world, 'marco');
  const { sheet } = await openSection(page, 'Progetti', 'Progetti pubblici');
  // The last card is used because reaching its menu scrolls the sheet down, away from the place of
  // the notice.
  const last = sheet.getByRole('article').last();
  await setOffline(page);
  const notice = sheet.getByText('Sei offline.');
  for (const command of ['Duplica', 'Archivia']) {
    await last.getByRole('button', { name: 'Azioni progetto' }).click();
    // Without this check the one after the command would prove little. The notice has to start out
    // of view, also in the second round, where the first command has already produced it, and then
    // be brought into view by the press.
    await expect(notice).not.toBeInViewport();
    await chooseInMenu(page, command);
    await expect(page.getByRole('menu')).toHaveCount(0);
    await expect(notice).toBeInViewport();
  }
});

test('what was typed into a project stays when somebody else deletes it', async ({ world }) => {
  const { page, sheet, button } = await editProject(world, 'giulia');
  await sheet.getByLabel('Descrizione').fill('Il sopralluogo è fatto.');
  const companyId = world.companyOf('Ferrero Legno').context_id;
  const marco = world.as('marco');
  // Marco deletes all projects of the company, so the one in Giulia's form is surely among them,
  // and the list can be expected to be empty at the end.
  for (const { id } of world.backend.db.all<{ id: string }>(
    'SELECT id FROM company_project WHERE company_id = ?',
    companyId,
  ))
    await marco.call('manage_company_projects', { companyId, action: 'delete', projectId: id });
  // Giulia learns of the deletion while she writes. Her text and focus stay, so she can still copy
  // the text, but saving is disabled because there is nothing left to update.
  await expect(sheet.getByText('Progetto eliminato')).toBeVisible();
  await expect(sheet.getByLabel('Descrizione')).toHaveValue('Il sopralluogo è fatto.');
  await expect(sheet.getByLabel('Descrizione')).toBeFocused();
  await expect(button('Salva modifiche')).toBeDisabled();
  await button('Annulla').click();
  // Leaving the form with unsaved text asks first, and only 'Scarta' gives it up.
  await press(page, 'Scarta');
  await expect(sheet.getByText('Nessun progetto ancora')).toBeVisible();
});

test('without live hints, a project or a search that a colleague has just changed is not overwritten unasked', async ({
  world,
}) => {
  const company = { company: 'Ferrero Legno', path: '/GestioneAzienda' };
  // With sockets blocked, Marco's change is not announced to the open form. Giulia meets it only
  // when she saves.
  const page = await world.visit({ as: 'giulia', ...company, blockSockets: true });
  const { context_id: companyId } = world.companyOf('Ferrero Legno');
  const marco = world.as('marco');
  const description = page.getByLabel('Descrizione');
  // The order matters: Giulia's form is opened and filled first, then Marco updates the same row,
  // and then she saves. Had Marco written before the form opened, she would have started from his
  // text and there would be no conflict.
  async function editAtOnce(kind: 'project' | 'need', title: string, menu: string) {
    const item = page.getByRole('article', { name: title });
    await item.getByRole('button', { name: menu }).click();
    await chooseInMenu(page, 'Modifica');
    await description.fill('Di Giulia.');
    const { id } = world.backend.db.get<{ id: string }>(
      `SELECT id FROM company_${kind} WHERE title = ?`,
      title,
    )!;
    // `kind` shapes the names: 'need' gives the table `company_need`, the procedure
    // `manage_company_needs`, the key `needId` and the payload `need`.
    await marco.call(`manage_company_${kind}s`, {
      ...{ companyId, action: 'update', [`${kind}Id`]: id },
      [kind]: { description: 'Di Marco.' },
    });
    await press(page, 'Salva modifiche');
    return item;
  }

  const projects = await openSection(page, 'Progetti', 'Progetti pubblici');
  await editAtOnce('project', 'Biblioteca di Borgo Dora', 'Azioni progetto');
  // The first way out takes the colleague's version, so the field changes from 'Di Giulia.' to 'Di
  // Marco.'.
  await press(page, 'Usa i dati aggiornati');
  await expect(description).toHaveValue('Di Marco.');
  await press(page, 'Annulla');
  await projects.button('Chiudi').click();

  await openSection(page, 'Ricerche', 'Ricerche pubbliche');
  const cook = 'Cuoco per la mensa del venerdì';
  const search = await editAtOnce('need', cook, 'Azioni ricerca');
  // The other way out keeps her text, but choosing it is not yet saving: a second 'Salva
  // modifiche' follows before the card is expected to show 'Di Giulia.'.
  await press(page, 'Mantieni le mie modifiche');
  await press(page, 'Salva modifiche');
  await expect(search).toContainText('Di Giulia.');
});

test('made a viewer while he edits, Marco keeps reading and saves nothing', async ({ world }) => {
  const { page, sheet, button } = await editProject(world, 'marco');
  await sheet.getByLabel('Nome progetto').fill('Un altro nome');
  // Recording begins with the form already open, so the calls that loaded the section are not
  // counted.
  const sent = recordCalls(page, 'manage_company_projects');
  await world.as('giulia').call('manage_company_members', {
    companyId: world.companyOf('Ferrero Legno').context_id,
    action: 'update_role',
    memberId: `member-${world.as('marco').accountId}`,
    role: 'viewer',
  });
  // The whole application starts afresh with the new role, and the section is open again.
  await expect(sheet.getByText('Elenco in sola lettura.')).toBeVisible();
  await expect(sheet.getByRole('article').first()).toBeVisible();
  await expect(button('Salva modifiche')).toBeHidden();
  // This is a ceiling of five calls of that name, not a claim that there were none. It would catch
  // a page that keeps calling after the change of role.
  expect(sent.length).toBeLessThan(6);
});

test('Giulia declares another principal agreement', async ({ world }) => {
  const page = await manage(world, 'giulia');
  const { sheet, button } = await openSection(page, 'CCNL', 'Contratti applicati');
  await button('Vedi livelli e fonte').first().click();
  await expect(sheet.getByText('Minimo mensile').first()).toBeVisible();
  await sheet.getByLabel('Cerca contratto').fill('zzz');
  await expect(sheet.getByText('Nessun CCNL trovato')).toBeVisible();
  // More than a page of principal agreements stands before the only other one.
  const { db } = world.backend;
  // An existing row serves as the template for the copies, which spares listing its other columns.
  const row = db.get("SELECT * FROM ccnl_agreement WHERE cnel_code = 'DM01'")!;
  for (let index = 0; index < 41; index += 1) {
    const id = crypto.randomUUID();
    const name = `AA ${index} con apprendistato`;
    // Keys after the spread win, so each copy has its own `id` and `catalog_key` and no CNEL code.
    // The names run from 'AA 0' to 'AA 40' and contain 'apprendistato', so the search below
    // matches them too.
    db.insert('ccnl_agreement', { ...(row as object), id, catalog_key: id, cnel_code: null, name });
  }
  // The kind has to be applied before the list is cut into pages. Filtering a page already cut
  // would leave only the 41 copies in it, and the other agreement would not appear.
  await button('Altro accordo').click();
  await sheet.getByLabel('Cerca contratto').fill('apprendistato');
  await expect(sheet.getByText('Accordo sull’apprendistato artigiano')).toBeVisible();
  await button('CCNL principale').click();
  await sheet.getByLabel('Cerca contratto').fill('turismo');
  await sheet
    .getByRole('button', { name: /^CNEL .*turismo/i })
    .first()
    .click();
  await sheet.getByLabel('Ambito di applicazione').fill('La foresteria');
  await button('Salva contratto').click();
  // `first` means whichever card is on top at that moment. After the removal it may be another
  // one, so the last check looks for the text instead.
  const first = sheet.getByRole('article').first();
  await expect(first).toContainText('La foresteria');
  await expect(first).toContainText('CCNL principale');
  await first.getByRole('button', { name: /^Rimuovi / }).click();
  await expect(sheet.getByText('La foresteria')).toBeHidden();

  // No press is needed here: the notice comes and goes with the network itself.
  await setOffline(page);
  await expect(sheet.getByText('Sei offline.')).toBeVisible();
  await setOffline(page, false);
  await expect(sheet.getByText('Sei offline.')).toBeHidden();
});

test('requests are marked and archived', async ({ world }) => {
  const page = await manage(world, 'marco');
  const { sheet } = await openSection(page, 'Richieste', 'Richieste ricevute');
  const request = sheet.getByRole('article', { name: 'Richiesta di Elena Marchetti' });
  await request.getByRole('button', { name: 'Segna contattata' }).click();
  // 'Segna contattata' contains the same word, and text is matched as a substring without regard
  // to case. `exact` keeps that button from passing as the new state.
  await expect(request.getByText('Contattata', { exact: true })).toBeVisible();
  await request.getByRole('button', { name: 'Archivia' }).click();
  await expect(request).toBeHidden();
  // An archived request leaves the list, and the same locator finds it again once archived ones
  // are shown.
  await sheet.getByLabel('Mostra archiviate').click();
  await expect(request).toContainText('Archiviata');
  await request.getByRole('button', { name: 'Vedi profilo' }).click();
  await expect(page.getByRole('heading', { name: 'Elena Marchetti' }).first()).toBeVisible();
});

test('an interest names its search, whatever the sender wrote', async ({ world }) => {
  const need = world.backend.db.get<{ id: string; title: string }>(
    "SELECT id, title FROM company_need WHERE title = 'Cuoco per la mensa del venerdì'",
  )!;
  const interest = { type: 'need_interest', source: 'need_card', companyNeedId: need.id };
  // The message does not mention the search. Its title can reach the card only through
  // `companyNeedId`.
  await askCompany(world, 'sara', { ...interest, message: 'Buongiorno!' });
  const page = await manage(world, 'marco');
  const { sheet } = await openSection(page, 'Richieste', 'Richieste ricevute');
  const request = sheet.getByRole('article', { name: 'Richiesta di Sara Conti' });
  await expect(request).toContainText(`Interesse per la ricerca «${need.title}»`);
});

test('after a project is deleted with the keyboard, the next one is at hand', async ({ world }) => {
  const page = await manage(world, 'giulia');
  const { sheet, button } = await openSection(page, 'Progetti', 'Progetti pubblici');
  const next = sheet.getByRole('article').nth(1);
  // The title is read before the deletion, because `nth(1)` would afterwards point to a different
  // card.
  const title = (await next.getByRole('heading').textContent())!;
  await button('Azioni progetto').first().press('Enter');
  await page.getByRole('menuitem', { name: 'Elimina' }).press('Enter');
  // The confirming button is taken by position, as the last in the question. After it the focus
  // must land on the card that followed, so that a keyboard user does not start again from the
  // top.
  await page.getByRole('alertdialog').getByRole('button').last().press('Enter');
  await expect(sheet.getByRole('article').filter({ hasText: title })).toBeFocused();
});
