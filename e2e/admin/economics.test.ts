/*
 * Drives the administration of pay tables from a typed or pasted draft to the job that uses the
 * approved minimum, and checks who may read the archive. Drafts, corrections and approvals are
 * sent as commands. When the outcome of one is unknown, the page keeps it so that the same command
 * can be repeated; when it is refused, the typed text must come back to the table it belongs to.
 * The tests lose, drop or refuse single calls to reach these states, and leave the page in between
 * to show that nothing typed is lost.
 */
import type { Page } from '@playwright/test';
import {
  dropCall,
  expect,
  failCall,
  loseReply,
  press,
  recordCalls,
  scrollTop,
  setHidden,
  test,
} from '../harness/index.ts';
import {
  chooseContract,
  chooseLevel,
  describeCareerJob,
  field,
  openJob,
} from '../job-publication/steps.ts';

const path = '/AdminCnelImport';
const editor = (page: Page) => page.getByLabel('Livelli JSON');
const corrections = (page: Page) => page.getByLabel('Correzioni ai livelli');
const preview = (page: Page) => page.getByRole('region', { name: 'Anteprima' });
const openTables = (page: Page) => page.getByRole('tab', { name: 'Tabelle economiche' }).click();
/**
 * The document address is built on the page's own origin, wherever the tests are served.
 */
const documentOf = (page: Page) => new URL('/ccnl-documents/DM07.pdf', page.url()).href;
const headCook = (minimum_monthly_gross: number) => [
  { level_code: '3', level_name: 'Capo cuoco', minimum_monthly_gross, valid_from: '2020-01-01' },
];

test('a pay table is drafted, corrected, approved and used for a job', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  await openTables(page);
  await page.getByLabel('Chiave del contratto').fill('demo:DM07');
  // An address on another host is refused, and the rest of the form stays filled, so only this
  // field is corrected before the second try.
  await page.getByLabel('URL del PDF ufficiale').fill('https://altrove.example/ccnl.pdf');
  await editor(page).fill(JSON.stringify(headCook(1675.4)));
  await press(page, 'Crea bozza');
  await expect(page.getByText('Controlla i dati inseriti.')).toBeInViewport();
  await page.getByLabel('URL del PDF ufficiale').fill(documentOf(page));
  await press(page, 'Crea bozza');
  await expect(preview(page).getByRole('cell', { name: '1675.4' })).toBeVisible();
  const link = page.getByRole('link', { name: 'Apri documento ufficiale' });
  const pdf = await page.request.get((await link.getAttribute('href'))!);
  expect(pdf.headers()['content-type']).toBe('application/pdf');

  async function review() {
    await page.getByLabel('Note di revisione').fill('Confrontata con il documento');
    await page.getByLabel('Ho letto il documento').check();
    await page.getByLabel('Scrivi APPROVA').fill('APPROVA');
  }
  // Once the draft exists, the editor for new tables is empty again; changes to the draft go into
  // the separate corrections field.
  await expect(editor(page)).toHaveValue('[]');
  await review();
  await corrections(page).fill(JSON.stringify(headCook(1765.4)));
  // The review is complete, but the corrected 1765.4 is not saved while the draft still holds
  // 1675.4; approval has to wait, or it would cover figures other than those on screen.
  await expect(page.getByRole('button', { name: 'Approva livelli verificati' })).toBeDisabled();
  await press(page, 'Torna al catalogo');
  await press(page, 'Continua a modificare');

  // Another table has corrections of its own, also when those of the first one come back.
  await dropCall(page, 'cnel-economics', { only: '"save"', times: 1 });
  await press(page, 'Salva correzioni');
  await expect(page.getByText('Il comando originale è conservato.')).toBeVisible();
  await press(page, 'demo:DM06 · pending_review');
  await expect(corrections(page)).not.toHaveValue(/Capo cuoco/);
  // The refusal arrives while DM06 is open, so the returned DM07 corrections must not land in the
  // field on screen.
  await failCall(page, 'cnel-economics', { only: '"save"', times: 1, status: 400 });
  await press(page, 'Riprova lo stesso comando');
  await expect(page.getByRole('alert')).toContainText('Operazione rifiutata.');
  await expect(corrections(page)).not.toHaveValue(/Capo cuoco/);
  await press(page, 'Aggiorna elenco');
  const drafts = page.getByRole('button', { name: 'demo:DM07 · pending_review' });
  await expect(drafts).toHaveCount(2);
  await drafts.first().click();
  // The refused corrections were kept for their own table and appear when it is opened again.
  await expect(corrections(page)).toHaveValue(/1765.4/);
  await press(page, 'Salva correzioni');
  await expect(preview(page).getByRole('cell', { name: '1765.4' })).toBeVisible();
  await expect(page.getByLabel('Note di revisione')).toHaveValue('Confrontata con il documento');
  // Saving changes the figures, so the notes stay but the statement that the document was read has
  // to be made anew.
  await expect(page.getByLabel('Ho letto il documento')).not.toBeChecked();
  await review();
  await loseReply(page, 'cnel-economics');
  await press(page, 'Approva livelli verificati');
  await expect(page.getByText('Il comando originale è conservato.')).toBeInViewport();
  await press(page, 'Torna al catalogo');
  // The unanswered approval outlives leaving the tables, and repeating it shows the batch as
  // approved.
  await openTables(page);
  await press(page, 'Riprova lo stesso comando');
  await expect(preview(page)).toContainText('Stato: approved');

  const davide = await world.visit({
    as: 'davide',
    company: 'Forno Vesuvio',
    path: '/NuovaRichiesta',
  });
  await describeCareerJob(davide, 'Capo cuoco');
  await press(davide, 'Continua');
  await chooseContract(davide, 'full_time', '40');
  await chooseLevel(davide, 'DM07 · Turismo e pubblici esercizi', 1);
  // The approved minimum of 1765.4 reaches the job form, written with a decimal comma.
  await expect(field(davide, 'compensation_min')).toHaveValue('1765,4');
  await press(davide, 'Continua');
  await press(davide, 'Pubblica annuncio');
  await openJob(davide, 'Capo cuoco');
  await expect(davide.getByRole('dialog')).toContainText('CNEL DM07 · Livello 3');
});

test('levels are typed with the document in another window, and no way out drops them', async ({
  world,
}) => {
  const page = await world.visit({ as: 'admin', path });
  await openTables(page);
  await press(page, 'Torna al catalogo');
  await page.getByText('Contratti di solidarietà', { exact: true }).scrollIntoViewIfNeeded();
  await openTables(page);
  await expect(page.getByRole('heading', { level: 1 })).toBeInViewport();

  // This is not valid JSON, so it can only come back if the raw text is kept and not a parsed
  // value.
  await editor(page).fill('[{');
  const before = await scrollTop(page);
  // At the very top, an unchanged position would prove nothing about restoring it.
  expect(before).toBeGreaterThan(0);
  await setHidden(page);
  await expect(page.getByText('Revisione in pausa.')).toBeVisible();
  await expect(editor(page)).toBeHidden();
  await setHidden(page, false);
  await expect(editor(page)).toBeFocused();
  await expect(editor(page)).toHaveValue('[{');
  expect(await scrollTop(page)).toBe(before);

  // The same refusal twice: the second is brought into sight too.
  for (let time = 0; time < 2; time += 1) {
    // Scrolling to the button first moves the earlier message away, so the check shows that it was
    // brought back.
    await page.getByRole('button', { name: 'Crea bozza', exact: true }).scrollIntoViewIfNeeded();
    await press(page, 'Crea bozza');
    await expect(page.getByText('Operazione non completata.')).toBeInViewport();
  }
  await page.getByRole('link', { name: 'Home' }).click();
  await press(page, 'Continua a modificare');
  await expect(editor(page)).toHaveValue('[{');

  // A command that may have arrived carries them, until it is refused.
  await editor(page).fill(JSON.stringify(headCook(1765.4)));
  await page.getByLabel('Chiave del contratto').fill('demo:DM07');
  await page.getByLabel('URL del PDF ufficiale').fill(documentOf(page));
  const once = { only: '"create"', times: 1 };
  await dropCall(page, 'cnel-economics', once);
  await press(page, 'Crea bozza');
  await expect(page.getByText('Il comando originale è conservato.')).toBeVisible();
  await press(page, 'Torna al catalogo');
  await openTables(page);
  // The repeated command is refused for good, so its levels return to the editor to be corrected.
  await failCall(page, 'cnel-economics', { ...once, status: 400 });
  await press(page, 'Riprova lo stesso comando');
  await expect(page.getByRole('alert')).toContainText('Operazione rifiutata.');
  await expect(editor(page)).toHaveValue(/Capo cuoco/);
});

test('a pasted command makes one draft, however often it is imported', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  await openTables(page);
  const command = {
    action: 'create',
    command_id: crypto.randomUUID(),
    agreement_catalog_key: 'demo:DM07',
    source_url: documentOf(page),
    levels: headCook(1765.4),
  };
  const box = page.getByLabel('Payload create preparato');
  async function paste(payload: object) {
    await box.fill(JSON.stringify(payload));
    await press(page, 'Verifica payload preparato');
  }
  // The id is not a UUID, and the check refuses the payload before a draft can be made from it.
  await paste({ ...command, command_id: 'uno' });
  await expect(page.getByText('Payload non valido.')).toBeVisible();
  // Both rounds send the same command id and both are accepted, which empties the box each time.
  for (let time = 0; time < 2; time += 1) {
    await paste(command);
    await press(page, 'Crea bozza dal payload preparato');
    await expect(box).toHaveValue('');
  }
  // A second draft from the repeated import would make this five.
  expect(world.backend.db.all('SELECT id FROM ccnl_batch')).toHaveLength(4);
  // The known id with other content is a conflict, not a repetition, and has to be reported.
  await paste({ ...command, notes: 'Altre note' });
  await press(page, 'Crea bozza dal payload preparato');
  await expect(page.getByRole('alert')).toContainText('Comando già registrato con dati diversi');
});

test('the archive shows its sources to administrators only', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  await expect(page.getByText('Copertura: 2/10 fonti')).toBeVisible();
  await press(page, 'Aggiorna riepilogo');
  await expect(page.getByText('Riepilogo aggiornato')).toBeVisible();
  const repair = await failCall(page, 'get_cnel_catalog_admin_status');
  await press(page, 'Aggiorna riepilogo');
  await expect(page.getByText('Riepilogo CNEL non disponibile')).toBeVisible();
  await repair();
  await press(page, 'Riprova');
  await expect(page.getByText('8 record archiviati')).toBeVisible();

  // No page is opened yet, so the recorder is in place before the first load and would catch an
  // early request.
  const sara = await world.visit({ as: 'sara', path: null });
  const sent = recordCalls(sara, 'get_cnel_catalog_admin_status');
  await sara.goto(page.url());
  await expect(sara.getByText('Accesso amministratore richiesto')).toBeVisible();
  expect(sent).toEqual([]);
});
