/*
 * Tests what a visitor can do on a worker's profile: connect, write, share, follow and propose.
 * What is offered depends on who looks, so the tests vary the viewer, the company acted for and
 * the relation between the two. The relation is read from the name of the button, which goes from
 * Collegati through In attesa to Collegato.
 */
import {
  expect,
  loseReply,
  navigate,
  openPhoneShell,
  press,
  recordCalls,
  test,
} from '../harness/index.ts';
import { changeConnection } from '../network/steps.ts';
import { action, idOf, profileOf } from './visit.ts';

test('connects, sees what connections see, writes, and takes it back', async ({ world }) => {
  const page = await world.visit({ as: 'luca', path: profileOf(world, 'elena') });
  const offers = page.getByRole('region', { name: 'Collaborazioni' });
  await expect(action(page, 'Messaggio')).toBeDisabled();
  await expect(offers).toHaveCount(0);
  // A click would wait for it, a key does not.
  await expect(action(page, 'Collegati')).toBeEnabled();
  await action(page, 'Collegati').press('Enter');
  // The button has changed its name under the focus, and the focus must not be lost with the old
  // one.
  await expect(action(page, 'In attesa')).toBeFocused();

  // Elena accepts on the server while Luca's page stays open. The offers, shown to connections
  // only, have to appear without a reload.
  await changeConnection(world, 'accept', 'elena', 'luca');
  await expect(offers).toContainText('Tempo indeterminato');
  await action(page, 'Messaggio').click();
  await expect(page).toHaveURL(/Messaggi\?conversationId=/);

  await page.goBack();
  await action(page, 'Collegato').click();
  await press(page, 'Rimuovi collegamento');
  await expect(action(page, 'Collegati')).toBeEnabled();
  await expect(offers).toHaveCount(0);
});

test('an answer whose reply was lost is looked up, not sent again', async ({ world }) => {
  const path = profileOf(world, 'davide');
  // Without sockets the page cannot hear by itself that the connection stands, so the outcome
  // stays open until somebody asks for it.
  const page = await world.visit({ as: 'giulia', path, blockSockets: true });
  const sent = recordCalls(page, 'manage_network_command');
  await loseReply(page, 'manage_network_command');
  await action(page, 'Rispondi').click();
  await expect(page.getByRole('dialog')).toContainText('Davide Esposito desidera collegarsi');
  await press(page, 'Accetta');
  await expect(page.getByText('Esito da verificare.')).toBeVisible();
  await press(page, 'Verifica collegamento');
  await expect(action(page, 'Collegato')).toBeEnabled();
  await expect(page.getByText('Esito da verificare.')).toHaveCount(0);
  // The lost reply belonged to a command that had arrived. Looking it up is enough, and a second
  // command would show here.
  expect(sent).toHaveLength(1);
});

test('a company’s viewer can only share', async ({ world }) => {
  // The browser lets a page read the clipboard only with permission, and the test reads it to
  // compare the copied link.
  const device = { permissions: ['clipboard-read', 'clipboard-write'] };
  const path = profileOf(world, 'luca');
  const page = await world.visit({ as: 'irina', company: 'Ferrero Legno', path, device });
  await action(page, 'Condividi').click();
  await expect(page.getByText('Link del profilo copiato.')).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(page.url());
  await expect(action(page, 'Collegati')).toBeDisabled();
  await expect(page.getByTitle(/^(Nel )?Radar$/)).toBeDisabled();

  await navigate(page, profileOf(world, 'sara'));
  // Awaited first, as the missing buttons on the next line would also be missing from a page still
  // loading.
  await expect(page.getByText('Disponibile per lavori Flash', { exact: true })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Proponi|^Collaborazione$/ })).toHaveCount(0);
});

test('a recruiter may propose a job and a test', async ({ world }) => {
  const path = profileOf(world, 'sara');
  // The company is the same as in the test before, but the person is another. What may be proposed
  // hangs on the person's part in the company, not on the company alone.
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path });
  await expect(page.getByRole('button', { name: 'Proponi una prova' })).toBeVisible();
  await press(page, 'Proponi Flash');
  await expect(page.getByRole('dialog', { name: /Sara Conti/ })).toContainText('Aiuto montatore');
});

test('on a phone the profile goes to the share sheet', async ({ world }) => {
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'luca', path: profileOf(world, 'sara'), shell });
  await action(page, 'Condividi').click();
  // Polled, because the call to the phone may come some time after the click.
  await expect
    .poll(() => shell.callsOf('Share.share'))
    .toMatchObject([{ title: 'Sara Conti', dialogTitle: 'Condividi profilo' }]);
});

test('follows in the Radar, and a press on an outdated button does not undo it', async ({
  world,
}) => {
  const path = profileOf(world, 'sara');
  const page = await world.visit({ as: 'tommaso', path, blockSockets: true });
  await action(page, 'Radar').click();
  await action(page, 'Nel Radar').click();
  await expect(action(page, 'Radar')).toBeEnabled();

  const { acting, call } = world.as('tommaso');
  // Tommaso now follows from elsewhere, and with sockets blocked his page still says Radar.
  // Pressing it means to follow. A plain switch would turn the existing follow off, so the page
  // has to end at Nel Radar.
  await call('manage_follow_radar', {
    action: 'add',
    follower_context_type: acting.context_type,
    follower_context_id: acting.context_id,
    target_context_type: 'worker',
    target_context_id: idOf(world, 'sara'),
  });
  await action(page, 'Radar').click();
  await expect(action(page, 'Nel Radar')).toBeEnabled();
});
