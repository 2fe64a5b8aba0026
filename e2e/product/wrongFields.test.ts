/*
 * Browser tests submit forms holding a value that cannot be right, look for the fault at its
 * field, then correct the value and see the form accepted. expectFault carries the check they
 * share: the field takes the focus and its accessible description is the fault. Where calls are
 * recorded, recording starts before the first wrong submission and the list must still be empty
 * once the faults were shown.
 */
import { path as agenda } from '../agenda/steps.ts';
import { manage, openSection } from '../company-management/sectionsSteps.ts';
import { expect, type Page, press, recordCalls, test } from '../harness/index.ts';
import {
  chooseSection,
  openTool,
  ownProfile,
  sheet,
  sheetButton,
} from '../worker-editor/ownProfile.ts';

/* What cannot be right is said at its field, and nothing is sent. */

const expectFault = async (page: Page, label: string, fault: string) => {
  // Without exact, 'Fine' would also match longer labels that contain it. With several jobs
  // listed, last() means the entry just added, as it does in the first test.
  const field = page.getByLabel(label, { exact: true }).last();
  await expect(field).toBeFocused();
  await expect(field).toHaveAccessibleDescription(fault);
};

test('nobody leaves a job before they began it', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  const sent = recordCalls(page, 'update_worker_profile_core');
  await openTool(page, 'Modifica');
  await chooseSection(page, 'Esperienze');
  await sheetButton(page, 'Aggiungi').click();
  const job = sheet(page).getByRole('listitem').last();
  await job.getByLabel('Ruolo').fill('Aiuto cuoca');
  await job.getByLabel('Azienda').fill('Trattoria Rossi');
  await job.getByLabel('Inizio').fill('2021-05');
  await job.getByLabel('Fine').fill('2019-05');
  await sheetButton(page, 'Salva').click();
  await expectFault(page, 'Fine', 'Non può precedere l’inizio');
  expect(sent).toEqual([]);
  // A full, valid month goes in first, so that the Backspace has something to break.
  await job.getByLabel('Fine').fill('2023-05');
  // Who works there still needs no end, not even a whole one.
  await job.getByLabel('Fine').press('Backspace');
  await job.getByLabel('Lavoro attualmente qui').click();
  await sheetButton(page, 'Salva').click();
  await expect(page.getByText('Sezione aggiornata')).toBeVisible();
});

test('no event ends before it begins', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: agenda });
  await press(page, 'Nuovo evento');
  await page.getByLabel('Titolo').fill('Rilievo');
  // The list shows the present month.
  const day = `${new Date().toISOString().slice(0, 8)}15`;
  // The first eight characters of the ISO date are year, month and a hyphen; the added 15 is a day
  // that every month has.
  await page.getByLabel('Inizio UTC').fill(`${day}T10:00`);
  await page.getByLabel('Fine UTC').fill(`${day}T09:00`);
  await press(page, 'Salva evento');
  await expectFault(page, 'Fine UTC', 'Deve seguire l’inizio');
  await page.getByLabel('Fine UTC').fill(`${day}T11:00`);
  await press(page, 'Salva evento');
  await expect(page.getByRole('listitem').filter({ hasText: 'Rilievo' })).toBeVisible();
});

test('a verification names its country, and its VAT number has eleven digits', async ({
  world,
}) => {
  const page = await manage(world, 'nadia', 'Vigne di Sanluri');
  const { sheet, button } = await openSection(page, 'Verifica', 'Verifica azienda');
  await button('Aggiorna e reinvia').click();
  const sent = recordCalls(page, 'manage_company_verification');
  await sheet.getByLabel('Partita IVA').fill('12345');
  await sheet.getByLabel('Paese').fill('Svizzera');
  await button('Aggiorna e reinvia').click();
  await expect(sheet.getByLabel('Paese')).toHaveValue('Svizzera');
  // Both fields are wrong at this point, and the country is named first; the number's fault
  // appears once the country is put right.
  await expectFault(page, 'Paese', 'Scrivi la sigla, per esempio IT o CH');
  await sheet.getByLabel('Paese').fill('it');
  await button('Aggiorna e reinvia').click();
  await expectFault(page, 'Partita IVA', 'La partita IVA ha 11 cifre');
  expect(sent).toEqual([]);
  // Without the prefix and the spaces this leaves 4 + 4 + 3 = 11 digits, so it is accepted as
  // typed.
  await sheet.getByLabel('Partita IVA').fill('IT 0000 0000 398');
  await button('Aggiorna e reinvia').click();
  await expect(sheet.getByText('Richiesta inviata')).toBeVisible();
});
