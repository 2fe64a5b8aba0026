/*
 * Drives the worker's hub at /Lavoro and the company's hub at /Azienda through a browser. The
 * tests write to `world.backend.db` behind the open page, so that it holds outdated data until a
 * command or a refresh finds out. Calls to `manage_job_activity` are also made to fail, wait or
 * lose their reply, and the page has to recover by the buttons it offers. The steps of a test
 * build on one another: a fault is set just before the press that should meet it.
 */
import type { Page } from '@playwright/test';
import { openJob, writeFlashJob } from '../job-publication/steps.ts';
import {
  expect,
  failCall,
  holdCall,
  lookAtSavedPages,
  loseReply,
  navigate,
  openPhoneShell,
  press,
  recordCalls,
  test,
  waitForApplication,
} from '../harness/index.ts';

/**
 * The title of a job that is expected in the world's data from the start. The SQL below also finds
 * its row by this title.
 */
const joiner = 'Falegname per arredi su misura';
/**
 * A job can match twice, once among the opportunities and once among the saved jobs. Playwright
 * refuses a click on two matches, so after a save the callers add `first()` or `last()`.
 */
const cards = (page: Page, title: string) =>
  page.getByRole('button', { name: `Apri annuncio ${title}` });

test('a job is saved once although the reply was lost, and a conflict asks for a reload', async ({
  world,
}) => {
  const page = await world.visit({ as: 'irina', path: '/Lavoro' });
  await cards(page, joiner).click();
  await expect(page.getByRole('button', { name: 'Salva annuncio' })).toBeEnabled();
  // Set after the save button is enabled, so that the fault meets the save and not the loading of
  // the detail.
  await loseReply(page, 'manage_job_activity');
  await press(page, 'Salva annuncio');
  // Until that is settled no other job opens: the page shows why.
  await press(page, 'Chiudi dettaglio annuncio');
  await cards(page, joiner).click();
  // Being in the viewport asks more than being visible: the retry must be on screen without
  // scrolling.
  await expect(page.getByRole('button', { name: 'Riprova modifica' })).toBeInViewport();
  await press(page, 'Riprova modifica');
  const paths = page.getByRole('region', { name: 'Opportunità' });
  // The path buttons are enabled again once the retried save is settled, and from here a job can
  // be opened.
  await expect(paths.getByRole('button', { name: 'Stage', exact: true })).toBeEnabled();
  await cards(page, joiner).first().click();
  await expect(page.getByRole('button', { name: 'Rimuovi dai salvati' })).toBeEnabled();

  // Raises the stored revision without the page knowing, so the first "Mi interessa" is sent with
  // an outdated one and is not applied. It has to be pressed again after the reload.
  world.backend.db.run('UPDATE job_activity SET revision = revision + 1');
  await press(page, 'Mi interessa');
  await press(page, 'Ricarica stato');
  await press(page, 'Mi interessa');
  await expect(page.getByRole('button', { name: 'Ritira interesse' })).toBeEnabled();
  await press(page, 'Chiudi dettaglio annuncio');
  // One card among the opportunities and one among the saved jobs: the retried save has left no
  // further card.
  await expect(cards(page, joiner)).toHaveCount(2);

  // A job that could not be opened leaves the hub free to be read again.
  world.backend.db.run(`UPDATE job_request SET status = 'cancellata' WHERE title = ?`, joiner);
  // The hub still shows what it read before the cancellation, so the card can be pressed. `last()`
  // takes the one in the saved list.
  await cards(page, joiner).last().click();
  await expect(page.getByText('Questo annuncio non è disponibile.')).toBeVisible();
  await press(page, 'Aggiorna attività');
  await expect(cards(page, joiner)).toHaveCount(0);
});

test('the work hub changes its path, outlasts an outage, parks, and starts from its saved copy', async ({
  world,
}) => {
  // Only the phone's application keeps a screen without reading it again.
  const page = await world.visit({ as: 'sara', path: '/Lavoro', shell: openPhoneShell('android') });
  const opportunities = page.getByRole('region', { name: 'Opportunità' });
  const internship = 'Tirocinio in progettazione di arredi';
  await expect(cards(page, joiner)).toBeVisible();
  // The call keeps failing until the returned `repair` is run, so the old content must stay in
  // place meanwhile.
  const repair = await failCall(page, 'manage_job_activity');
  await opportunities.getByRole('button', { name: 'Stage', exact: true }).click();
  await expect(page.getByText('Non è stato possibile aggiornare le attività.')).toBeVisible();
  await expect(page.getByText(joiner)).toBeVisible();
  await repair();
  await press(page, 'Riprova aggiornamento');
  // The retry asks for the path chosen during the outage, not for the one shown before it.
  await expect(cards(page, internship)).toBeVisible();

  await navigate(page, '/Aiuto');
  await expect(cards(page, internship)).toBeHidden();
  // Recording starts after the hub has been left, so its earlier reads do not count.
  const reads = recordCalls(page, 'manage_job_activity');
  await navigate(page, '/Lavoro');
  await expect(cards(page, internship)).toBeVisible();
  // Gives a late read the time to appear before the list is found empty.
  await waitForApplication(page);
  expect(reads).toHaveLength(0);

  // With the reads held back, whatever the reloaded page shows of the activities must come from
  // the copy on the device. `release` then lets the fresh read through.
  const release = await holdCall(page, 'manage_job_activity');
  await lookAtSavedPages(page);
  await page.reload();
  const copy = page.getByRole('group', { name: 'Attività salvate sul dispositivo' });
  await expect(copy.getByRole('article').first()).toBeVisible();
  release();
  await expect(cards(page, joiner)).toBeVisible();
});

test('the company hub follows the role, and leads back to the worker', async ({ world }) => {
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Azienda' });
  const overview = page.getByRole('region', { name: 'Panoramica aziendale' });
  await expect(overview.getByRole('button', { name: /Annunci \d/ })).toBeVisible();

  // The open page knows nothing of the new role until it is refreshed.
  world.backend.db.run(`UPDATE company_member SET role = 'viewer' WHERE role <> 'owner'`);
  await press(page, 'Aggiorna attività');
  await expect(page.getByText('Stai visualizzando l’azienda in sola lettura.')).toBeVisible();
  await expect(overview).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Talent Radar' })).toBeDisabled();

  await press(page, 'Vista Lavoratore');
  await expect(page.getByRole('heading', { name: 'Hub Lavoro' })).toBeVisible();
  await expect(page).toHaveURL(/\/Lavoro$/);
});

test('a parked hub counts what was published and closed meanwhile', async ({ world }) => {
  const title = 'Aiuto per una cena in terrazza';
  const page = await world.visit({
    as: 'irina',
    path: '/Lavoro',
    shell: openPhoneShell('android'),
  });
  // The number stands beside the button and not in it, so the parent is read, as in "Annunci3".
  const counter = page.getByRole('button', { name: 'Apri annunci', exact: true }).locator('..');
  await expect(counter).toHaveText(/^Annunci\d/);
  await expect(cards(page, joiner)).toBeVisible();
  // Counting from what is there keeps the test independent of the stored jobs: with 3 at the start
  // it expects "Annunci4" after publishing and "Annunci3" after closing.
  const before = Number(/\d+/.exec((await counter.textContent())!)![0]);

  await navigate(page, '/NuovaRichiesta');
  await writeFlashJob(page, title);
  await press(page, 'Pubblica annuncio');
  await page.waitForURL('**/Annunci');
  await navigate(page, '/Lavoro');
  await expect(counter).toContainText(`Annunci${before + 1}`);

  await press(page, 'Apri annunci');
  await openJob(page, title);
  await press(page, 'Chiudi annuncio');
  await press(page, 'Conferma chiusura');
  await expect(page.getByRole('article', { name: title })).toContainText('Chiuso');
  await navigate(page, '/Lavoro');
  await expect(counter).toContainText(`Annunci${before}`);
});
