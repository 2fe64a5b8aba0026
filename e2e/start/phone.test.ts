/*
 * Plays the start, sleep, outside sign-in and keyboard of the application inside a simulated
 * phone. Each test opens its own shell, passes it to `world.visit`, and then acts as the system
 * through it: it sends the app to the background, emits plugin events, and reads back the recorded
 * plugin calls and stored secrets. Holds and failures are put in place before the step that sets
 * off the request, because a later one would not catch it. Waiters for replies are likewise
 * created before the tap and awaited after it.
 */
import {
  content,
  expect,
  failCall,
  holdCall,
  hour,
  nextReply,
  openPhoneShell,
  type Page,
  type PhoneShell,
  press,
  scrollTop,
  signIn,
  signOut,
  test,
  waitForApplication,
} from '../harness/index.ts';

const overlay = (page: Page) => page.getByRole('status', { name: 'Avvio di Quillorant' });
const signInForm = (page: Page) => page.getByRole('form', { name: 'Accedi' });
/**
 * Takes any iterable because it is given both the keys of the shell's secrets and an array of
 * localStorage keys. Only the end of the name counts, so what stands before `auth-token` may
 * differ.
 */
const sessionsIn = (names: Iterable<string>) =>
  [...names].filter((name) => name.endsWith('auth-token'));

for (const platform of ['ios', 'android'] as const) {
  test(`on ${platform} the app starts, signs in, sleeps, comes back and signs out`, async ({
    world,
  }) => {
    const shell = openPhoneShell(platform);
    const page = await world.visit({ shell, clock: true });
    await expect(signInForm(page)).toBeVisible();
    await expect(overlay(page)).toHaveCount(0);
    await signIn(page, 'giulia');
    // The session has to lie in the shell's secrets and nowhere in the page's localStorage, so
    // both places are looked at.
    expect(sessionsIn(shell.secrets.keys())).toHaveLength(1);
    expect(sessionsIn(await page.evaluate(() => Object.keys(localStorage)))).toEqual([]);

    await page.getByRole('article').first().waitFor();
    // The attribute exists only on this very element. A reload would build a new one without it,
    // so finding it again after the sleep proves that the page stayed, as does the scroll
    // position.
    await content(page).evaluate((main) => {
      main.toggleAttribute('data-before', true);
      main.scrollTo(0, 1000);
    });
    await shell.toBackground();
    // Longer than a token lives.
    await world.passTime(2 * hour);
    await shell.toForeground();
    await expect(content(page)).toHaveAttribute('data-before');
    await expect.poll(() => scrollTop(page)).toBe(1000);
    // Listening starts before the tap, or a quick reply could be missed. A 200 after two hours
    // shows that the session goes on without a new sign-in.
    const liked = nextReply(page, 'manage_post_like');
    await page.getByRole('button', { name: 'Metti like' }).first().tap();
    expect((await liked).status()).toBe(200);

    // Holding this script stops the second start halfway, so that there is time to look at the
    // overlay: one on iOS, none on Android.
    const release = await holdCall(page, /\/assets\/applicationRuntime-/);
    await page.goto('/');
    await expect(overlay(page)).toHaveCount(platform === 'ios' ? 1 : 0);
    release();
    await waitForApplication(page);
    await signOut(page);
    await expect(signInForm(page)).toBeVisible();
    // Polled, because the form may show before the shell has dropped the session.
    await expect.poll(() => sessionsIn(shell.secrets.keys())).toEqual([]);
  });
}

test('a like that is on its way when the phone falls asleep counts, and the page stays', async ({
  world,
}) => {
  const shell = openPhoneShell('android');
  const page = await world.visit({ as: 'giulia', path: '/Home', shell, clock: true });
  const release = await holdCall(page, 'manage_post_like');
  const sent = page.waitForRequest(/manage_post_like/);
  await page.getByRole('button', { name: 'Metti like' }).first().tap();
  // The like must have left before the phone falls asleep, otherwise the test would only show that
  // a tap is sent later.
  await sent;
  await content(page).evaluate((main) => main.toggleAttribute('data-before', true));
  await shell.toBackground();
  await world.passTime(2 * hour);
  // Only a successful reply counts, so a refused first answer followed by a successful repeat
  // would pass too. The waiter has to exist before `release`, which lets the reply come while the
  // app is still in the background.
  const liked = page.waitForResponse((reply) => /manage_post_like/.test(reply.url()) && reply.ok());
  release();
  await shell.toForeground();
  await liked;
  await expect(content(page)).toHaveAttribute('data-before');
});

test('on an iPhone the overlay gives way to a start that failed', async ({ world }) => {
  // With `path: null` the test makes the first visit itself, after the failure is in place.
  const page = await world.visit({ as: 'sara', shell: openPhoneShell('ios'), path: null });
  const repair = await failCall(page, 'get_context_bootstrap');
  await page.goto('/');
  await expect(page.getByText('Impossibile verificare i profili.')).toBeVisible();
  await expect(overlay(page)).toHaveCount(0);
  // Nothing is pressed after the repair: the application has to try again by itself.
  await repair();
  await expect(page.getByRole('article').first()).toBeVisible();
});

test('who comes in through Google is brought back into the app, which closes the browser, also after giving up', async ({
  world,
}) => {
  const shell = openPhoneShell('ios');
  const page = await world.visit({ shell });
  /** Presses a button on Google's page, which leads back to the app. */
  async function choose(form: Record<string, string>) {
    await press(page, 'Continua con Google');
    await page.getByText('Completa l’accesso nella pagina Google').waitFor();
    // Each attempt opens the browser anew, so the address of the current one is in the last
    // recorded call.
    const address = shell.callsOf('Browser.open').at(-1)!.url as string;
    // Without redirects the reply keeps its `location`, the address that leads back into the app.
    // Following it would leave nothing to hand to `appUrlOpen`.
    const chosen = await page.request.post(address, { form, maxRedirects: 0 });
    const url = chosen.headers().location!;
    // The system may hand the same address over twice.
    await shell.emit('App', 'appUrlOpen', { url });
    await shell.emit('App', 'appUrlOpen', { url });
  }
  await choose({ cancel: '1' });
  await page.getByText('Accesso Google non riuscito. Annulla e riprova.').waitFor();
  // The address was handed over twice, yet the browser is closed once.
  expect(shell.callsOf('Browser.close')).toHaveLength(1);
  await press(page, 'Annulla accesso Google');
  await choose({ email: 'giulia@example.com' });
  await waitForApplication(page);
  await expect(page.getByRole('article').first()).toBeVisible();
  // Two more than before, over the press on Annulla and the second return with its two events.
  expect(shell.callsOf('Browser.close')).toHaveLength(3);
});

test('whatever is typed, and the button after it, stays above the iPhone’s keyboard', async ({
  world,
}) => {
  const keyboardHeight = 336;
  async function expectAbove(page: Page, shell: PhoneShell, field: string, button: string) {
    await page.getByRole('textbox', { name: field }).tap();
    await shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight });
    const next = page.getByRole('button', { name: button, exact: true });
    const bottom = () => next.evaluate((element) => element.getBoundingClientRect().bottom);
    // The event only announces a height and the viewport keeps its size, so the covered part is
    // subtracted here. In a viewport 800 high, the button's bottom edge must lie above 464.
    await expect.poll(bottom).toBeLessThan(page.viewportSize()!.height - keyboardHeight);
    await expect(page.getByRole('textbox', { name: field })).toBeInViewport({ ratio: 1 });
  }
  const stranger = openPhoneShell('ios');
  const signedOut = await world.visit({ shell: stranger });
  await signInForm(signedOut).waitFor();
  await expect(overlay(signedOut)).toHaveCount(0);
  await expectAbove(signedOut, stranger, 'Password', 'Accedi');

  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'marco', path: '/Impostazioni', shell });
  await press(page, 'I tuoi dati');
  await press(page, 'Verifica prima di eliminare');
  // The last thing on its page, which has to become longer for it.
  const erase = 'Elimina definitivamente account e file personali';
  await expectAbove(page, shell, 'Scrivi ELIMINA', erase);
});
