/*
 * Walks through deleting an account when the sign-in is too old, in a phone shell and in a
 * browser, and when the network is missing. Sessions are aged directly in the backend, so the page
 * finds out only when its next request is refused. The flow has to survive the new sign-in, a
 * reload and an offline spell, and can still be cancelled before the removal.
 */
import {
  expect,
  openPhoneShell,
  type Page,
  press,
  setOffline,
  test,
  type World,
} from '../harness/index.ts';
import { type } from './steps.ts';

const email = 'marco@example.com';

/** More than an hour ago: too long for what nobody can undo. */
const ageSignIns = ({ backend }: World) =>
  backend.db.run('UPDATE auth_session SET created_at = ?', backend.clock.after(-2 * 3_600_000));

async function signInAgain(page: Page) {
  await page.getByText('serve un accesso recente').waitFor();
  await press(page, 'Ripeti l’accesso');
  // Either the notice or the email field may come first, and both may be there; taking the first
  // match avoids Playwright's error for several matches.
  await page
    .getByText('Accedi di nuovo per riprendere')
    .or(page.getByLabel('Email'))
    .first()
    .waitFor();
  await type(page, 'Email', email);
  await page.getByLabel('Password', { exact: true }).fill('quillorant-demo');
  await press(page, 'Accedi');
}

for (const device of ['phone', 'browser']) {
  test(`whoever signed in long ago is led through the sign-in to the end of their account (${device})`, async ({
    world,
  }) => {
    const shell = device === 'phone' ? openPhoneShell('ios') : undefined;
    const path = '/Impostazioni?group=data';
    const page = await world.visit({ as: 'marco', path, ...(shell && { shell }) });
    // Every session in the backend now dates from two hours ago, including this one.
    ageSignIns(world);
    await press(page, 'Verifica prima di eliminare');
    await signInAgain(page);
    await press(page, 'Verifica prima di eliminare');

    await type(page, 'Scrivi ELIMINA', 'ELIMINA');
    // The sign-in just made created a fresh session, so it has to be aged again for the final step
    // to be refused too.
    ageSignIns(world);
    await page.getByRole('button', { name: 'Elimina definitivamente account' }).click();
    await page.getByRole('heading', { name: 'Verifica della conferma' }).waitFor();
    // Until the sign-in is repeated, neither continuing nor checking is offered, as both buttons
    // would stand beside a demand they cannot meet.
    await expect(page.getByRole('button', { name: 'Continua cancellazione' })).toHaveCount(0);
    await expect(page.getByRole('button', { name: 'Verifica stato' })).toHaveCount(0);
    await signInAgain(page);
    await press(page, 'Continua cancellazione');
    await page.getByRole('heading', { name: 'Preparazione completata' }).waitFor();
  });
}

test('whoever deletes their account without a network reads so, and loses nothing of the application', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', path: '/Impostazioni?group=data' });
  // Hidden copies of the notice are left out, so the visibility checks concern only what a person
  // sees.
  const notice = page.getByText('Sei offline.').filter({ visible: true });
  // Its code comes after the page's own.
  await page.getByRole('button', { name: 'Verifica prima di eliminare' }).waitFor();
  await setOffline(page);
  await press(page, 'Verifica prima di eliminare');
  await expect(notice).toBeVisible();
  await setOffline(page, false);
  await expect(notice).toBeHidden();
  await expect(page.getByText('Operazione non confermata.')).toBeHidden();

  await press(page, 'Verifica prima di eliminare');
  await type(page, 'Scrivi ELIMINA', 'ELIMINA');
  await setOffline(page);
  await page.getByRole('button', { name: 'Elimina definitivamente account' }).click();
  await expect(notice).toBeVisible();
  await expect(page.getByLabel('Scrivi ELIMINA')).toHaveValue('ELIMINA');

  // Where a deletion stands in the application's place, also for whoever comes back to it offline.
  await setOffline(page, false);
  // The old sign-in stops the deletion after it has begun, and the reload therefore opens its
  // confirmation screen instead of the settings.
  ageSignIns(world);
  await page.getByRole('button', { name: 'Elimina definitivamente account' }).click();
  await page.getByText('serve un accesso recente').waitFor();
  await page.reload();
  await page.getByRole('heading', { name: 'Verifica della conferma' }).waitFor();
  await setOffline(page);
  await expect(notice).toBeVisible();
  await setOffline(page, false);
  await press(page, 'Annulla prima della rimozione');
  await press(page, 'Torna all’app');
  await expect(page.getByRole('button', { name: 'Verifica prima di eliminare' })).toBeVisible();
});
