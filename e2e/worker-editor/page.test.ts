/*
 * Tests the owner's profile page in the browser: what a change of visibility means for other
 * viewers, where the page stands after a save or a way back, and how refused saves and reads are
 * shown. Pages are opened through the world, as a named person or, when nobody is named, as a
 * visitor without an account. Failures are staged by the name of the server call, and results are
 * read from the page.
 */
import { expect, failCall, navigate, press, scrollTop, test } from '../harness/index.ts';
import { profileOf } from '../worker-profile/visit.ts';
import { openTool, ownProfile, sheet, sheetButton } from './ownProfile.ts';

test('others see what was chosen, and a wider audience asks first', { tag: '@sparing' }, async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  const marco = await world.visit({ as: 'marco', path: profileOf(world, 'sara') });
  const stranger = await world.visit({ path: '/@saraconti' });
  const languages = { name: 'Lingue', exact: true };
  // The languages have to be there before the change. Otherwise their absence at the end would
  // prove nothing.
  await expect(stranger.getByRole('heading', languages)).toBeVisible();

  await openTool(page, 'Pubblicazione');
  await press(page, 'Lingue: Privato');
  await press(page, 'Salva pubblicazione');
  await expect(sheet(page)).toHaveCount(0);
  // Marco's page is not reloaded, so the change has to reach it while it stands open. The skills
  // are awaited first because a count of zero also passes on a page that has drawn nothing yet.
  await expect(marco.getByRole('heading', { name: 'Competenze', exact: true })).toBeVisible();
  await expect(marco.getByRole('heading', languages)).toHaveCount(0);

  await openTool(page, 'Pubblicazione');
  await press(page, 'Lingue: Collegamenti');
  // From Privato to Collegamenti more people see the languages, so saving waits for the checkbox.
  // The first round only narrowed the audience and was saved without it.
  await expect(sheetButton(page, 'Salva pubblicazione')).toBeDisabled();
  await sheet(page).getByRole('checkbox').check();
  // Another choice, even one towards Privato, takes the consent back, since it was given for the
  // earlier set of choices.
  await press(page, 'Portfolio: Privato');
  await expect(sheet(page).getByRole('checkbox')).not.toBeChecked();
  await sheet(page).getByRole('checkbox').check();
  await press(page, 'Salva pubblicazione');
  await expect(marco.getByRole('heading', languages)).toBeVisible();
  await stranger.reload();
  await expect(stranger.getByRole('heading', { name: 'Competenze', exact: true })).toBeVisible();
  await expect(stranger.getByRole('heading', languages)).toHaveCount(0);
});

test('a link opens the privacy panel once; a save in place moves nothing', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: `${ownProfile}?manage=visibility` });
  // The panel came from the query in the address. The save further down must not bring it back,
  // which the count of zero dialogs shows.
  await press(page, 'Chiudi privacy');
  const card = page.getByRole('region', { name: 'Contatti professionali' });
  await card.getByRole('button', { name: /Modifica/ }).click();
  await card.getByLabel('Cellulare').fill('+39 333 0000000');
  const save = card.getByRole('button', { name: 'Salva' });
  await save.scrollIntoViewIfNeeded();
  await save.click();
  await expect(card.getByText('+39 333 0000000')).toBeInViewport();
  await expect(sheet(page)).toHaveCount(0);
  // Taken after the save. More than 500 pixels down means that the page did not jump to its top,
  // and it also makes the comparison after goBack worth something, as a place of 0 would match a
  // page that restored nothing.
  const place = await scrollTop(page);
  expect(place).toBeGreaterThan(500);
  await navigate(page, '/AnalyticsLavoratore');
  await expect(page.getByRole('heading', { name: 'Analytics professionali' })).toBeVisible();
  await page.goBack();
  await expect.poll(() => scrollTop(page)).toBe(place);

  await page.getByRole('tab', { name: 'Esperienza' }).click();
  await navigate(page, '/Home');
  // Hidden but still attached: the profile stays in the document while another route is shown, and
  // on return the chosen tab is still selected.
  await expect(page.locator('[data-worker-owner-route-cache]')).toBeHidden();
  await expect(page.locator('[data-worker-owner-route-cache]')).toBeAttached();
  await page.goBack();
  await expect(page.getByRole('tab', { name: 'Esperienza', selected: true })).toBeVisible();
});

test('a failed edit in place hides none of its own buttons', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  const card = page.getByRole('region', { name: 'Contatti professionali' });
  await card.getByRole('button', { name: /Modifica/ }).click();
  await card.getByLabel('Cellulare').fill('+39 333 0000000');
  const cancel = card.getByRole('button', { name: 'Annulla' });
  const save = card.getByRole('button', { name: 'Salva' });
  // Asks what lies on top at two points of the button, 2 pixels inside its upper and its lower
  // edge, at half its width. For a button at y 700 with a height of 44 these are at 702 and 742.
  // Anything that covers one of them makes the result false, and so does a point outside the
  // viewport, where elementFromPoint gives null. contains also accepts the button's own text and
  // icons.
  const isFree = () =>
    cancel.evaluate((button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      return [y + 2, y + height - 2].every((at) =>
        button.contains(document.elementFromPoint(x + width / 2, at)),
      );
    });
  for (const [status, text] of [
    [403, 'Accesso non consentito'],
    [500, 'Il salvataggio non è confermato.'],
  ] as const) {
    // Where somebody who scrolled down to them sees them: just above the tab bar.
    await save.evaluate((button) => button.scrollIntoView({ block: 'end' }));
    // The failure is meant for one call, so each round stages its own status.
    await failCall(page, 'update_worker_profile_core', { status, times: 1 });
    await save.click();
    await expect(page.getByText(text)).toBeVisible();
    await expect.poll(isFree).toBe(true);
  }
});

test('a profile that cannot be read keeps the menu and can be read again', async ({ world }) => {
  // With a null path the page does not open the profile yet, so the failure is in place before the
  // editor data are read for the first time.
  const page = await world.visit({ as: 'sara', path: null, blockSockets: true });
  const repair = await failCall(page, 'get_worker_profile_editor_data');
  await page.goto(ownProfile);
  await expect(page.getByRole('alert')).toContainText('Modifica del profilo non disponibile');
  await expect(page.getByRole('button', { name: /menu/i })).toBeVisible();
  await repair();
  await press(page, 'Aggiorna profilo');
  await page.getByRole('button', { name: /^\d+ Collegamenti/ }).click();
  await expect(sheet(page)).toContainText('Marco Bellandi');
});

test('from her own cover Giulia goes on as her company; both pages fit and know their figures', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: ownProfile });
  // The same locator serves both pages. The filter keeps it to the one on screen, as a page that
  // was left may stay hidden in the document.
  const followers = page.getByRole('button', { name: 'Nel radar' }).filter({ visible: true });
  // Zero means that nothing sticks out sideways: content 400 wide in a main of 390 would give 10.
  const sideways = () =>
    page.getByRole('main').evaluate((main) => main.scrollWidth - main.clientWidth);
  await expect(page.getByRole('region', { name: 'Gestisci il profilo' })).toBeVisible();
  expect(await sideways()).toBe(0);
  await expect(followers).toHaveText(/^\d/);
  await press(page, 'Cambia identità attiva');
  await page.getByRole('menuitem', { name: /Ferrero Legno/ }).click();
  await expect(page).toHaveURL('/GestioneAzienda');
  await expect(page.getByRole('article', { name: 'Editor azienda' })).toBeVisible();
  expect(await sideways()).toBe(0);
  await expect(followers).toHaveText(/^\d/);
});
