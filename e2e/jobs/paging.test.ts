/*
 * Checks paging in the hub and in the search with 45 added jobs, enough for a second page of each
 * list. The jobs are numbered from the newest, so a number tells on which page a job must stand.
 * Viewport checks show that a new page starts at its top, and a final pull must drop a job
 * cancelled in the database.
 */
import { expect, type Page, press, pullDown, test, type World } from '../harness/index.ts';

/** Further open jobs of Ferrero Legno, "Bottega 1" the newest, all of them saved by Irina. */
function addJobs(world: World, count: number): void {
  const { db } = world.backend;
  // A stored job serves as the template, so columns that are not replaced below keep valid values.
  const model = db.get<Record<string, string>>(
    "SELECT * FROM job_request WHERE title = 'Falegname per arredi su misura'",
  )!;
  for (let place = 1; place <= count; place++) {
    const id = crypto.randomUUID();
    // Each place is a second older than the one before, and `saved_at` takes the same value, so
    // both lists run in the same order.
    const created_at = new Date(Date.now() - place * 1000).toISOString();
    const title = `Bottega ${place}`;
    db.insert('job_request', { ...model, id, publication_id: id, title, created_at });
    const context_id = world.as('irina').workerId;
    const marks = { saved_at: created_at, interested: 0, revision: 1 };
    db.insert('job_activity', { context_id, job_id: id, ...marks });
  }
}

/** Enough to fill a phone's screen. */
function addSearches(world: World, count: number): void {
  const { db } = world.backend;
  const model = db.get<Record<string, string>>('SELECT * FROM job_saved_search')!;
  const context_id = world.as('irina').workerId;
  for (let place = 1; place <= count; place++) {
    db.insert('job_saved_search', { ...model, context_id, id: crypto.randomUUID() });
  }
  db.insert('job_search_inventory', { context_id, search_type: 'jobs', revision: 1 });
}

/**
 * Without `exact`, "Bottega 1" would also match "Bottega 10" to "Bottega 19".
 */
const cards = (page: Page, place: number) =>
  page.getByRole('button', { name: `Apri annuncio Bottega ${place}`, exact: true });

test('every page of the hub and the search is shown from its top and leads back; a pull reads again', async ({
  world,
}) => {
  addJobs(world, 45);
  addSearches(world, 8);
  const page = await world.visit({ as: 'irina', path: '/Lavoro' });
  await press(page, 'Altre opportunità');
  // Place 21 opens the second page of opportunities, which holds 20 to a page, and is still on the
  // first page of saved jobs, which holds 30. Hence two cards here, and just one for place 31
  // below.
  await expect(cards(page, 21)).toHaveCount(2);
  await expect(cards(page, 21).first()).toBeInViewport();
  await press(page, 'Torna alle più recenti');
  await expect(cards(page, 1)).toHaveCount(2);
  await press(page, 'Altri annunci salvati');
  await expect(cards(page, 31)).toBeInViewport();
  await press(page, 'Torna ai più recenti');
  await expect(cards(page, 1)).toHaveCount(2);
  await expect(cards(page, 1).last()).toBeInViewport();

  world.backend.db.run("UPDATE job_request SET status = 'cancellata' WHERE title = 'Bottega 1'");
  await pullDown(page);
  await expect(cards(page, 1)).toHaveCount(0);

  // Place 1 is cancelled by now, so the search begins at 2: its first page runs from 2 to 21 and
  // the second begins at 22.
  const found = (place: number) =>
    page.getByRole('article', { name: `Bottega ${place}`, exact: true });
  await press(page, 'Cerca annunci');
  await expect(found(2)).toBeInViewport();
  await press(page, 'Successivi');
  await expect(page.getByText('20 annunci in questa pagina · pagina 2')).toBeVisible();
  await expect(found(22)).toBeInViewport();
  await press(page, 'Precedenti');
  await expect(page.getByText('20 annunci in questa pagina · pagina 1')).toBeVisible();
  await expect(found(2)).toBeInViewport();
});
