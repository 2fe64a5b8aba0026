/*
 * Tests the public profile page for visitors and for its owner: how it follows a change of what is
 * shared, how it reads through an outage, and how tabs, scroll position and history work together.
 * Most tests open a page, change the worker on the server or move to another route, and then look
 * at what the open page makes of it. The calls that are held, dropped, awaited or counted are all
 * the one read that loads a public profile, so its name stands once at the top.
 */
import { writeProfileDetails } from '#local/domain/workers/profiles.ts';
import {
  content,
  dropCall,
  expect,
  holdCall,
  navigate,
  nextReply,
  type Page,
  press,
  recordCalls,
  scrollTop,
  setOffline,
  test,
} from '../harness/index.ts';
import { action, changeWorker, idOf, nameOn, profileOf } from './visit.ts';

const read = 'get_public_worker_profile';
const card = (page: Page, name: string) => page.getByRole('region', { name, exact: true });
const unavailable = (page: Page) => page.getByRole('heading', { name: 'Profilo non disponibile' });

test('follows what the worker shares, and keeps what is open meanwhile', async ({ world }) => {
  const page = await world.visit({ as: 'tommaso', path: profileOf(world, 'giulia') });
  await expect(card(page, 'Lavori Flash')).toContainText('32,5 €/h');
  await expect(card(page, 'Collaborazioni')).toContainText('2.800 €/mese');
  // Playwright takes an element with opacity 0 for visible, so the picture is known to be shown
  // only by its opacity of 1.
  await expect(page.getByAltText('Cover di Giulia Ferrero')).toHaveCSS('opacity', '1');

  changeWorker(world, 'giulia', { visibility: { hourly_rate: 'private' } });
  await expect(card(page, 'Lavori Flash')).toContainText('Da concordare');

  await press(page, 'Vedi di più');
  // Holds the read that the next change sets off, so the state in between can be looked at: the
  // button is closed while the profile is being read again.
  const release = await holdCall(page, read);
  changeWorker(world, 'giulia', { visibility: { flash_profile: 'followers' } });
  // Found by attribute and not by role, here and for the card below. A role locator skips what an
  // open dialog hides from assistive technology, and a count of zero would then pass without the
  // card being gone.
  await expect(page.locator('[title=Collegati]')).toBeDisabled();
  release();
  await expect(page.locator('[aria-label="Lavori Flash"]')).toHaveCount(0);
  await expect(page.getByRole('dialog', { name: 'Bio di Giulia Ferrero' })).toBeVisible();
  await press(page, 'Chiudi bio');
  await expect(action(page, 'Collegati')).toBeEnabled();

  changeWorker(world, 'giulia', { is_public: 0 });
  await expect(unavailable(page)).toBeVisible();
  await expect(
    page.getByText('Questo profilo non è pubblico oppure non esiste più.'),
  ).toBeVisible();
  changeWorker(world, 'giulia', { is_public: 1 });
  await press(page, 'Riprova profilo');
  await expect(nameOn(page, 'Giulia Ferrero')).toBeVisible();
});

test('opens with blocked sockets, and stays readable through an outage', async ({ world }) => {
  const page = await world.visit({ as: 'luca', path: '/@saraconti', blockSockets: true });
  await expect(action(page, 'Collegati')).toBeEnabled();

  await setOffline(page);
  // The press has to be answered with a message and must not cost the profile that is already
  // loaded.
  await action(page, 'Collegati').click();
  await expect(page.getByText(/^Sei offline/)).toBeVisible();
  await expect(card(page, 'Lavori Flash')).toContainText('18 €/h');

  await setOffline(page, false);
  await expect(page.getByText(/^Sei offline/)).toBeHidden();
  await expect(action(page, 'Collegati')).toBeEnabled();
});

test('without an account shows what is public, and no private profile', async ({ world }) => {
  const page = await world.visit({ path: '/@giulia.ferrero' });
  await expect(page.getByAltText('Giulia Ferrero', { exact: true })).toHaveCSS('opacity', '1');
  await expect(page.getByText('Incastri tradizionali')).toBeVisible();
  await expect(page.getByText('Profilo in costruzione')).toBeHidden();
  // The list is checked as a whole, number and order included, so it also says that there is no
  // Attività tab for a visitor without an account.
  await expect(page.getByRole('tab')).toHaveText(['Profilo', 'Esperienza']);
  await expect(page.locator('[data-worker-visitor-actions]')).toHaveCount(0);

  await navigate(page, '/@elenamarchetti');
  await expect(nameOn(page, 'Elena Marchetti')).toBeVisible();
  await expect(card(page, 'Collaborazioni')).toHaveCount(0);
  await expect(page.getByText('Profilo in costruzione')).toBeVisible();
  await navigate(page, '/@paola.riva');
  await expect(unavailable(page)).toBeVisible();
});

test('the tabs work by keyboard and stay below the way back', async ({ world }) => {
  const page = await world.visit({ as: 'luca', path: profileOf(world, 'giulia') });
  const tab = (name: string) => page.getByRole('tab', { name });
  const top = async () => (await tab('Profilo').boundingBox())?.y;
  await page.getByRole('button', { name: '3 Esperienze' }).press('Enter');
  await expect(tab('Esperienza')).toHaveAttribute('aria-selected', 'true');
  // With Shift the key is not one of the tabs' own, so the selection stays. The same key without
  // it goes to the first tab.
  await tab('Esperienza').press('Shift+Home');
  await expect(tab('Esperienza')).toBeFocused();
  await tab('Esperienza').press('Home');
  await expect(tab('Profilo')).toHaveAttribute('aria-selected', 'true');

  await content(page).evaluate((main) => main.scrollTo(0, main.scrollHeight));
  await expect(page.locator('[data-worker-profile-pinned=true]')).toHaveCount(1);
  // The pinned tabs stop 48 pixels from the top, below the way back. Each change of tab further
  // down has to leave them there, although the new content has another height.
  await expect.poll(top).toBe(48);
  await page.keyboard.press('ArrowRight');
  await expect(page.getByText('Titolare e progettista')).toBeInViewport();
  // A precision of -0.5 allows a difference of less than 10^0.5 / 2, about 1.58 pixels. So 49.5
  // still passes and 50 does not.
  await expect.poll(top).toBeCloseTo(48, -0.5);
  await page.keyboard.press('End');
  await expect(tab('Attività')).toBeFocused();
  await expect(card(page, 'Post del profilo')).toBeVisible();
  await expect(page.locator('[data-worker-profile-pinned=true]')).toHaveCount(1);
  await expect.poll(top).toBeCloseTo(48, -0.5);
  // Attività is the last tab, so the arrow goes round to the first.
  await page.keyboard.press('ArrowRight');
  await expect(tab('Profilo')).toHaveAttribute('aria-selected', 'true');
});

test('who comes back finds the tab and the place that they left', async ({ world }) => {
  const page = await world.visit({ as: 'luca', path: profileOf(world, 'giulia') });
  await page.getByRole('tab', { name: 'Esperienza' }).click();
  const project = page.getByAltText('Sedia Vanchiglia');
  await project.scrollIntoViewIfNeeded();
  const left = await scrollTop(page);
  // Far enough down that a page which starts again at its top cannot pass for one that was
  // restored.
  expect(left).toBeGreaterThan(800);
  await navigate(page, profileOf(world, 'sara'));
  await expect(nameOn(page, 'Sara Conti')).toBeVisible();
  // Sara's profile is the same kind of page, yet it must take over neither the tab nor the place
  // left on Giulia's.
  await expect(page.getByRole('tab', { name: 'Profilo' })).toHaveAttribute('aria-selected', 'true');
  expect(await scrollTop(page)).toBe(0);
  await page.goBack();
  await expect(project).toBeInViewport();
  await expect.poll(() => scrollTop(page)).toBe(left);
});

test('closing a chat steps back to the profile that it was opened from', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: profileOf(world, 'giulia') });
  const activity = page.getByRole('tab', { name: 'Attività' });
  await activity.click();
  await action(page, 'Messaggio').click();
  await press(page, 'Torna alle conversazioni');
  // The tab that was open is still selected, so closing the chat led back to the page as it was
  // left and not to a fresh profile.
  await expect(activity).toHaveAttribute('aria-selected', 'true');
});

test('the owner’s preview is parked, stays live, and is kept on the device', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: profileOf(world, 'giulia') });
  await expect(page.getByAltText('Cover di Giulia Ferrero')).toHaveCSS('opacity', '1');
  await expect(page.locator('[data-worker-visitor-actions]')).toHaveCount(0);

  await navigate(page, profileOf(world, 'sara'));
  await expect(nameOn(page, 'Sara Conti')).toBeVisible();
  // Counted from here, while Giulia's own page is parked, so her first loading is not in the list.
  // Coming back to the parked page has to cause a new read.
  const reads = recordCalls(page, read);
  changeWorker(world, 'giulia', { visibility: { availability: 'private' } });
  const reply = nextReply(page, read);
  await navigate(page, profileOf(world, 'giulia'));
  await reply;
  // The copy on the device goes once the live profile stands.
  await expect(nameOn(page, 'Giulia Ferrero')).toHaveCount(1);
  // The preview shows the owner what others see, so what she has made private goes from it as
  // well.
  await expect(card(page, 'Collaborazioni')).toHaveCount(0);
  expect(reads.length).toBeGreaterThan(0);

  // Twice: a read that fails must not cost the copy.
  await dropCall(page, read);
  for (let starts = 0; starts < 2; starts += 1) {
    await page.reload();
    // Both have to show: the card says that the live read is missing, and the name beside it comes
    // from the copy on the device.
    await expect(card(page, 'Riconnessione profilo')).toBeVisible();
    await expect(content(page).locator('[data-persistent-profile-presentation]')).toContainText(
      'Giulia Ferrero',
    );
  }
});

// The bio is 21 times 7 characters less the last space, 146 in all. Its wide letters fill the
// lines, so the offer to read on has to depend on the drawn text and not on the length alone.
test('opens by a link with additions, and offers the rest of a bio that is cut', async ({
  world,
}) => {
  // Shorter than what counts as long, yet wider than three lines of a phone.
  const bio = 'MOMMMM '.repeat(21).trim();
  const giulia = idOf(world, 'giulia');
  world.backend.command((tools) => writeProfileDetails(tools, giulia, { bio }));
  // The profile's address already has a query, so the addition starts with an ampersand. Neither
  // it nor the fragment may keep the page from finding the right worker.
  const path = `${profileOf(world, 'giulia')}&utm_source=posta#su`;
  const page = await world.visit({ as: 'tommaso', path });
  await press(page, 'Vedi di più');
  await expect(page.getByRole('dialog')).toContainText(bio);
});

test('calls nobody online who has left', async ({ world }) => {
  const sara = await world.visit({ as: 'sara', path: '/Home', clock: true });
  const page = await world.visit({ as: 'marco', path: profileOf(world, 'sara'), clock: true });
  await expect(page.getByText('Online ora')).toBeAttached();
  // This ends the app in Sara's page without a sign-out, as when a tab is closed. The 70 seconds
  // pass on the world's clock and not in real time.
  await sara.goto('about:blank');
  await world.passTime(70_000);
  await expect(page.getByText('Online ora')).not.toBeAttached();
});
