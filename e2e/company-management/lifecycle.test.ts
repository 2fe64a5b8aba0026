/*
 * Takes a company through pause, closing and a change of owner, mostly with the pages of two
 * people open together. One page acts and the other shows whether the change reached it, while the
 * database gives the revision that counts the changes. Proposing and accepting a transfer are
 * separate steps by different people, so the proposal has to stand before the other side opens its
 * page.
 */
import { expect, loseReply, navigate, press, test, waitForApplication } from '../harness/index.ts';
import { chooseInMenu, manage, openFounder, openSection } from './sectionsSteps.ts';

const path = '/Impostazioni?group=company';

test('a closing whose reply was lost is reconciled, and happens once', async ({ world }) => {
  const marco = await manage(world, 'marco');
  await expect(marco.getByRole('article', { name: 'Editor azienda' })).toBeVisible();
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path });
  // Reads the row afresh at each call, so the same function serves before and after the closing.
  const revision = () =>
    world.backend.db.get<{ revision: number }>(
      "SELECT * FROM company WHERE name = 'Ferrero Legno'",
    )!.revision;

  await press(page, 'Metti in pausa');
  await expect(page.getByRole('heading', { name: 'Ferrero Legno · In pausa' })).toBeVisible();
  await expect(marco.getByText('Azienda in pausa')).toBeVisible();
  // Taken once both pages show the pause, so that the pause's own step is not counted with the
  // closing.
  const before = revision();

  await press(page, 'Chiudi l’azienda');
  const confirm = page.getByRole('button', { name: 'Conferma chiusura dell’azienda' });
  // The trailing space is enough to keep the button disabled: the word has to match exactly.
  await page.getByLabel('Scrivi CHIUDI').fill('CHIUDI ');
  await expect(confirm).toBeDisabled();
  await page.getByLabel('Scrivi CHIUDI').fill('CHIUDI');
  // The closing takes effect but the page does not hear of it, and has to offer a reconciliation
  // instead of a second closing.
  await loseReply(page, 'manage_company_lifecycle');
  await confirm.click();
  await press(page, 'Riconcilia operazione');
  await expect(page.getByRole('heading', { name: 'Ferrero Legno · Chiusa' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Riconcilia operazione' })).toBeHidden();
  // With 4 before, it must be 5 now; a reconciliation that closed the company again would move it
  // further.
  expect(revision()).toBe(before + 1);
  await expect(marco.getByRole('article', { name: 'Editor azienda' })).toBeHidden();
  await expect(page.getByRole('option', { name: 'Ferrero Legno' })).toHaveCount(0);
});

test('Marco accepts the ownership, and Giulia stays as admin', async ({ world }) => {
  const giulia = await world.visit({ as: 'giulia', path });
  await expect(giulia.getByRole('heading', { name: 'Ferrero Legno · Attiva' })).toBeVisible();
  // As a second tab does that pauses the company and goes on.
  world.backend.db.run(
    "UPDATE company SET revision = revision + 1, lifecycle_state = 'paused' WHERE name = 'Ferrero Legno'",
  );
  // The page still believes the company active, so the button is there and the backend refuses the
  // outdated request. 'Riattiva' then appears only if the page has read the pause.
  await press(giulia, 'Metti in pausa');
  await expect(giulia.getByText('Operazione non eseguita')).toBeVisible();
  await press(giulia, 'Riattiva');
  await press(giulia, 'Gestisci azienda');
  await giulia
    .getByLabel('Nuovo proprietario')
    .selectOption({ label: 'Marco Bellandi · Selezione' });
  await press(giulia, 'Proponi trasferimento');
  await expect(giulia.getByText('Trasferimento di Ferrero Legno · In attesa')).toBeVisible();

  const marco = await world.visit({ as: 'marco', path });
  await press(marco, 'Accetta proprietà');
  await expect(marco.getByRole('button', { name: 'Chiudi l’azienda' })).toBeVisible();
  // Giulia's page reads its companies again on request, and the owner's command has to go while
  // the company stays active.
  await press(giulia, 'Aggiorna aziende');
  await expect(giulia.getByRole('button', { name: 'Chiudi l’azienda' })).toBeHidden();
  await expect(giulia.getByRole('heading', { name: 'Ferrero Legno · Attiva' })).toBeVisible();
});

test('a founder without a worker’s profile hands the company over, finds themselves in its team and leaves it', async ({
  world,
}) => {
  const { companyId, call } = await openFounder(world);
  const company = 'Bottega Nova';
  const { accountId: userId } = world.as('marco');
  // Marco has to be in the team before he can be chosen as the new owner; his role shows in the
  // option's label.
  await call('manage_company_members', { companyId, action: 'add', userId, role: 'admin' });
  const founder = await world.visit({ as: 'nuovo', path: null });
  await founder.goto(path);
  await press(founder, 'Gestisci azienda');
  await founder
    .getByLabel('Nuovo proprietario')
    .selectOption({ label: 'Marco Bellandi · Amministratore' });
  await press(founder, 'Proponi trasferimento');
  // Marco also belongs to Ferrero Legno, so the visit names the company that is being handed over.
  const marco = await world.visit({ as: 'marco', company, path });
  await press(marco, 'Accetta proprietà');
  await expect(marco.getByRole('button', { name: 'Chiudi l’azienda' })).toBeVisible();
  await founder.goto('/Notifiche');
  await expect(founder.getByText('Trasferimento accettato')).toBeVisible();

  await founder.goto('/GestioneAzienda');
  const own = await openSection(founder, 'Team', 'Team azienda');
  // After handing over, the founder is an ordinary entry of the team, as administrator, and can
  // therefore leave.
  await expect(own.sheet.getByRole('listitem', { name: 'Tu' })).toContainText('Amministratore');
  await own.button('Esci dal team').click();
  // The confirmation carries the same words as the first button, so it is looked for inside the
  // alert dialog.
  await founder.getByRole('alertdialog').getByRole('button', { name: 'Esci dal team' }).click();
  await founder.getByRole('link', { name: 'Le mie aziende' }).click();

  await marco.goto('/GestioneAzienda');
  const { sheet, button } = await openSection(marco, 'Team', 'Team azienda');
  // Members who left are listed only on request, and the founder is now one of them.
  await button('Mostra membri rimossi').click();
  const member = sheet.getByRole('listitem', { name: 'Membro Quillorant' });
  await member.getByRole('button', { name: 'Gestisci membro' }).click();
  await chooseInMenu(marco, 'Riattiva membro');
  await expect(member).toContainText('Attivo');
  // The founder's list of companies dates from the leaving and has to be read again before the
  // page can be opened.
  await press(founder, 'Aggiorna aziende');
  await waitForApplication(founder);
  await navigate(founder, '/GestioneAzienda');
  await openSection(founder, 'Team', 'Team azienda');
  // A locator searches anew at each use, so the one from before the leaving also finds the sheet
  // just opened.
  await expect(own.sheet.getByRole('listitem', { name: 'Tu' })).toBeVisible();
});
