/*
 * Drives the post composer in a browser against a backend whose calls the tests can hold, fail or
 * strip of their reply. Most of the tests open a page as a named person, write a draft through the
 * steps of `steps.ts`, disturb its way to the backend and then check what the page says and what
 * the draft still holds. The disturbance is set up before the press that it shall catch, since a
 * call already sent would slip past. Where a second sending could double a post, the test also
 * counts rows or recorded calls.
 */
import {
  expect,
  failCall,
  holdCall,
  loseReply,
  press,
  recordCalls,
  restart,
  setHidden,
  setOffline,
  signIn,
  tabBar,
  test,
} from '../harness/index.ts';
import { endSessions } from '../account/steps.ts';
import {
  addPhotos,
  addPoll,
  chooseAudience,
  feedPost,
  fullEditor,
  openPicker,
  photo,
  postText,
} from './steps.ts';

test('three photos and a poll whose reply was lost are published once after a restart', async ({
  world,
}) => {
  const first = await world.visit({ as: 'giulia', path: '/Home' });
  const text = 'La scala in rovere è finita';
  await postText(first).fill(text);
  await chooseAudience(first, 'Tutti');
  // The three hues give three different pictures, named foto-20.jpg, foto-120.jpg and
  // foto-220.jpg. They are drawn before the picker opens.
  await addPhotos(first, await Promise.all([20, 120, 220].map((hue) => photo(first, hue))));
  await expect(fullEditor(first)).toBeVisible();
  await addPoll(first, 'Quale finitura?', ['Olio', 'Cera', 'Sapone']);
  await loseReply(first, 'manage_post');
  await press(first, 'Pubblica');
  await expect(fullEditor(first).getByText('Una pubblicazione precedente non è')).toBeVisible();

  const page = await restart(first, '/Home');
  await press(page, 'Invio da verificare: apri bozza');
  // While nobody knows whether the post exists, the draft must not be deletable: with it would go
  // the only way to find out.
  await expect(page.getByRole('button', { name: 'Elimina bozza' })).toBeDisabled();
  await press(page, 'Riprendi bozza');
  // The restart must bring back the pictures too, not just the text, because "Riprova" has to send
  // the whole post again.
  await expect(fullEditor(page).getByAltText('Anteprima immagine del post')).toHaveCount(3);
  await press(page, 'Riprova');
  await expect(fullEditor(page)).toBeHidden();
  await expect(postText(page)).toHaveValue('');
  await expect(feedPost(page, text)).toContainText(/Quale finitura\?.*Olio.*Cera.*Sapone/);
  // The feed shows only what it is given. The table also reveals a second row that a repeated
  // "create" would have left behind.
  expect(world.backend.db.all('SELECT id FROM post WHERE content = ?', text)).toHaveLength(1);
});

test('a company publishes with a place and a link from the page', { tag: '@sparing' }, async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/CreaPost' });
  await expect(page.getByRole('button', { name: 'Chiudi editor' })).toBeEnabled();
  await postText(page).fill('Porte aperte in laboratorio');
  await press(page, 'Aggiungi o modifica luogo');
  await page.getByRole('textbox', { name: 'Luogo del post' }).fill('Cuneo');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: /^Cuneo .*Usa$/ }).click();
  // The refused link comes first and leaves the editor open, so the second round can use the same
  // button again. `fill` replaces the old text, so nothing has to be cleared between the rounds.
  for (const [link, isRefused] of [
    ['non un link', true],
    ['esempio.it/porte', false],
  ] as const) {
    await press(page, 'Aggiungi o modifica link');
    await page.getByPlaceholder('Link...').fill(link);
    await page.keyboard.press('Enter');
    await press(page, 'Pubblica');
    if (isRefused) await expect(page.getByRole('alert')).toContainText('non è un indirizzo web');
  }
  await expect(page).toHaveURL('/Home');
  const post = feedPost(page, 'Porte aperte in laboratorio');
  await expect(post).toContainText('Cuneo');
  await expect(post.locator('a[href="https://esempio.it/porte"]')).toBeVisible();
});

test('a poll that was begun stays in sight until it is confirmed or removed', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await postText(page).fill('Senza sondaggio, alla fine');
  await press(page, 'Editor avanzato');
  await press(page, 'Aggiungi o modifica sondaggio');
  // The poll is open but still empty. Even so it holds the post back, rather than being dropped
  // without a word.
  await press(page, 'Pubblica');
  await expect(page.getByRole('alert')).toHaveText('Conferma il sondaggio prima di pubblicare.');
  await press(page, 'Rimuovi sondaggio');
  // The same sentence is expected again below. Only when the first alert is gone does the second
  // check prove a new refusal.
  await expect(page.getByRole('alert')).toHaveCount(0);
  await press(page, 'Aggiungi o modifica sondaggio');
  await page.getByLabel('Domanda del sondaggio').fill('Quale legno?');
  // A second press on the same button folds the form away. The question typed so far is neither
  // confirmed nor lost, so publishing is refused as before.
  await press(page, 'Aggiungi o modifica sondaggio');
  await press(page, 'Pubblica');
  await expect(page.getByRole('alert')).toHaveText('Conferma il sondaggio prima di pubblicare.');
  await press(page, 'Modifica sondaggio');
  await expect(page.getByLabel('Domanda del sondaggio')).toHaveValue('Quale legno?');
  await press(page, 'Aggiungi o modifica sondaggio');
  // With the form folded, this line is what keeps the unconfirmed poll in sight.
  await expect(page.getByText('Sondaggio da confermare: Quale legno?')).toBeVisible();
  await press(page, 'Rimuovi sondaggio');
  await press(page, 'Pubblica');
  await expect(feedPost(page, 'Senza sondaggio, alla fine')).toBeVisible();
});

test('the places that a search finds come into sight', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await press(page, 'Aggiungi o modifica luogo');
  // The keys go to whatever has the focus, so this also requires that the button puts the focus in
  // the field for the place.
  await page.keyboard.type('Tor');
  await page.keyboard.press('Enter');
  // `nth(2)` is the third result and a ratio of 1 means all of it. The search must therefore find
  // at least three places, and the list must scroll into view by itself.
  await expect(page.getByRole('button', { name: /Usa$/ }).nth(2)).toBeInViewport({ ratio: 1 });
});

test('offline, refused or with a photo that cannot be read or sent, the draft stays free', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await postText(page).fill('Primo tentativo');
  // Name and type claim a JPEG, but the content is four letters. The picker accepts it and the
  // failure comes only when the picture is decoded.
  const fake = { name: 'testo.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('ciao') };
  await (await openPicker(page)).setFiles(fake);
  await expect(page.getByRole('alert')).toHaveText('Foto non leggibile.');
  await press(page, 'Annulla selezione');

  // From here on only alerts inside the composer count, not those of other parts of the page.
  const alert = page.locator('#vesk-composer').getByRole('alert');
  await setOffline(page);
  await press(page, 'Pubblica');
  await expect(alert).toHaveText('Sei offline. Riprova quando torni online.');
  await setOffline(page, false);
  // `times: 1` is used up by the next press, so the later attempts get past this refusal.
  await failCall(page, 'manage_post', { status: 400, times: 1 });
  await press(page, 'Pubblica');
  await expect(alert).toHaveText('Dati non validi');
  await addPhotos(page, [await photo(page, 20)]);
  await failCall(page, 'post-media', { status: 546 });
  await press(page, 'Pubblica');
  await expect(alert).toHaveText('Servizio temporaneamente non disponibile');
  // The failure of "post-media" has no `times` and stays in force. The last attempt can succeed
  // only because no photo is left to upload.
  await press(page, 'Rimuovi immagine 1');
  await postText(page).fill('Secondo tentativo');
  await press(page, 'Pubblica');
  await expect(page.getByText('Post pubblicato: lo vedi solo tu.')).toBeInViewport();
  await expect(feedPost(page, 'Secondo tentativo')).toBeVisible();
});

const hidden = 'UPDATE worker SET is_public = 0 WHERE id = ?';
const paused = "UPDATE company SET lifecycle_state = 'paused' WHERE id = ?";
/**
 * The SQL takes one id and changes the state of the worker or company before the page opens; null
 * leaves it as it is. An undefined company means that Giulia posts as herself.
 */
const readers: [company: string | undefined, sql: string | null, audience: string, said: string][] =
  [
    [undefined, hidden, 'Tutti', 'lo vedono i tuoi collegamenti. Il profilo non è pubblico.'],
    ['Ferrero Legno', paused, 'Tutti', 'lo vede solo il team. L’azienda è in pausa.'],
    ['Ferrero Legno', null, 'Tutti', 'lo vedono tutti.'],
    ['Ferrero Legno', null, 'Solo il team', 'lo vede solo il team.'],
  ];
for (const [company, sql, audience, said] of readers) {
  // Three rows share the audience "Tutti". The words at the end keep the titles apart, which
  // Playwright demands within a file.
  test(`a post for “${audience}” is published with the words “${said}”`, async ({ world }) => {
    const { context_id } = company ? world.companyOf(company) : world.as('giulia').acting;
    if (sql) world.backend.db.run(sql, context_id);
    const page = await world.visit({ as: 'giulia', company, path: '/Home' });
    await postText(page).fill('Porte aperte sabato');
    await chooseAudience(page, audience);
    await press(page, 'Pubblica');
    // Not every backend tells whether a company pauses.
    const isSparing = test.info().project.name === 'sparing';
    // In the project "sparing", the two company rows for "Tutti" expect just "Post pubblicato.".
    // The row for "Solo il team" keeps its full sentence, since that audience does not depend on a
    // pause.
    const isUnknown = isSparing && company !== undefined && audience === 'Tutti';
    const words = isUnknown ? 'Post pubblicato.' : `Post pubblicato: ${said}`;
    // Without `exact`, "lo vede solo il team." would also match the longer sentence that goes on
    // with the pause.
    await expect(page.getByText(words, { exact: true })).toBeVisible();
  });
}

test('a post is published to the end behind a hidden page', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const sent = recordCalls(page, 'manage_post');
  const release = await holdCall(page, 'manage_post');
  await postText(page).fill('Spedito, e telefono in tasca');
  await press(page, 'Pubblica');
  // The page may be hidden only once the call is on its way. Hidden earlier, it would test a post
  // that was never sent.
  await expect.poll(() => sent.length).toBe(1);
  await setHidden(page);
  // The hidden page takes the composer down, so the reply arrives when its text field no longer
  // exists.
  await expect(postText(page)).toHaveCount(0);
  release();
  await setHidden(page, false);
  await expect(feedPost(page, 'Spedito, e telefono in tasca')).toBeVisible();
  await expect(postText(page)).toHaveValue('');
  await expect(postText(page)).toBeEditable();
  // Coming back into view must not send the post a second time.
  expect(sent).toHaveLength(1);
});

test('whoever leaves while a photo is on its way hears how it ended, and has the draft if it failed', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const text = 'La foto sale con calma';
  const tab = (name: string) => tabBar(page).getByRole('link', { name }).click();
  await postText(page).fill(text);
  await addPhotos(page, [await photo(page, 20)]);
  await press(page, 'Editor avanzato');
  const sent = recordCalls(page, 'post-media');
  const release = await holdCall(page, 'post-media');
  // The upload is held and the call after it is set to fail once. After `release()` the photo goes
  // through, the post does not, and the notice has to appear on a page without the composer.
  await failCall(page, 'manage_post', { times: 1 });
  await press(page, 'Pubblica');
  await expect.poll(() => sent.length).toBeGreaterThan(0);
  await press(page, 'Chiudi editor');
  await expect(fullEditor(page)).toBeHidden();
  await tab('Messaggi');
  await expect(page).toHaveURL('/Messaggi');
  release();
  await expect(page.getByText('Il post non risulta pubblicato.')).toBeVisible();

  await tab('Home');
  await expect(postText(page)).toHaveValue(text);
  // The single failure is spent, so this attempt succeeds. It is held only to leave Home in the
  // meantime, this time by the browser's history instead of a tab.
  const publish = await holdCall(page, 'manage_post');
  await press(page, 'Riprova');
  await page.evaluate(() => history.back());
  await expect(page).toHaveURL('/Messaggi');
  publish();
  await expect(page.getByText('Post pubblicato: lo vedi solo tu.')).toBeVisible();
  await tab('Home');
  await expect(feedPost(page, text)).toBeVisible();
  await expect(postText(page)).toHaveValue('');
  expect(world.backend.db.all('SELECT id FROM post WHERE content = ?', text)).toHaveLength(1);
});

test('a photo that a closed session kept back waits in the draft behind the sign-in form', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await postText(page).fill('La foto aspetta');
  await addPhotos(page, [await photo(page, 20)]);
  // The sessions end after the photo was added, so the page learns of it only when it tries to
  // publish.
  await endSessions(world, 'giulia');
  await press(page, 'Pubblica');
  await expect(page.getByText('Accedi nuovamente')).toBeVisible();
  await press(page, 'Pubblica');
  await signIn(page, 'giulia');
  await press(page, 'Riprendi bozza');
  await press(page, 'Pubblica');
  const post = feedPost(page, 'La foto aspetta');
  await expect(post.getByRole('button', { name: 'Apri immagine del post' })).toBeVisible();
});

test('a photo chosen while the picker hid the page reaches the draft', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await postText(page).fill('Con foto');
  // The picture is drawn in the page itself, so it has to be ready before the picker opens and the
  // page is hidden.
  const file = await photo(page, 40);
  const picker = await openPicker(page);
  // The files arrive while the page counts as hidden, as when a phone shows its own picker over
  // the browser. The draft must survive both changes.
  await setHidden(page);
  await picker.setFiles(file);
  await setHidden(page, false);
  await press(page, 'Usa queste foto');
  await expect(page.getByAltText('Anteprima immagine del post')).toBeVisible();
  await expect(postText(page)).toHaveValue('Con foto');
});

test('above the keyboard, text, mentions and the button stay in sight', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const sent = recordCalls(page, 'manage_post');
  await press(page, 'Editor avanzato');
  // The lower viewport stands for the room that an on-screen keyboard leaves.
  await page.setViewportSize({ width: 390, height: 420 });
  // Typing key by key leaves the focus and the caret at the end of the text, where the later keys
  // without a locator continue.
  await postText(page).pressSequentially('Grazie');
  await press(page, 'Menziona un profilo');
  await expect(page.getByText('Scrivi il nome o l’alias.')).toBeVisible();
  await page.keyboard.press('Escape');
  await page.keyboard.type('sar');
  const option = page.getByRole('option', { name: /^Sara/ });
  const button = page.getByRole('button', { name: 'Pubblica', exact: true });
  for (const shown of [option, postText(page), button]) {
    await expect(shown).toBeInViewport({ ratio: 0.9 });
  }
  await page.keyboard.press('Enter');
  await page.keyboard.type('per il lavoro');
  // Typed were "Grazie", "sar" and "per il lavoro". The "@", the rest of the alias and the spaces
  // on both sides come from the composer.
  await expect(postText(page)).toHaveValue(/^Grazie @sara\S* per il lavoro$/);
  await button.click();
  await expect(feedPost(page, 'per il lavoro').getByRole('link', { name: /^@sara/ })).toBeVisible();
  // Enter was pressed to take the suggestion. One call in all shows that it did not publish as
  // well.
  expect(sent).toHaveLength(1);
});

test('in the page too, the button stays above the keyboard while the text grows', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await postText(page).tap();
  await page.setViewportSize({ width: 390, height: 420 });
  // Typed line breaks arrive as Enter. The text has four lines, two of them empty, and pushes the
  // button down as the field grows.
  await page.keyboard.type('Grazie\n\n\na tutti');
  await expect(page.getByRole('button', { name: 'Pubblica', exact: true })).toBeInViewport({
    ratio: 1,
  });
});
