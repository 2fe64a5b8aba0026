/*
 * Covers what happens to people whose session ends while they are in the application, or who
 * follow somebody else on the same device. Sessions are closed in the backend behind the back of
 * the page, which finds out at its next call and has to bring the sign-in form. After that, the
 * place and the typed words must come back to the same person, while notices and settings must not
 * pass to the next one.
 */
import {
  content,
  desktop,
  dropCall,
  expect,
  navigate,
  openPhoneShell,
  type Page,
  press,
  setHidden,
  signIn,
  signOut,
  test,
} from '../harness/index.ts';
import { openFounder } from '../company-management/sectionsSteps.ts';
import { commands } from '../product/commands.ts';
import { endSessions, readCode, type } from './steps.ts';

/**
 * Without exact, "Accedi" would also find longer headings that contain it.
 */
const form = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

test('whose session was closed is told about a wrong password, and gets in with a new one', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Aiuto' });
  // The browser still holds its session and learns only with the reload that the backend has
  // closed it.
  await endSessions(world, 'sara');
  await page.reload();
  await type(page, 'Email', 'sara@example.com');
  const password = page.getByLabel('Password', { exact: true });
  await password.fill('non questa');
  await press(page, 'Accedi');
  await page.getByText('Verifica le credenziali e riprova').waitFor();
  await expect(password).toBeFocused();

  await press(page, 'Password dimenticata?');
  await press(page, 'Recupera password');
  // The page is hidden while the code is fetched, as when somebody switches to their mail. What
  // its return sets off should be over before the code is typed.
  await setHidden(page);
  const code = await readCode(page);
  await setHidden(page, false);
  await world.settle();
  await page.getByLabel('Codice ricevuto via email').fill(code);
  await press(page, 'Verifica codice di recupero');
  await form(page, 'Scegli la nuova password').waitFor();
  const secret = 'una frase abbastanza lunga';
  await page.getByLabel('Nuova password (').fill(secret);
  await page.getByLabel('Ripeti la password').fill(secret);
  await press(page, 'Salva password e torna all’accesso');
  await form(page, 'Accedi').waitFor();
});

test('in a browser, the form comes when somebody tries again after their session was closed', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Aiuto' });
  for (const [path, retry] of [
    ['/AnalyticsLavoratore', 'Riprova'],
    // These offer no other try to somebody whom the backend refuses for another reason.
    ['/Network', 'Riprova Network'],
    ['/Lavoro', 'Riprova'],
  ] as const) {
    // Each round ends with a new sign-in, so the session has to be closed again for the next page.
    await endSessions(world, 'sara');
    await navigate(page, path);
    await press(page, retry);
    await form(page, 'Accedi').waitFor();
    await signIn(page, 'sara');
    await expect(page).toHaveURL(path);
  }
});

for (const [name, told, retry, label, typed] of [
  ['an event in the agenda', 'Agenda non disponibile.', 'Riprova', 'Titolo', 'Rilievo'],
  ['a saved search', 'Ricerche non disponibili.', 'Ricarica ricerche', 'Nome ricerca', 'Legno'],
] as const) {
  test(`${name} that met a closed session is still there after signing in`, async ({ world }) => {
    // The shared command says who acts, on which page, how the form is filled and which button
    // sends it. The table above adds only what the failure looks like and which value must
    // survive.
    const { as, path, prepare, send } = commands[name]!;
    const page = await world.visit({ as, path });
    await prepare(page);
    await endSessions(world, as);
    await press(page, send);
    await page.getByText(told).waitFor();
    await press(page, retry);
    await form(page, 'Accedi').waitFor();
    await signIn(page, as);
    // Nothing is typed again after the sign-in, so the value can only come from the draft.
    await expect(page.getByLabel(label, { exact: true })).toHaveValue(typed);
  });
}

/**
 * Stops right after the press, since what follows depends on whether nuovo has a profile yet; the
 * caller waits for the proper screen.
 */
async function enterAsNuovo(page: Page) {
  await type(page, 'Email', 'nuovo@example.com');
  await page.getByLabel('Password', { exact: true }).fill('quillorant-demo');
  await press(page, 'Accedi');
}

test('on a phone, the settings of whoever signed out are not where somebody without a profile begins', async ({
  world,
}) => {
  const shell = openPhoneShell('android');
  const page = await world.visit({ as: 'sara', path: '/Impostazioni?group=data', shell });
  await signOut(page);
  await enterAsNuovo(page);
  // This choice belongs to the making of a first profile. Seeing it shows that nuovo did not land
  // in the settings that sara had open.
  await page.getByRole('radio', { name: 'Azienda' }).waitFor();
  // Whoever is asked to sign in anew comes back to what they were about.
  await page.getByRole('link', { name: 'Elimina account' }).click();
  const { db, clock } = world.backend;
  // Moves every session two hours back (2 × 3,600,000 ms), so that the erasure finds the sign-in
  // too old and asks for another.
  db.run('UPDATE auth_session SET created_at = ?', clock.after(-2 * 3_600_000));
  await press(page, 'Verifica prima di eliminare');
  await press(page, 'Ripeti l’accesso');
  await enterAsNuovo(page);
  await press(page, 'Verifica prima di eliminare');
  await expect(page.getByLabel('Scrivi ELIMINA')).toBeVisible();
});

test('on a phone, whoever closes their only company stays with it, also when their session could not be checked', async ({
  world,
}) => {
  // Has to come first, because nuovo needs a company of their own before there is one to close.
  await openFounder(world);
  const shell = openPhoneShell('android');
  const page = await world.visit({ as: 'nuovo', path: null, shell });
  await page.goto('/Impostazioni?group=company');
  await signOut(page);
  await enterAsNuovo(page);
  await press(page, 'Chiudi l’azienda');
  await page.getByLabel('Scrivi CHIUDI').fill('CHIUDI');
  await press(page, 'Conferma chiusura dell’azienda');
  const closed = page.getByRole('heading', { name: 'Bottega Nova · Chiusa' });
  await page.getByText('Non hai un profilo attivo').waitFor();
  await closed.waitFor();
  // The account cannot be checked until the repair, so the reload meets an error and not a
  // refusal. The closed company must then return without another reload or sign-in.
  const repair = await dropCall(page, 'get_current_account');
  await page.reload();
  await page.getByText('Sessione non disponibile').waitFor();
  await repair();
  await expect(closed).toBeVisible();
});

test.describe('what one person was told does not stay over the screens of the next', () => {
  // Both tests count these notices, so the text must match the application's word for word.
  const notice = (page: Page) => page.getByText("Errore nell'aggiornare il like");
  /** It stays until somebody closes it: whether the like arrived is not known. */
  const loseLike = async (page: Page) => {
    await dropCall(page, 'manage_post_like', { times: 2 });
    await page.getByRole('button', { name: 'Metti like' }).first().click();
    await notice(page).waitFor();
  };

  test('after a sign-out', async ({ world }) => {
    const page = await world.visit({ as: 'sara', size: desktop });
    await loseLike(page);
    await content(page).evaluate((main) => main.scrollTo(0, 0));
    await signOut(page);
    await page.getByRole('heading', { name: /comincia dalle persone/ }).waitFor();
    await expect(notice(page)).toHaveCount(0);
  });

  test('after a session that was closed', async ({ world }) => {
    const page = await world.visit({ as: 'sara' });
    await loseLike(page);
    await endSessions(world, 'sara');
    // A like on another post, now with a closed session, adds a second notice beside the first.
    // Trying again from either leads to the form.
    await page.getByRole('button', { name: 'Metti like' }).nth(1).click();
    await expect(notice(page)).toHaveCount(2);
    await page.getByRole('button', { name: 'Riprova' }).first().click();
    await form(page, 'Accedi').waitFor();
    await signIn(page, 'giulia');
    // Waits for the posts of the new person first: on a page that is still empty, a count of zero
    // would pass without proving anything.
    await page.getByRole('button', { name: 'Metti like' }).first().waitFor();
    await expect(notice(page)).toHaveCount(0);
  });
});
