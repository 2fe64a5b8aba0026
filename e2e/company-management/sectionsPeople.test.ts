/*
 * Takes people through joining, changing, losing and leaving a company's team, and a company
 * through the approval of its verification. The browser belongs to one person, and what others do
 * meanwhile goes through `world.as(...).call`, so the open page has to follow changes it did not
 * make. The steps build on each other: a member must be on the team before a role can change or a
 * removal can be undone.
 */
import { actAs, expect, failCall, loseReply, navigate, press, test } from '../harness/index.ts';
import { chooseInMenu, manage, openSection } from './sectionsSteps.ts';

test('Giulia adds Sara to the team, changes her role, removes her and brings her back', async ({
  world,
}) => {
  const page = await manage(world, 'giulia');
  const { sheet, button } = await openSection(page, 'Team', 'Team azienda');
  // Only a call whose content includes "search_users" fails, and only once. Other uses of the same
  // procedure still work, and 'Riprova' can succeed without a repair.
  await failCall(page, 'manage_company_members', { only: '"search_users"', times: 1 });
  await sheet.getByLabel('Cerca membri').fill('@sarac');
  await button('Riprova').click();
  await sheet.getByRole('button', { name: /Sara Conti/ }).click();
  await button('Aggiungi al team').click();
  const sara = sheet.getByRole('listitem', { name: 'Sara Conti' });
  async function choose(entry: string): Promise<void> {
    await sara.getByRole('button', { name: 'Gestisci membro' }).click();
    await chooseInMenu(page, entry);
  }
  // No role was chosen when she was added, so 'Selezione' is what a new member starts with.
  await expect(sara).toContainText('Selezione');
  await choose('Amministratore');
  await expect(sara).toContainText('Amministratore');
  await choose('Rimuovi dal team');
  const question = page.getByRole('alertdialog', { name: 'Rimuovere Sara Conti dal team?' });
  await question.getByRole('button', { name: 'Annulla' }).click();
  await expect(sara).toContainText('Attivo');
  await choose('Rimuovi dal team');
  await press(page, 'Rimuovi');
  await expect(sara).toBeHidden();
  // Removed members are out of the list until this is pressed. Only then can `choose` find her
  // menu again.
  await button('Mostra membri rimossi').click();
  await choose('Riattiva membro');
  await expect(sara).toContainText('Attivo');
});

test('who is taken off a team is told so, but not who leaves it themselves', async ({ world }) => {
  const { accountId: userId } = world.as('sara');
  const { context_id: companyId } = world.companyOf('Ferrero Legno');
  const change = (command: object) =>
    world.as('giulia').call('manage_company_members', { companyId, ...command });
  // Sara joins as an administrator because she is to remove Marco herself further down.
  await change({ action: 'add', userId, role: 'admin' });
  const page = await manage(world, 'sara');
  // The menu entry is the same for everybody, but the confirming button is not: 'Rimuovi' for a
  // colleague, 'Esci dal team' for oneself.
  async function remove(name: string, answer = 'Rimuovi'): Promise<void> {
    const { sheet } = await openSection(page, 'Team', 'Team azienda');
    const member = sheet.getByRole('listitem', { name });
    await member.getByRole('button', { name: 'Gestisci membro' }).click();
    await chooseInMenu(page, 'Rimuovi dal team');
    await press(page, answer);
    await expect(member).toBeHidden();
  }
  const told = page.getByText('Non puoi più agire per Ferrero Legno');
  await remove('Marco Bellandi');
  // Giulia removes Sara while Sara's page is open, so the message must appear there without any
  // press of hers.
  await change({ action: 'remove', memberId: `member-${userId}` });
  await expect(told).toBeVisible();

  await change({ action: 'reactivate', memberId: `member-${userId}` });
  // Losing the team also ended her acting for the company. After the reactivation she starts from
  // Home and chooses it again.
  await page.goto('/Home');
  await actAs(page, 'Ferrero Legno');
  await navigate(page, '/GestioneAzienda');
  // Even with the reply to her own removal lost, the page must recognise that she has left, go to
  // her profile and not tell her that she was removed.
  await loseReply(page, 'manage_company_members', { only: '"remove"' });
  await remove('Sara Conti', 'Esci dal team');
  await page.waitForURL('**/ProfiloLavoratore');
  await expect(told).toHaveCount(0);

  // Whoever only reads may leave as well.
  await change({ action: 'add', userId, role: 'viewer' });
  await page.goto('/Home');
  await actAs(page, 'Ferrero Legno');
  await navigate(page, '/GestioneAzienda');
  const { button } = await openSection(page, 'Team', 'Team azienda');
  // For a viewer, leaving is a button of the section itself, not an entry in a member's menu. The
  // question repeats its name, so the next press is sought within the dialog.
  await button('Esci dal team').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Esci dal team' }).click();
  await page.waitForURL('**/ProfiloLavoratore');
  await expect(told).toHaveCount(0);
});

test('Nadia corrects her verification, and the approval gives the badge', async ({ world }) => {
  const page = await manage(world, 'nadia', 'Vigne di Sanluri');
  const { sheet, button } = await openSection(page, 'Verifica', 'Verifica azienda');
  await expect(sheet.getByText('visura camerale')).toBeVisible();
  // The same name serves twice: this press opens the form, and the later ones send it.
  await button('Aggiorna e reinvia').click();
  await sheet.getByLabel('PEC').fill('vigne@pec');
  await button('Aggiorna e reinvia').click();
  await expect(sheet.getByText('PEC non valida')).toBeVisible();
  await sheet.getByLabel('PEC').fill('vigne@pec.example');
  await button('Aggiorna e reinvia').click();
  await expect(sheet.getByText('Richiesta inviata')).toBeVisible();

  const review = (sent: object) =>
    world
      .as('admin')
      .call<{ requests: Record<string, string>[] }>('manage_company_verification', sent);
  const { requests } = await review({ action: 'list_pending' });
  const { id, updated_date } = requests.find(({ pec }) => pec === 'vigne@pec.example')!;
  // The request is found by its corrected address, and the date read with it is sent back along
  // with the approval. Nadia's sheet then changes without being opened again.
  await review({ action: 'approve', requestId: id, expected_updated_date: updated_date });
  await expect(sheet.getByText('Azienda verificata')).toBeVisible();
});
