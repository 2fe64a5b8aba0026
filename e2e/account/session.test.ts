/*
 * Follows a signed-in session through expired tokens, lost networks, a sleeping phone, failed
 * account checks and sign-outs in other places. World time is moved by hand, and network faults
 * are made by going offline or by intercepting single calls. The tests separate two outcomes: a
 * session that cannot be checked keeps its page or offers a retry, and one that was ended leads to
 * the sign-in. Listeners for a response are set up before the action that causes it, because a
 * reply that came earlier would be missed.
 */
import {
  dropCall,
  everyCall,
  expect,
  minute,
  navigate,
  openPhoneShell,
  type Page,
  press,
  setHidden,
  setOffline,
  signIn,
  signOut,
  test,
} from '../harness/index.ts';

const account = '**/rpc/get_current_account';
const application = (page: Page) => page.locator('#quillorant-content').waitFor();
const alert = (page: Page, text: string) => page.getByRole('alert').getByText(text).waitFor();
/**
 * The exact name keeps longer button names that contain the same word from matching.
 */
const retry = (page: Page) => page.getByRole('button', { name: 'Riprova', exact: true }).click();
const landing = (page: Page) => page.getByRole('heading', { name: /comincia dalle persone/ });
const unchecked = 'Sessione non disponibile. Accedi nuovamente o riprova.';

test('lasts through a reload, an expired token and ten minutes offline', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', clock: true });
  await page.reload();
  const heart = page.getByRole('button', { name: 'Metti like' }).first();
  await heart.waitFor();
  // This mark lives in the document's memory, so a full reload would erase it; finding it at the
  // end proves that the page recovered without one.
  await page.evaluate(() => Object.assign(globalThis, { stays: true }));

  await world.passTime(120 * minute);
  const liked = () => page.waitForResponse('**/rpc/manage_post_like');
  const first = liked();
  await heart.click();
  expect((await first).status()).toBe(200);

  await setOffline(page);
  await world.passTime(10 * minute);
  await heart.click();
  await page.getByText("Errore nell'aggiornare il like").waitFor();
  // The page that could not load offline must appear by itself once the network returns, with no
  // press on a retry.
  await navigate(page, '/News');
  await page.getByRole('heading', { name: 'Pagina non caricata' }).waitFor();
  await setOffline(page, false);
  await page.getByRole('heading', { name: 'Notizie sul lavoro' }).waitFor();
  await page.goBack();
  const second = liked();
  await heart.click();
  expect((await second).status()).toBe(200);
  expect(await page.evaluate(() => Reflect.get(globalThis, 'stays') as unknown)).toBe(true);
});

test('takes nothing off the screen when its token expires offline', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/DisponibilitaLavoratore', clock: true });
  const events = page.getByRole('heading', { name: 'I tuoi impegni' });
  await events.waitFor();
  await setOffline(page);
  await world.passTime(120 * minute);
  // Hiding and showing the page imitates a return to the tab, with the token expired and no
  // network to renew it.
  await setHidden(page);
  await setHidden(page, false);
  await world.passTime(minute);
  await expect(events).toBeVisible();

  const read = page.waitForResponse('**/rpc/get_context_agenda');
  await setOffline(page, false);
  expect((await read).status()).toBe(200);
  await expect(events).toBeVisible();

  // Nobody tells the page when such a network works again.
  const repair = await dropCall(page, everyCall);
  await world.passTime(120 * minute);
  await setHidden(page);
  await setHidden(page, false);
  await world.passTime(minute);
  await repair();
  const again = page.waitForResponse('**/rpc/get_context_agenda');
  await setHidden(page);
  await setHidden(page, false);
  // By itself it reads only what it may have missed, and its channel may have outlived the trouble.
  await press(page, 'Mese successivo');
  expect((await again).status()).toBe(200);
  await expect(events).toBeVisible();
});

test('stays on a phone that slept for hours and wakes without a network', async ({ world }) => {
  const shell = openPhoneShell('android');
  const page = await world.visit({ as: 'giulia', shell, clock: true });
  const heart = page.getByRole('button', { name: 'Metti like' }).first();
  await heart.waitFor();
  await shell.toBackground();
  await setOffline(page);
  // The two hours pass while the app is in the background, so the token has run out before it
  // wakes offline.
  await world.passTime(120 * minute);
  await shell.toForeground();
  // Takes a press, so nothing lies over the page.
  await heart.click({ trial: true });
  await setOffline(page, false);
  const liked = page.waitForResponse('**/rpc/manage_post_like');
  await heart.click();
  expect((await liked).status()).toBe(200);
});

test('says that it could not be checked, and goes on when that is over', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: '/Aiuto' });
  await page.route(account, (route) => route.abort());
  await page.reload();
  await alert(page, unchecked);
  await page.unroute(account);
  // Going offline and back stands in for the network's return, which must start a new check
  // without a press.
  await setOffline(page);
  await setOffline(page, false);
  await application(page);

  await page.route(account, (route) => route.fulfill({ status: 500, json: {} }));
  await page.reload();
  await alert(page, unchecked);
  // Playwright asks the newest matching route first, so this answer replaces the 500 without
  // removing it. An account with another id must not be accepted as this session.
  await page.route(account, (route) => route.fulfill({ json: { id: 'somebody else' } }));
  // The same alert is already on screen, so the test waits for the new response before looking for
  // it again.
  await Promise.all([page.waitForResponse(account), retry(page)]);
  await alert(page, unchecked);
  // Holding the reply back keeps the resuming notice on screen long enough to be seen; resolving
  // the promise lets the real answer through.
  const answer = Promise.withResolvers<void>();
  await page.route(account, (route) => answer.promise.then(() => route.continue()));
  await retry(page);
  await page.getByText('Riprendo la sessione…').waitFor();
  answer.resolve();
  await application(page);
  await expect(page).toHaveURL('/Aiuto');
});

test('ends for a device that was signed out elsewhere, and begins again there', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Aiuto' });
  const { db, auth } = world.backend;
  // Only the server's record goes: the browser keeps its tokens and learns of the end at the
  // reload.
  db.run('DELETE FROM auth_session WHERE account_id = ?', auth.byEmail('sara@example.com')!.id);
  await page.reload();
  await alert(page, unchecked);
  await signIn(page, 'sara');
  await expect(page).toHaveURL('/Aiuto');
});

test('ends in every tab, also when the confirmation is lost', async ({ world }) => {
  const page = await world.visit({ as: 'marco' });
  const other = await page.context().newPage();
  await other.goto('/Aiuto');
  await application(other);
  async function signOutUnconfirmed() {
    await page.bringToFront();
    // The route is set on the context, so it covers both tabs. It is removed at the end, so that a
    // later retry can reach the server.
    await page.context().route('**/auth/v1/logout*', (route) => route.abort());
    await signOut(page);
    await alert(page, 'Disconnessione non confermata. Riprova.');
    await page.getByRole('heading', { name: 'Disconnessione' }).waitFor();
    await landing(other).waitFor();
    await page.context().unroute('**/auth/v1/logout*');
  }
  await signOutUnconfirmed();
  await other.goto('/dev-access');
  await signIn(other, 'marco');
  // Repeated now, the sign-out would end the new session.
  await application(page);

  await signOutUnconfirmed();
  // This time nobody has signed in again, so the retry completes the sign-out that is still
  // pending.
  await retry(page);
  await landing(page).waitFor();
  const isOurs = (names: string[]) => names.filter((name) => name.startsWith('sb-'));
  expect(isOurs(await page.evaluate(() => Object.keys(localStorage)))).toEqual([]);
});
