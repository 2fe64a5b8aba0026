/*
 * Tests the settings and the pages around them: reaching a group, saving preferences, leaving with
 * unsaved switches, asking for personal data and registering interest in a plan. Lost replies are
 * a common thread: the call is made to lose its reply, the requests are recorded, and the retry
 * has to repeat the first one exactly. Changes from another device are imitated by calling the
 * backend directly while the page stays open.
 */
import { readFile } from 'node:fs/promises';
import {
  content,
  expect,
  loseReply,
  navigate,
  press,
  recordCalls,
  scrollTop,
  signOut,
  tabBar,
  test,
} from '../harness/index.ts';

test('every group opens by keyboard; old links and the history lead to the right place', async ({
  world,
}) => {
  const link = '/Impostazioni?group=connections&section=calendar';
  const page = await world.visit({ as: 'giulia', path: link });
  // What loads above the linked section does not push it off the screen.
  await expect(page.getByRole('button', { name: 'Ricarica Spotify' })).toBeVisible();
  await expect(page.locator('[data-settings-section="calendar"]')).toBeInViewport();
  await navigate(page, '/Impostazioni?tab=account');
  await expect(page.getByText('Nome: Giulia Ferrero')).toBeVisible();
  const groups = page.getByRole('navigation', { name: 'Gruppi Impostazioni' }).getByRole('button');
  await groups.first().focus();
  // The names are read once, and each must return as the heading of its group. Enter has to leave
  // the focus on the button, because a single Tab is then expected to reach the next one.
  for (const name of await groups.allTextContents()) {
    await page.keyboard.press('Enter');
    await expect(page.getByRole('heading', { name, level: 2, exact: true })).toBeVisible();
    await page.keyboard.press('Tab');
  }

  await navigate(page, '/Aiuto');
  await page.getByText('Dove sono le richieste sui miei dati?').click();
  await page.getByRole('link', { name: 'Apri I tuoi dati' }).click();
  await expect(page.locator('[data-settings-section="rights"]')).toBeFocused();
  await expect.poll(() => scrollTop(page)).toBeGreaterThan(200);
  // The wheel acts on whatever is under the mouse, so the mouse is first moved over the content.
  await content(page).hover();
  await page.mouse.wheel(0, -2000);
  await expect.poll(() => scrollTop(page)).toBe(0);
  // The link itself scrolls further than 200, so 120 is a place that only the reader has chosen.
  // Finding 120 again after going back and forward shows that the page did not jump to the section
  // a second time.
  await page.mouse.wheel(0, 120);
  await expect.poll(() => scrollTop(page)).toBe(120);
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Aiuto' })).toBeAttached();
  await page.goForward();
  await expect(page.getByText('Diritti e dati personali')).toBeAttached();
  await expect.poll(() => scrollTop(page)).toBe(120);
});

test('preferences are saved without disturbing the page; a digest whose reply was lost is made once', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Impostazioni?group=profile' });
  const anonymous = page.getByLabel('Accetta aziende anonime');
  // Left unsaved on purpose: the last check on this page wants to find it as it is.
  await anonymous.uncheck();
  // On another device, since this session began.
  const saveElsewhere = (notification_preferences: object) =>
    world.as('sara').call('update_current_account', { notification_preferences });
  // Saved before the group is opened, so the switch has to show more than what the session knew at
  // its start.
  await saveElsewhere({ flash_nearby: false });
  await press(page, 'Notifiche e dispositivo');
  await expect(page.getByRole('switch', { name: 'Flash vicino a me' })).not.toBeChecked();
  const messages = page.getByRole('switch', { name: 'Messaggi' });
  await messages.click();
  // This time the switches are already on the screen, so the page still shows the old value when
  // it saves its own change.
  await saveElsewhere({ flash_expiring: false });
  await loseReply(page, 'update_current_account');
  await press(page, 'Salva preferenze');
  await expect(page.getByText('Preferenze salvate.')).toBeVisible();
  await expect(messages).not.toBeChecked();
  // Saving undoes nothing that another device has saved.
  await expect(page.getByRole('switch', { name: 'Flash in scadenza' })).not.toBeChecked();
  // What is not saved yet elsewhere on the page stays.
  await expect(anonymous).not.toBeChecked();

  await expect(page.getByText('Non hai ancora un riepilogo')).toBeVisible();
  await loseReply(page, 'manage_user_digest');
  const sent = recordCalls(page, 'manage_user_digest');
  await press(page, 'Genera riepilogo');
  await press(page, 'Riprova la generazione');
  await expect(page.getByText('Notifiche non lette', { exact: true })).toBeVisible();
  // The retry sends the same body as the first attempt, so both can be taken for one request.
  expect(sent[1]).toEqual(sent[0]);
});

test('whoever leaves switches unsaved is asked, whichever way they go', async ({ world }) => {
  // Starting on another page of the app gives history.back() somewhere to go.
  const page = await world.visit({ as: 'sara', path: '/Lavoro' });
  const chooseInMenu = async (name: string) => {
    await press(page, 'Apri menu');
    await page.getByRole('button', { name: 'Impostazioni & Supporto' }).click();
    await page.getByRole('button', { name, exact: true }).click();
  };
  await chooseInMenu('Impostazioni');
  await press(page, 'Notifiche e dispositivo');
  const messages = page.getByRole('switch', { name: 'Messaggi' });
  await messages.click();
  const question = page.getByRole('alertdialog');
  // The ways out are functions, so that each starts after the question of the one before has been
  // answered. A link, the history, another group and the menu all have to ask.
  for (const leave of [
    () => tabBar(page).getByRole('link', { name: 'Home' }).click(),
    () => page.evaluate(() => history.back()),
    () => press(page, 'Account e sicurezza'),
    () => chooseInMenu('Aiuto'),
  ]) {
    await leave();
    await expect(question).toContainText('Vuoi scartare le modifiche non salvate?');
    await press(page, 'Continua a modificare');
    // Staying must also keep the switch as it was left, unsaved.
    await expect(messages).not.toBeChecked();
  }
  await signOut(page);
  // Signing out asks a question of its own, which speaks of everything not yet sent.
  await expect(question).toContainText('Vuoi uscire ed eliminare ciò che non hai inviato?');
  await press(page, 'Resta');
  await press(page, 'Salva preferenze');
  await expect(page.getByText('Preferenze salvate.')).toBeVisible();
  // The same step that was stopped before goes through now that nothing is unsaved.
  await press(page, 'Account e sicurezza');
  await expect(page.getByText('Nome: Sara Conti')).toBeVisible();
});

test('a copy is asked for twice, downloaded and cancelled; the administrator only counts', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Impostazioni?group=data' });
  await press(page, 'Richiedi copia dei dati');
  await expect(page.getByText('Richiesta aggiornata')).toBeVisible();
  await press(page, 'Richiedi copia dei dati');
  await expect(page.getByText('Richiesta già presente')).toBeVisible();
  // The wait starts before the press, as a download that begins earlier would be missed.
  const download = page.waitForEvent('download');
  await press(page, 'Scarica copia parziale');
  expect(await readFile(await (await download).path(), 'utf8')).toContain('Sara Conti');
  await press(page, 'Annulla');
  await expect(page.getByText('Annullata')).toBeVisible();
  await press(page, 'Richiedi cancellazione');
  await press(page, 'Registra richiesta');
  await expect(page.getByText('Ricevuta, da esaminare')).toBeVisible();
  // The part for reviewing requests does not exist for an ordinary user.
  await expect(page.getByText('Revisione privacy')).toHaveCount(0);

  const admin = await world.visit({ as: 'admin', path: '/Impostazioni?group=data' });
  await press(admin, 'Carica richieste aperte');
  await press(admin, 'Prepara piano non eseguibile');
  const outcome = admin.getByRole('region', { name: 'Esito revisione privacy' });
  await expect(outcome).toContainText('worker: 1 record');
  await expect(outcome).toContainText('Impronta piano');
  // The plan offers no button, so from here it can be read but not carried out.
  await expect(outcome.getByRole('button')).toHaveCount(0);
});

test('interest in a plan whose reply was lost is saved once', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: '/Premium' });
  await loseReply(page, 'register_premium_interest');
  const sent = recordCalls(page, 'register_premium_interest');
  await page.getByRole('button', { name: 'Salva interesse' }).first().click();
  await press(page, 'Riprova salvataggio');
  await expect(page.getByText('Interesse salvato. Nessun acquisto effettuato.')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Interesse registrato' })).toBeDisabled();
  // Says two things at once: there were exactly two calls, and they were equal.
  expect(sent).toEqual([sent[0], sent[0]]);
  // Two calls have left a single row.
  expect(world.backend.db.all('SELECT plan_id FROM premium_interest')).toHaveLength(1);
});
