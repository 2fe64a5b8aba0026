/*
 * Follows announcements that already exist, from the list, a notice or the Radar, through
 * confirming, editing, closing and filtering. Some tests first change rows in the journey's own
 * backend, or read them at the end, to check what the page alone cannot show. Where something must
 * have disappeared, a neighbouring element is usually awaited first, since an empty page would
 * pass as well.
 */
import { expect, loseReply, navigate, press, test } from '../harness/index.ts';
import { jobCard, openJob } from './steps.ts';

test('an expired announcement is confirmed once across a lost reply and a reload, then closed', async ({
  world,
}) => {
  const page = await world.visit({ as: 'ahmed', company: 'Sole di Ponente', path: '/Annunci' });
  const expired = page.getByRole('article').filter({ hasText: 'Richiede una verifica' });
  // Read while the card still asks for a check: after the confirmation `expired` no longer finds
  // it, and the later steps go by title.
  const title = (await expired.getAttribute('aria-label'))!;
  await expired.getByRole('button').click();
  await expect(page.getByText('Conferma la disponibilità')).toBeVisible();
  // Has to be in place before the press that sends the confirmation.
  await loseReply(page, 'manage_job_request');
  await press(page, 'Conferma attivo');
  await expect(page.getByText('Esito della conferma incerto.')).toBeInViewport();

  // The reload drops all that the page held in memory, so the unfinished confirmation must come
  // back from what was stored.
  await page.reload();
  await press(page, `Gestisci annuncio: ${title}`);
  await expect(page.getByText('Un invio precedente attende verifica.')).toBeVisible();
  await press(page, 'Riprova la stessa conferma');
  await expect(page.getByText('Disponibilità dell’annuncio confermata.')).toBeInViewport();

  await press(page, `Gestisci annuncio: ${title}`);
  await press(page, 'Chiudi annuncio');
  await press(page, 'Conferma chiusura');
  await expect(page.getByRole('article', { name: title })).toContainText('Chiuso');
  // Revision 3 fits a start at 1 with one step for confirming and one for closing. A repeat
  // carried out as a second confirmation would end higher.
  expect(world.backend.db.all('SELECT revision FROM job_request WHERE title = ?', title)).toEqual([
    { revision: 3 },
  ]);
});

test('the notice that a lasting announcement runs out opens it, and goes once that is confirmed', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Notifiche' });
  const notice = page.getByRole('article').filter({ hasText: 'Annuncio da confermare' });
  // Takes what stands between the quotation marks: `«Falegname»` gives `Falegname`. The dialog is
  // then looked up by that name.
  const title = /«(.+)»/.exec((await notice.textContent())!)![1]!;
  await notice.getByRole('button', { name: 'Apri annuncio' }).click();
  await expect(page.getByRole('dialog', { name: title })).toBeVisible();
  await press(page, 'Conferma attivo');
  await expect(page.getByText('Disponibilità dell’annuncio confermata.')).toBeVisible();
  await navigate(page, '/Notifiche');
  // `toBeHidden` also passes while the list is still empty, so some article has to be on screen
  // first.
  await expect(page.getByRole('article').first()).toBeVisible();
  await expect(notice).toBeHidden();
});

test('an expired announcement that pays less than its level’s minimum returns once it is saved', async ({
  world,
}) => {
  const title = 'Falegname per arredi su misura';
  // Both causes are set at once: a date long past, and a pay of 9000 marked as too low. `json_set`
  // leaves the other details as they are.
  world.backend.db.run(
    `UPDATE job_request SET active_until = '2020-01-01T00:00:00Z', details = json_set(details,
       '$.compensation_min', 9000, '$.ccnl_compliance_status', 'non_compliant') WHERE title = ?`,
    title,
  );
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Annunci' });
  await expect(jobCard(page, title)).toContainText('Richiede una verifica');
  await openJob(page, title);
  await expect(page.getByRole('button', { name: 'Conferma attivo' })).toBeDisabled();
  await expect(page.getByText('Compenso sotto il minimo del livello CCNL.')).toBeVisible();
  await expect(page.getByText('Quando salvi, l’annuncio è confermato.')).toBeVisible();
  // No field is touched on the way through the form: saving alone has to confirm the announcement.
  await press(page, 'Modifica');
  await press(page, 'Continua');
  await press(page, 'Continua');
  await press(page, 'Salva modifiche');
  // The pay is still the low one, so the announcement did not return because the amount was
  // raised.
  await expect(jobCard(page, title)).toContainText('€9.000');
  await expect(jobCard(page, title)).not.toContainText('Richiede una verifica');
});

test('search and filters narrow the list, and can be taken back', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Annunci' });
  await press(page, 'Altri filtri');
  await press(page, 'Completato');
  await expect(page.getByText('1 annuncio · pagina 1')).toBeVisible();
  await page.getByRole('searchbox').fill('astronauta');
  await expect(page.getByText('Nessun risultato in questa pagina')).toBeVisible();
  await press(page, 'Azzera ricerca e filtri');
  // The plural tells the full list from the single hit: `1 annuncio · pagina 1` does not match,
  // because an `o` comes before the space.
  await expect(page.getByText(/\d annunci · pagina 1/)).toBeVisible();
  await expect(page.getByRole('searchbox')).toHaveValue('');
});

test('a parked Radar no longer offers a job that was closed meanwhile', async ({ world }) => {
  const title = 'Falegname per arredi su misura';
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/CompanyRadar' });
  const offered = page.getByRole('button', { name: `Annuncio · ${title}` });
  // The offer must have been on this page once, or its absence at the end would prove nothing.
  await expect(offered).toBeVisible();
  await expect(page.getByText(/talenti in questa pagina/)).toBeVisible();
  // `navigate` keeps the application running, whereas a fresh load would read the Radar anew and
  // leave nothing parked to test.
  await navigate(page, '/Annunci');
  await openJob(page, title);
  await press(page, 'Chiudi annuncio');
  await press(page, 'Conferma chiusura');
  await expect(page.getByRole('article', { name: title })).toContainText('Chiuso');
  await navigate(page, '/CompanyRadar');
  // Another offer shows that the list is drawn; only then does a count of zero mean that the
  // closed job is gone.
  await expect(page.getByRole('button', { name: /^Annuncio · Tirocinio/ })).toBeVisible();
  await expect(offered).toHaveCount(0);
});
