/*
 * Opens a company's public page as a connection, a stranger, a signed-out visitor and the company
 * itself, and checks what each is shown. `publicPage` supplies the path and the means to change
 * the company while the page is open, so many checks wait for the page to catch up without a
 * reload. Calls are failed, dropped or held for a single step and then repaired or released, in
 * that order, to see what the page keeps in between.
 */
import {
  content,
  dropCall,
  expect,
  failCall,
  holdCall,
  navigate,
  press,
  recordCalls,
  setOffline,
  test,
} from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import { changeConnection } from '../network/steps.ts';
import { culture, heading, publicPage } from './steps.ts';

test('an open page follows what the company shares, and shrinks when it pauses', async ({
  world,
}) => {
  const company = publicPage(world);
  company.share({ culture: 'private' });
  const page = await world.visit({ as: 'sara', path: company.path });
  // This waits until the page has loaded. A hidden section alone would prove nothing, because an
  // empty page hides it as well.
  await expect(page.getByRole('button', { name: 'Collegato' })).toBeEnabled();
  await expect(culture(page)).toBeHidden();
  company.share({ culture: 'public' });
  await expect(culture(page)).toBeVisible();

  await page.getByRole('button', { name: 'Come si lavora davvero qui' }).click();
  const reality = page.getByRole('dialog', { name: 'Condizioni e impegni' });
  await reality.getByText('Processo di selezione').click();
  // The section is withdrawn while a dialog is open over the page. Its text must disappear, but
  // the dialog and the part unfolded in it must stay as they were.
  company.share({ culture: 'private' });
  await expect(page.getByText('Siamo in quattordici')).toHaveCount(0);
  await expect(reality.getByText('Entro 7 giorni')).toBeVisible();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: /CCNL applicati/ }).click();
  await page
    .getByRole('button', { name: /Vedi livelli e fonte/ })
    .first()
    .click();
  await expect(page.getByText('13 mensilità · 40 ore settimanali').first()).toBeVisible();

  company.write({ lifecycle_state: 'paused' });
  // `toHaveText` compares the whole text of the region. Neighbouring elements are joined without a
  // space, hence 'LegnoAzienda' and 'pausaNuove'.
  await expect(page.getByRole('region', { name: 'Azienda non operativa' })).toHaveText(
    'Ferrero LegnoAzienda temporaneamente in pausaNuove attività e candidature non sono disponibili.',
  );
  await expect(page.getByRole('tab')).toHaveCount(0);
});

test('jobs, posts and reviews are read when asked for, and stay current', async ({ world }) => {
  const company = publicPage(world);
  const acting = world.companyOf('Ferrero Legno');
  // One post more than the 20 that are shown at first, so there is something left to load.
  for (let number = 1; number <= 21; number += 1)
    await publishedPost(world, 'giulia', `Giorno ${number} in bottega`, { acting });
  const page = await world.visit({ as: 'chiara', path: company.path });
  await page.getByRole('tab', { name: 'Annunci' }).click();
  const jobs = page
    .getByRole('region', { name: 'Annunci aziendali pubblici' })
    .getByRole('article');
  await expect(jobs.first()).toBeVisible();
  const count = await jobs.count();
  // The list may be read again meanwhile, and only the announcement's own read is to fail.
  const reads = 'get_company_public_content';
  // The same procedure also reads the list and the posts, so the failure is narrowed to calls that
  // contain "job_id".
  const repairJob = await failCall(page, reads, { only: '"job_id"' });
  await jobs.first().click();
  await expect(page.getByRole('alert')).toContainText('Puoi riprovare.');
  await repairJob();
  await jobs.first().click();
  await press(page, 'Chiudi dettaglio annuncio');

  // Newest first, and only the open ones. The first is closed through the procedure with the
  // revision just read, and the list loses it by itself.
  const [first, second] = world.backend.db.all<{ id: string; revision: number }>(
    `SELECT id, revision FROM job_request WHERE author_id = ? AND status = 'aperta' ORDER BY created_at DESC`,
    company.id,
  );
  await world.as('giulia').call('manage_job_request', {
    ...acting,
    action: 'close',
    job_id: first!.id,
    expected_revision: first!.revision,
  });
  await expect(jobs).toHaveCount(count - 1);
  // This one is changed directly in the database, and its card is still there to be pressed. That
  // it is gone comes out only when it is opened.
  world.backend.db.update('job_request', second!.id, { status: 'cancellata' });
  await jobs.first().click();
  await expect(page.getByText('L’annuncio non è più disponibile.')).toBeVisible();

  await page.getByRole('tab', { name: 'Attività' }).click();
  const posts = page.getByRole('article', { name: 'Post di Ferrero Legno' });
  await expect(posts).toHaveCount(20);
  // Only the request for further posts carries a cursor, so the 20 already shown stay readable
  // while it fails.
  const repairPosts = await failCall(page, reads, { only: '"cursor"' });
  await press(page, 'Carica altri 20 post');
  await expect(page.getByText('Non è stato possibile caricare altri post.')).toBeVisible();
  await repairPosts();
  await press(page, 'Riprova caricamento');
  // `nth` counts from zero, so 20 is the twenty-first post. The total is then counted, not
  // assumed, since the company may have other posts.
  await expect(posts.nth(20)).toBeAttached();
  const loaded = await posts.count();
  await publishedPost(world, 'giulia', 'Domani porte aperte', { acting });
  await expect(posts).toHaveCount(loaded + 1);

  await page.getByRole('button', { name: /recensioni/ }).click();
  await expect(
    page.getByRole('region', { name: 'Recensioni pubblicate' }).getByRole('article').first(),
  ).toBeVisible();
});

test('a connection opens what is shared with connections', { tag: '@sparing' }, async ({
  world,
}) => {
  const company = publicPage(world, 'Sole di Ponente');
  const page = await world.visit({ as: 'sara', path: company.path });
  await expect(page.getByText('Informazioni riservate')).toBeVisible();
  await press(page, 'Collegati');
  await expect(page.getByRole('button', { name: 'In attesa' })).toBeEnabled();

  // Ahmed accepts on behalf of the company. Sara's page is already open and must reveal the
  // section without a reload.
  await changeConnection(world, 'accept', 'ahmed', 'sara', world.companyOf('Sole di Ponente'));
  await expect(culture(page)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Collegato' })).toBeVisible();
});

test('a signed-out browser gets the public sections only', async ({ world }) => {
  publicPage(world).share({ contact_info: 'followers' });
  const page = await world.visit({ path: '/@ferrerolegno' });
  await expect(culture(page)).toBeVisible();
  await expect(heading(page, 'Contatti')).toBeHidden();
  // Given a list, `toHaveText` also checks the number: exactly one tab, 'Profilo'.
  await expect(page.getByRole('tab')).toHaveText(['Profilo']);
  await expect(
    page.getByRole('button', { name: /Mi interessa|Collegati|Candidatura|Connessioni/ }),
  ).toHaveCount(0);
  await page.getByRole('button', { name: 'Apri cover' }).press('Enter');
  await expect(page.getByRole('img', { name: 'Cover di Ferrero Legno' })).toBeVisible();
  await press(page, 'Chiudi anteprima');
});

test('the company previews what a stranger sees, and finds a saved copy next time', async ({
  world,
}) => {
  const company = publicPage(world, 'Sole di Ponente');
  const page = await world.visit({ as: 'ahmed', company: 'Sole di Ponente' });
  // Recording starts before the company opens its own page, so a visit counted on opening would be
  // caught. None may have been sent even after a tab was used.
  const visits = recordCalls(page, 'track_company_insight_event');
  await navigate(page, company.path);
  await expect(
    page.getByText('Questa anteprima mostra solo le informazioni visibili agli altri.'),
  ).toBeVisible();
  await expect(page.getByRole('button', { name: /Collegati|Collaborazione/ })).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Apri cover' })).toBeVisible();
  await page.getByRole('tab', { name: 'Annunci' }).click();
  await expect(heading(page, 'Annunci aperti')).toBeVisible();
  expect(visits).toHaveLength(0);

  await navigate(page, '/Home');
  // Called back before Home has drawn, the page would never have left.
  await expect(heading(page, 'Annunci aperti')).toHaveCount(0);
  // The fresh profile is held back before the page is opened again. The company's name can then
  // only come from the saved copy, and the rest is checked after the release.
  const release = await holdCall(page, 'get_public_company_profile');
  await navigate(page, company.path);
  await expect(page.locator('[data-persistent-profile-presentation]')).toContainText(
    'Sole di Ponente',
  );
  release();
  await expect(page.getByText('Informazioni riservate')).toBeVisible();
});

test('without sockets the page opens, and it stays while offline', async ({ world }) => {
  const company = publicPage(world);
  const page = await world.visit({ as: 'sara', path: company.path, blockSockets: true });
  await expect(page.getByRole('button', { name: 'Collegato' })).toBeEnabled();
  // The profile is loaded but the announcements are not. The tab therefore opens with a notice,
  // and the page around it stays.
  await setOffline(page);
  await page.getByRole('tab', { name: 'Annunci' }).click();
  await expect(
    page.getByText('Questi contenuti non sono disponibili. Puoi riprovare.'),
  ).toBeVisible();
  company.write({ name: 'Ferrero Legno e Figli' });
  // Set up before the network returns, so that the first attempt to read the profile again fails
  // and the retry button appears.
  const repair = await dropCall(page, 'get_public_company_profile');
  await setOffline(page, false);
  // The notice takes a press also where it lies over the page's tabs.
  const retry = page.getByRole('button', { name: 'Riprova profilo' });
  await retry.waitFor();
  // `boundingBox` gives null for an element that is not visible, which is why the button is waited
  // for first.
  const { y } = (await retry.boundingBox())!;
  const tabs = (await page.getByRole('tablist').boundingBox())!;
  // Scrolls the content by the distance between the two, so that the tabs end up level with the
  // button. With tabs at 500 and the button at 100, it scrolls by 400.
  await content(page).evaluate((main, by) => main.scrollBy(0, by), tabs.y - y);
  // A trial click performs the checks of a real one, including that nothing else would receive the
  // press, but does not press. The profile is therefore not read again by this.
  await retry.click({ trial: true });
  await repair();
  // Losing and regaining the network once more, with the call repaired, is what brings the new
  // name. The chosen tab must still be open then.
  await setOffline(page);
  await setOffline(page, false);
  await expect(heading(page, 'Ferrero Legno e Figli')).toBeVisible();
  await expect(heading(page, 'Annunci aperti')).toBeVisible();
});
