/*
 * Checks what the application keeps between pages and what it lets go: scroll positions, the
 * screens retained for whoever acts, the right to act for a company, and memory. visitAll moves
 * through many pages within one document, which fills the retained screens and gives the memory
 * test its rounds. The tests about teams change a membership on the backend and then watch how the
 * open page, or one that is opened again, tells of it.
 */
import {
  actAs,
  content,
  expect,
  navigate,
  type Page,
  scrollTop,
  setHidden,
  test,
} from '../harness/index.ts';
import { swipeBack } from './steps.ts';

/** Steps inside the application, as links would make them, each until its page is painted. */
async function visitAll(page: Page, paths: readonly string[]) {
  await page.evaluate(async (all) => {
    // A page learns in the next frame that it was scrolled.
    await new Promise(requestAnimationFrame);
    // Retained pages can stay in the document beside the current one, so several may match; the
    // visible one is what counts as shown.
    const painted = '#quillorant-content [data-persistent-page-ready="true"]';
    const shown = () =>
      [...document.querySelectorAll(painted)].find((one) => one.checkVisibility());
    for (const path of all) {
      // The page from before the step may still be visible and ready right after it, so the step
      // is over only when a different element is shown. Two neighbouring paths must therefore not
      // lead to the same page, or the wait ends in the error below.
      const before = shown();
      // pushState fires no event of its own; the popstate sent after it is what tells the
      // application that the address has changed.
      history.pushState({}, '', path);
      dispatchEvent(new PopStateEvent('popstate'));
      const start = performance.now();
      while (!shown() || shown() === before) {
        if (performance.now() - start > 30_000) throw new Error(`${path} is never painted`);
        await new Promise((next) => setTimeout(next, 10));
      }
    }
  }, paths);
}

test('comes back by a swipe to where a page was left', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  await page.getByRole('button', { name: 'Apri menu' }).click();
  await page.getByRole('button', { name: 'Impostazioni & Supporto' }).click();
  await page.getByRole('button', { name: 'Aiuto' }).click();
  await page.getByRole('heading', { name: 'Aiuto', exact: true }).waitFor();
  await page.getByText('Dove sono le richieste sui miei dati?').click();
  const link = page.getByRole('link', { name: 'Apri I tuoi dati' });
  await link.scrollIntoViewIfNeeded();
  // Read after the scroll to the link and before the click. It has to be above 0, or a page that
  // simply comes back at its top would pass as well.
  const left = await scrollTop(page);
  expect(left).toBeGreaterThan(0);
  await link.click();
  // The focus shows that the new page has arrived before the swipe leaves it again.
  await expect(page.locator('[data-settings-section="rights"]')).toBeFocused();
  await swipeBack(page);
  await page.getByRole('heading', { name: 'Aiuto', exact: true }).waitFor();
  await expect.poll(() => scrollTop(page)).toBe(left);
});

test('one’s own company page is where it was left, although its cards arrive one by one', async ({
  world,
}) => {
  const path = '/GestioneAzienda';
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path });
  // The scroll waits for this card, because a page that is still too short would stop before 1200.
  const lastToArrive = page.getByText('Colloquio per il posto di falegname');
  await lastToArrive.waitFor();
  await content(page).evaluate((main) => main.scrollTo(0, 1200));
  await navigate(page, '/Notifiche');
  // The cards have to be gone here, otherwise the wait after going back would be over at once and
  // show nothing about late arrivals.
  await expect(lastToArrive).toHaveCount(0);
  await page.goBack();
  await lastToArrive.waitFor();
  await expect.poll(() => scrollTop(page)).toBe(1200);
});

test('changes who acts in one tap, and keeps no screen of whoever acted before', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  const kept = page.locator('[data-retained-application-route]');
  await page.getByRole('article').first().waitFor();
  await content(page).evaluate((main) => main.scrollTo(0, 700));
  await visitAll(page, ['/News', '/Messaggi']);
  // Marks the screens that exist now, so that one that outlives the change can be told from a new
  // one.
  await kept.evaluateAll((screens) => {
    for (const screen of screens) screen.toggleAttribute('data-before', true);
  });
  expect(await kept.count()).toBeGreaterThan(2);

  await actAs(page, 'Ferrero Legno');
  // The messages stay open for the company, too. The last step shows the other case, where Lavoro
  // gives way to Azienda.
  await expect(page).toHaveURL('/Messaggi');
  await expect(page.locator('[data-before]')).toHaveCount(0);
  await expect(kept).toHaveCount(1);
  const tabs = page.getByRole('navigation', { name: 'Navigazione principale' });
  await tabs.getByRole('link', { name: 'Home' }).tap();
  await page.getByRole('heading', { name: /, Ferrero Legno$/ }).waitFor();

  await tabs.getByRole('link', { name: 'Profilo' }).tap();
  await page.waitForURL('**/GestioneAzienda');
  await page.getByLabel('Profilo attivo').selectOption({ label: 'Giulia Ferrero' });
  await page.waitForURL('**/ProfiloLavoratore');
  // A worker's own cover has the switcher in the select's place.
  await expect(page.getByLabel('Cambia identità attiva')).toContainText('Giulia Ferrero');
  await tabs.getByRole('link', { name: 'Home' }).tap();
  // None of Giulia's marked screens outlived the change, yet her place on Home did: 700, as it was
  // set before the company acted.
  await expect.poll(() => scrollTop(page)).toBe(700);

  await tabs.getByRole('link', { name: 'Lavoro' }).tap();
  await page.waitForURL('**/Lavoro');
  await actAs(page, 'Ferrero Legno');
  await expect(page).toHaveURL('/Azienda');
});

test('who was taken off a team is told so on return, and acts for themselves', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Azienda' });
  const company = page.getByLabel('Profilo attivo').filter({ hasText: 'Ferrero Legno' });
  await expect(company).toHaveCount(1);
  // Removes all recruiters directly in the database instead of through manage_company_members.
  // Hiding and showing the page afterwards is what makes it look again.
  world.backend.db.run("DELETE FROM company_member WHERE role = 'recruiter'");
  await setHidden(page);
  await setHidden(page, false);
  await expect(page.getByText('Non puoi più agire per Ferrero Legno')).toBeVisible();
  await expect(company).toHaveCount(0);
});

test('who joins a team can act for it at once, and learns why not when taken off it, also after a reload', async ({
  world,
}) => {
  const { accountId: userId } = world.as('sara');
  const { context_id: companyId } = world.companyOf('Ferrero Legno');
  const change = (command: object) =>
    world.as('giulia').call('manage_company_members', { companyId, ...command });
  const remove = () => change({ action: 'remove', memberId: `member-${userId}` });
  // Gives the membership back; it has nothing to do with the comeBack of steps.ts.
  const comeBack = () => change({ action: 'reactivate', memberId: `member-${userId}` });
  const page = await world.visit({ as: 'sara', path: '/Home' });
  await change({ action: 'add', userId, role: 'recruiter' });
  const choice = page.getByRole('option', { name: 'Ferrero Legno' });
  await expect(choice).toHaveCount(1);
  // Whoever acts for themselves hears nothing of it, but is offered no company that would refuse them.
  const { x, y } = (await page.getByLabel('Profilo attivo').boundingBox())!;
  // The place of the select was measured before this, because the select may vanish together with
  // the choice. A click on bare coordinates works either way.
  await remove();
  // A read that was on its way may have taken the choice away already.
  await page.mouse.click(x + 8, y + 8);
  await expect(choice).toHaveCount(0);
  await comeBack();
  await actAs(page, 'Ferrero Legno');
  await navigate(page, '/GestioneAzienda');
  await expect(page.getByRole('article', { name: 'Editor azienda' })).toBeVisible();

  const why = page.getByText('Non puoi più agire per Ferrero Legno');
  // The page is neither focused nor reloaded here, and still has to notice the removal, give the
  // reason and move on to a worker's page.
  await remove();
  await expect(why).toBeVisible();
  await page.waitForURL('**/ProfiloLavoratore');

  await comeBack();
  await page.goto('/Home');
  await actAs(page, 'Ferrero Legno');
  // A page that only companies have.
  await page.goto('/CompanyRadar');
  await expect(page.getByText('talenti in questa pagina')).toBeVisible();
  // Leaves the application, so that this page is not showing it while the membership ends. The way
  // back then leads to a company's page for somebody who may no longer act for that company.
  await page.goto('about:blank');
  await remove();
  await page.goBack();
  await expect(why).toBeVisible();
  await page.waitForURL('**/Lavoro');
});

test('grows no heavier with visits', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  const devtools = await page.context().newCDPSession(page);
  /** A page that is painted may still be reading: it is weighed once nothing more is added. */
  async function weigh() {
    const count = () => page.evaluate(() => document.querySelectorAll('*').length);
    // Compares counts taken a second apart: 900, 950 and 950 would end it at the third. Starting
    // from -1 makes sure of at least one wait.
    for (let last = -1, now = await count(); now !== last; now = await count()) {
      last = now;
      await page.waitForTimeout(1000);
    }
    // What one collection frees may have held on to something else, so it is repeated before
    // anything is read.
    for (let turn = 0; turn < 3; turn += 1) await devtools.send('HeapProfiler.collectGarbage');
    const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters');
    const { usedSize } = await devtools.send('Runtime.getHeapUsage');
    return { nodes, jsEventListeners, usedSize };
  }
  const paths = [
    ...['/Messaggi', '/ProfiloLavoratore', '/News', '/Lavoro', '/Network', '/Cerca', '/Esplora'],
    ...['/DisponibilitaLavoratore', '/SmartMatches', '/SkillMatching', '/PostSalvati', '/Premium'],
    ...['/PostNascosti', '/GestioneAzienda', '/Post', '/CreaStory', '/Aiuto', '/niente', '/Home'],
  ];
  // The 19 paths twice make 38 visits in a round. Each round ends on Home, so all three weighings
  // are made on the same page.
  const again = [...paths, ...paths];
  // Left at once, a first visit has fetched only a part of its page's code.
  await visitAll(page, again);
  const first = await weigh();
  await visitAll(page, again);
  const second = await weigh();
  await visitAll(page, again);
  const third = await weigh();
  /**
   * What a page leaves behind adds up in every round. One round alone can also grow because a page
   * was kept this time: one that is left while it reads is not.
   */
  const growth = (part: keyof typeof first) =>
    Math.min(second[part] - first[part], third[part] - second[part]);
  // One node or listener left behind by each visit would add 38 in every round and fail. With
  // 5000, 5400 and 5410 nodes the growth is the smaller of 400 and 10, which passes.
  expect(growth('nodes')).toBeLessThan(again.length);
  expect(growth('jsEventListeners')).toBeLessThan(again.length);
  // The heap has a relative limit: if the first weighing gives 40 MB, the smaller of the two
  // growths has to stay below 4 MB.
  expect(growth('usedSize')).toBeLessThan(first.usedSize * 0.1);
});
