/*
 * Reads down the feed to an author who can be asked to connect, or to a group of proposed
 * profiles. In the first test the page sends the request, the test accepts it for whoever was
 * asked, and the page has to offer a message without a reload.
 */
import { expect, test } from '../harness/index.ts';
import { readOnTo } from './steps.ts';

test('asks an author to connect, and sees at once when they accept', async ({ world }) => {
  const page = await world.visit({ as: 'sara' });
  const connect = page.getByRole('button', { name: 'Collegati all’autore' }).first();
  await readOnTo(page, connect);
  // The id is kept because the button changes once it is pressed, and the locator would then find
  // another author's card.
  const id = await page.getByRole('article').filter({ has: connect }).getAttribute('id');
  const command = page.locator(`#${id} .ql-post-shortcuts button`).last();
  await expect(command).toBeEnabled();
  await command.press('Enter');
  await page.getByRole('button', { name: 'Richiesta di collegamento inviata' }).waitFor();

  const { backend } = world;
  // The newest pending request is the one just sent from the page.
  const request = backend.db.get<{ id: string; asked_type: string; asked_id: string }>(
    `SELECT * FROM network_connection WHERE status = 'pending' ORDER BY created_at DESC`,
  )!;
  // The author may be a worker or a company. For a company the account of its owner is looked up,
  // as somebody has to accept on its behalf.
  const { email, authority } = backend.db.get<{ email: string; authority: string }>(
    `SELECT email, authority FROM auth_account JOIN
       (SELECT id, account_id, authority FROM worker
        UNION ALL SELECT company_id, account_id, authority FROM company_member WHERE role = 'owner')
       party ON party.account_id = auth_account.id WHERE party.id = ?`,
    request.asked_id,
  )!;
  // The part of the address before the @ serves as the login.
  await world.as(email.split('@')[0]!).call('manage_network_command', {
    context_type: request.asked_type,
    context_id: request.asked_id,
    action: 'accept',
    connection_id: request.id,
    expected_revision: 1,
    expected_write_version: authority,
    mutation_id: crypto.randomUUID(),
  });
  await page
    .locator(`#${id}`)
    .getByRole('button', { name: /messaggio/i })
    .click();
  await expect(page.getByRole('button', { name: 'Torna alle conversazioni' })).toBeVisible();
});

test('proposes people between the posts', async ({ world }) => {
  const page = await world.visit({ as: 'marco' });
  const people = page.getByRole('region', { name: 'Profili da scoprire' });
  await readOnTo(page, people);
  await people.getByRole('button').first().click();
  // The first proposal may be of either kind, so both profile pages will do.
  await expect(page).toHaveURL(/Profilo(Lavoratore|Azienda)\?/);
});
