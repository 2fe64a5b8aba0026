/*
 * Builds stories in the creator, interrupts or disturbs many of them, and checks what becomes of
 * them on screen and in the backend's ephemeral_content table. The usual path runs from a picture
 * or clip to the stage, through 'Avanti' to the form with caption and lifetime, and on to
 * 'Pubblica' or 'Bozza'. A text being typed is closed with 'Fine' before 'Avanti'. Texts peculiar
 * to a test serve as search keys, so the rows found show whether a story is a draft, published or
 * stored twice.
 */
import { openPaused, storyViewer } from '../ephemeral/steps.ts';
import {
  desktop,
  dropCall,
  expect,
  failCall,
  holdCall,
  loseReply,
  navigate,
  openPhoneShell,
  type Page,
  press,
  recordCalls,
  setHidden,
  swipe,
  test,
  type World,
} from '../harness/index.ts';
import {
  shortVideo,
  stopFilming,
  waitForFootage,
  watchCameras,
  withCamera,
} from './captureSteps.ts';
import { isMusicPlaying, pickMedia, resumeLatestDraft, stage, typeText } from './storySteps.ts';

const path = '/CreaStory?returnTo=Home';
/**
 * Finds stories by a text inside their presentation. Comparing the result with a list of one row
 * checks the state and rules out a second copy at the same time.
 */
const saying = 'SELECT state FROM ephemeral_content WHERE presentation LIKE ?';

async function beginStory(world: World, file = 'pane.webp'): Promise<Page> {
  const page = await world.visit({ as: 'giulia', path });
  await pickMedia(page, file);
  return page;
}

test('Giulia films, writes, adds a sticker, a filter and music; Marco gets the same', async ({
  world,
}) => {
  // Stories that are already there are put in the past, so that Marco does not meet an older one
  // of Giulia's first.
  world.backend.db.run(
    "UPDATE ephemeral_content SET expires_at = '2020-01-01T00:00:00.000Z' WHERE kind = 'story'",
  );
  const page = await world.visit({ as: 'giulia', path: null, device: withCamera, size: desktop });
  await watchCameras(page);
  await page.goto(path);
  await press(page, 'Video');
  // Recording starts only after the spinner in the creator has gone.
  await expect(page.locator('.ql-creator-shell .animate-spin')).toHaveCount(0);
  await press(page, 'Registra video');
  await waitForFootage(page);
  await stopFilming(page, 'Stop');
  await typeText(page, 'Oggi in bottega\nsi monta');
  // The order matters. typeText leaves its editor open, so 'BG' and 'Blu' still apply to the text
  // and the first 'Fine' closes it; the second one closes the filters before the music is opened.
  for (const name of ['BG', 'Blu', 'Fine', 'Sticker', '🔥', 'Filtri', 'Noir', 'Fine', 'Musica']) {
    await press(page, name);
  }
  await press(page, 'Seleziona traccia');
  // Moves the chosen part of the track by keyboard, which spares the test a drag with coordinates.
  await page.getByRole('slider', { name: 'Seleziona spezzone musica' }).press('ArrowRight');
  await press(page, 'Fine');
  await expect.poll(() => isMusicPlaying(page)).toBe(true);
  await press(page, 'Avanti');
  await press(page, 'Pubblica');
  await expect(page).toHaveURL(/\/Home$/);
  // The music of the editor must not play on after the creator has been left.
  await expect.poll(() => isMusicPlaying(page)).toBe(false);

  const marco = await world.visit({ as: 'marco', path: '/Home' });
  await openPaused(marco, /Giulia/);
  const viewer = storyViewer(marco);
  // What Giulia picked by label arrives as data: 'Blu' as the background blue, and further down
  // 'Noir' as a CSS filter on the video.
  await expect(viewer.getByText('Oggi in bottega')).toHaveAttribute('data-bg', 'blue');
  await expect(viewer.getByText('🔥')).toBeVisible();
  await expect(viewer.getByText('Music Promotion')).toBeVisible();
  await expect(viewer.locator('video')).toHaveCSS('filter', /grayscale\(1\) contrast\(1.42\)/);
});

test('the tools of a text stand above the iPhone’s keyboard, which lies over the page', async ({
  world,
}) => {
  const chosen = { results: [{ type: 1, uri: 'file:///gallery/clip' }] };
  const shell = openPhoneShell('ios', { Camera: { chooseFromGallery: () => chosen } });
  shell.files.set('/gallery/clip', shortVideo.buffer);
  const page = await world.visit({ as: 'giulia', path, shell });
  await press(page, 'Apri galleria');
  await typeText(page, 'Sopra la tastiera');
  const tools = page.getByRole('button', { name: 'Template' });
  // Without the keyboard's height there is no telling where the tools can stand, and until it is
  // announced they stay out of sight.
  await expect(tools).toBeHidden();
  // The page keeps its height, so this event is what tells the application how much is covered.
  await shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight: 336 });
  const bottom = () => tools.evaluate((element) => element.getBoundingClientRect().bottom);
  // The lower edge of the tools has to end above the covered strip: in a viewport 800 pixels high,
  // above 800 - 336 = 464. It is polled because the tools may take a moment to get there.
  await expect.poll(bottom).toBeLessThan(page.viewportSize()!.height - 336);
});

test('a lost reply and "Riprova" make one story', async ({ world }) => {
  const page = await beginStory(world);
  await typeText(page, 'Una volta sola');
  await press(page, 'Fine');
  await press(page, 'Avanti');
  // Set after 'Avanti' and limited to "publish", so that saving the draft on the way is not
  // disturbed.
  await loseReply(page, 'manage_ephemeral_content', { only: '"publish"' });
  await press(page, 'Pubblica');
  // The story has reached the backend, but the page cannot know that and must not claim either
  // success or failure.
  await expect(page.getByRole('status')).toContainText('Pubblicazione non confermata');
  await press(page, 'Riprova');
  await expect(page).toHaveURL(/\/Home$/);
  expect(world.backend.db.all(saying, '%Una volta sola%')).toEqual([{ state: 'published' }]);
  // The draft that was there before the test stays as it was; publishing another story must not
  // take it along.
  expect(world.backend.db.all(saying, '%Quasi finita%')).toEqual([{ state: 'draft' }]);
});

test('a story that was published after all is called so, and what was changed since is a draft', async ({
  world,
}) => {
  const page = await beginStory(world);
  await press(page, 'Avanti');
  await loseReply(page, 'manage_ephemeral_content', { only: '"publish"' });
  await press(page, 'Pubblica');
  await expect(page.getByRole('button', { name: 'Riprova' })).toBeVisible();
  // Closing instead of retrying leads back to the stage, where the story can still be changed
  // although it is already out.
  await press(page, 'Chiudi');
  await typeText(page, 'Troppo tardi');
  for (const name of ['Fine', 'Avanti', 'Pubblica']) await press(page, name);
  await expect(page.getByText('La storia era già stata pubblicata')).toBeVisible();
  await expect(page).toHaveURL(/\/Home$/);
  // The published story is not rewritten. The version with the later text is kept beside it as a
  // draft, so the change is not lost.
  expect(world.backend.db.all(saying, '%Troppo tardi%')).toEqual([{ state: 'draft' }]);
});

// One round loses the saving of the draft, the other the publication itself. With the closing
// quote added, the filter looks for _draft" or publish" in the call.
for (const step of ['_draft', 'publish']) {
  test(`a story whose "${step}" never arrived can be changed and published`, async ({ world }) => {
    const page = await world.visit({ as: 'giulia', path });
    // In place before the picture is picked, so that no draft call can get through first. Unlike a
    // lost reply, a dropped call leaves nothing behind in the backend.
    const repair = await dropCall(page, 'manage_ephemeral_content', { only: `${step}"` });
    await pickMedia(page, 'pane.webp');
    for (const name of ['Avanti', 'Pubblica']) await press(page, name);
    await expect(page.getByRole('button', { name: 'Riprova' })).toBeVisible();
    await press(page, 'Chiudi');
    // The connection is mended before the next edit, so whatever is sent from here on can arrive.
    await repair();
    await typeText(page, 'Ci ho ripensato');
    for (const name of ['Fine', 'Avanti', 'Pubblica']) await press(page, name);
    await expect(page).toHaveURL(/\/Home$/);
    expect(world.backend.db.all(saying, '%Ci ho ripensato%')).toEqual([{ state: 'published' }]);
  });
}

test('after a failed publication its choices are still there, and can be changed', async ({
  world,
}) => {
  const page = await beginStory(world);
  await press(page, 'Avanti');
  const caption = page.getByLabel('Didascalia');
  await caption.fill('Pane di segale');
  const repair = await dropCall(page, 'manage_ephemeral_content', { only: 'publish"' });
  // The publication fails and 'Chiudi' returns to the stage; the caption has to outlast both.
  for (const name of ['Pubblica', 'Chiudi']) await press(page, name);
  await repair();
  await press(page, 'Avanti');
  await expect(caption).toHaveValue('Pane di segale');
  await caption.fill('Pane di farro');
  await press(page, 'Pubblica');
  await expect(page).toHaveURL(/\/Home$/);
  // The pattern covers the old caption and the new one. A single row therefore also shows that the
  // failed attempt left no story of its own with 'Pane di segale'.
  const captions = "SELECT caption, state FROM ephemeral_content WHERE caption LIKE 'Pane di%'";
  expect(world.backend.db.all(captions)).toEqual([
    { caption: 'Pane di farro', state: 'published' },
  ]);
});

test('caption, duration and the name of the highlight stay with the story and its draft', async ({
  world,
}) => {
  const page = await beginStory(world);
  const caption = page.getByLabel('Didascalia');
  const name = page.getByLabel('Nome vetrina');
  await press(page, 'Avanti');
  await caption.fill('Pane di segale');
  await page.getByRole('button', { name: 'In vetrina' }).click();
  await name.fill('Forno');
  await page.getByRole('dialog').getByRole('button', { name: 'Indietro' }).click();
  // The caption must start at or below the lower edge of the picture: with a picture at 100 that
  // is 500 high, at 600 or further down.
  const below = (await page.locator('.ql-ephemeral-caption').boundingBox())!;
  const picture = (await stage(page).boundingBox())!;
  expect(below.y).toBeGreaterThanOrEqual(picture.y + picture.height);
  // Starts on the stage and ends in the form, with the form left open. It runs once after merely
  // going back and once after the draft has been saved and resumed, so memory and storage are both
  // checked.
  const expectKept = async () => {
    await press(page, 'Avanti');
    await expect(caption).toHaveValue('Pane di segale');
    await expect(name).toHaveValue('Forno');
  };
  await expectKept();
  await press(page, 'Bozza');
  await expect(page.getByText('Bozza salvata')).toBeVisible();
  // In the form 'Bozza' saves the story; at the start of the creator the same word opens the
  // drafts, which is where this helper begins.
  await resumeLatestDraft(page);
  await expectKept();
  await press(page, 'Pubblica');
  await expect(page).toHaveURL(/\/Home$/);
  const published = `SELECT lifetime, highlight_title FROM ephemeral_content
    WHERE caption = 'Pane di segale' AND state = 'published'`;
  expect(world.backend.db.all(published)).toEqual([
    { lifetime: 'highlight', highlight_title: 'Forno' },
  ]);
});

// The second column is the fault to set, or null for a publication that goes well.
for (const [outcome, trouble] of [
  ['Storia pubblicata', null],
  ['Pubblicazione non confermata. Controlla le tue storie prima di riprovare.', failCall],
] as const)
  test(`whoever goes back while a story is on its way hears “${outcome}”`, async ({ world }) => {
    const page = await world.visit({ as: 'giulia', path: '/Home' });
    // Home is visited first, so that going back has somewhere to lead.
    await navigate(page, '/CreaStory');
    await pickMedia(page, 'pane.webp');
    await press(page, 'Avanti');
    const sent = recordCalls(page, 'manage_ephemeral_content');
    const release = await holdCall(page, 'manage_ephemeral_content');
    await trouble?.(page, 'manage_ephemeral_content', { only: '"publish"' });
    await press(page, 'Pubblica');
    // Going back too early would leave a draft and no publication whose outcome could be heard.
    await expect.poll(() => sent.length).toBeGreaterThan(0);
    await page.goBack();
    await expect(page.getByRole('article').first()).toBeVisible();
    // The call is answered only once Home is showing, so the message has to appear outside the
    // creator.
    release();
    await expect(page.getByText(outcome)).toBeVisible();
  });

test('a page hidden in the middle leaves a draft, which is then the one published', async ({
  world,
}) => {
  const states = () => world.backend.db.all(saying, '%ancora scrivendo%');
  const page = await beginStory(world);
  await typeText(page, 'Sto ancora scrivendo');
  // The text editor is still open and 'Fine' has not been pressed: hiding the page has to save the
  // unfinished text by itself.
  await setHidden(page);
  await expect.poll(states).toEqual([{ state: 'draft' }]);
  await setHidden(page, false);
  for (const name of ['Fine', 'Avanti', 'Pubblica']) await press(page, name);
  await expect(page).toHaveURL(/\/Home$/);
  // The same search now finds one published row and no draft, so the saved draft became the story
  // instead of staying beside it.
  expect(states()).toEqual([{ state: 'published' }]);
});

test('a tab closed in the middle leaves a draft with all its texts', async ({ world }) => {
  const page = await beginStory(world);
  await typeText(page, 'Prima riga');
  await press(page, 'Fine');
  // A text on the stage is a button, and a double click on it opens it for editing again. The
  // offset of 20 pixels puts the pointer inside its box.
  const text = (await stage(page).getByRole('button').boundingBox())!;
  await page.mouse.dblclick(text.x + 20, text.y + 20);
  await expect(page.getByPlaceholder('Scrivi qualcosa...')).toBeFocused();
  await page.keyboard.insertText(' e seconda');
  // The addition reaches the backend with the editor still open. Closing the tab before that would
  // test luck.
  await expect.poll(() => world.backend.db.all(saying, '%riga e seconda%')).toHaveLength(1);

  const context = page.context();
  await page.close();
  // A new tab in the same context shares the session and the local storage of the closed one.
  const tab = await context.newPage();
  await tab.goto(path);
  // What it wrote on the device is gone as soon as the application starts again.
  await press(tab, 'Bozza');
  expect(await tab.evaluate(() => JSON.stringify(localStorage))).not.toContain('Prima riga');
  await press(tab, 'Riprendi ora');
  await expect(stage(tab)).toBeVisible();
  await expect(stage(tab).getByRole('button')).toHaveText('Prima riga e seconda');
});

test('a resumed draft keeps its filter and its changes, and can be deleted', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path });
  await resumeLatestDraft(page);
  await expect(stage(page).getByRole('img')).toHaveAttribute('src', /^blob:/);
  await typeText(page, 'Ora è pronta');
  await press(page, 'Fine');

  const sticker = stage(page).getByRole('button', { name: '✨' });
  const { x, y } = (await sticker.boundingBox())!;
  const bottom = page.viewportSize()!.height - 50;
  // Drags the sticker by way of two points to 50 pixels above the lower edge, where letting go
  // removes it. For a sticker at 300 in a viewport 800 high, the stops are 330, 500 and 750.
  await swipe(
    page,
    [y + 30, y + 200, bottom].map((top) => ({ x: x + 30, y: top })),
  );
  await expect(sticker).toHaveCount(0);

  // Nothing is saved by hand here; going back must be enough to keep the new text and the removal.
  await press(page, 'Indietro');
  await resumeLatestDraft(page);
  // A list must match the buttons one for one and in order, so it also shows that the sticker is
  // gone.
  await expect(stage(page).getByRole('button')).toHaveText([/Quasi finita/, 'Ora è pronta']);
  await expect(stage(page).getByRole('img')).toHaveCSS('filter', /sepia\(0.18\)/);

  await press(page, 'Avanti');
  await press(page, 'Bozza');
  await expect(page.getByText('Bozza salvata')).toBeVisible();
  // Hiding the page normally saves a draft. Just after 'Bozza' it must not make a second one,
  // which the single row below confirms.
  await setHidden(page);
  await setHidden(page, false);
  expect(world.backend.db.all(saying, '%Ora è pronta%')).toEqual([{ state: 'draft' }]);

  await press(page, 'Bozza');
  await press(page, 'Elimina');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Elimina' }).click();
  // An empty list also proves that the changes went into the resumed draft and not into a copy,
  // which would still be listed.
  await expect(page.getByText('Nessuna bozza disponibile')).toBeVisible();
});

test('a draft that another tab changed meanwhile stays, and the story is published beside it', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path });
  await resumeLatestDraft(page);
  // The first tab must have the draft on its stage before the second one changes it, or there
  // would be no outdated version to publish.
  await expect(stage(page).getByRole('img')).toBeVisible();
  const tab = await page.context().newPage();
  await tab.goto(page.url());
  await resumeLatestDraft(tab);
  await typeText(tab, 'Dal portatile');
  for (const name of ['Fine', 'Avanti', 'Bozza']) await press(tab, name);
  await expect(tab.getByText('Bozza salvata')).toBeVisible();

  // This tab still works from the draft as it was before the other one saved.
  await typeText(page, 'Dal telefono');
  for (const name of ['Fine', 'Avanti', 'Pubblica']) await press(page, name);
  await expect(page).toHaveURL(/\/Home$/);
  // The two texts end in separate rows: publishing neither overwrites the other tab's draft nor
  // publishes it.
  expect(world.backend.db.all(saying, '%Dal telefono%')).toEqual([{ state: 'published' }]);
  expect(world.backend.db.all(saying, '%Dal portatile%')).toEqual([{ state: 'draft' }]);
});

test('a draft that could not be saved is taken up again and published', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path });
  await resumeLatestDraft(page);
  // Listening starts before the calls are dropped, so the first failure cannot be missed.
  const failed = page.waitForEvent('requestfailed', (request) =>
    request.url().includes('manage_ephemeral_content'),
  );
  // No filter this time, so saving the draft fails along with the rest.
  const repair = await dropCall(page, 'manage_ephemeral_content');
  await typeText(page, 'Senza rete');
  for (const name of ['Fine', 'Indietro']) await press(page, name);
  // Mending the connection earlier could let the save through, and then nothing would have failed.
  await failed;
  await repair();
  await resumeLatestDraft(page);
  await typeText(page, 'Di nuovo in rete');
  for (const name of ['Fine', 'Avanti', 'Pubblica']) await press(page, name);
  await expect(page).toHaveURL(/\/Home$/);
  expect(world.backend.db.all(saying, '%Di nuovo in rete%')).toEqual([{ state: 'published' }]);
});

test('leaving the creator stops its music and keeps the story as a draft', async ({ world }) => {
  const page = await beginStory(world, 'pizza.mp4');
  await typeText(page, 'Torno subito');
  for (const name of ['Fine', 'Musica', 'Seleziona traccia', 'Ascolta']) await press(page, name);
  await expect.poll(() => isMusicPlaying(page)).toBe(true);
  await navigate(page, '/Home');
  await expect.poll(() => isMusicPlaying(page)).toBe(false);
  // The draft may still be on its way when Home appears, so the table is polled.
  await expect
    .poll(() => world.backend.db.all(saying, '%Torno subito%'))
    .toEqual([{ state: 'draft' }]);
});
