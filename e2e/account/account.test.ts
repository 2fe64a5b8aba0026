/*
 * Walks through registration, password recovery, Google sign-in and erasure in a browser, against
 * the lab's own backend. Calls are held, failed or robbed of their reply at chosen moments, and
 * pages are reloaded or left midway, to show that a flow goes on from where it stood. Most tests
 * read the screen, and a few end with a look into the database. The small helpers at the top
 * expect the right form to be open already.
 */
import {
  desktop,
  expect,
  failCall,
  holdCall,
  loseReply,
  openPhoneShell,
  type Page,
  press,
  test,
} from '../harness/index.ts';
import { describeSpace, readCode, type } from './steps.ts';

/**
 * It has to differ from quillorant-demo, with which the prepared people sign in: the recovery test
 * needs a new password that is not the old one.
 */
const password = 'una frase abbastanza lunga';

const heading = (page: Page, name: string) => page.getByRole('heading', { name }).waitFor();
const application = (page: Page) => page.locator('#quillorant-content').waitFor();
/**
 * Lets a test hold the sign-out open while the page already shows the next form.
 */
const signOut = /\/auth\/v1\/logout/;

/**
 * The email must be filled in before. Without exact, a label matches by any part of it, so "Ripeti
 * la password" would do as well.
 */
async function signInWith(page: Page, secret: string) {
  await page.getByLabel('Password', { exact: true }).fill(secret);
  await press(page, 'Accedi');
}

/**
 * With one password both fields agree; give a second one to make them differ.
 */
async function fillPasswords(page: Page, first: string, second = first) {
  await page.getByLabel('Nuova password (').fill(first);
  await page.getByLabel('Ripeti la password').fill(second);
}

test.describe('a new person', () => {
  test('registers with a code and makes a worker profile, with a reload and a sign-out in the middle', {
    tag: '@sparing',
  }, async ({ world }) => {
    const page = await world.visit({ path: '/dev-access' });
    await press(page, 'Crea un account');
    await type(page, 'Email', 'anna@example.com');
    await fillPasswords(page, password, 'tutta un’altra frase');
    await press(page, 'Crea account');
    // Two different passwords must leave the person on this form, so the next lines fill it in
    // anew.
    await heading(page, 'Crea account');
    await fillPasswords(page, password);
    await press(page, 'Crea account');
    await page.getByText('riceverai un codice via email').waitFor();
    const code = await readCode(page);
    // The code as somebody might paste it: 123456 becomes " 123 456" with a no-break space at its
    // end, and the field has to take it.
    const copied = ` ${code.slice(0, 3)} ${code.slice(3)}\u00a0`;
    await page.getByLabel('Codice ricevuto via email').fill(copied);
    await press(page, 'Conferma email');

    await describeSpace(page, 'Freelance', 'Anna Bassi', 'Lecce, Puglia');
    // This alias belongs to a person who is already there, so the form must refuse it before a
    // free one is tried.
    await type(page, 'Alias', 'giulia.ferrero');
    await page.getByText('Alias già in uso').waitFor();
    await type(page, 'Alias', 'annabassi');
    // The alias has been typed but not sent, so finding it after the reload shows that the draft
    // was kept.
    await page.reload();
    await expect(page.getByLabel('Alias')).toHaveValue('annabassi');
    // The sign-out is still under way while the same person signs in again, and ends only
    // afterwards. Neither the new session nor the draft may be lost through that late end.
    const release = await holdCall(page, signOut);
    await press(page, 'Esci dall’account');
    await type(page, 'Email', 'anna@example.com');
    await signInWith(page, password);
    release();
    await expect(page.getByLabel('Alias')).toHaveValue('annabassi');
    await press(page, 'Continua');
    await page.getByText('Profilo freelance · @annabassi · Lecce, Puglia').waitFor();
    await press(page, 'Continua');
    await press(page, 'Entra in Vesk');
    await application(page);
    const people = world.backend.db.all(
      'SELECT professional_mode, city FROM worker WHERE full_name = ?',
      'Anna Bassi',
    );
    // Comparing the whole list also catches a profile that was made twice.
    expect(people).toEqual([{ professional_mode: 'freelance', city: 'Lecce, Puglia' }]);
  });

  test('gets into a new company although the answer to its creation was lost', async ({
    world,
  }) => {
    const page = await world.visit({ path: '/dev-access' });
    await type(page, 'Email', 'nuovo@example.com');
    await signInWith(page, 'quillorant-demo');
    await describeSpace(page, 'Azienda', 'Officina Bassi', 'Udine, Friuli-Venezia Giulia');
    await press(page, 'Continua');
    await page.getByText('Spazio azienda · @nuovo').waitFor();
    await press(page, 'Continua');

    const creation = 'create_initial_onboarding_profile';
    await failCall(page, creation, { times: 1 });
    await press(page, 'Entra in Vesk');
    await page.getByText('Non è stato possibile completare il profilo. Riprova.').waitFor();
    // No reply to the creation gets through from here on, however often it is repeated. The page
    // can get in only if it learns in another way that the company exists.
    await loseReply(page, creation, { times: Infinity });
    await press(page, 'Riprova');
    await application(page);
    const { db } = world.backend;
    // Exactly one row: repeating a creation whose answer was lost must not found a second company.
    expect(db.all('SELECT city FROM company WHERE name = ?', 'Officina Bassi')).toHaveLength(1);
  });
});

test('a forgotten password is replaced with a code that the phone receives itself', async ({
  world,
}) => {
  const shell = openPhoneShell('ios');
  const page = await world.visit({ shell, path: '/' });
  // Somebody who looks up the code in their mail leaves the app and comes back, and the step they
  // were at has to be there still.
  const visitAnotherApp = async () => {
    await shell.toBackground();
    await shell.toForeground();
  };
  await type(page, 'Email', 'sara@example.com');
  await press(page, 'Password dimenticata?');
  await press(page, 'Recupera password');
  await page.getByLabel('Codice ricevuto via email').fill('000000');
  await press(page, 'Verifica codice di recupero');
  await page.getByText('Controlla i dati o richiedi un nuovo codice').waitFor();
  await visitAnotherApp();
  // A wrong code was tried before, which must not use up the real one. The space at the end must
  // do no harm either.
  await page.getByLabel('Codice ricevuto via email').fill(`${await readCode(page)} `);
  await press(page, 'Verifica codice di recupero');

  await heading(page, 'Scegli la nuova password');
  // The code has been spent by now, so the reload must come back to this step and not ask for it
  // again.
  await page.reload();
  // This is still the current password, which may not be chosen as the new one.
  await fillPasswords(page, 'quillorant-demo');
  await press(page, 'Salva password e torna all’accesso');
  await page.getByText('La nuova password deve essere diversa').waitFor();
  await fillPasswords(page, password);
  // The fields are already filled when the app goes to the background, and the save below relies
  // on finding them so.
  await visitAnotherApp();
  // Holding the sign-out that follows the change lets the sign-in with the old password begin
  // before the old session has ended.
  const release = await holdCall(page, signOut);
  await press(page, 'Salva password e torna all’accesso');
  await heading(page, 'Accedi');
  await type(page, 'Email', 'sara@example.com');
  await signInWith(page, 'quillorant-demo');
  await page.getByText('Verifica in corso…').waitFor();
  release();
  // The end of the old session leaves the form as it is.
  await page.getByText('Verifica le credenziali').waitFor();
  await signInWith(page, password);
  await application(page);
  await expect(page).toHaveURL('/Home');
});

test('somebody comes in through Google, also after giving up once, and so does their other tab', async ({
  world,
}) => {
  const page = await world.visit({ path: '/dev-access' });
  // A tab of the same context shares cookies and storage with the first, so it can follow the
  // sign-in that happens there.
  const other = await page.context().newPage();
  const openOther = async () => {
    await heading(page, 'Accesso con Google');
    await other.goto('/dev-access');
    await other.getByText('Completa l’accesso nella pagina Google').waitFor();
  };
  await press(page, 'Continua con Google');
  await openOther();
  // The first press gives up on Google's page, the second in the application. Only then may the
  // other tab go back to the form.
  await press(page, 'Annulla');
  await press(page, 'Annulla accesso Google');
  await heading(other, 'Accedi');
  await press(page, 'Continua con Google');
  await openOther();
  await press(page, 'giulia@example.com');
  await Promise.all([application(page), application(other)]);
  // Nothing that the way back from Google put into the address may stay there.
  expect(new URL(page.url()).search).toBe('');
});

test.describe('erasing an account', () => {
  /** The way to the erasure that stays open when profiles cannot be read. */
  async function openErasure(page: Page) {
    // The failure lasts until the caller runs the returned function, so the erasure is reached and
    // confirmed while profiles cannot be read.
    const repair = await failCall(page, 'get_context_bootstrap');
    await page.goto('/');
    await press(page, 'Verifica prima di eliminare');
    return repair;
  }

  test('goes on after the page was closed in any stage, until nothing is left', async ({
    world,
  }) => {
    const page = await world.visit({ as: 'marco' });
    const repair = await openErasure(page);
    const confirm = page.getByRole('button', { name: 'Elimina definitivamente account' });
    // The word counts only in capitals.
    await type(page, 'Scrivi ELIMINA', 'elimina');
    await expect(confirm).toBeDisabled();
    await type(page, 'Scrivi ELIMINA', 'ELIMINA');
    await confirm.click();
    await repair();
    const stages = [
      'Preparazione completata',
      'Rimozione dei file personali',
      'Rimozione dei dati personali',
      'Chiusura dell’accesso',
    ];
    // Every stage waits for a press, and the reload before it proves that the stage is read back
    // from what was saved, not from the memory of the page.
    for (const stage of stages) {
      await heading(page, stage);
      await page.reload();
      await heading(page, stage);
      await press(page, 'Continua cancellazione');
    }
    await heading(page, 'Account eliminato');
    await page.reload();
    const release = await holdCall(page, signOut);
    // The wait has to begin before the press, or a quick request would be missed.
    const leaving = page.waitForRequest(signOut);
    await press(page, 'Torna all’accesso');
    await leaving;
    // The page is reloaded while the sign-out still hangs, so the person must find the same button
    // again and be able to finish.
    await page.reload();
    release();
    await press(page, 'Torna all’accesso');
    await heading(page, 'Il lavoro comincia dalle persone');
    await page.goto('/dev-access');
    await type(page, 'Email', 'marco@example.com');
    await page.getByLabel('Password', { exact: true }).fill('quillorant-demo');
    await press(page, 'Accedi');
    // The password was right until the erasure, so this refusal shows that the account itself is
    // gone.
    await page.getByText('Accesso non riuscito').waitFor();
  });

  test('stops for an owner, and can be called off before anything is removed', async ({
    world,
  }) => {
    const owner = await world.visit({ as: 'giulia' });
    await openErasure(owner);
    const refusal = owner.getByRole('region', { name: 'Elimina account' }).getByRole('alert');
    await expect(refusal).toContainText('Ferrero Legno');
    // An owner does not even get the field for the word, only the name of the company that stands
    // in the way.
    await expect(owner.getByLabel('Scrivi ELIMINA')).toHaveCount(0);

    const page = await world.visit({ as: 'admin' });
    const other = await page.context().newPage();
    await other.goto('/Aiuto');
    await application(other);
    const repair = await openErasure(page);
    await type(page, 'Scrivi ELIMINA', 'ELIMINA');
    // Only calls that contain "confirm" lose their reply, and other actions of the same function
    // still get theirs. The request exists in the backend although this page was never told.
    await loseReply(page, 'manage_account_erasure', { only: '"confirm"' });
    await page.getByRole('button', { name: 'Elimina definitivamente account' }).click();
    await press(page, 'Continua cancellazione');
    await heading(page, 'Preparazione completata');
    // Nothing was pressed in the other tab: it must notice the erasure by itself.
    await heading(other, 'Preparazione completata');
    await repair();
    await press(page, 'Annulla prima della rimozione');
    await heading(page, 'Richiesta annullata');
    for (const tab of [page, other]) {
      await press(tab, 'Torna all’app');
      await application(tab);
    }
    // Once somebody has gone back to the application, the outcome must not be shown a second time.
    await expect(page.getByRole('heading', { name: 'Richiesta annullata' })).toHaveCount(0);
  });

  test('that was called off on the phone frees the browser that would take it up again', async ({
    world,
  }) => {
    const phone = await world.visit({ as: 'marco', path: '/Impostazioni?group=data' });
    await press(phone, 'Verifica prima di eliminare');
    await type(phone, 'Scrivi ELIMINA', 'ELIMINA');
    await phone.getByRole('button', { name: 'Elimina definitivamente account' }).click();
    await heading(phone, 'Preparazione completata');
    // A separate browser with the same account, which knows of the erasure only through the
    // backend.
    const laptop = await world.visit({ as: 'marco', path: null, size: desktop });
    await laptop.goto('/');
    await heading(laptop, 'Riprendi la cancellazione dell’account');
    await press(phone, 'Annulla prima della rimozione');
    await heading(phone, 'Richiesta annullata');

    // The laptop still offers what it read before the phone called the request off, so this press
    // must be turned down and not revive it.
    await press(laptop, 'Recupera il controllo della richiesta');
    await laptop.getByText('La richiesta è cambiata').waitFor();
    await laptop.reload();
    await heading(laptop, 'Verifica della conferma');
    await press(laptop, 'Verifica stato');
    await heading(laptop, 'Richiesta annullata');
    await press(laptop, 'Torna all’app');
    await application(laptop);
  });
});
