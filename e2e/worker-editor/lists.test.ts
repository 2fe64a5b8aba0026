/*
 * Edits the lists and the portrait of a worker's profile in the sheet, and follows each change
 * into the backend's database. Files stay in the page until saving, so counting `media_asset` rows
 * shows both that nothing was uploaded early and that nothing was uploaded twice. The other tests
 * disturb the way there: a lost reply, leaving in the middle, a restart, no connection, or a
 * change by a second session of the same person. Whatever was typed must survive these until it is
 * saved or given up by choice.
 */
import { readFileSync } from 'node:fs';
import type { Locator, Page } from '@playwright/test';
import { jsPDF } from 'jspdf';
import {
  expect,
  failCall,
  holdCall,
  loseReply,
  navigate,
  press,
  recordCalls,
  restart,
  setOffline,
  test,
  untilKept,
} from '../harness/index.ts';
import { chooseSection, openTool, ownProfile, sheet, sheetButton } from './ownProfile.ts';

/**
 * Used to intercept the page's own saving and also to save directly, as a second device would.
 */
const saveCall = 'update_worker_profile_core';
/**
 * SQLite reads `account_id NOT NULL` as `account_id IS NOT NULL`, so rows without an account are
 * not counted. The text must end in its conditions, because the portrait test appends another
 * `AND`.
 */
const uploads =
  "SELECT 1 FROM media_asset WHERE purpose = 'worker-profile' AND account_id NOT NULL";

/**
 * A real document, since the page has to draw its preview. Landscape makes the orientation
 * checkable: the bar runs from 20 to 277 on a page 297 mm wide.
 */
const diploma = {
  name: 'diploma.pdf',
  mimeType: 'application/pdf',
  buffer: Buffer.from(
    new jsPDF('landscape').rect(20, 20, 257, 30, 'F').text('Diploma', 20, 80).output('arraybuffer'),
  ),
};
/**
 * The path is relative, so the tests have to run from the project's root.
 */
const photo = {
  name: 'forno.webp',
  mimeType: 'image/webp',
  buffer: readFileSync('local-backend/seed/pictures/forno.webp'),
};

async function openList(page: Page, label: string) {
  await openTool(page, 'Modifica');
  await chooseSection(page, label);
}

/**
 * The result means whichever item is last at the time of use. Adding another one would make an
 * earlier result point to the new item.
 */
async function addItem(page: Page) {
  await sheetButton(page, 'Aggiungi').click();
  return sheet(page).getByRole('listitem').last();
}

async function attach(item: Locator, name: string | RegExp, file: typeof photo) {
  // The promise is created before the click and awaited after it. Awaiting it first would wait
  // forever, and creating it later could miss the chooser.
  const chooser = item.page().waitForEvent('filechooser');
  await item.getByRole('button', { name }).click();
  await (await chooser).setFiles(file);
}

test('a diploma as PDF and a project with a picture are saved once', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  await openList(page, 'Formazione');
  const school = await addItem(page);
  await expect(school.getByLabel('Titolo di studio', { exact: true })).toBeFocused();
  // An item with neither title nor institute is refused, so this press saves nothing and the sheet
  // stays open.
  await sheetButton(page, 'Salva').click();
  await expect(sheet(page)).toContainText('deve avere un titolo o un istituto.');
  await school.getByLabel('Istituto').fill('Istituto Artusi');
  // One byte more than 10 × 1024 × 1024 = 10,485,760, the smallest size that is refused.
  await attach(school, 'Carica diploma', { ...diploma, buffer: Buffer.alloc(10_485_761) });
  await expect(sheet(page)).toContainText('Il file supera il limite di 10 MB.');
  await attach(school, 'Carica diploma', diploma);

  await press(page, 'Documento 1 Tocca per aprire');
  const firstPage = page.getByRole('img', { name: 'Anteprima della prima pagina del documento' });
  // The size is measured only once the preview has fully faded in.
  await expect(firstPage).toHaveCSS('opacity', '1');
  const { width, height } = (await firstPage.boundingBox())!;
  expect(width).toBeGreaterThan(height);
  await page.keyboard.press('Escape');
  // The preview came from the chosen file itself; no upload happens before saving.
  expect(world.backend.db.all(uploads)).toHaveLength(0);

  // The save takes effect but its reply is lost. The sheet must find this out without speaking of
  // an unconfirmed save or a conflict, and a locked Salva shows that no change is left to save.
  await loseReply(page, saveCall);
  const sent = recordCalls(page, saveCall);
  await sheetButton(page, 'Salva').click();
  await expect.poll(() => sent.length).toBe(1);
  await expect(sheetButton(page, 'Annulla')).toBeEnabled();
  await expect(sheet(page)).not.toContainText(/non è confermato|modificati altrove/);
  await expect(sheetButton(page, 'Salva')).toBeDisabled();

  await chooseSection(page, 'Portfolio');
  const project = await addItem(page);
  await project.getByLabel('Titolo').fill('Pane di grani antichi');
  await attach(project, 'Carica immagine', photo);
  await expect(project.getByRole('img', { name: 'Pane di grani antichi' })).toBeVisible();
  await sheetButton(page, 'Salva e chiudi').click();
  await expect(sheet(page)).toBeHidden();
  // One row for the diploma and one for the picture: the lost reply did not lead to a second
  // upload.
  expect(world.backend.db.all(uploads)).toHaveLength(2);

  await press(page, 'Apri documenti (1)');
  // Puts the address into the title instead of opening a window, so that the test can fetch it and
  // compare the bytes with the file.
  await page.evaluate(() => (window.open = (url) => ((document.title = String(url)), null)));
  await press(page, 'Documento 1 Tocca per aprire');
  await expect(page).toHaveTitle(/token=/);
  expect(await (await page.request.get(await page.title())).body()).toEqual(diploma.buffer);
});

test('whoever leaves while a diploma is on its way hears that it was not saved, and finds it there', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  await openList(page, 'Formazione');
  await attach(sheet(page).getByRole('listitem').first(), 'Carica diploma', diploma);
  const sent = recordCalls(page, 'worker-profile-assets');
  const release = await holdCall(page, 'worker-profile-assets');
  await sheetButton(page, 'Salva e chiudi').click();
  // The page is left only once the upload is under way, and the upload is released only when Home
  // is shown.
  await expect.poll(() => sent.length).toBe(1);
  await navigate(page, '/Home');
  await expect(page.getByRole('article').first()).toBeVisible();
  release();
  await expect(page.getByText('Salvataggio non completato. Riprova.')).toBeVisible();

  await navigate(page, ownProfile);
  // The diploma is not attached again: it has to be in the reopened list, ready to be saved.
  await openList(page, 'Formazione');
  await sheetButton(page, 'Salva e chiudi').click();
  await expect(sheet(page)).toBeHidden();
  await expect(page.getByRole('button', { name: 'Apri documenti (1)' })).toBeVisible();
});

test('what was written about a project outlives the application, also with a new picture', async ({
  world,
}) => {
  const first = await world.visit({ as: 'sara', path: ownProfile });
  await openList(first, 'Portfolio');
  const project = await addItem(first);
  await project.getByLabel('Titolo').fill('Pane di grani antichi');
  await attach(project, 'Carica immagine', photo);
  // The last entry is made inside `untilKept`, so the restart does not come before the draft has
  // been stored.
  await untilKept(first, undefined, () => project.getByLabel('Descrizione').fill('Tre farine'));

  const page = await restart(first, ownProfile);
  await openList(page, 'Portfolio');
  const found = sheet(page).getByRole('listitem').last();
  await expect(found.getByLabel('Titolo')).toHaveValue('Pane di grani antichi');
  await expect(found.getByLabel('Descrizione')).toHaveValue('Tre farine');
  await attach(found, 'Carica immagine', photo);
  await sheetButton(page, 'Salva e chiudi').click();
  await expect(sheet(page)).toBeHidden();
  // The first picture was never saved, so only the one attached after the restart becomes a row.
  expect(world.backend.db.all(uploads)).toHaveLength(1);
});

test('a new portrait: a text named .jpg is refused, and no failure traps the dialog', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  const input = page.locator('input[name=profile_image]');
  // `setInputFiles` goes past the file chooser, so the page's own check of the type has to refuse
  // the PDF.
  await input.setInputFiles(diploma);
  await expect(page.getByText('Scegli un’immagine JPEG, PNG o WebP.')).toBeVisible();

  // The declared type passes the first check, so the dialog opens; the content is found out only
  // when it is saved.
  await input.setInputFiles({
    name: 'io.jpg',
    mimeType: 'image/jpeg',
    buffer: Buffer.from('ciao'),
  });
  await sheetButton(page, 'Salva').click();
  await expect(sheet(page)).toContainText('Il file «io.jpg» non è valido.');
  await sheetButton(page, 'Annulla').click();
  await expect(sheet(page)).toBeHidden();

  await input.setInputFiles(photo);
  await setOffline(page);
  await sheetButton(page, 'Salva').click();
  await expect(sheet(page)).toContainText('Sei offline.');
  await sheetButton(page, 'Annulla').click();
  await expect(sheet(page)).toBeHidden();
  await setOffline(page, false);

  await input.setInputFiles(photo);
  // Fails once only, so the second press in the same dialog goes through without choosing the
  // picture again.
  await failCall(page, saveCall, { status: 400, times: 1 });
  await sheetButton(page, 'Salva').click();
  await expect(sheet(page)).toContainText('Dati non validi');
  await sheetButton(page, 'Salva').click();
  await expect(page.getByText('Immagine aggiornata')).toBeVisible();
  const portraits = `${uploads} AND id IN (SELECT profile_image_asset_id FROM worker)`;
  expect(world.backend.db.all(portraits)).toHaveLength(1);
  // One portrait is in use and no other upload may remain from the refused try. Polled, because
  // such a row may go a moment later.
  await expect.poll(() => world.backend.db.all(uploads)).toHaveLength(1);
});

test('a list that changed elsewhere is not overwritten unasked', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  await openList(page, 'Lingue');
  const language = (await addItem(page)).getByLabel('Lingua', { exact: true });
  await language.fill('Portoghese');

  const sara = world.as('sara');
  // Changes the list behind the open sheet. The notice has to come without a press and must leave
  // the typed word alone.
  await sara.call(saveCall, { ...sara.acting, patch: { languages: [{ name: 'Sardo' }] } });
  await expect(sheet(page)).toContainText('Questi dati sono stati modificati altrove.');
  await expect(language).toHaveValue('Portoghese');

  await chooseSection(page, 'Competenze');
  // Changing the section with an open conflict asks first. After the newer data is taken nothing
  // is unsaved, so the same change goes through below without a question.
  await press(page, 'Continua a modificare');
  await press(page, 'Usa i dati aggiornati');
  await expect(language).toHaveValue('Sardo');
  await chooseSection(page, 'Competenze');
  await expect(page.getByRole('dialog', { name: 'Modifica competenze' })).toBeVisible();
});

test('without live hints, a list that changed elsewhere is found when it is saved', async ({
  world,
}) => {
  // Without sockets no hint reaches the page, so the conflict can come to light only when saving.
  const page = await world.visit({ as: 'sara', path: ownProfile, blockSockets: true });
  await openList(page, 'Lingue');
  const language = (await addItem(page)).getByLabel('Lingua', { exact: true });
  await language.fill('Portoghese');
  const tablet = world.as('sara');
  await tablet.call(saveCall, { ...tablet.acting, patch: { languages: [{ name: 'Sardo' }] } });
  await sheetButton(page, 'Salva').click();
  await press(page, 'Usa i dati aggiornati');
  await expect(language).toHaveValue('Sardo');
});

/** Opens Giulia's skills and gives the field with a skill's name. */
async function editSkill(page: Page, name: string) {
  await openList(page, 'Competenze');
  // The item is found by its old name at each use, so the returned field is meant for a single
  // `fill`; once renamed, the item may no longer match.
  const item = sheet(page).getByRole('listitem', { name, exact: true });
  return item.getByLabel('Competenza', { exact: true });
}

test('a skill written in one word keeps its proofs and what colleagues have confirmed', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: ownProfile });
  // Only the space goes, which counts as the same skill: saving asks nothing, and a visitor still
  // sees the colleagues' confirmation under the new spelling.
  await (await editSkill(page, 'Fresatura CNC')).fill('FresaturaCNC');
  await sheetButton(page, 'Salva').click();
  await expect(page.getByText('Sezione aggiornata')).toBeVisible();
  const visitor = await world.visit({ as: 'marco', path: '/@giulia.ferrero' });
  const confirmed = visitor.getByRole('region', {
    name: 'Conferme professionali delle competenze',
  });
  await expect(confirmed).toContainText('FresaturaCNC');
});

test('another skill in the place of one with proofs asks before they go', {
  tag: '@sparing',
}, async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: ownProfile });
  const field = await editSkill(page, 'Fresatura CNC');
  // One letter can make another skill: Enologia is not Ecologia.
  await field.fill('Fresatura CND');
  await sheetButton(page, 'Salva').click();
  const question = page.getByRole('alertdialog', { name: /le prove di «Fresatura CNC»/ });
  await expect(question).toContainText('1 conferma di colleghi');
  // Cancelling saves nothing and gives the form back, which is why the next press on Salva asks
  // again.
  await question.getByRole('button', { name: 'Annulla' }).click();
  await expect(page.getByLabel('Competenza', { exact: true }).first()).toBeEnabled();
  await sheetButton(page, 'Salva').click();
  await press(page, 'Salva comunque');
  await expect(page.getByText('Sezione aggiornata')).toBeVisible();

  await chooseSection(page, 'Esperienze');
  const job = sheet(page).getByRole('listitem', { name: 'Falegname di banco' });
  // Deleting only changes the draft. The question comes with Salva and has to name what is tied to
  // the job.
  await job.getByRole('button', { name: 'Elimina elemento' }).click();
  await sheetButton(page, 'Salva').click();
  await expect(page.getByRole('alertdialog', { name: /Falegname di banco/ })).toContainText(
    '«Incastri tradizionali»',
  );
});
