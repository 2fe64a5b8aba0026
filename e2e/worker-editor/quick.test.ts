/*
 * Tests the editing sheet of the worker's profile against what can come between typing and saving:
 * an outage, a lost reply, a change from another device, a refused value, an app in the
 * background. Two writers meet here: the page, driven through its fields, and world.as, which
 * calls the server directly and so plays the other device. Whether a save went out or arrived is
 * judged by the calls recorded on the page, by what the server then returns or by its table,
 * besides what the sheet says.
 */
import {
  dropCall,
  expect,
  holdCall,
  loseReply,
  navigate,
  nextReply,
  openPhoneShell,
  press,
  recordCalls,
  setOffline,
  test,
} from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import { chooseSection, openTool, ownProfile, sheet, sheetButton } from './ownProfile.ts';

const saveCall = 'update_worker_profile_core';

test('a long presentation outlives hints, an outage and a lost reply', { tag: '@sparing' }, async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  const sara = world.as('sara');
  await openTool(page, 'Modifica');
  const bio = page.getByLabel('Presentazione professionale');
  // 28 characters forty times, 1,120 in all.
  const text = 'Impasto, inforno e insegno. '.repeat(40);
  await bio.fill(text);

  // Another device changes a field that was not touched here. The new value has to appear in the
  // open form without taking the focus from the text being written.
  await sara.call(saveCall, { ...sara.acting, patch: { job_title: 'Capo pasticcera' } });
  await expect(page.getByLabel('Professione o ruolo principale')).toHaveValue('Capo pasticcera');
  await expect(bio).toBeFocused();

  await setOffline(page);
  await sheetButton(page, 'Salva').click();
  // Either wording will do. What counts is that the typed text is still there and can be saved
  // once the connection is back.
  await expect(sheet(page)).toContainText(/non è confermato|Sei offline/);
  await expect(bio).toHaveValue(text);
  await setOffline(page, false);
  await expect(sheetButton(page, 'Salva')).toBeEnabled();

  await loseReply(page, saveCall);
  // Recorded from before the click. The poll shows that the save went out, and the length checked
  // at the end shows that no second one followed while the page found out how the first had ended.
  const sent = recordCalls(page, saveCall);
  await sheetButton(page, 'Salva').click();
  await expect.poll(() => sent.length).toBe(1);
  // The profile itself tells that the save stands, so nothing is left to save.
  await expect(sheetButton(page, 'Annulla')).toBeEnabled();
  await expect(sheet(page)).not.toContainText('non è confermato');
  await sheetButton(page, 'Annulla').click();
  await expect(sheet(page)).toHaveCount(0);
  await expect(page.getByText('Impasto, inforno e insegno.').first()).toBeVisible();
  expect(sent).toHaveLength(1);
});

test('a save without an answer keeps the form until the profile was read again', async ({
  world,
}) => {
  // With sockets blocked no hint tells the page how the profile stands, so it has to read it again
  // on request.
  const page = await world.visit({ as: 'sara', path: ownProfile, blockSockets: true });
  await press(page, 'Modifica profilo Flash');
  const sent = recordCalls(page, saveCall);
  const trades = page.getByLabel('Attività o categorie Flash');
  // One character more than the 200 that the message names. The form refuses it by itself, which
  // the empty list of calls proves.
  await trades.fill('a'.repeat(201));
  // Typed with a decimal comma. The card checked at the end may show 18,5 or 18.5, but not 185 or
  // 18.
  await page.getByLabel('Tariffa minima Flash').fill('18,5');
  await sheetButton(page, 'Salva').click();
  await expect(trades).toBeFocused();
  await expect(trades).toHaveAccessibleDescription(/supera i 200 caratteri/);
  expect(sent).toEqual([]);
  await trades.fill('Panificazione');
  const repair = await dropCall(page, saveCall);
  await sheetButton(page, 'Salva e chiudi').click();
  await expect(sheet(page)).toContainText('Il salvataggio non è confermato.');
  // Saving stays closed while nobody knows whether the first attempt arrived. Aggiorna profilo
  // fetches what the server holds, and only then may the form be sent again.
  await expect(sheetButton(page, 'Salva e chiudi')).toBeDisabled();
  await repair();
  await press(page, 'Aggiorna profilo');
  await sheetButton(page, 'Salva e chiudi').click();
  await expect(page.getByRole('region', { name: 'Lavori Flash' })).toContainText(/18[.,]5 €\/h/);
  // The sheet is gone, so the focus must return to the button that opened it, or a keyboard user
  // would have to start again from the top.
  await expect(page.getByRole('button', { name: 'Modifica profilo Flash' })).toBeFocused();
});

test('without live hints, a save undoes nothing that another device has saved', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: ownProfile, blockSockets: true });
  const tablet = world.as('sara');
  await openTool(page, 'Modifica');
  await page.getByLabel('Presentazione professionale').fill('Impasto e inforno.');
  const saved = { alias: 'sara-dolci', job_title: 'Capo pasticcera' };
  // The form still holds the old alias and job title when it saves, because no hint has reached
  // it. Writing all of its fields would put those back. The server has to end up with the tablet's
  // two values and with the bio typed here.
  await tablet.call(saveCall, { ...tablet.acting, patch: saved });
  await sheetButton(page, 'Salva e chiudi').click();
  await expect(sheet(page)).toHaveCount(0);
  expect(await tablet.call('get_worker_profile_editor_data', tablet.acting)).toMatchObject({
    profile: { ...saved, bio: 'Impasto e inforno.' },
  });
});

test('a taken alias, a field changed elsewhere, and leaving with unsaved text', async ({
  world,
}) => {
  await publishedPost(world, 'sara', 'Domani si inforna');
  const page = await world.visit({ as: 'sara', path: '/Home' });
  // The feed is loaded under the old name. At the end the same post has to carry the new one after
  // a move within the app, so a stale copy of the author would show.
  const post = page.getByRole('article').filter({ hasText: 'Domani si inforna' });
  await expect(post).toContainText('Sara Conti');
  await navigate(page, ownProfile);
  await openTool(page, 'Modifica');
  const alias = page.getByLabel('Alias pubblico');
  await alias.fill('giulia.ferrero');
  // Enter in the field saves like the button does. A refusal has to reach the field itself, as its
  // description and with the focus on it.
  await alias.press('Enter');
  await expect(alias).toHaveAccessibleDescription('Alias già in uso');
  await expect(alias).toBeFocused();
  // This is not kept as typed: after the save the field shows sara-dolci, in lower case and with a
  // hyphen for the space.
  await alias.fill('Sara Dolci');
  await page.getByLabel('Nome e cognome', { exact: true }).fill('Sara Conti Riva');
  await expect(sheetButton(page, 'Salva')).toBeEnabled();
  await alias.press('Enter');
  await expect(sheet(page)).toContainText('Puoi cambiarlo ancora 1 volta');
  await expect(alias).toHaveValue('sara-dolci');

  await chooseSection(page, 'Contatti di lavoro');
  const phone = page.getByLabel('Cellulare');
  await phone.fill('333 1');
  const sara = world.as('sara');
  // Now both sides have changed the same field, so the two values cannot simply stand side by side
  // and the sheet asks. Keeping 333 1 does not save it yet, which is why Escape has to ask once
  // more.
  await sara.call(saveCall, { ...sara.acting, patch: { phone: '333 2' } });
  await press(page, 'Mantieni le mie modifiche');
  await page.keyboard.press('Escape');
  await press(page, 'Continua a modificare');
  await expect(phone).toHaveValue('333 1');
  // Changing the section counts as leaving too. After Scarta the field shows 333 2, the value that
  // the other device has stored, and not the one from when the sheet was opened.
  await chooseSection(page, 'Sito e social');
  await press(page, 'Scarta');
  await chooseSection(page, 'Contatti di lavoro');
  await expect(phone).toHaveValue('333 2');
  await sheetButton(page, 'Chiudi').click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Sara Conti Riva');
  await navigate(page, '/Home');
  await expect(post).toContainText('Sara Conti Riva');
});

test('fiscal data are checked at their fields, saved and deleted', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  await openTool(page, 'Modifica');
  await page.getByRole('radio', { name: /Libero professionista/ }).check();
  await page.getByRole('switch', { name: /Ho una partita IVA/ }).click();
  const vat = page.getByRole('textbox', { name: 'Partita IVA', exact: true });
  await vat.fill('IT 01234567890');
  await press(page, 'Salva dati fiscali');
  await expect(vat).toHaveAccessibleDescription(/Partita IVA non valida/);
  await expect(vat).toBeFocused();
  await expect(vat).toBeInViewport();

  // The last digit is a check digit. Of the first ten, 0, 2, 4, 6 and 8 add up to 20; 1, 3, 5, 7
  // and 9 are doubled, less 9 when the result is above 9, and give 2 + 6 + 1 + 5 + 9 = 23. From 43
  // it takes 7 to reach a multiple of ten, so the 0 used before is refused.
  await vat.fill('01234567897');
  // Asked for before the click, so that the reply cannot slip by before anybody waits for it.
  const saved = nextReply(page, saveCall);
  await sheetButton(page, 'Salva e chiudi').click();
  await saved;
  // The profile was saved, but the fiscal data have a save of their own and are still unsaved. The
  // sheet therefore asks instead of closing over them.
  await press(page, 'Continua a modificare');
  await press(page, 'Salva dati fiscali');
  await expect(sheet(page)).toContainText('Dati salvati. Puoi completare');
  await press(page, 'Elimina dati');
  // The button in the question has the same name as the one that opened it, so it is sought inside
  // the alert dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Elimina dati' }).click();
  await expect(sheet(page)).toContainText('Dati fiscali eliminati definitivamente');
  // The table itself is asked, because deleted for good means that no row is left, not even an
  // emptied one.
  expect(world.backend.db.all('SELECT * FROM worker_tax_profile')).toEqual([]);
});

test('fiscal data saved on another device stay when these are saved', async ({ world }) => {
  const sara = world.as('sara');
  const saveElsewhere = (profile: object) =>
    sara.call('manage_worker_tax_profile', { ...sara.acting, action: 'save', profile });
  await saveElsewhere({ enabled: true, legal_name: 'Sara Conti', city: 'Asti' });
  const page = await world.visit({ as: 'sara', path: ownProfile });
  await openTool(page, 'Modifica');
  await page.getByText('Partita IVA e dati fiscali').click();
  await page.getByLabel('Comune').fill('Alba');

  // The other device adds a code and leaves the town at Asti, while Alba is typed here. The
  // changes touch different fields, so the row must hold both.
  const stored = { enabled: true, legal_name: 'Sara Conti', sdi_code: 'ABCDEF1' };
  await saveElsewhere({ ...stored, city: 'Asti' });
  await press(page, 'Salva dati fiscali');
  await expect(sheet(page)).toContainText('Dati salvati. Puoi completare');
  const [row] = world.backend.db.all('SELECT * FROM worker_tax_profile');
  expect(JSON.stringify(row)).toMatch(/ABCDEF1/);
  expect(JSON.stringify(row)).toMatch(/Alba/);

  // Now both sides change the town that was stored as Alba, to Torino here and to Cuneo there.
  // Neither may win silently: the page offers the stored data, and taking them replaces what was
  // typed.
  await page.getByLabel('Comune').fill('Torino');
  await saveElsewhere({ ...stored, city: 'Cuneo' });
  await press(page, 'Salva dati fiscali');
  await press(page, 'Usa i dati aggiornati');
  await expect(page.getByLabel('Comune')).toHaveValue('Cuneo');
});

test('an unfinished date does not take the place of the saved one', async ({ world }) => {
  const sara = world.as('sara');
  const profile = { enabled: true, professional_register_date: '2020-01-15' };
  await sara.call('manage_worker_tax_profile', { ...sara.acting, action: 'save', profile });
  // The rows are compared as text, so the test depends on no column name.
  const savedDate = () => JSON.stringify(world.backend.db.all('SELECT * FROM worker_tax_profile'));
  const page = await world.visit({ as: 'sara', path: ownProfile });
  await openTool(page, 'Modifica');
  await page.getByText('Partita IVA e dati fiscali').click();
  const part = page.getByText('Previdenza e albo professionale');
  await part.click();
  const date = page.getByLabel('Data iscrizione');
  // This empties one part of the date only. A browser reports a date that is incomplete as no
  // value at all, and saving that would wipe out the stored one.
  await date.press('Backspace');
  // Folded away before the save. A hidden field cannot take the focus, so the refusal first has to
  // open the part again.
  await part.click();
  await expect(date).toBeHidden();
  await press(page, 'Salva dati fiscali');
  await expect(date).toHaveAccessibleDescription(/./);
  await expect(date).toBeFocused();
  await expect(date).toBeInViewport();
  expect(savedDate()).toContain('2020-01-15');

  await date.fill('2020-02-28');
  await press(page, 'Salva dati fiscali');
  await expect(sheet(page)).toContainText('Dati salvati');
  expect(savedDate()).toContain('2020-02-28');

  // A refusal is seen also by whoever has closed everything meanwhile.
  const province = page.getByLabel('Provincia', { exact: true });
  await province.fill('A');
  // The call is held so that the refusal of the single letter comes only after the part and the
  // whole fiscal section were closed. Both may have to open again before the field can be focused.
  const release = await holdCall(page, 'manage_worker_tax_profile');
  await part.click();
  await press(page, 'Salva dati fiscali');
  await page.getByText('Partita IVA e dati fiscali').click();
  await expect(part).toBeHidden();
  release();
  await expect(province).toBeFocused();
  await expect(province).toBeInViewport();
});

test('on a phone the buttons stay above the keyboard, and the text through a sleep', async ({
  world,
}) => {
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'sara', shell, path: ownProfile });
  await openTool(page, 'Modifica');
  await chooseSection(page, 'Contatti di lavoro');
  const notes = page.getByLabel('Altre informazioni di contatto');
  await notes.fill('Dopo le 15');
  // The text has not been saved at this point, so it must survive in the page itself.
  await shell.toBackground();
  await shell.toForeground();
  await expect(notes).toHaveValue('Dopo le 15');

  await notes.click();
  const keyboardHeight = 336;
  // The browser shows no keyboard of its own, so its two events are sent by hand, in the order in
  // which a phone sends them.
  await shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight });
  await shell.emit('Keyboard', 'keyboardDidShow', { keyboardHeight });
  const save = sheetButton(page, 'Salva e chiudi');
  const bottomOf = async (control: typeof save) => {
    const { y, height } = (await control.boundingBox())!;
    return y + height;
  };
  // The first line that the keyboard covers: in a viewport 844 high it would be 844 - 336 = 508.
  // The button and the field being written in must both end above it.
  const edge = page.viewportSize()!.height - keyboardHeight;
  await expect.poll(() => bottomOf(save)).toBeLessThanOrEqual(edge);
  await expect.poll(() => bottomOf(notes)).toBeLessThanOrEqual(edge);
  await save.click();
  await expect(sheet(page)).toHaveCount(0);
});
