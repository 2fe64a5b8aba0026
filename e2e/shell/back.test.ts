/*
 * Tests what "back" does to layers over a page, by the Android button, by a swipe on an iPhone and
 * by the browser's `CloseWatcher`. `onHome` knows how to open the layers, and `closesEachLayer`
 * goes through them with whichever step back it is given, so the same expectations hold for all
 * three. Other tests cover layers that guard unsaved input. The last ones leave a page from within
 * a layer and return with `page.goBack()`, expecting the layer to be open again.
 */
import {
  content,
  expect,
  type Locator,
  openPhoneShell,
  type Page,
  press,
  scrollTop,
  tabBar,
  test,
} from '../harness/index.ts';
import { shortVideo } from '../creator/captureSteps.ts';
import { resumeLatestDraft, stage, typeText } from '../creator/storySteps.ts';
import { storyViewer } from '../ephemeral/steps.ts';
import { readOnTo } from '../posts/steps.ts';
import { chooseSection, openTool, ownProfile, sheetButton } from '../worker-editor/ownProfile.ts';
import { swipeBack } from './steps.ts';

/**
 * Covers the three roles that layers use here, so a count of 0 means that nothing lies over the
 * page.
 */
const anyLayer = (page: Page) => page.locator('[role=dialog], [role=alertdialog], [role=menu]');
const joiner = (page: Page) =>
  page.getByRole('article', { name: 'Falegname per arredi su misura' });
const jobDetail = (page: Page) => page.getByRole('dialog', { name: 'Dettaglio annuncio' });

/** How each kind of layer is opened on Home. */
const onHome: Record<string, (page: Page) => Promise<Locator>> = {
  // The keys name the test steps and are also what `but` is compared with, so renaming this one
  // would bring it back into the iPhone test. The entries run in the order written here.
  async 'a story'(page) {
    await page.getByLabel('Apri Stories dell’autore').first().click();
    return storyViewer(page);
  },
  async comments(page) {
    await page.getByRole('button', { name: 'Apri commenti' }).first().click();
    return page.getByRole('dialog');
  },
  // Reading on to a picture leaves the page far down, so this entry also checks that closing a
  // layer keeps a scrolled place.
  async 'a picture'(page) {
    const picture = page.getByRole('button', { name: /^Apri immagine/ });
    await readOnTo(page, picture);
    await picture.first().click();
    return page.getByRole('dialog', { name: 'Visualizzazione immagini' });
  },
  async 'the side menu'(page) {
    // On the way down to the picture the header has left; at the top it is always there.
    await content(page).evaluate((main) => main.scrollTo(0, 0));
    await press(page, 'Apri menu');
    return page.getByRole('dialog', { name: 'Menu principale' });
  },
  async 'a menu'(page) {
    await press(page, 'Crea contenuto');
    return page.getByRole('menu');
  },
};

async function closesEachLayer(page: Page, stepBack: () => Promise<unknown>, but?: string) {
  // Without `but` no name is left out, as none equals `undefined`.
  for (const [name, open] of Object.entries(onHome).filter(([one]) => one !== but)) {
    await test.step(name, async () => {
      await expect(await open(page)).toBeVisible();
      // Measured with the layer already open, because the click that opens it may itself scroll
      // the page. What counts is that closing moves nothing.
      const place = await scrollTop(page);
      await stepBack();
      await expect(anyLayer(page)).toHaveCount(0);
      expect(await scrollTop(page)).toBe(place);
      // An unchanged address shows that the step was used up by the layer and did not also leave
      // the page.
      await expect(page).toHaveURL('/Home');
    });
  }
}

test('Android: "back" closes what lies on top, then steps back, and leaves by the first page', async ({
  world,
}) => {
  const shell = openPhoneShell('android');
  const page = await world.visit({ as: 'sara', path: '/Home', shell });
  await closesEachLayer(page, shell.pressBack);

  await page.getByRole('link', { name: 'Profilo' }).click();
  await page.getByRole('button', { name: 'CV', exact: true }).click();
  await expect(page.getByRole('dialog', { name: 'CV Studio' })).toBeVisible();
  // The first press closes the CV dialog and stays on the profile; the next one, with nothing on
  // top, goes back to Home.
  await shell.pressBack();
  await expect(anyLayer(page)).toHaveCount(0);
  await expect(page).toHaveURL(/ProfiloLavoratore/);
  await shell.pressBack();
  await expect(page).toHaveURL('/Home');

  // None of the presses so far may have minimized the application, so the single call expected
  // below belongs to the press in between.
  expect(shell.callsOf('App.minimizeApp')).toHaveLength(0);
  await shell.pressBack();
  await expect.poll(() => shell.callsOf('App.minimizeApp')).toHaveLength(1);
  await shell.toForeground();
  await expect(page).toHaveURL('/Home');
});

test('"back" asks before typed text is lost, and then means "no"', async ({ world }) => {
  const shell = openPhoneShell('android');
  const page = await world.visit({ as: 'sara', path: ownProfile, shell });
  await openTool(page, 'Modifica');
  await chooseSection(page, 'Lingue');
  await sheetButton(page, 'Aggiungi').click();
  // The languages already listed have a field with the same label; the one just added is expected
  // at the end.
  const language = page.getByLabel('Lingua', { exact: true }).last();
  await language.fill('Portoghese');
  const question = page.getByRole('alertdialog');
  // Three presses, three meanings: the first brings up the question, the second answers it with
  // "no" and keeps "Portoghese", and the third asks again, so that "Scarta" can finally discard
  // the text.
  await shell.pressBack();
  await expect(question).toBeVisible();
  await shell.pressBack();
  await expect(question).toBeHidden();
  await expect(language).toHaveValue('Portoghese');
  await shell.pressBack();
  await press(page, 'Scarta');
  await expect(anyLayer(page)).toHaveCount(0);
  await expect(page).toHaveURL(ownProfile);
});

test('Android: "back" leaves a story’s editor step by step, and loses nothing of it', async ({
  world,
}) => {
  // These are the answers the simulated phone gives when the application turns to its camera.
  const shell = openPhoneShell('android', {
    Camera: {
      checkPermissions: () => ({ camera: 'prompt' }),
      recordVideo: () => ({ type: 1, uri: 'file:///camera/clip', metadata: { duration: 3 } }),
    },
  });
  shell.files.set('/camera/clip', shortVideo.buffer);
  const page = await world.visit({ as: 'giulia', path: '/CreaStory?returnTo=Home', shell });
  await press(page, 'Video');
  await typeText(page, 'Dal telefono');
  // One press closes the text sheet, and the text stays on the stage; the next leaves the editor
  // itself.
  await shell.pressBack();
  await expect(page.getByRole('dialog', { name: 'Testo della story' })).toBeHidden();
  await expect(stage(page).getByText('Dal telefono')).toBeVisible();
  await shell.pressBack();
  await expect(stage(page)).toBeHidden();
  // Until the film has been sent, an older draft is the latest.
  await world.settle();
  // Finding the same text in the resumed draft proves that leaving by "back" stored the story
  // instead of dropping it.
  await resumeLatestDraft(page);
  await expect(stage(page).getByText('Dal telefono')).toBeVisible();
});

test('iPhone: a swipe from the edge closes what lies over the page, and only that', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Home', shell: openPhoneShell('ios') });
  // Swipes lead from one story to the next.
  await closesEachLayer(page, () => swipeBack(page), 'a story');
  // No layer is open any more, and the same swipe must not lead away from Home.
  await swipeBack(page);
  await expect(page).toHaveURL('/Home');
});

test('a browser gives its own "back" to what lies over the page', async ({ world }) => {
  // The class below must be replaced before the application loads, so the page is opened without
  // an address.
  const page = await world.visit({ as: 'sara', path: null });
  // No journey can press the system's button: its watcher is asked to close, as the browser would.
  await page.addInitScript(() => {
    const Original = CloseWatcher;
    // Whichever watcher is built last owns `pressBack`, so the press reaches the layer opened most
    // recently. `requestClose` lets a watcher's `cancel` event come first, which `close` would
    // skip.
    globalThis.CloseWatcher = class extends Original {
      constructor() {
        super();
        Object.assign(globalThis, { pressBack: () => this.requestClose() });
      }
    };
  });
  await page.goto('/Home');
  await closesEachLayer(page, () =>
    page.evaluate(() => (globalThis as unknown as { pressBack(): void }).pressBack()),
  );
  await onHome.comments!(page);
  // Escape goes through the browser itself and not through `pressBack`, so one layer is also
  // closed without the replaced route.
  await page.keyboard.press('Escape');
  await expect(anyLayer(page)).toHaveCount(0);
});

test('a search is as it was left when somebody returns from the page of a job’s author', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Lavoro' });
  await page.getByLabel('Cosa cerchi?').fill('falegn');
  await press(page, 'Cerca annunci');
  await joiner(page).getByRole('button', { name: 'Dettagli' }).click();
  await jobDetail(page)
    .getByRole('button', { name: /^Pubblicata da/ })
    .click();
  await expect(page).not.toHaveURL(/Esplora/);
  await expect(jobDetail(page)).toBeHidden();
  await page.goBack();
  // The detail is open again over the results. It is closed afterwards to see that the typed text
  // and the found job beneath it have survived as well.
  await expect(jobDetail(page)).toBeVisible();
  await press(page, 'Chiudi dettaglio annuncio');
  await expect(page.getByRole('textbox', { name: 'Cosa cerchi?' })).toHaveValue('falegn');
  await expect(joiner(page)).toBeVisible();
});

test('who liked a post is still listed when somebody returns from the page of one of them', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Home' });
  const likes = page.getByRole('dialog');
  // So low that the list is longer than its sheet.
  await page.setViewportSize({ width: 390, height: 420 });
  // The list scrolls inside the sheet's body, so neither the dialog nor the page would show its
  // place.
  const scrolled = () => likes.locator('[data-editor-body]').evaluate((list) => list.scrollTop);
  await page.getByRole('button', { name: 'Mostra persone a cui piace' }).first().click();
  // Scrolling to the last person gives a place other than 0, without which the comparison after
  // the return would prove nothing.
  await likes.getByRole('link').last().scrollIntoViewIfNeeded();
  const left = await scrolled();
  expect(left).toBeGreaterThan(0);
  await likes.getByRole('link').last().click();
  await expect(page).not.toHaveURL('/Home');
  await expect(likes).toBeHidden();
  await page.goBack();
  await expect(likes.getByRole('link').last()).toBeInViewport();
  expect(await scrolled()).toBe(left);
  // Leaves a second time from the restored list, now to come back by the tab bar and not through
  // the history. Only the way through the history may bring the list back.
  await likes.getByRole('link').last().click();
  await expect(page).not.toHaveURL('/Home');
  // Who comes by another way looks for the page itself.
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await expect(page.getByRole('button', { name: 'Apri commenti' }).first()).toBeVisible();
  await expect(likes).toBeHidden();
});

test('a company’s requests are open again when somebody returns from the sender’s page', async ({
  world,
}) => {
  const page = await world.visit({
    as: 'giulia',
    company: 'Ferrero Legno',
    path: '/GestioneAzienda',
  });
  await press(page, 'Richieste');
  const requests = page.getByRole('dialog', { name: 'Richieste ricevute' });
  await requests.getByRole('button', { name: 'Vedi profilo' }).first().click();
  await expect(page).toHaveURL(/ProfiloLavoratore/);
  await expect(requests).toBeHidden();
  await page.goBack();
  // A button inside the dialog is awaited, so an empty dialog would not be enough.
  await expect(requests.getByRole('button', { name: 'Vedi profilo' }).first()).toBeVisible();
});
