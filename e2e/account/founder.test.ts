/*
 * Follows one person who never has a worker's profile through founding, closing, recovering and
 * handing over companies, up to the erasure of the account. The steps of the long test build on
 * each other and share one page, so none can run alone or in another order. What other people have
 * to do, such as approving a recovery or accepting a transfer, goes straight to the backend, and
 * the page is then expected to catch up.
 */
import {
  actAs,
  expect,
  navigate,
  type Page,
  press,
  test,
  waitForApplication,
  type World,
} from '../harness/index.ts';
import { openSection } from '../company-management/sectionsSteps.ts';
import { describeSpace, type } from './steps.ts';

const companies = '/Impostazioni?group=company';
const first = 'Officina Bassi';
const second = 'Bassi Verniciature';
const manage = 'manage_company_lifecycle';

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

/**
 * Starts on the form for a new profile and ends inside the application. The alias is typed over
 * whatever the form holds by then.
 */
async function found(page: Page, name: string, alias: string) {
  await describeSpace(page, 'Azienda', name, 'Udine, Friuli-Venezia Giulia');
  await type(page, 'Alias', alias);
  await press(page, 'Continua');
  await press(page, 'Continua');
  await press(page, 'Entra in Vesk');
  await waitForApplication(page);
}

/**
 * Needs the company settings open, with just one company that can be closed, and returns once the
 * page shows it as closed.
 */
async function closeCompany(page: Page, name: string) {
  await press(page, 'Chiudi l’azienda');
  await type(page, 'Scrivi CHIUDI', 'CHIUDI');
  await press(page, 'Conferma chiusura dell’azienda');
  await heading(page, `${name} · Chiusa`).waitFor();
}

/** What an administrator does who has checked the papers. */
async function approveRecovery({ as }: World) {
  const { call } = as('admin');
  // The queue is read for the id of the request. Its first entry is the right one as long as this
  // test has the only recovery waiting.
  const { requests } = await call<{ requests: { id: string }[] }>(manage, {
    action: 'recovery_queue',
  });
  await call(manage, {
    ...{ action: 'review_recovery', operation_id: crypto.randomUUID(), decision: 'approve' },
    ...{ request_id: requests[0]!.id, review_reference: 'Visura camerale verificata oggi' },
  });
}

test('a founder without a worker’s profile gets through the whole life of an account', async ({
  world,
}) => {
  // Triples the time limit, as the steps below form one long journey.
  test.slow();
  const page = await world.visit({ as: 'nuovo' });

  await test.step('founds a company, closes it and founds another', async () => {
    await found(page, first, 'officinabassi');
    await navigate(page, companies);
    await closeCompany(page, first);
    // With the only company closed there is no profile left to act for, and this link is the way
    // to a new one.
    await page.getByRole('link', { name: 'Crea un profilo' }).click();
    await found(page, second, 'bassivernici');
  });

  await test.step('takes the first one back, and acts for either', async () => {
    await navigate(page, companies);
    await page.getByText('Recupera un’azienda chiusa').click();
    await type(page, 'Identificativo o alias azienda', 'officinabassi');
    await type(page, 'Riferimenti per verificare la proprietà', 'Visura camerale a mio nome');
    await press(page, 'Richiedi verifica');
    await page.getByText('Recupero azienda · In attesa').waitFor();
    await approveRecovery(world);
    // The approval happened outside the page, so it has to be asked to look again before the
    // ownership can be accepted.
    await press(page, 'Aggiorna aziende');
    await press(page, 'Accetta proprietà verificata');
    await press(page, 'Riattiva');
    await heading(page, `${first} · Attiva`).waitFor();
    await navigate(page, '/Azienda');
    // Both must be open to the founder now: recovering the first may not cost them the second.
    for (const name of [first, second]) {
      await actAs(page, name);
      await heading(page, name).waitFor();
    }
  });

  await test.step('hands the first one over', async () => {
    const nuovo = world.as('nuovo');
    const marco = world.as('marco');
    // The new owner is chosen among the members of the company, so marco has to join it first. His
    // role is also part of the option's label below.
    await nuovo.call('manage_company_members', {
      ...{ companyId: world.companyOf(first).context_id, action: 'add' },
      ...{ userId: marco.accountId, role: 'admin' },
    });
    await navigate(page, companies);
    const block = page.getByRole('region', { name: 'Gestione delle mie aziende' });
    // Each company has its own button of this name. The last one belongs to the first company
    // here, which the wait for its name in the proposal confirms.
    await block.getByRole('button', { name: 'Gestisci azienda' }).last().click();
    await page
      .getByLabel('Nuovo proprietario')
      .selectOption({ label: 'Marco Bellandi · Amministratore' });
    await press(page, 'Proponi trasferimento');
    await page.getByText(`Trasferimento di ${first} · In attesa`).waitFor();
    const { requests } = await marco.call<{ requests: { id: string }[] }>(manage, {
      action: 'list',
    });
    // The transfer takes effect only with the consent of marco. Until then nuovo is the owner, and
    // the next step needs them to be a mere member who can leave.
    await marco.call(manage, {
      ...{ action: 'respond_transfer', operation_id: crypto.randomUUID() },
      ...{ request_id: requests[0]!.id, accept: true },
    });
  });

  await test.step('leaves it, closes the other one and erases the account', async () => {
    await navigate(page, '/GestioneAzienda');
    await actAs(page, first);
    const { sheet, button } = await openSection(page, 'Team', 'Team azienda');
    await button('Esci dal team').click();
    // The dialog repeats the name of the button that opened it, so the search is limited to the
    // dialog.
    await page.getByRole('alertdialog').getByRole('button', { name: 'Esci dal team' }).click();
    await expect(sheet).toBeHidden();
    // After leaving, the page must turn by itself to the company that remains.
    await heading(page, second).waitFor();
    await navigate(page, companies);
    await closeCompany(page, second);
    // No company is owned any more, so nothing stands in the way of the erasure, which is reached
    // here without any profile.
    await page.getByRole('link', { name: 'Crea un profilo' }).click();
    await page.getByRole('link', { name: 'Elimina account' }).click();
    await press(page, 'Verifica prima di eliminare');
    await type(page, 'Scrivi ELIMINA', 'ELIMINA');
    await page.getByRole('button', { name: 'Elimina definitivamente account' }).click();
    // One press for each of the four stages of an erasure.
    for (let stage = 0; stage < 4; stage += 1) await press(page, 'Continua cancellazione');
    await heading(page, 'Account eliminato').waitFor();
    await press(page, 'Torna all’accesso');
    await heading(page, 'Il lavoro comincia dalle persone').waitFor();
    // The screen could claim success too early, so the backend is asked whether the address is
    // really unknown.
    expect(world.backend.auth.byEmail('nuovo@example.com')).toBeUndefined();
  });
});
