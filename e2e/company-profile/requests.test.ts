/*
 * Sends requests to a company from its public page and disturbs the sending, then compares what
 * the company holds with what was written. A lost reply, a call that never arrives and a page
 * refresh in the middle must each end in exactly one request. `need`, `interest` and `procedure`
 * are shared by the cases, and each fault is set up before 'Invia richiesta' is pressed.
 */
import type { Page } from '@playwright/test';
import {
  dropCall,
  expect,
  holdCall,
  loseReply,
  press,
  recordCalls,
  test,
} from '../harness/index.ts';
import type { World } from '../harness/world.ts';
import { publicPage } from './steps.ts';

type Company = ReturnType<typeof publicPage>;

const procedure = 'manage_company_inbound_requests';
const need = 'Cuoco per la mensa del venerdì';
/**
 * What the company should hold when the suggested message is sent unchanged. It is compared as a
 * whole, so a different wording would fail.
 */
const interest = { type: 'need_interest', message: `Sono interessato alla ricerca: ${need}` };

const interestButton = (page: Page) =>
  page.getByRole('article', { name: need }).getByRole('button', { name: 'Mi interessa' });
const confirmation = (page: Page) => page.getByText('Richiesta inviata all’azienda.');

test('a request whose reply was lost is found, with the keyboard alone', async ({ world }) => {
  const company = publicPage(world);
  const page = await world.visit({ as: 'sara', path: company.path });
  await loseReply(page, procedure);
  await interestButton(page).press('Enter');
  await page.getByRole('button', { name: 'Invia richiesta' }).press('Enter');
  // The focus matters for the Enter below, which goes to whatever holds it. The message is locked
  // meanwhile, since the request may already have arrived as written.
  await expect(page.getByRole('button', { name: 'Verifica invio' })).toBeFocused();
  await expect(page.getByLabel('Messaggio della richiesta')).toBeDisabled();
  await page.keyboard.press('Enter');
  await expect(confirmation(page)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(interestButton(page)).toBeFocused();
  // The list must have exactly this one entry, so checking the outcome must not have sent a second
  // request.
  expect(company.requestsOf(world.as('sara').workerId)).toEqual([interest]);
});

test('a request that never arrived is sent again as it was', async ({ world }) => {
  const company = publicPage(world);
  const page = await world.visit({ as: 'sara', path: company.path });
  await press(page, 'Candidatura spontanea');
  await page.getByLabel('Messaggio della richiesta').fill(' Buongiorno,\nmi presento 🌲 ');
  // Escape with text already written asks before closing, and going on must keep that text.
  await page.keyboard.press('Escape');
  await press(page, 'Continua a modificare');
  const repair = await dropCall(page, procedure);
  await press(page, 'Invia richiesta');
  await expect(page.getByText('Esito non confermato.')).toBeVisible();
  // Unlike a lost reply, nothing was stored here. The call works again before the check, so
  // 'Verifica invio' can find that out and offer 'Riprova invio'.
  await repair();
  await press(page, 'Verifica invio');
  await press(page, 'Riprova invio');
  await expect(confirmation(page)).toBeVisible();
  // Spaces at both ends are trimmed, while the line break and the emoji inside arrive unchanged.
  expect(company.requestsOf(world.as('sara').workerId)).toEqual([
    { type: 'spontaneous_application', message: 'Buongiorno,\nmi presento 🌲' },
  ]);
});

test('a hint in the middle of a send does not lose its answer', async ({ world }) => {
  const company = publicPage(world);
  const page = await world.visit({ as: 'sara', path: company.path });
  await interestButton(page).click();
  const sent = recordCalls(page, procedure);
  const release = await holdCall(page, procedure);
  await press(page, 'Invia richiesta');
  company.write({ culture_description: 'Da oggi si chiude alle quattro.' });
  // Proof that the page has taken in the change while the answer is still held. It need only be
  // attached, not visible, and only then is the answer released.
  await expect(page.getByText('Da oggi si chiude alle quattro.')).toBeAttached();
  release();
  await expect(confirmation(page)).toBeVisible();
  expect(sent).toHaveLength(1);
  expect(company.requestsOf(world.as('sara').workerId)).toEqual([interest]);
});

/**
 * Each entry is a way for the request to become impossible, and its key completes the name of a
 * test. A closed search is met by sending; a pause reaches the page without a press.
 */
const goneWhileOneWrites: Record<string, (world: World, company: Company, page: Page) => unknown> =
  {
    'the search is closed'({ backend }, { id }, page) {
      const closed = "UPDATE company_need SET status = 'closed' WHERE company_id = ? AND title = ?";
      backend.db.run(closed, id, need);
      return press(page, 'Invia richiesta');
    },
    'the company pauses': (_world, company) => company.write({ lifecycle_state: 'paused' }),
  };

for (const [what, happen] of Object.entries(goneWhileOneWrites)) {
  test(`what was written can still be copied when ${what} meanwhile`, async ({ world }) => {
    const company = publicPage(world);
    const page = await world.visit({ as: 'sara', path: company.path });
    // Reading the clipboard back needs the browser's permission, which is given before anything is
    // copied.
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
    await interestButton(page).click();
    const text = 'Cucino per ottanta persone da dieci anni.';
    await page.getByLabel('Messaggio della richiesta').fill(text);
    await happen(world, company, page);
    await press(page, 'Copia');
    // Copying finishes some time after the press, so the clipboard is read repeatedly until it
    // holds the text.
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(text);
  });
}
