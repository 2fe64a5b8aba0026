/*
 * Checks the figures that a worker sees about visits, applications, progress and skills, and that
 * none are read on behalf of a company. The tests bring the database into a known state or act as
 * another user first, then open the page and compare its sentences. Three of the pages depend on
 * one call, whose name is kept in `analytics`, and the tests spoil or record that call to tell a
 * broken answer, a lost one and a refusal apart.
 */
import {
  actAs,
  dropCall,
  expect,
  failCall,
  navigate,
  press,
  recordCalls,
  test,
} from '../harness/index.ts';
import { acceptAs, applyAsSara } from '../jobs/applicationSteps.ts';

const analytics = 'get_worker_analytics_data';

test('analytics count what others really did, each application on its path', async ({ world }) => {
  // Views and applications start from none, so that the counts of one below can come only from
  // what this test does.
  world.backend.db.run('DELETE FROM worker_profile_view');
  world.backend.db.run('DELETE FROM job_application');
  // The inner call runs first: Sara applies, and what it returns tells Marco's step which
  // application to accept.
  await acceptAs(world, 'marco', await applyAsSara(world));
  const { call, acting } = world.as('giulia');
  await call('track_profile_view', {
    viewer_context_type: 'worker',
    viewer_context_id: acting.context_id,
    target_context_type: 'worker',
    target_context_id: world.as('sara').acting.context_id,
    source: 'profile',
  });

  const page = await world.visit({ as: 'sara', path: '/ProfiloLavoratore' });
  await page.getByRole('button', { name: 'Analisi', exact: true }).click();
  await expect(page.getByText('1 visitatore unico · profilo intero')).toBeVisible();
  // The application belongs to the Flash path, so it must be missing here and counted once "Flash"
  // is pressed.
  await expect(page.getByText('0 candidature inviate nel percorso')).toBeVisible();
  await expect(page.getByRole('region', { name: 'Copertura delle prove' })).toBeVisible();

  await press(page, 'Flash');
  await expect(page.getByText('1 candidatura inviata nel percorso')).toBeVisible();
  const accepted = page.getByRole('listitem').filter({ hasText: 'Candidatura accettata' });
  // The label and the date are separate elements whose texts run together, as in "accettata7 mag":
  // a day, a space and three letters of the month.
  await expect(accepted).toHaveText(/accettata\d+ [a-z]{3}$/);
  await page.getByRole('tab', { name: 'Skill Gap' }).click();
  await expect(page.getByText('Il confronto delle competenze Flash non è ancora')).toBeVisible();

  // The call succeeds but its body has no figures. The page must report that as unavailable and
  // not show zeros.
  const repair = await failCall(page, analytics, { status: 200, json: { ok: true } });
  await press(page, 'Aggiorna analytics');
  await expect(page.getByText('Analytics non disponibili')).toBeVisible();
  await repair();
  await press(page, 'Riprova');
  await expect(page.getByText('1 candidatura inviata nel percorso')).toBeVisible();
});

test('progress shows what is missing, and a company gets no figures', async ({ world }) => {
  // An empty portfolio makes sure that something is missing, whatever Marco had before.
  world.backend.db.run("UPDATE worker_profile SET portfolio_items = '[]'");
  const page = await world.visit({ as: 'marco', path: '/Gamification' });
  await expect(page.getByRole('link', { name: /Da aggiungere:.*portfolio/ })).toBeVisible();
  await page.getByRole('tab', { name: 'Traguardi' }).click();
  await press(page, 'In corso');
  await expect(page.getByRole('heading', { name: 'Primo progetto' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Prima competenza' })).toBeHidden();

  await navigate(page, '/Home');
  await actAs(page, 'Ferrero Legno');
  // Recording starts once he acts for the company, so the reads made for his own profile do not
  // count. The list fills while the pages open and is compared at the end.
  const reads = recordCalls(page, analytics);
  await navigate(page, '/Gamification');
  await expect(page.getByText('profilo lavoratore per vedere i Progressi.')).toBeVisible();
  await navigate(page, '/AnalyticsLavoratore');
  await expect(page.getByText('profilo lavoratore per vedere le analytics.')).toBeVisible();
  await navigate(page, '/SkillMatching');
  await expect(page.getByText('Confronta i requisiti delle tue ricerche')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Cerca talenti' })).toBeVisible();
  expect(reads).toEqual([]);
});

test('the comparison leads to a search, and stays read-only until it is refused', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/SkillMatching' });
  const search = page.getByRole('button', { name: /^Cerca annunci con/ }).first();
  // The skill is taken from the label, between its curly quotes, so the test holds for whichever
  // skill is offered first.
  const skill = /“(.+)”/.exec(await search.innerText())![1]!;
  await search.click();
  await expect(page).toHaveURL(/Esplora/);
  await expect(page.getByLabel('Cosa cerchi?')).toHaveValue(skill);
  await page.goBack();
  await expect(search).toBeEnabled();

  const repair = await dropCall(page, analytics);
  await page.reload();
  // A lost reply says nothing about the figures, so the earlier comparison stays on show, but its
  // search can no longer be used.
  await expect(page.getByText('Aggiornamento non disponibile. Puoi riprovare.')).toBeVisible();
  await expect(search).toBeDisabled();

  await repair();
  // The drop is lifted before this, so the next read does get an answer. A 404 is a refusal, and
  // the comparison is taken away.
  await failCall(page, analytics, { status: 404, json: {} });
  await press(page, 'Aggiorna confronto');
  await expect(page.getByText('Confronto non disponibile')).toBeVisible();
  await expect(search).toBeHidden();
});
