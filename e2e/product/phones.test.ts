/*
 * Runs the same journeys on an Android phone and an iPhone: publishing a post with a photo,
 * keeping and deleting a draft, showing saved pages before the backend answers, and publishing
 * recorded videos. Each phone is an object with a simulated shell and two functions for the tab
 * bar, so a journey need not know where the bar is. The shell holds files and secrets and records
 * the calls to its plugins, which lets a test look at what is left on the phone.
 */
import {
  everyCall,
  expect,
  hangCall,
  openPhoneShell,
  openTabBar,
  type Page,
  press,
  restart,
  signOut,
  tabBar,
  test,
} from '../harness/index.ts';
import {
  addPhotos,
  chooseAudience,
  feedPost,
  fullEditor,
  photo,
  postText,
} from '../composer/steps.ts';
import { shortVideo } from '../creator/captureSteps.ts';
import { stage, typeText } from '../creator/storySteps.ts';
import { saved, untilSaved } from '../saved/steps.ts';

test.use({ waitsForLivePage: false });

type Plugins = Parameters<typeof openPhoneShell>[1];

/** What both phones can do must be done alike by whoever holds one: each journey runs on both. */
const phones = {
  // Here the tab bar is part of the page, so its links are clicked and asked for `aria-current`.
  android(plugins: Plugins = {}) {
    const shell = openPhoneShell('android', plugins);
    const link = (page: Page, tab: string) => tabBar(page).getByRole('link', { name: tab });
    return {
      shell,
      chooseTab: (page: Page, tab: string) => link(page, tab).click(),
      expectTab: (page: Page, tab: string) =>
        expect(link(page, tab)).toHaveAttribute('aria-current', 'page'),
    };
  },
  iPhone(plugins: Plugins = {}) {
    // Here the bar lies outside the page and is reached through a plugin. Choosing a tab therefore
    // goes through the shell, and the selected one is polled as a plain value. A test's own
    // plugins are spread last and win over the bar if they bear its name.
    const bar = openTabBar();
    const shell = openPhoneShell('ios', { VeskNativeTabBar: bar.operations, ...plugins });
    return {
      shell,
      chooseTab: (_page: Page, tab: string) => bar.choose(shell, tab),
      expectTab: (_page: Page, tab: string) => expect.poll(bar.selected).toBe(tab),
    };
  },
};

for (const [name, openPhone] of Object.entries(phones)) {
  test(`${name}: a post with a photo is published`, async ({ world }) => {
    const { shell } = openPhone();
    const page = await world.visit({ as: 'giulia', path: '/Home', shell });
    await postText(page).fill('La scala è finita');
    await chooseAudience(page, 'Tutti');
    await addPhotos(page, [await photo(page, 20)]);
    await press(page, 'Pubblica');
    const picture = feedPost(page, 'La scala è finita').locator('.ql-post-media img').first();
    // The width stays 0 until the picture has loaded, and also if it cannot be loaded, so an `img`
    // element alone is not enough.
    await expect
      .poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth))
      .toBeGreaterThan(0);
  });

  test(`${name}: a draft outlives a change of mind and a restart, and nothing outlives the sign-out`, async ({
    world,
  }) => {
    const { shell, chooseTab, expectTab } = openPhone();
    const first = await world.visit({ as: 'giulia', path: '/Home', shell });
    await postText(first).fill('Ancora da finire');
    await addPhotos(first, [await photo(first, 20)]);
    await chooseTab(first, 'Messaggi');
    await press(first, 'Continua a scrivere');
    // The tab was pressed but the person stayed, so the bar has to show Home again and not the tab
    // that was asked for.
    await expectTab(first, 'Home');
    await chooseTab(first, 'Messaggi');
    await press(first, 'Salva bozza');
    await expect(first).toHaveURL('/Messaggi');
    await expectTab(first, 'Messaggi');

    const page = await restart(first, '/Home');
    await press(page, 'Bozza salvata: apri menu');
    await press(page, 'Riprendi bozza');
    await expect(postText(page)).toHaveValue('Ancora da finire');
    await expect(fullEditor(page).getByAltText('Anteprima immagine del post')).toHaveCount(1);

    // The draft has just come back after the restart, yet its words must not be readable in any
    // file of the phone.
    expect([...shell.files.values()].join()).not.toContain('Ancora da finire');
    await page.goto('/Home');
    // The saved page may lie over the live one for a moment, with a menu button of its own.
    await page.locator('main article').first().waitFor();
    await expect(saved(page)).toHaveCount(0);
    await signOut(page);
    // Staying must leave the session as it was, which the second attempt needs in order to sign
    // out at all.
    await press(page, 'Resta');
    await signOut(page);
    await press(page, 'Esci ed elimina');
    await page.getByRole('form', { name: 'Accedi' }).waitFor();
    // Polled, since deleting may still be under way when the sign-in form appears. Files and
    // secrets both have to be gone; in the browser's storage only the theme may remain.
    await expect.poll(() => [...shell.files.keys(), ...shell.secrets.keys()]).toEqual([]);
    const stored = () => [localStorage, sessionStorage].flatMap((store) => Object.keys(store));
    expect(await page.evaluate(stored)).toEqual(['theme']);
  });

  test(`${name}: Home, Messages and the profile are there before the backend answers`, async ({
    world,
  }) => {
    const { shell, chooseTab } = openPhone();
    const page = await world.visit({ as: 'giulia', path: '/Home', shell });
    const pages = [
      { tab: 'Home', domain: 'home', path: '/Home', shows: 'Modalità attiva' },
      { tab: 'Messaggi', domain: 'messages', path: '/Messaggi', shows: 'Chiara Lombardi' },
      { tab: 'Profilo', domain: 'profile-owner', path: '/ProfiloLavoratore', shows: 'Vanchiglia' },
    ];
    for (const { tab, domain } of pages) {
      await chooseTab(page, tab);
      // Each page must have been saved before calls are held up, or there would be no copy to show
      // later.
      await untilSaved(page, domain, shell);
    }
    await hangCall(page, /\/functions\/v1\//);
    // With these, the copy would be gone after four seconds.
    await hangCall(page, 'get_ephemeral_content');
    await page.goto('/Home');
    const strips = page.locator('[data-cached-strips]');
    await expect(strips.locator('.ql-reel-card img').first()).toBeVisible();
    await expect(strips).toHaveCSS('opacity', '1');
    await page.locator('main article').first().waitFor();

    // Until now some calls could still be answered, which tests the strips within a Home that
    // already has its articles. From here on no call is answered, so what the pages show must come
    // from the saved copies.
    await hangCall(page, everyCall);
    for (const { path, shows } of pages) {
      await page.goto(path);
      await expect(saved(page).getByText(shows).first()).toBeVisible();
    }
  });

  test(`${name}: a recorded story and a recorded Reel are published`, async ({ world }) => {
    const copy = `/tmp/quillorant-ephemeral-${crypto.randomUUID()}.mov`;
    const { shell } = openPhone({
      Camera: {
        checkPermissions: () => ({ camera: 'prompt' }),
        recordVideo: () => ({ type: 1, uri: 'file:///camera/clip', metadata: { duration: 3 } }),
        // Only an iPhone is asked to, for a Reel.
        prepareEphemeralVideo() {
          // Puts the file where the answer says it is. `shell` is assigned by the time this runs,
          // because the plugin is called only once the page is in use.
          shell.files.set(copy, shortVideo.buffer);
          const uri = `file://${copy}`;
          return { preparedEphemeralVideo: true, uri, format: 'mov', durationSec: 3 };
        },
      },
    });
    // The same place as the `uri` that `recordVideo` answers with, without the scheme; the
    // recording must be there before the page reads it.
    shell.files.set('/camera/clip', shortVideo.buffer);
    const page = await world.visit({ as: 'giulia', path: '/CreaStory?returnTo=Home', shell });
    await press(page, 'Video');
    await expect(stage(page).locator('video')).toBeVisible();
    await typeText(page, 'Dal telefono');
    for (const step of ['Fine', 'Avanti', 'Pubblica']) await press(page, step);
    await expect(page.getByRole('heading', { name: 'Storia pubblicata' })).toBeVisible();

    await page.goto('/CreaReel');
    await press(page, 'Registra');
    await page.getByLabel('Titolo Reel').fill('Dal telefono');
    await press(page, 'Pubblica');
    await expect(page.getByRole('dialog', { name: 'Operazione completata' })).toBeVisible();
    const copies = shell.callsOf('Camera.prepareEphemeralVideo');
    // The story was recorded as well but must not add a call: one for the Reel on the iPhone, none
    // on Android.
    expect(copies).toHaveLength(name === 'iPhone' ? 1 : 0);
    // On the iPhone this shows that the prepared copy was removed after publishing; on Android it
    // was never made.
    expect(shell.files.has(copy)).toBe(false);
  });
}
