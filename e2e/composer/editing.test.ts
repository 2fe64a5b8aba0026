/*
 * Browser tests of changing a post that is already published: its text, photos, poll, place, link
 * and audience. `openEditor` goes through `openMenu` to the dialog, and the tests then disturb the
 * work with lost replies, refusals, restarts, an ended session or a deletion. What was typed must
 * stay in the editor until it is saved or discarded, and the database shows what was stored in the
 * end. A last test covers a company that may not write before its permission is known.
 */
import type { Locator, Page } from '@playwright/test';
import {
  devices,
  expect,
  failCall,
  holdCall,
  loseReply,
  openPhoneShell,
  press,
  recordCalls,
  restart,
  setHidden,
  signIn,
  tabBar,
  test,
  untilKept,
} from '../harness/index.ts';
import { endSessions } from '../account/steps.ts';
import {
  addPhotos,
  chooseAudience,
  feedPost,
  openPicker,
  photo,
  postText,
  publishedPost,
} from './steps.ts';

const editor = (page: Page) => page.getByRole('dialog', { name: 'Modifica post' });

/**
 * Without `post` the page must show a single article, as a post's own page does; on a feed the
 * card has to be passed in.
 */
async function openMenu(page: Page, post = page.getByRole('article')): Promise<void> {
  const more = post.getByRole('button', { name: /Altre azioni del post|Richiudi azioni/ });
  // The button toggles and changes its name with its state, hence the two names. Clicking it while
  // the actions are already open would close them.
  if ((await more.getAttribute('aria-expanded')) === 'false') await more.click();
  await post.getByRole('button', { name: 'Azioni post' }).click();
}

async function openEditor(page: Page, post?: Locator): Promise<void> {
  // An undefined `post` lets the default of `openMenu` apply. The menu item below is looked up on
  // the whole page, not inside the post.
  await openMenu(page, post);
  await page.getByRole('menuitem', { name: 'Modifica' }).click();
  await expect(editor(page)).toBeVisible();
}

test('two tabs edit one post: the second hears of it and keeps its text', async ({ world }) => {
  const { path } = await publishedPost(world, 'giulia', 'Cerco un falegname');
  const first = await world.visit({ as: 'giulia', path });
  const second = await first.context().newPage();
  await second.goto(path);
  await openEditor(first);
  // Both editors open before either saves, so the second one works from a version that is about to
  // become old.
  await openEditor(second);

  await postText(first).fill('Cerco un falegname a Verona');
  await addPhotos(first, [await photo(first, 40)]);
  // The change is stored although its reply is lost. The repeat therefore meets a post that has
  // already changed, and must not take its own first attempt for someone else's edit.
  await loseReply(first, 'manage_post');
  await press(first, 'Salva');
  await expect(editor(first)).toContainText('Il salvataggio precedente non è confermato.');
  await press(first, 'Riprova');
  await expect(editor(first)).toBeHidden();
  await expect(first.getByRole('article')).toContainText('Cerco un falegname a Verona');

  await postText(second).fill('Cerco due falegnami');
  await press(second, 'Salva');
  await expect(editor(second)).toContainText('Il post è cambiato. La tua bozza è conservata');
  // The refused text stays in the field, so the person can still decide what to do with it.
  await expect(postText(second)).toHaveValue('Cerco due falegnami');

  // A phone's picker hides the page.
  await openEditor(first);
  await postText(first).fill('Trovato, grazie');
  const picker = await openPicker(first);
  await setHidden(first);
  await picker.setFiles([await photo(first, 200)]);
  await setHidden(first, false);
  await press(first, 'Usa queste foto');
  await press(first, 'Salva');
  await expect(first.getByRole('article')).toContainText('Trovato, grazie');
  // Two images: the one saved earlier and the one just picked. Choosing a new photo adds to the
  // post and does not replace what it had.
  await expect(first.getByRole('button', { name: 'Apri immagine 1 di 2' })).toBeVisible();
});

test('on an iPhone, poll, places and the button stay above the keyboard', async ({ world }) => {
  const poll = { question: 'Quale finitura?', options: ['Olio', 'Cera'] };
  const { path } = await publishedPost(world, 'giulia', 'La scala è finita', { poll });
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'giulia', path, shell });
  await openEditor(page);
  await postText(page).tap();
  // No real keyboard opens in the test browser, so the shell announces one of 336 pixels.
  await shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight: 336 });
  const save = editor(page).getByRole('button', { name: 'Salva' });
  // The callback runs in the browser and cannot see `side`, which is why it is passed along as an
  // argument.
  const edge = async (of: Locator, side: 'top' | 'bottom') =>
    of.evaluate((element, name) => element.getBoundingClientRect()[name], side);
  // Measured anew at each call, because the bar moves with the keyboard and the content.
  const barTop = () => edge(editor(page).locator('[data-editor-footer]'), 'top');
  // Polled, since the layout follows the event with a delay. On a page 800 pixels high, for
  // example, the button would have to end above 464.
  await expect.poll(() => edge(save, 'bottom')).toBeLessThan(page.viewportSize()!.height - 336);

  await press(page, 'Modifica sondaggio');
  await press(page, 'Aggiungi opzione');
  const option = page.getByRole('textbox', { name: 'Opzione 3' });
  await expect(option).toBeFocused();
  await expect.poll(async () => (await edge(option, 'bottom')) < (await barTop())).toBe(true);

  await press(page, 'Aggiungi o modifica luogo');
  // Typed to whatever has the focus, so this also requires that opening the place field puts the
  // cursor in it.
  await page.keyboard.type('Tor');
  await page.keyboard.press('Enter');
  const places = page.locator('[data-composer-place-results]');
  await expect.poll(async () => (await edge(places, 'bottom')) <= (await barTop())).toBe(true);
});

test('an unconfirmed change of audience comes back, and is repeated as it was', async ({
  world,
}) => {
  const { path } = await publishedPost(world, 'giulia', 'Aperti anche sabato');
  const page = await world.visit({ as: 'giulia', path });
  const dialog = page.getByRole('dialog', { name: 'Chi può vedere questo Post?' });
  const sent = recordCalls(page, 'manage_post');
  await press(page, 'Pubblico del Post: Tutti');
  await expect(dialog.getByRole('button', { name: 'Tutti', pressed: true })).toBeVisible();
  // The current audience is preselected, and there is nothing to save until another one is chosen.
  await expect(dialog.getByRole('button', { name: 'Salva visibilità' })).toBeDisabled();
  await press(page, 'Solo io');
  await loseReply(page, 'manage_post');
  await press(page, 'Salva visibilità');
  await expect(dialog.getByRole('alert')).toContainText('Il salvataggio non è confermato.');
  await press(page, 'Chiudi');

  // While the save is unconfirmed the label may name the old audience or the new one, so just its
  // beginning is matched.
  await page.getByRole('button', { name: /^Pubblico del Post/ }).click();
  await expect(dialog).toContainText('È rimasta una modifica del pubblico da verificare.');
  await press(page, 'Riprova salvataggio');
  await expect(page.getByText('Pubblico del Post aggiornato.')).toBeVisible();
  // Exactly two equal calls: the repeat sends the first request again unchanged. The check has to
  // come before the next save, because `sent` goes on growing.
  expect(sent).toEqual([sent[0], sent[0]]);

  await press(page, 'Pubblico del Post: Solo io');
  await press(page, 'Collegamenti');
  // A refusal is handled differently from a lost reply: the permission is checked again first, and
  // then the save can be repeated.
  await failCall(page, 'manage_post', { status: 403, json: {}, times: 1 });
  await press(page, 'Salva visibilità');
  await expect(dialog.getByRole('alert')).toContainText('Non hai più il permesso');
  await press(page, 'Verifica di nuovo');
  await press(page, 'Riprova salvataggio');
  await expect(page.getByRole('button', { name: 'Pubblico del Post: Collegamenti' })).toBeVisible();
});

test('Escape and going back close away neither changed text nor a draft behind it', async ({
  world,
}) => {
  await publishedPost(world, 'giulia', 'Cerco un falegname');
  const page = await world.visit({ as: 'giulia', path: '/Aiuto' });
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await postText(page).fill('Ancora da finire');
  // The editor opens on top of the unfinished new post. From here `postText` means the field of
  // the editor, while the draft waits behind it.
  await openEditor(page, feedPost(page, 'Cerco un falegname'));
  await postText(page).fill('Cerco due falegnami');
  for (const leave of [() => page.keyboard.press('Escape'), () => page.goBack()]) {
    await leave();
    await press(page, 'Continua a modificare');
    await expect(postText(page)).toHaveValue('Cerco due falegnami');
  }
  // One step back meets two questions in turn, first about the changed post and then about the
  // draft behind it. The page leaves once both are answered.
  await page.evaluate(() => history.back());
  await press(page, 'Scarta');
  await expect(editor(page)).toBeHidden();
  await press(page, 'Salva bozza');
  await expect(page).toHaveURL('/Aiuto');
});

test('changed text and a new picture stay through a restart, a look at the audience, a failed return and a closed session', async ({
  world,
}) => {
  const { path } = await publishedPost(world, 'giulia', 'Cerco un falegname');
  const shell = openPhoneShell('android');
  const first = await world.visit({ as: 'giulia', path, shell });
  await openEditor(first);
  // Text and picture are each waited for, because the restart that follows would lose whatever has
  // not been stored yet.
  await untilKept(first, shell, () => postText(first).fill('Cerco due falegnami'));
  const picture = await photo(first, 40);
  await untilKept(first, shell, () => addPhotos(first, [picture]));

  // The restart gives a new page, and `first` is not used after it.
  const page = await restart(first, path);
  // Opening and closing the audience dialog of the same post must leave the kept change alone.
  await press(page, 'Pubblico del Post: Tutti');
  await press(page, 'Chiudi');
  const repair = await failCall(page, 'get_post_detail');
  // `openEditor` would not do here, since it expects the editor to appear, and this time an error
  // takes its place.
  await openMenu(page);
  await page.getByRole('menuitem', { name: 'Modifica' }).click();
  await expect(page.getByText('Impossibile verificare il permesso')).toBeVisible();
  await press(page, 'Chiudi');
  await repair();
  await openEditor(page);
  await expect(postText(page)).toHaveValue('Cerco due falegnami');
  await expect(editor(page).getByAltText('Anteprima immagine del post')).toBeVisible();

  // The session ends on the backend while the editor is open, so the page finds out when it tries
  // to save. After signing in again the text must still be there.
  await endSessions(world, 'giulia');
  await press(page, 'Salva');
  await press(page, 'Riprova');
  await signIn(page, 'giulia');
  await openEditor(page);
  await expect(postText(page)).toHaveValue('Cerco due falegnami');
  await press(page, 'Salva');
  await expect(page.getByRole('article')).toContainText('Cerco due falegnami');
  await expect(page.getByRole('button', { name: 'Apri immagine del post' })).toBeVisible();
});

// Defines one test for each entry of `devices`; `open` prepares the shell of that device inside
// the test.
for (const [device, open] of Object.entries(devices)) {
  test(`what was chosen beside a changed text comes back with it on ${device}`, async ({
    world,
  }) => {
    const poll = { question: 'Quale finitura?', options: ['Olio', 'Cera'] };
    const beside = { poll, location: 'Torino', external_link: 'https://ferrero.example/scale' };
    const { id, path } = await publishedPost(world, 'giulia', 'La scala è finita', beside);
    const shell = open();
    const first = await world.visit({ as: 'giulia', path, shell });
    await openEditor(first);
    // A single wait covers the whole group of changes, with the text as the last of them.
    await untilKept(first, shell, async () => {
      await chooseAudience(first, 'Solo io');
      await press(first, 'Rimuovi luogo');
      await press(first, 'Rimuovi sondaggio');
      await first.getByRole('checkbox', { name: /eliminazione dei voti/ }).check();
      await press(first, 'Aggiungi o modifica link');
      await first.getByRole('textbox', { name: 'Link' }).fill('ferrero.example/prezzi');
      await first.keyboard.press('Enter');
      await postText(first).fill('La scala costa 4.200 €');
    });

    const page = await restart(first, path);
    await openEditor(page);
    await expect(postText(page)).toHaveValue('La scala costa 4.200 €');
    const consent = page.getByRole('checkbox', { name: /eliminazione dei voti/ });
    // The choices come back after the restart, but the consent to delete votes does not. It has to
    // be given again, and saving without it is refused.
    await expect(consent).not.toBeChecked();
    await press(page, 'Salva');
    await expect(editor(page).getByRole('alert')).toContainText('conferma l’eliminazione dei voti');
    await consent.check();
    await press(page, 'Salva');
    await expect(editor(page)).toBeHidden();
    const sql = 'SELECT content, privacy, poll, location, external_link FROM post WHERE id = ?';
    expect(world.backend.db.all(sql, id)).toEqual([
      {
        content: 'La scala costa 4.200 €',
        privacy: 'private',
        poll: null,
        location: null,
        external_link: 'https://ferrero.example/prezzi',
      },
    ]);

    await openEditor(page);
    // The stored post is private by now, so this choice would open it to everybody. It is kept
    // through a restart without being saved.
    await untilKept(page, shell, () => chooseAudience(page, 'Tutti'));
    const last = await restart(page, path);
    await openEditor(last);
    await postText(last).fill('La scala costa 4.300 €');
    // Confirming without choosing again is not enough after the restart: the alert asks for the
    // choice itself, and the post becomes public once "Tutti" has been picked anew.
    await press(last, 'Conferma pubblico');
    await expect(editor(last).getByRole('alert')).toContainText('conferma la tua scelta');
    await chooseAudience(last, 'Tutti');
    await press(last, 'Salva');
    await expect(editor(last)).toBeHidden();
    const now = world.backend.db.all('SELECT content, privacy FROM post WHERE id = ?', id);
    expect(now).toEqual([{ content: 'La scala costa 4.300 €', privacy: 'public' }]);
  });
}

test('whoever changes a post that was deleted meanwhile reads that it was refused, and keeps the text to copy', async ({
  world,
}) => {
  const post = await publishedPost(world, 'giulia', 'Cerco un falegname');
  const page = await world.visit({ as: 'giulia', path: post.path });
  await openEditor(page);
  await postText(page).fill('Cerco due falegnami');
  // Removed while the editor is open, so the text exists nowhere but in this dialog.
  await post.remove();
  await press(page, 'Salva');
  await expect(editor(page)).toContainText('Forse il post non c’è più: copia il tuo testo');
  // The answer here is a definite refusal. Wording it like a lost reply would invite the person to
  // repeat a save that cannot succeed.
  await expect(editor(page)).not.toContainText('non è confermato');
  await expect(postText(page)).toHaveValue('Cerco due falegnami');
});

test('going back while a change is being saved waits for it, and then goes', async ({ world }) => {
  const { id } = await publishedPost(world, 'giulia', 'Cerco un falegname');
  const page = await world.visit({ as: 'giulia', path: '/Aiuto' });
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await openEditor(page, feedPost(page, 'Cerco un falegname'));
  await postText(page).fill('Cerco due falegnami');
  // Holds the save on its way until `release` is called, which leaves time to go back in the
  // middle of it.
  const release = await holdCall(page, 'manage_post');
  await press(page, 'Salva');
  await page.evaluate(() => history.back());
  await expect(page.getByText('Salvataggio in corso.')).toBeVisible();
  await expect(editor(page)).toBeVisible();
  release();
  // No second step back is made: the one requested during the save is carried out once the save
  // has ended.
  await expect(page).toHaveURL('/Aiuto');
  await expect(editor(page)).toBeHidden();
  const saved = world.backend.db.all('SELECT content FROM post WHERE id = ?', id);
  expect(saved).toEqual([{ content: 'Cerco due falegnami' }]);
});

test('a change of audience for a post that is gone does not hold up the next', async ({
  world,
}) => {
  const gone = await publishedPost(world, 'giulia', 'Presto sparito');
  await publishedPost(world, 'giulia', 'Resta qui');
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const openAudience = (text: string) =>
    feedPost(page, text)
      .getByRole('button', { name: /^Pubblico del Post/ })
      .click();
  await openAudience('Presto sparito');
  await press(page, 'Solo io');
  // Deleted by a plain statement with the dialog already open, so the page learns of it from the
  // answer to its save.
  world.backend.db.run('DELETE FROM post WHERE id = ?', gone.id);
  await press(page, 'Salva visibilità');
  await expect(page.getByRole('alert')).toContainText('Il Post non è più disponibile.');
  await press(page, 'Chiudi');
  // The change that failed belongs to the other post. It must not be offered here or block this
  // dialog.
  await openAudience('Resta qui');
  await press(page, 'Solo io');
  await press(page, 'Salva visibilità');
  await expect(page.getByText('Pubblico del Post aggiornato.')).toBeVisible();
});

test('a company writes only once its hub has said that it may', async ({ world }) => {
  // `path: null` leaves the application unopened, so the fault is in place before the first page
  // loads and asks for the permission.
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: null });
  const repair = await failCall(page, 'manage_job_activity');
  await page.goto('/CreaPost');
  await expect(page.getByRole('alert')).toContainText('Impossibile verificare il permesso');
  // Checked after the alert is visible; earlier, the field could be absent simply because the page
  // was still loading.
  await expect(postText(page)).toHaveCount(0);
  await repair();
  await press(page, 'Riprova');
  await expect(postText(page)).toBeVisible();
});
