/*
 * Checks what becomes of a Reel or a story when its maker leaves the creator before the outcome is
 * certain. The tests cut the network, lose or refuse replies, leave by button or history, and then
 * follow the notice, the question or the draft that remains. What the page claims is compared with
 * the states in the database, found by a text that belongs to one story of the test. The creator
 * is mostly opened from Home, because going back needs an earlier page.
 */
import { reelCard } from '../ephemeral/steps.ts';
import {
  expect,
  failCall,
  holdCall,
  loseReply,
  type Page,
  press,
  recordCalls,
  setOffline,
  signOut,
  tabBar,
  test,
  type World,
} from '../harness/index.ts';
import {
  choose,
  longVideo,
  shortVideo,
  waitForFootage,
  watchCameras,
  withCamera,
} from './captureSteps.ts';
import { pickMedia, resumeLatestDraft, stage, typeText } from './storySteps.ts';

const command = 'manage_ephemeral_content';
const goBack = (page: Page) => page.evaluate(() => history.back());
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name });
const preview = (page: Page) => page.getByRole('button', { name: 'Apri anteprima Flash Reel' });
const landing = (page: Page) => page.getByRole('heading', { name: /^Il lavoro comincia/ });

/**
 * The text may stand anywhere in the presentation, so "Secondo forno" also finds a later draft
 * that continues it. Sorting by state makes the result independent of the order in which the rows
 * were made.
 */
const statesOf = (world: World, text: string) =>
  world.backend.db
    .all(
      'SELECT state FROM ephemeral_content WHERE presentation LIKE ? ORDER BY state',
      `%${text}%`,
    )
    .map(({ state }) => state);

/** By the application's own ways, so that there is a page to go back to. */
async function openCreator(page: Page, name: 'Flash Reel' | 'Story'): Promise<void> {
  await press(page, 'Crea contenuto');
  await page.getByRole('menuitem', { name }).click();
}

/** Its publication arrives, and its reply does not: Giulia is back at Home by then. */
async function leaveReelInDoubt(page: Page, title: string): Promise<void> {
  await openCreator(page, 'Flash Reel');
  await choose(page, 'Galleria', shortVideo);
  await page.getByLabel('Titolo Reel').fill(title);
  const sent = recordCalls(page, command);
  // The call is held until Giulia has left, and only then does the loss of its reply take effect.
  // That way the doubt arises at Home and not in the creator.
  const release = await holdCall(page, command);
  await loseReply(page, command, { only: '"publish"' });
  await press(page, 'Pubblica');
  // Leaving before a call is on its way would abandon a Reel that was never sent, which is another
  // case.
  await expect.poll(() => sent.length).toBeGreaterThan(0);
  await goBack(page);
  await press(page, 'Esci');
  release();
  await expect(page.getByText('Pubblicazione del Reel non confermata.')).toBeVisible();
}

test('a Reel that was not confirmed outlives its notice, and no change of profile takes it unasked', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Home' });
  await leaveReelInDoubt(page, 'La nuova sega');
  const loss = question(page, 'Vuoi cambiare profilo e perdere il Reel?');
  // The notice stays, and covers neither menu nor profile.
  const profile = page.getByLabel('Profilo attivo');
  for (const control of [profile, page.getByRole('button', { name: 'Apri menu' })]) {
    // A trial click makes all the checks of a real one, including that nothing lies on top, but
    // does not press.
    await control.click({ trial: true });
  }
  const worker = await profile.locator('option').first().textContent();
  // The profile can be changed in two places, here and by "Vista Lavoratore" below. Both have to
  // ask, and "Resta" must leave the company's profile active.
  await profile.selectOption({ label: worker! });
  await loss.getByRole('button', { name: 'Resta' }).click();
  await tabBar(page).getByRole('link', { name: 'Lavoro' }).click();
  await press(page, 'Vista Lavoratore');
  await loss.getByRole('button', { name: 'Resta' }).click();
  await expect(page).toHaveURL(/\/Azienda$/);

  await press(page, 'Chiudi avviso');
  await openCreator(page, 'Flash Reel');
  // The preview can be opened only with a clip, so film and title have both outlived the closed
  // notice.
  await expect(preview(page)).toBeEnabled();
  await expect(page.getByLabel('Titolo Reel')).toHaveValue('La nuova sega');
  await page.getByRole('button', { name: 'Chiudi', exact: true }).click();
  await question(page, 'Non sappiamo se il Reel è stato pubblicato.')
    .getByRole('button', { name: 'Resta qui' })
    .click();
  await press(page, 'Pubblica');
  await page.getByRole('link', { name: 'Vedi nel feed' }).click();
  // The first sending had arrived and "Pubblica" sent the Reel again. A single card shows that the
  // second was taken for the same Reel.
  await expect(reelCard(page, /La nuova sega/)).toHaveCount(1);
});

test('once "Riprova" has published a Reel, signing out asks nothing', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await leaveReelInDoubt(page, 'La vecchia sega');
  await press(page, 'Riprova');
  await expect(page.getByText('Reel pubblicato')).toBeVisible();
  // An open question would keep the landing page from appearing, so reaching it proves that none
  // was asked.
  await signOut(page);
  await expect(landing(page)).toBeVisible();
});

test('a story left without a network is saved by another try, or goes on in the editor', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await openCreator(page, 'Story');
  await pickMedia(page, 'pane.webp');
  // The network goes only after the picture is loaded; what is cut off is the saving, not the
  // choosing.
  await setOffline(page);
  await typeText(page, 'Dalla galleria');
  for (const name of ['Fine', 'Indietro']) await press(page, name);
  await expect(page.getByText('La storia non è ancora salvata.')).toBeVisible();
  await press(page, 'Riprova');
  await expect(page.getByText('La storia non è ancora salvata.')).toBeVisible();
  await setOffline(page, false);
  await press(page, 'Riprova');
  await expect(page.getByText('Bozza salvata')).toBeVisible();
  // Exactly one row: the failed tries before have left no second draft.
  expect(statesOf(world, 'Dalla galleria')).toEqual(['draft']);

  await resumeLatestDraft(page);
  await setOffline(page);
  await typeText(page, 'Senza campo');
  await press(page, 'Fine');
  await goBack(page);
  await expect(page.getByText('La storia non è ancora salvata.')).toBeVisible();
  // Opening the creator again leads back to the unsaved story instead of an empty one. Both texts
  // are there, the saved one and the one typed offline.
  await openCreator(page, 'Story');
  await expect(stage(page).getByRole('button')).toHaveText(['Dalla galleria', 'Senza campo']);
  await setOffline(page, false);
  for (const name of ['Avanti', 'Pubblica']) await press(page, name);
  await expect(page).toHaveURL(/\/Home$/);
  expect(statesOf(world, 'Senza campo')).toEqual(['published']);
});

test('a story whose publication failed stays a draft, also for whoever goes back then', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  // The filter is the end of a quoted action name and so catches "create_draft". The publication
  // fails, and `repair` ends the failure later.
  const repair = await failCall(page, command, { only: '_draft"' });
  await openCreator(page, 'Story');
  await pickMedia(page, 'pane.webp');
  await typeText(page, 'Ancora tiepido');
  for (const name of ['Fine', 'Avanti', 'Pubblica']) await press(page, name);
  await expect(page.getByRole('button', { name: 'Riprova' })).toBeVisible();
  // The repair has to come before going back, because leaving triggers the saving that is expected
  // to succeed.
  await repair();
  await goBack(page);
  // The saving goes on after the page has been left, so the state is polled and not read once.
  await expect.poll(() => statesOf(world, 'Ancora tiepido')).toEqual(['draft']);
});

test('a story that is refused can be corrected or given up', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/CreaStory' });
  // Status 400 is a refusal that another try would not change. It therefore leads to a question
  // with "Modifica" and "Elimina", not to the notice with "Riprova".
  await failCall(page, command, { only: '_draft"', status: 400 });
  await pickMedia(page, 'pane.webp');
  const refused = question(page, 'La storia non si può salvare così.');
  await press(page, 'Indietro');
  await refused.getByRole('button', { name: 'Modifica' }).click();
  await expect(stage(page)).toBeVisible();
  await press(page, 'Indietro');
  await refused.getByRole('button', { name: 'Elimina' }).click();
  // A story given up must not come back as an unsaved one.
  await expect(page.getByText('La storia non è ancora salvata.')).toHaveCount(0);
  await expect(stage(page)).toHaveCount(0);
});

test('a story that had become public is not called a draft, and what was added since is one', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/CreaStory' });
  const draft = page.getByText('Bozza salvata', { exact: true });
  // In the first round nothing is added after the publication whose reply was lost. In the second
  // the text grows, so there is something that the public story lacks.
  for (const [first, later, outcome] of [
    ['Primo forno', null, 'La storia era già stata pubblicata.'],
    ['Secondo forno', ' con le noci', 'Le modifiche sono tra le bozze.'],
  ] as const) {
    await pickMedia(page, 'pane.webp');
    await typeText(page, first);
    // The story becomes public, but the editor does not hear of it and still offers to save a
    // draft.
    await loseReply(page, command, { only: '"publish"' });
    for (const name of ['Fine', 'Avanti', 'Pubblica', 'Chiudi']) await press(page, name);
    if (later) {
      await typeText(page, later);
      // Now the reply to the draft is lost as well. The page reports a failure although the draft
      // may exist, and the next saving has to cope with that.
      await loseReply(page, command, { only: '"create_draft"' });
      for (const name of ['Fine', 'Avanti', 'Bozza']) await press(page, name);
      await expect(page.getByText('Impossibile salvare la bozza')).toBeVisible();
      await page.getByRole('dialog').getByRole('button', { name: 'Indietro' }).click();
      await typeText(page, ' e il miele');
      await press(page, 'Fine');
    }
    for (const name of ['Avanti', 'Bozza']) await press(page, name);
    await expect(page.getByText(outcome)).toBeVisible();
    await expect(draft).toHaveCount(0);
  }
  expect(statesOf(world, 'Primo forno')).toEqual(['published']);
  // One draft and one published story: saving again after the lost reply has not made a second
  // draft.
  expect(statesOf(world, 'Secondo forno')).toEqual(['draft', 'published']);
  await resumeLatestDraft(page);
  // The three pieces typed in turn stand in one text, so the draft holds the latest state and not
  // the one at the lost reply.
  await expect(stage(page).getByRole('button')).toHaveText('Secondo forno con le noci e il miele');
});

test('going back while a film is being made asks first', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: null, device: withCamera });
  await watchCameras(page);
  await page.goto('/Home');
  await openCreator(page, 'Story');
  await press(page, 'Video');
  // Filming may start only when the camera has finished loading.
  await expect(page.locator('.ql-creator-shell .animate-spin')).toHaveCount(0);
  await press(page, 'Registra video');
  await waitForFootage(page);
  await goBack(page);
  await question(page, 'Stai girando un video.').getByRole('button', { name: 'Resta qui' }).click();
  // By itself after fifteen seconds.
  await expect(stage(page).locator('video')).toBeVisible();
  await goBack(page);

  await openCreator(page, 'Flash Reel');
  await page.getByRole('button', { name: 'Registra', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Registra' }).click();
  // The pattern accepts 02 to 09 and 10 to 19 seconds, so at least two seconds are filmed. The
  // upper range lets a slow machine pass.
  await expect(page.getByRole('timer')).toHaveText(/REC (0[2-9]|1.)s/);
  await goBack(page);
  await question(page, 'Il Reel non è ancora pubblicato.')
    .getByRole('button', { name: 'Continua a modificare' })
    .click();
  // Going back has ended the recording but kept it as a clip that can be previewed.
  await expect(preview(page)).toBeEnabled();
  await choose(page, 'Galleria', longVideo);
  await expect(page.getByText('Video troppo lungo. Massimo 15 secondi.')).toBeVisible();
  // The refused file must not push out the clip that was already there.
  await expect(preview(page)).toBeEnabled();
});
