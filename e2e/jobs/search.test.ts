/*
 * Follows the job search at /Esplora from a query typed in the hub to an application, and the
 * saved searches from creation to archiving. The backend's rows are changed while a result or a
 * form is open, so the page has to notice that what it shows is outdated. Network faults and a
 * hidden page check that results, drafts and commands are neither lost nor carried out twice.
 */
import type { Page } from '@playwright/test';
import {
  expect,
  loseReply,
  navigate,
  openPhoneShell,
  press,
  recordCalls,
  setHidden,
  setOffline,
  test,
} from '../harness/index.ts';

const joiner = 'Falegname per arredi su misura';
/**
 * A string name matches any part of the accessible name, so a card is found by the job's title
 * alone.
 */
const card = (page: Page, name: string) => page.getByRole('article', { name });
/**
 * Some labels, such as "Percorso", are looked up inside this region to keep them apart from the
 * rest of the page.
 */
const panel = (page: Page) => page.getByRole('region', { name: 'Ricerche salvate' });

test('a search from the hub is refined, survives a visit elsewhere, and opens only open jobs', async ({
  world,
}) => {
  // Only the phone's application keeps a screen without reading it again.
  const page = await world.visit({ as: 'sara', path: '/Lavoro', shell: openPhoneShell('android') });
  await page.getByLabel('Cosa cerchi?').fill('falegn');
  await press(page, 'Cerca annunci');
  await card(page, joiner).getByRole('button', { name: 'Dettagli' }).click();
  await expect(page.getByRole('dialog').getByText('Esperienza e competenze')).toBeVisible();
  await press(page, 'Chiudi dettaglio annuncio');

  await press(page, 'Reset');
  // The baker does not match "falegn", so this card shows that the reset has removed the filter.
  await expect(card(page, 'Panettiere per il turno di notte')).toBeVisible();
  await navigate(page, '/Aiuto');
  await expect(card(page, joiner)).toBeHidden();
  // Recording begins once the search is out of sight, so a call here could come only from the
  // return to it.
  const reads = recordCalls(page, 'get_explore_jobs');
  await page.goBack();
  await expect(card(page, 'Panettiere per il turno di notte')).toBeVisible();
  expect(reads).toHaveLength(0);

  world.backend.db.run(`UPDATE job_request SET status = 'cancellata' WHERE title = ?`, joiner);
  // The kept list still offers the cancelled job. Opening it leads to an offer to refresh, after
  // which the card is gone.
  await card(page, joiner).getByRole('button', { name: 'Dettagli' }).click();
  await press(page, 'Aggiorna ricerca');
  await expect(card(page, 'Panettiere per il turno di notte')).toBeVisible();
  await expect(card(page, joiner)).toHaveCount(0);
});

test('offline, the last results stay, read-only', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: '/Esplora' });
  await expect(card(page, 'Aiuto montatore per lo stand in fiera')).toBeVisible();
  // Results and saved searches must both have arrived before the network goes, or there would be
  // no full copy to fall back on.
  await expect(panel(page).getByText('Primo impiego')).toBeVisible();
  await setOffline(page);
  await press(page, 'Aggiorna annunci');
  await expect(page.getByText('La copia salvata resta in sola lettura.')).toBeVisible();
  await expect(page.getByText('Aiuto montatore per lo stand in fiera')).toBeVisible();
  // Read-only means that the titles stay but no job can be opened from them.
  await expect(page.getByRole('button', { name: 'Dettagli' })).toHaveCount(0);
  await setOffline(page, false);
  // The cards come back with the network, without another press on refresh.
  await expect(card(page, 'Aiuto montatore per lo stand in fiera')).toBeVisible();
});

test('a search is saved once, edited through a conflict, applied and archived', async ({
  world,
}) => {
  const { db } = world.backend;
  const page = await world.visit({ as: 'irina', path: '/Esplora' });
  await press(page, 'Salva i filtri correnti');
  // Sent without a name on purpose: the form must refuse it and stay open for the fields below.
  await press(page, 'Salva ricerca');
  await expect(page.getByText('Verifica nome e filtri della ricerca.')).toBeVisible();
  // The trailing space must not be stored, because the queries below look for exactly 'Legno'.
  await page.getByLabel('Nome ricerca').fill('Legno ');
  await panel(page).getByLabel('Percorso').first().selectOption('career');
  await page.getByLabel('Ricevi avvisi nell’app').check();
  await loseReply(page, 'manage_saved_searches');
  await press(page, 'Salva ricerca');
  // Repeats the command whose reply was lost. Had it saved a second search, the query at the end
  // of this part would return two rows.
  await press(page, 'Riprova lo stesso comando');

  await press(page, 'Modifica ricerca Legno');
  await expect(page.getByLabel('Ricevi avvisi nell’app')).toBeChecked();
  await page.getByLabel('Parole chiave').fill('falegname');
  // The form is open with the old state while the row and the inventory's revision change, so the
  // next save meets a conflict. The e-mail flag serves as a marker: seeing it checked proves that
  // the backend's state was taken over.
  db.run(`UPDATE job_saved_search SET notify_email = 1 WHERE name = 'Legno'`);
  db.run('UPDATE job_search_inventory SET revision = revision + 1');
  await press(page, 'Salva ricerca');
  await expect(page.getByText('La ricerca è cambiata.')).toBeVisible();
  await press(page, 'Usa lo stato ricaricato');
  await expect(page.getByLabel('Ricevi avvisi via email')).toBeChecked();
  await press(page, 'Salva ricerca');
  // "falegname" was typed before the conflict and not again, so the draft's keywords have outlived
  // the reload.
  await expect(panel(page).getByText('Carriera · falegname')).toBeVisible();

  await press(page, 'Applica ricerca Legno');
  await expect(card(page, joiner)).toBeVisible();
  await expect(page.getByLabel('Cosa cerchi?')).toHaveValue('falegname');
  await press(page, 'Archivia ricerca Legno');
  await press(page, 'Conferma archiviazione');
  await expect(page.getByText('Nessuna ricerca salvata.')).toBeVisible();
  // Archiving keeps the row and changes its status. A single row also confirms that the search was
  // created once.
  expect(db.all(`SELECT status FROM job_saved_search WHERE name = 'Legno'`)).toEqual([
    { status: 'archived' },
  ]);

  // Another member of a company can archive a search that is being edited.
  const setStatus = (status: string) => {
    db.run(`UPDATE job_saved_search SET status = ? WHERE name = 'Legno'`, status);
    db.run('UPDATE job_search_inventory SET revision = revision + 1');
  };
  setStatus('active');
  await press(page, 'Ricarica ricerche');
  await press(page, 'Modifica ricerca Legno');
  // The edit form is open at this point, so the save arrives for a search that is archived
  // already.
  setStatus('archived');
  await press(page, 'Salva ricerca');
  await expect(page.getByText('le modifiche non sono state salvate.')).toBeVisible();
});

test('who applies to a job that was found sees it counted in the hub', { tag: '@sparing' }, async ({
  world,
}) => {
  const page = await world.visit({ as: 'irina', path: '/Esplora' });
  await card(page, 'Camerieri per un ricevimento')
    .getByRole('button', { name: 'Dettagli' })
    .click();
  await page.getByLabel('Messaggio facoltativo').fill('Ci sono.');
  // Hiding the page and showing it again must not clear the message typed into the form.
  await setHidden(page);
  await setHidden(page, false);
  await expect(page.getByLabel('Messaggio facoltativo')).toHaveValue('Ci sono.');
  await press(page, 'Invia candidatura');
  await press(page, 'Apri candidatura');
  await expect(page).toHaveURL(/\/Candidature\?application_id=/);
  await navigate(page, '/Lavoro');
  const counter = page.getByRole('button', { name: 'Apri candidature' }).locator('..');
  // The first digit may not be zero, so the new application must have been counted.
  await expect(counter).toHaveText(/^Candidature[1-9]/);
});
