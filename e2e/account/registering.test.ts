/*
 * Registers the same address repeatedly, from one or two browsers, and checks which code is
 * accepted and which password opens the account in the end. The helpers drive the real forms:
 * register leaves the page at the code field and returns the newest code, and confirm enters it.
 * Where the page goes next depends on what it still knows: after a reload it asks for a new
 * password, while a page that kept the typed one, or a sign-in that proved it, goes straight to
 * the first step.
 */
import { loseReply, type Page, press, test } from '../harness/index.ts';
import { readCode, type } from './steps.ts';

const email = 'nina@example.com';
const strangers = 'la chiave di un altro';
const first = 'una frase abbastanza lunga';
const second = 'una frase del tutto diversa';

async function fillPasswords(page: Page, password: string) {
  // The bracket belongs to the visible label: matching by part of it leaves out whatever follows.
  await page.getByLabel('Nuova password (').fill(password);
  await page.getByLabel('Ripeti la password').fill(password);
}

async function register(page: Page, password: string) {
  await page.goto('/dev-access');
  await press(page, 'Crea un account');
  await type(page, 'Email', email);
  await fillPasswords(page, password);
  await press(page, 'Crea account');
  await page.getByText('riceverai un codice via email').waitFor();
  return readCode(page);
}

/** What a phone does to a page while somebody reads their mail, and the way back to the code. */
async function comeBackFromMail(page: Page) {
  await page.reload();
  await press(page, 'Conferma la tua email');
  await type(page, 'Email', email);
}

async function confirm(page: Page, code: string) {
  await page.getByLabel('Codice ricevuto via email').fill(code);
  await press(page, 'Conferma email');
}

const choice = (page: Page) => page.getByRole('heading', { name: 'Scegli la password' });
const firstStep = (page: Page) => page.getByRole('radio', { name: 'Freelance' });

async function signIn(page: Page, password: string) {
  await type(page, 'Email', email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await press(page, 'Accedi');
}

test('an address belongs to whoever confirms it, although a stranger registered it first', async ({
  world,
}) => {
  const stranger = await world.visit({ path: null });
  const older = await register(stranger, strangers);
  const page = await world.visit({ path: null });
  const newest = await register(page, first);
  await comeBackFromMail(page);
  // The second registration has replaced this code, so it is refused with a hint to request
  // another; the newest one still works afterwards.
  await confirm(page, older);
  await page.getByText('richiedi un nuovo codice').waitFor();
  await confirm(page, newest);

  // Until a password is chosen there is none, and no way to lose the account by leaving.
  await choice(page).waitFor();
  await stranger.goto('/dev-access');
  // Confirming the address has not brought the stranger's password to life.
  await signIn(stranger, strangers);
  await stranger.getByText('Accesso non riuscito').waitFor();
  await page.close();
  // A new page in the same context shares its storage, so the confirmed session goes on and asks
  // again for the password still to be chosen.
  const later = await page.context().newPage();
  await later.goto('/');
  await choice(later).waitFor();
  await fillPasswords(later, second);
  await press(later, 'Salva password ed entra');
  await firstStep(later).waitFor();

  await signIn(stranger, strangers);
  await stranger.getByText('Accesso non riuscito').waitFor();
  await signIn(stranger, second);
  await firstStep(stranger).waitFor();
});

test('whoever registers twice and comes back from their mail chooses the password that counts', async ({
  world,
}) => {
  const page = await world.visit({ path: null });
  await register(page, first);
  const newest = await register(page, second);
  await comeBackFromMail(page);
  await confirm(page, newest);
  await choice(page).waitFor();
  // The earlier registrations leave no usable password: what is saved here decides, so the first
  // one must fail below.
  await fillPasswords(page, second);
  await press(page, 'Salva password ed entra');
  await firstStep(page).waitFor();
  await press(page, 'Esci dall’account');
  await signIn(page, first);
  await page.getByText('Accesso non riuscito').waitFor();
  await signIn(page, second);
  await firstStep(page).waitFor();
});

test('whoever registers again and never hears of it has the password that was typed last', async ({
  world,
}) => {
  const page = await world.visit({ path: null });
  await register(page, first);
  await press(page, 'Torna all’accesso');
  await press(page, 'Crea un account');
  await type(page, 'Email', email);
  await fillPasswords(page, second);
  // The page reports a failure although the server took the registration: the second password
  // works at the end.
  await loseReply(page, /\/auth\/v1\/signup/);
  await press(page, 'Crea account');
  await page.getByText('Operazione non riuscita').waitFor();
  await press(page, 'Torna all’accesso');
  await press(page, 'Conferma la tua email');
  await type(page, 'Email', email);
  // The outbox is read only now, since the lost reply never brought the page to its notice about
  // the code.
  await confirm(page, await readCode(page));
  await firstStep(page).waitFor();
  await press(page, 'Esci dall’account');
  await signIn(page, first);
  await page.getByText('Accesso non riuscito').waitFor();
  await signIn(page, second);
  await firstStep(page).waitFor();
});

test('whoever signs in before their address is confirmed is led to the code, and keeps the password', async ({
  world,
}) => {
  const page = await world.visit({ path: null });
  const code = await register(page, first);
  await page.reload();
  // A wrong password gets the ordinary refusal, so only someone who knows the right one learns
  // that the address is unconfirmed.
  await signIn(page, 'non questa password');
  await page.getByText('Verifica le credenziali').waitFor();
  await signIn(page, first);
  await page.getByText('Prima conferma la tua email').waitFor();
  await confirm(page, code);
  await firstStep(page).waitFor();
  await press(page, 'Esci dall’account');
  await signIn(page, first);
  await firstStep(page).waitFor();
});
