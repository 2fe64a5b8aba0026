/*
 * Takes a Flash Reel from a chosen or filmed clip to publication, as Giulia in a real browser, and
 * looks for it afterwards in the Home feed. The clip comes from a file, from the browser's camera
 * or from the camera of a phone shell, and the preview button tells whether the creator holds one:
 * enabled with a video, disabled without. Faults on manage_ephemeral_content are put in place
 * before 'Pubblica' is pressed, because the request goes out with that press. Helpers that film
 * leave the recording running, so the test decides how it ends.
 */
import { currentReel, reelCard, videoState } from '../ephemeral/steps.ts';
import {
  expect,
  holdCall,
  loseReply,
  openPhoneShell,
  type Page,
  press,
  recordCalls,
  setHidden,
  signOut,
  test,
  type World,
} from '../harness/index.ts';
import {
  choose,
  longVideo,
  recordOnlyWebm,
  shortVideo,
  stopFilming,
  textAsVideo,
  waitForFootage,
  watchCameras,
  withCamera,
} from './captureSteps.ts';

/**
 * Playwright matches names as substrings and ignores case unless exact is set, so 'Registra' would
 * also find 'Ferma registrazione'.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const previewCard = (page: Page) => button(page, 'Apri anteprima Flash Reel');
const published = (page: Page) => page.getByRole('dialog', { name: 'Operazione completata' });

/** From Home, so that there is a page to go back to. */
async function beginReel(world: World): Promise<Page> {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await press(page, 'Crea contenuto');
  await page.getByRole('menuitem', { name: 'Flash Reel' }).click();
  await choose(page, 'Galleria', shortVideo);
  // The callers try to leave or publish straight away, which means something only once the video
  // has been read.
  await expect(previewCard(page)).toBeEnabled();
  return page;
}

/**
 * Returns while the camera is still recording; the caller has to stop it or hide the page. The
 * seconds must be a single digit, because they become the lower end of a character class.
 */
async function film(page: Page, seconds: number): Promise<void> {
  await button(page, 'Registra').click();
  // The first press opens the dialog, and the button of the same name inside it is the shutter.
  await page.getByRole('dialog').getByRole('button', { name: 'Registra' }).click();
  await expect(button(page, 'Ferma registrazione')).toBeVisible();
  // A minimum rather than an exact time, since the timer may move on between two looks. For 5 the
  // pattern is 0[5-9] or 1., so 05 to 09 and 10 upwards pass, while 04 keeps waiting.
  await expect(page.getByRole('timer')).toHaveText(new RegExp(`REC (0[${seconds}-9]|1.)s / 00:15`));
}

/**
 * Needs a video in the creator already, and leaves the closing dialog open so that its links can
 * still be followed.
 */
async function publish(page: Page, title: string): Promise<void> {
  await page.getByLabel('Titolo Reel').fill(title);
  await press(page, 'Pubblica');
  await expect(published(page)).toBeVisible();
}

test('Giulia films a Reel with a price, and it stands in Marco’s Home', async ({ world }) => {
  // No page is opened yet, so that watchCameras is in place before /CreaReel loads and can ask for
  // the camera.
  const page = await world.visit({ as: 'giulia', path: null, device: withCamera });
  const liveTracks = await watchCameras(page);
  await page.goto('/CreaReel');
  await film(page, 5);
  await stopFilming(page, 'Ferma registrazione');
  await expect(previewCard(page)).toBeEnabled();
  // The camera has to be let go once the clip is there. The tracks may end a little after the
  // button is pressed, hence the poll.
  await expect.poll(liveTracks).toBe(0);
  // A video without a title is not enough to publish.
  await expect(button(page, 'Pubblica')).toBeDisabled();

  await previewCard(page).click();
  await expect(currentReel(page)).toContainText('Giulia');
  await expect.poll(() => videoState(page)).toBe('muted');
  // The preview lies over the form, which is needed again for the price and the title.
  await page.keyboard.press('Escape');

  // The dot separates thousands, as Italians write it: Marco must read 1500€ further down, not
  // 1.5.
  await page.getByLabel('Prezzo Reel').fill('1.500');
  await button(page, 'TOT').click();
  await publish(page, 'Una madia in noce');
  await page.getByRole('link', { name: 'Vedi nel feed' }).click();
  await press(page, 'Vedi tutti i Reel');
  await expect(currentReel(page)).toContainText('Una madia in noce');

  const marco = await world.visit({ as: 'marco', path: '/Home' });
  await expect(reelCard(marco, /Una madia in noce/)).toContainText('1500€ tot');
  await reelCard(marco, /Una madia in noce/).click();
  await expect.poll(() => videoState(marco)).toBe('muted');
});

test('a hidden page stops the camera, but neither loses what was filmed nor its publication', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: null, device: withCamera });
  const liveTracks = await watchCameras(page);
  await recordOnlyWebm(page);
  await page.goto('/CreaReel');
  await film(page, 2);
  // Hiding the page before any footage exists would leave nothing to keep.
  await waitForFootage(page);
  // Nobody presses stop here: hiding the page is what ends the recording, and the title and
  // publication below rely on the clip it leaves.
  await setHidden(page);
  await expect.poll(liveTracks).toBe(0);
  await setHidden(page, false);

  await page.getByLabel('Titolo Reel').fill('Interrotto da una telefonata');
  const release = await holdCall(page, 'manage_ephemeral_content');
  // Waiting begins before the press, or a quick request could slip by unseen.
  const sent = page.waitForRequest(/manage_ephemeral_content/);
  await press(page, 'Pubblica');
  await sent;
  await setHidden(page);
  // The reply is let through while the page is hidden, and the page is shown again only after it
  // has come. The success dialog must therefore survive an answer that nobody was looking at.
  const answered = page.waitForResponse(/manage_ephemeral_content/);
  release();
  await answered;
  await setHidden(page, false);
  await expect(published(page)).toBeVisible();
});

test('neither going back nor closing nor resetting loses a video that is not published', async ({
  world,
}) => {
  const page = await beginReel(world);
  const question = page.getByRole('alertdialog', { name: 'Il Reel non è ancora pubblicato.' });
  for (const leave of [
    () => page.evaluate(() => history.back()),
    () => button(page, 'Chiudi').click(),
  ]) {
    // Declining the question restores the starting point, so the second way of leaving meets the
    // same unpublished video as the first.
    await leave();
    await question.getByRole('button', { name: 'Continua a modificare' }).click();
    await expect(question).toBeHidden();
    await expect(previewCard(page)).toBeEnabled();
  }
  const again = page.getByRole('alertdialog', { name: 'Vuoi ricominciare da capo?' });
  await button(page, 'Resetta').click();
  await again.getByRole('button', { name: 'Annulla' }).click();
  await expect(previewCard(page)).toBeEnabled();
  await button(page, 'Resetta').click();
  // The page's button and the one that confirms share the name 'Resetta', so the search stays
  // inside the dialog.
  await again.getByRole('button', { name: 'Resetta' }).click();
  await expect(previewCard(page)).toBeDisabled();

  // A video chosen after a reset is guarded like the first one: closing asks again, and 'Esci'
  // then leads back to Home, where the creator was opened.
  await choose(page, 'Galleria', shortVideo);
  await expect(previewCard(page)).toBeEnabled();
  await button(page, 'Chiudi').click();
  await question.getByRole('button', { name: 'Esci' }).click();
  await expect(page).toHaveURL(/\/Home$/);
});

for (const isLost of [false, true])
  test(`a Reel on its way goes on when its author leaves, who hears ${isLost ? 'of a lost reply' : 'when it is out'}`, async ({
    world,
  }) => {
    const page = await beginReel(world);
    await page.getByLabel('Titolo Reel').fill('Mentre guardo Home');
    const sent = recordCalls(page, 'manage_ephemeral_content');
    const release = await holdCall(page, 'manage_ephemeral_content');
    // The filter confines the loss to the call that carries "publish"; other calls to the same
    // function still get their reply.
    if (isLost) await loseReply(page, 'manage_ephemeral_content', { only: '"publish"' });
    await press(page, 'Pubblica');
    // Before the call is out, leaving would raise the question about an unpublished Reel instead
    // of the one expected below.
    await expect.poll(() => sent.length).toBeGreaterThan(0);
    await page.evaluate(() => history.back());
    const question = page.getByRole('alertdialog', { name: 'Stiamo pubblicando il Reel.' });
    await expect(question).toContainText('La pubblicazione continua');
    await question.getByRole('button', { name: 'Esci' }).click();
    await expect(page).toHaveURL(/\/Home$/);
    // Changing the active profile in the middle must not end the publication or hide its notice.
    await page.getByLabel('Profilo attivo').selectOption({ label: 'Ferrero Legno' });
    await expect(page.getByText('Pubblicazione in corso.')).toBeVisible();
    // It lies over the menu, and would stay for as long as somebody points there.
    await page.getByRole('button', { name: 'Apri menu', exact: true }).hover({ force: true });
    await signOut(page);
    // Signing out is questioned too while the Reel is on its way; staying keeps the session it
    // needs.
    await press(page, 'Resta');
    release();
    if (isLost) await press(page, 'Riprova');
    await expect(page.getByText('Reel pubblicato')).toBeVisible();
    // Also holds after 'Riprova': the repeated call must not add a second Reel.
    await expect(reelCard(page, /Mentre guardo Home/)).toHaveCount(1);
  });

test('a held shutter records until it is let go; a tap or a key starts and stops', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: null, device: withCamera });
  await watchCameras(page);
  await page.goto('/CreaReel');
  await button(page, 'Registra').click();
  const shutter = page.getByRole('dialog').getByRole('button', { name: 'Registra' });
  // A click would press and release at once, so the mouse is driven by hand and needs the
  // coordinates of the shutter.
  const { x, y } = (await shutter.boundingBox())!;
  await page.mouse.move(x + 40, y + 40);
  await page.mouse.down();
  await expect(page.getByRole('timer')).toHaveText(/REC (0[2-9]|1.)s/);
  await waitForFootage(page);
  // Letting go is the whole stop here; the stop button is not touched, and the video must be ready
  // all the same.
  await page.mouse.up();
  await expect(previewCard(page)).toBeEnabled();

  await button(page, 'Registra').click();
  await shutter.focus();
  // One key press is enough: recording goes on after the key is up, until it is stopped by the
  // button.
  await page.keyboard.press('Enter');
  await expect(page.getByRole('timer')).toHaveText(/REC (0[2-9]|1.)s/);
  await stopFilming(page, 'Ferma registrazione');
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('unfit files get one sentence each, and a lost reply makes one Reel', async ({ world }) => {
  const page = await world.visit({
    as: 'giulia',
    company: 'Ferrero Legno',
    path: '/CreaReel?returnTo=Azienda',
  });
  await expect(button(page, 'TOT')).toHaveAttribute('aria-pressed', 'true');
  // The last two files differ only in their declared type. Called a video, the text fails when it
  // is read; called plain text, it is turned down with another sentence.
  for (const [file, sentence] of [
    [longVideo, 'Video troppo lungo. Massimo 15 secondi.'],
    [textAsVideo, 'Errore durante la lettura del video.'],
    [{ ...textAsVideo, mimeType: 'text/plain' }, 'Per favore, seleziona un file video.'],
  ] as const) {
    await choose(page, 'Galleria', file);
    await expect(page.getByText(sentence)).toBeVisible();
    await expect(previewCard(page)).toBeDisabled();
  }

  // The camera is refused, so the device's own takes over.
  await choose(page, 'Registra', shortVideo);
  await page.getByLabel('Titolo Reel').fill('Il nuovo laboratorio');
  await loseReply(page, 'manage_ephemeral_content', { only: '"publish"' });
  await press(page, 'Pubblica');
  await expect(page.getByText('Servizio temporaneamente non disponibile')).toBeVisible();
  // The first attempt was stored although its reply got lost. Changing the title before trying
  // again must not turn it into a new Reel, so the feed is searched for the first title at the
  // end.
  await page.getByLabel('Titolo Reel').fill('Il laboratorio, con altre parole');
  await press(page, 'Pubblica');
  await expect(page.getByText('Il Reel era già stato pubblicato')).toBeVisible();
  await press(page, 'Crea un altro Reel');
  await expect(page.getByLabel('Titolo Reel')).toHaveValue('');
  await expect(previewCard(page)).toBeDisabled();
  // The new form is empty, so closing raises no question, and returnTo names the page it leads to.
  await button(page, 'Chiudi').click();
  await expect(page).toHaveURL(/\/Azienda$/);
  await page.goto('/Home');
  await expect(reelCard(page, /Il nuovo laboratorio/)).toHaveCount(1);
});

test('the phone’s camera hands over its video while the application is still away', async ({
  world,
}) => {
  const shell = openPhoneShell('android', {
    Camera: {
      // The shell goes to the background before the clip is handed over. The method may refer to
      // shell because it runs on a later click, when the constant has its value.
      async recordVideo() {
        await shell.toBackground();
        return { type: 1, uri: 'file:///camera/clip' };
      },
    },
  });
  shell.files.set('/camera/clip', shortVideo.buffer);
  const page = await world.visit({ as: 'giulia', path: '/CreaReel', shell });
  const read = page.waitForResponse(/camera\/clip/);
  await button(page, 'Registra').click();
  // Coming to the foreground waits for this response, so the clip has to be fetched while the
  // application is still in the background.
  await read;
  await shell.toForeground();
  await publish(page, 'Dal telefono');
});
