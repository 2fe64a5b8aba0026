/*
 * Drives the CV studio of a worker's profile in a real browser and checks what it says against
 * what the backend's database, or the shell of a phone, has recorded. The tests share nothing but
 * the address of the profile and `openStudio`, which leaves the studio on its list of versions,
 * ready to save. From there they lose or fail the `worker-cv` call, take the network away, change
 * a version from another tab, or stand in for the file viewer. Faults are set up just before the
 * press that they should hit, because the calls before it have to succeed.
 */
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import {
  expect,
  failCall,
  loseReply,
  openPhoneShell,
  type Page,
  press,
  setOffline,
  test,
} from '../harness/index.ts';

const path = '/ProfiloLavoratore';

/**
 * Without `exact`, "CV" would also match longer names that contain it, such as "Condividi CV".
 * Waiting for the save button to be enabled lets callers press it, or cut the network, without
 * racing the start of the studio.
 */
async function openStudio(page: Page) {
  await page.getByRole('button', { name: 'CV', exact: true }).click();
  await press(page, 'Versioni');
  await expect(page.getByRole('button', { name: 'Genera e salva' })).toBeEnabled();
}

test('a CV whose reply was lost is stored once, as the very file that is downloaded', async ({
  world,
}) => {
  // The "ș" needs a face that the built client must deliver.
  const { context_id } = world.as('sara').acting;
  world.backend.db.update('worker', context_id, { city: 'Timișoara' });
  // Letters that no face has are drawn into the file, which has no other transparent picture.
  world.backend.db.update('worker_profile', context_id, { bio: '我喜欢做饭' });
  // The page is opened after both rows were changed, so that the profile it loads already has the
  // city and the bio.
  const page = await world.visit({ as: 'sara', path });
  await openStudio(page);
  await expect(page.getByText('Nessuna versione disponibile')).toBeVisible();
  await press(page, 'Anteprima');
  const preview = page.getByRole('img', { name: 'Anteprima della prima pagina del curriculum' });
  // Playwright counts an element of opacity 0 as visible, so only the style proves that the
  // preview has really appeared.
  await expect(preview).toHaveCSS('opacity', '1');

  await press(page, 'Configura');
  await page.getByLabel('Nome versione').fill('CV per il forno');
  // The backend does its work here and only the answer goes missing, so the page cannot know
  // whether the version exists.
  await loseReply(page, 'worker-cv');
  await press(page, 'Genera e salva');
  await expect(page.getByText('Operazione non confermata.')).toBeVisible();
  // While the outcome is unknown the name is locked and kept, so the second press repeats the same
  // save and not one under another name.
  await expect(page.getByLabel('Nome versione')).toBeDisabled();
  await expect(page.getByLabel('Nome versione')).toHaveValue('CV per il forno');

  // The wait begins before the press, or a quick download could come and go unheard.
  const downloading = page.waitForEvent('download');
  await press(page, 'Genera e salva');
  const download = await downloading;
  await expect(page.getByRole('button', { name: 'Disponibili · 1' })).toBeVisible();
  // The spaces of the version's name become hyphens: "CV per il forno" gives
  // "CV-per-il-forno.pdf".
  expect(download.suggestedFilename()).toBe('CV-per-il-forno.pdf');
  const file = await readFile(await download.path());
  // A picture with transparency is written to a PDF with a soft mask, whose key can be searched
  // for in the raw bytes.
  expect(file.includes('/SMask')).toBe(true);
  const digest = createHash('sha256').update(file).digest('hex');
  const stored = 'SELECT digest FROM career_cv JOIN media_asset ON media_asset.id = asset_id';
  // One comparison proves two things: two presses left a single row, and its digest is that of the
  // bytes the browser received.
  expect(world.backend.db.all(stored)).toEqual([{ digest }]);
});

test('a fresh list ends the doubt about a save, whether it has the version or not', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path });
  await openStudio(page);
  await press(page, 'Configura');
  const name = page.getByLabel('Nome versione');
  await name.fill('CV per il forno');
  // The fault is limited to one call that carries this name, so the save under the other name
  // further down does not meet it.
  await failCall(page, 'worker-cv', { times: 1, only: 'CV per il forno' });
  await press(page, 'Genera e salva');
  await expect(name).toBeDisabled();
  await press(page, 'Aggiorna versioni');
  // The list came back without the version, which settles that it was not saved. The name is free
  // again, as the next `fill` needs an enabled field.
  await expect(page.getByText('Il CV non è stato salvato. Puoi riprovare.')).toBeVisible();
  await name.fill('CV per la pasticceria');

  await loseReply(page, 'worker-cv', { only: 'CV per la pasticceria' });
  await press(page, 'Genera e salva');
  await expect(page.getByText('Operazione non confermata.')).toBeVisible();
  // Whoever opens the studio again needs not ask.
  await press(page, 'Chiudi CV Studio');
  await openStudio(page);
  // This time the save had been stored, and opening the studio again reads the list, which answers
  // the question that was left open.
  await expect(page.getByRole('button', { name: 'Disponibili · 1' })).toBeVisible();
  await expect(page.getByText('Operazione non confermata.')).toBeHidden();
  await expect(page.getByRole('dialog').getByText('CV per la pasticceria')).toBeVisible();
});

test('the studio opened offline says so, and reads its versions once the network is back', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path });
  await openStudio(page);
  await press(page, 'Chiudi CV Studio');
  await setOffline(page);
  // `openStudio` would go on to the versions at once, while the notice has to be seen before that.
  await page.getByRole('button', { name: 'CV', exact: true }).click();
  const notice = page.getByText('Sei offline. Le versioni arrivano quando torni online.');
  await expect(notice).toBeVisible();
  await press(page, 'Versioni');
  // No number means that the list has not been read. An empty list that was read says "Disponibili
  // · 0", which `exact` keeps from matching here.
  await expect(page.getByRole('button', { name: 'Disponibili', exact: true })).toBeVisible();
  await setOffline(page, false);
  // Nothing is pressed after the network returns, so the list must be read on the page's own
  // initiative.
  await expect(page.getByRole('button', { name: 'Disponibili · 0' })).toBeVisible();
  await expect(notice).toBeHidden();
});

test('a second tab learns that the version changed, then restores and deletes it', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path });
  await openStudio(page);
  await press(page, 'Genera e salva');
  await expect(page.getByRole('button', { name: 'Disponibili · 1' })).toBeVisible();
  // A page of the same context shares its storage, so this is a second tab of the same worker. It
  // loads before the version is archived and therefore goes on showing it as available.
  const other = await page.context().newPage();
  await other.goto(page.url());
  await openStudio(other);

  await press(page, 'Archivia CV Sara Conti');
  await expect(page.getByRole('button', { name: 'Archiviati · 1' })).toBeVisible();
  await press(other, 'Archivia CV Sara Conti');
  await expect(other.getByText('La versione è cambiata.')).toBeVisible();
  // The refused tab must read the list again before it can offer the version among the archived
  // ones.
  await press(other, 'Aggiorna versioni');
  await press(other, 'Archiviati · 1');
  await press(other, 'Ripristina CV Sara Conti');
  await press(other, 'Disponibili · 1');
  await press(other, 'Elimina CV Sara Conti');
  await press(other, 'Elimina');
  await expect(other.getByText('Nessuna versione disponibile')).toBeVisible();
});

test('a phone shares a CV without storing it, and shows a saved one', async ({ world }) => {
  // The viewer looks at this flag on each call, so one shell can open the first file and fail on
  // the second.
  let hasViewer = true;
  const shell = openPhoneShell('ios', {
    FileViewer: {
      openDocumentFromLocalPath() {
        if (!hasViewer) throw new Error('No viewer');
        return {};
      },
    },
  });
  const page = await world.visit({ as: 'sara', path, shell });
  await openStudio(page);
  await press(page, 'Condividi CV');
  // Only the end of the address is fixed, since the folder before it belongs to the device.
  const file = expect.stringMatching(/quillorant-cv\/CV-Sara-Conti\.pdf$/);
  await expect
    .poll(() => shell.callsOf('Share.share'))
    .toMatchObject([{ title: 'CV Sara Conti', text: 'Curriculum Vitae', url: file }]);
  // The share has been recorded by now, so an empty table shows that sharing does not save on the
  // way.
  expect(world.backend.db.all('SELECT 1 FROM career_cv')).toEqual([]);

  await press(page, 'Genera e salva');
  await expect
    .poll(() => shell.callsOf('FileViewer.openDocumentFromLocalPath'))
    .toEqual([{ path: file }]);

  // What cannot be opened is stored all the same, and a missing photo is no silent loss.
  hasViewer = false;
  await failCall(page, 'worker-profile-assets', { times: 1, only: '"get_url"' });
  await press(page, 'Genera e salva');
  await press(page, 'Continua senza foto');
  await expect(page.getByText('Il CV è salvato, ma non si è aperto.')).toBeVisible();
  // One row is from the save that opened and one from the save whose viewer threw, so a failure to
  // open takes nothing back.
  expect(world.backend.db.all('SELECT 1 FROM career_cv')).toHaveLength(2);
  await press(page, 'Configura');
  await press(page, 'Gestisci percorso');
  await expect(page.getByRole('dialog', { name: 'CV Studio' })).toBeHidden();
  // The stem fits both "Esperienza" and "Esperienze". The studio must have given way to this other
  // dialog.
  await expect(page.getByRole('dialog')).toContainText('Esperienz');
});
