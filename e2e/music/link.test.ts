/*
 * Takes the Spotify link through refusal, expiry, lost replies, silence, a second tab and a
 * phone's shell. The backend's state decides throughout: after a fault the page says that it does
 * not know, and a reload shows what was really stored. Linking and consent are separate steps, so
 * a completed authorisation still leaves the consent box empty. Faults are narrowed to the "begin"
 * command, which leaves other calls to the same function alone.
 */
import {
  expect,
  hangCall,
  loseReply,
  navigate,
  openPhoneShell,
  press,
  setHidden,
  setOffline,
  test,
} from '../harness/index.ts';
import { consent, link, liveCard, panel, settingsPath } from './steps.ts';

test('a refused, an expired and a reloaded authorisation each end as they should', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: settingsPath });
  await press(page, 'Collega Spotify');
  await press(page, 'Rifiuta');
  await expect(panel(page)).toContainText('Autorizzazione rifiutata.');
  await press(page, 'Ricarica Spotify');
  await expect(panel(page)).toContainText('Spotify non collegato');
  // The refusal is told once; after a reload nothing of it remains.
  await expect(panel(page)).not.toContainText('rifiutata');

  await press(page, 'Collega Spotify');
  await expect(page.getByText('Dimostrazione.')).toBeVisible();
  // Ends the attempt while its consent page is open. The wait before it makes sure that the
  // attempt exists, as the update would otherwise change no row.
  world.backend.db.run('UPDATE music_attempt SET expires_at = ?', world.backend.clock.after(-1));
  await press(page, 'Accetta');
  await expect(panel(page)).toContainText('Autorizzazione scaduta.');

  await press(page, 'Collega Spotify');
  await expect(page.getByText('Dimostrazione.')).toBeVisible();
  // The consent page must be able to finish after a reload, without starting a new attempt.
  await page.reload();
  await press(page, 'Accetta');
  await expect(panel(page)).toContainText('Autorizzazione completata.');
  await expect(consent(page)).not.toBeChecked();
});

test('a lost reply, no network and another tab leave the link as the backend has it', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: settingsPath });
  await expect(panel(page)).toContainText('Spotify non collegato');
  // The backend carries out "begin" and only the answer is lost, so the reload finds an
  // authorisation waiting. It is cancelled before `link` starts another.
  await loseReply(page, 'spotify-account', { only: '"begin"' });
  await press(page, 'Collega Spotify');
  await expect(panel(page)).toContainText('Stato Spotify non disponibile.');
  await press(page, 'Ricarica Spotify');
  await expect(panel(page)).toContainText('Autorizzazione in attesa.');
  await press(page, 'Annulla autorizzazione');
  await link(page);

  await setOffline(page);
  // A plain click, because `check()` fails if the box does not end up checked, and offline it must
  // not.
  await consent(page).click();
  await expect(page.getByText('Sei offline.')).toBeVisible();
  await setOffline(page, false);
  await expect(consent(page)).not.toBeChecked();

  // A tab in the same browser context shares the session. It unlinks the account while the first
  // page still shows the link, so that page's own command comes too late.
  const other = await page.context().newPage();
  await other.goto(settingsPath);
  await press(other, 'Scollega Spotify da tutto questo account');
  await expect(panel(other)).toContainText('Spotify non collegato');
  await press(page, 'Scollega Spotify da tutto questo account');
  await expect(panel(page)).toContainText('Lo stato è cambiato.');
  // Coming back into view makes the page read the state again, with no press on reload.
  await setHidden(page);
  await setHidden(page, false);
  await expect(panel(page)).toContainText('Spotify non collegato');
});

test('a command that nobody answers is given up, and leaves the link to be read again', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: settingsPath, clock: true });
  // A live channel that joins during the wait would have the link read again at its end.
  await world.settle();
  // Unlike a lost reply, this command leaves nothing behind: the reload at the end finds no link
  // and no waiting attempt.
  await hangCall(page, 'spotify-account', { only: '"begin"' });
  // Listening starts before the press, or a quick request could be missed. The clock may move only
  // once the request is under way, so that its waiting time is what runs out.
  const sending = page.waitForRequest((request) => /"begin"/.test(request.postData() ?? ''));
  await press(page, 'Collega Spotify');
  await sending;
  // `passTime` would be a sleep, during which nobody waits.
  await page.clock.runFor(25_000);
  await expect(panel(page)).toContainText('Stato Spotify non disponibile.');
  await press(page, 'Ricarica Spotify');
  await expect(panel(page)).toContainText('Spotify non collegato');
});

test('a company has a consent of its own, and neither card nor track', async ({ world }) => {
  const page = await world.visit({ as: 'davide', company: 'Forno Vesuvio', path: '/Home' });
  await expect(page.getByRole('region', { name: 'Ascolto Spotify' })).toBeHidden();
  await navigate(page, settingsPath);
  const box = page.getByRole('checkbox', { name: /Consenso Spotify per questo profilo/ });
  await box.click();
  await expect(box).toBeChecked();
  // Saving the consent must not take the focus from the box, which would throw a keyboard user
  // back.
  await expect(box).toBeFocused();
  await expect(page.getByRole('button', { name: 'Aggiorna brano condiviso' })).toBeHidden();
});

test('in the phone’s shell, closing the browser completes the link', async ({ world }) => {
  let address = '';
  // Stands in for the phone's browser: it keeps the address and opens nothing, so the test can
  // answer the consent page itself.
  const shell = openPhoneShell('ios', {
    Browser: { open: ({ url }) => void (address = String(url)) },
  });
  const page = await world.visit({ as: 'sara', path: settingsPath, shell });
  await press(page, 'Collega Spotify');
  await expect(panel(page)).toContainText('Autorizzazione in attesa.');
  // `page.request` shares the page's cookies. The answer has to be in before `browserFinished` is
  // emitted, since that event makes the application look for the outcome.
  await page.request.post(address, { form: { answer: 'agree' } });
  await shell.emit('Browser', 'browserFinished', {});
  await expect(panel(page)).toContainText('Autorizzazione completata.');
  await navigate(page, '/Home');
  await expect(liveCard(page)).toContainText('In ascolto');
});
