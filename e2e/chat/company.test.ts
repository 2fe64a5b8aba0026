/*
 * Checks what the messages of a company look like to a member who may only read them, whether the
 * role was there from the start or arrives while a conversation is open. Both tests open the
 * company's conversation with Sara and tell two notices apart: read-only, which comes from the
 * role, and removed connection, which comes from the network.
 */
import { expect, press, test } from '../harness/index.ts';
import { field, message, send } from './conversationSteps.ts';

test('a company’s viewer reads its conversations, and is offered nothing that would be refused', async ({
  world,
}) => {
  const page = await world.visit({ as: 'irina', company: 'Ferrero Legno', path: '/Messaggi' });
  await page.getByRole('button', { name: 'Apri conversazione con Sara Conti' }).click();
  const chat = page.getByRole('region', { name: 'Conversazione', exact: true });
  await expect(chat.getByText('Sola lettura')).toBeVisible();
  await expect(message(page, 'Tre metri e venti')).toBeVisible();
  // An absence holds at once on a page that is still loading, so these checks come after the
  // notice and a message have been seen.
  await expect(chat.getByText(/Scollegato|Collegamento rimosso/)).toHaveCount(0);
  await expect(field(page)).toHaveCount(0);
  await expect(chat.getByRole('button', { name: 'Segnala messaggio' })).toHaveCount(0);

  await message(page, 'Tre metri e venti').press('Shift+F10');
  const menu = page.getByRole('dialog', { name: 'Azioni messaggio' });
  // A list of texts must match in number and order, so any further command, such as an answer,
  // would fail here.
  await expect(menu.getByRole('button')).toHaveText(['Copia', 'Info', 'Chiudi']);
  await menu.getByRole('button', { name: 'Chiudi' }).click();
  await press(page, 'Opzioni conversazione');
  await expect(page.getByRole('button', { name: 'Elimina chat' })).toBeDisabled();
  await page.keyboard.press('Escape');

  world.backend.db.run('DELETE FROM network_connection');
  await page.reload();
  // `chat` is looked up afresh on each use, so it also works on the reloaded page.
  await expect(chat.getByText('Collegamento rimosso')).toBeVisible();
});

test('whoever is made a viewer reads so in the open conversation', async ({ world }) => {
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Messaggi' });
  await page.getByRole('button', { name: 'Apri conversazione con Sara Conti' }).click();
  // The field must be open before the role changes, or the page might load as a viewer's from the
  // start.
  await expect(field(page)).toBeEnabled();
  await world.as('giulia').call('manage_company_members', {
    action: 'update_role',
    companyId: world.companyOf('Ferrero Legno').context_id,
    memberId: `member-${world.as('marco').accountId}`,
    role: 'viewer',
  });
  // He still has the field from before, so it is sending that meets the new role.
  await send(page, 'Ve lo preparo per giovedì');
  await expect(page.getByText('Sola lettura')).toBeVisible();
  // A refusal because of the role must not be taken for a lost connection.
  await expect(page.getByText('Collegamento rimosso')).toHaveCount(0);
});
