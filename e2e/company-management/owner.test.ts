/*
 * Exercises the page on which a company is managed, from the quick edit to logos, layout, roles
 * and figures. Many of the tests let a second person or device save through `world.as` while the
 * page holds unsaved input, then check which side is kept. Where the page must find this out only
 * on saving, its live connection is blocked; elsewhere a change has to appear by itself. Calls are
 * held, failed, recorded or robbed of their reply, and such a step has to come before the press it
 * is meant for, or the call would already be gone.
 */
import type { Locator, Page } from '@playwright/test';
import {
  expect,
  failCall,
  holdCall,
  loseReply,
  navigate,
  nextReply,
  press,
  recordCalls,
  setOffline,
  test,
} from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import { manage, openSection } from './sectionsSteps.ts';

const picture = 'local-backend/seed/pictures/fornovesuvio.png';
/**
 * Narrows a search to the company's own page, leaving out the same words in dialogs or menus
 * around it.
 */
const ownPage = (page: Page) => page.getByRole('article', { name: 'Editor azienda' });

test('the quick edit keeps what is typed through news, a taken alias and a lost reply', async ({
  world,
}) => {
  const page = await manage(world, 'giulia');
  // Without `exact`, a label that merely contains the word would match too.
  await page.getByLabel('Modifica', { exact: true }).click();
  const sheet = page.getByRole('dialog', { name: 'Modifica profilo' });
  const button = (name: string) => sheet.getByRole('button', { name });
  await sheet.getByLabel('Nome Azienda').fill('Ferrero Arredi');
  await expect(sheet.getByText(/Con un altro nome il badge .+ resta sospeso/)).toBeVisible();
  await sheet.getByLabel('Alias Azienda').fill('Sara Conti');

  // Marco saves while Giulia's sheet is open with two changed fields. The field she has not
  // touched takes his text; the refused alias below shows that her own typing was not replaced.
  const companyId = world.companyOf('Ferrero Legno').context_id;
  await world
    .as('marco')
    .call('update_company_profile', { companyId, patch: { description: 'Dal 1962' } });
  await expect(sheet.getByLabel('Bio aziendale')).toHaveValue('Dal 1962');
  await button('Salva e chiudi').click();
  await expect(sheet.getByText('Alias già in uso')).toBeVisible();

  await sheet.getByLabel('Alias Azienda').fill('ferreroarredi');
  await setOffline(page);
  await button('Salva e chiudi').click();
  // Either wording will do: the page may know that it is offline, or only notice that the save
  // went unanswered.
  await expect(sheet.getByText(/non è confermato|Sei offline/)).toBeVisible();
  await setOffline(page, false);
  // The save is carried out and its answer lost, so the sheet may close only because the profile
  // already holds the typed values.
  await loseReply(page, 'update_company_profile');
  await button('Salva e chiudi').click();
  // The profile itself tells that the save stands.
  await expect(sheet).toBeHidden();
  await expect(page.locator('article').getByText('@ferreroarredi')).toBeVisible();
});

test('a company’s new name stands at once on its posts at Home', async ({ world }) => {
  const acting = world.companyOf('Ferrero Legno');
  await publishedPost(world, 'giulia', 'Da oggi in via Po', { acting });
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Home' });
  // Found by its text and not by the company, so the same locator holds after the name has
  // changed.
  const post = page.getByRole('article').filter({ hasText: 'Da oggi in via Po' });
  await expect(post).toContainText('Ferrero Legno');
  await navigate(page, '/GestioneAzienda');
  await page.getByLabel('Modifica', { exact: true }).click();
  await page.getByLabel('Nome Azienda').fill('Ferrero Arredi');
  await press(page, 'Salva e chiudi');
  // Leaving before the sheet has closed could interrupt the save.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await navigate(page, '/Home');
  await expect(post).toContainText('Ferrero Arredi');
});

test('data, culture, audiences and layout reach the visitors', async ({ world }) => {
  const page = await manage(world, 'elena', 'Casa Adige');
  // The list fills as calls are made, so it has to be started before the first save.
  const sent = recordCalls(page, 'update_company_profile');

  const data = await openSection(page, 'Dati azienda', 'Dati aziendali');
  await data.button('Modifica').click();
  await data.sheet.getByLabel('Telefono').fill('045 000 111');
  await data.button('Salva dati').click();
  await expect(data.sheet.getByTitle('045 000 111')).toBeVisible();
  // The brace right after the number matters: the patch holds the phone alone, so saving it cannot
  // overwrite other data with old values.
  expect(JSON.stringify(sent)).toContain('"patch":{"phone":"045 000 111"}');
  await data.button('Chiudi').click();

  const culture = await openSection(page, 'Cultura', 'Cultura aziendale');
  await culture.sheet
    .getByRole('button', { name: /(Modifica|Aggiungi) cultura/ })
    .first()
    .click();
  await culture.sheet.getByLabel('Descrizione cultura').fill(' Turni decisi insieme. ');
  // With its outer spaces the text has 23 characters; 21 shows that they are trimmed before
  // counting, as they are in the quotation below.
  await expect(culture.sheet.getByText('21 caratteri · Breve')).toBeVisible();
  await culture.button('Salva cultura').click();
  await expect(culture.sheet.getByText('“Turni decisi insieme.”')).toBeVisible();
  await culture.button('Chiudi').click();

  const showcase = await openSection(page, 'Pubblicazione', 'Vetrina e pubblicazioni');
  await showcase.button('Pubblica Cultura').click();
  // Choosing the section is not enough: without the confirmation nothing can be published.
  await expect(showcase.button('Salva pubblicazione')).toBeDisabled();
  await showcase.sheet.getByText('Confermo le sezioni da pubblicare').click();
  await showcase.button('Salva pubblicazione').click();
  await expect(showcase.sheet).toBeHidden();

  // Here the address opens the privacy panel. Later steps rely on it staying shut once saved,
  // although the address can come back with the history.
  await navigate(page, '/GestioneAzienda?manage=visibility');
  await press(page, 'Email e telefono: Pubblico');
  await press(page, 'Salva privacy');
  await expect(page.getByRole('dialog')).toBeHidden();

  const layout = await openSection(page, 'Personalizza', 'Personalizza il profilo');
  const contacts = layout.sheet.getByRole('group', { name: 'Contatti', exact: true });
  await contacts.getByRole('button', { name: 'Evidenza' }).click();
  // Highlighted and moved up three times, the contacts end before the culture in what visitors
  // see.
  for (let step = 0; step < 3; step += 1) await layout.button('Sposta su Contatti').click();
  await layout.button('Salva disposizione').click();
  // Nor does the address open the privacy panel again.
  await expect(page.getByRole('dialog')).toBeHidden();

  await press(page, 'Anteprima');
  const cards = page
    .getByRole('article', { name: 'Profilo pubblico aziendale' })
    .locator('[data-company-card]');
  // An array asks for exactly as many cards as it has patterns, in this order: any further card
  // would fail it. The phone, the culture, the privacy and the layout saved above all have to be
  // right for it to pass.
  await expect(cards).toHaveText([/In evidenza.*045 000 111/, /Turni decisi insieme/]);
  // Nor does going back to it, although the page is built anew.
  await page.goBack();
  await press(page, 'Anteprima');
  await expect(cards).toHaveCount(2);
});

test('without live hints, links and layout keep what another device has saved', async ({
  world,
}) => {
  const company = { company: 'Ferrero Legno', path: '/GestioneAzienda' };
  // With sockets blocked the page does not hear of the tablet's saves, so its forms still rest on
  // the older state when they are sent.
  const page = await world.visit({ as: 'giulia', ...company, blockSockets: true });
  const companyId = world.companyOf('Ferrero Legno').context_id;
  const tablet = world.as('giulia');
  // The same account on another device, which calls the backend directly and leaves the page
  // untouched.
  const saveThere = (patch: object) => tablet.call('update_company_profile', { companyId, patch });
  const tiktok = 'https://tiktok.example/ferrerolegno';
  const facebook = 'https://amici.example/ferrerolegno';
  await press(page, 'Modifica link e social');
  await page.getByLabel('TikTok').fill(tiktok);
  // Saved after TikTok was typed and before it is sent, so a page that wrote back all its links
  // would erase this one.
  await saveThere({ social_links: { facebook } });
  await press(page, 'Salva');
  await expect(page.getByLabel('TikTok')).toHaveCount(0);

  const layout = await openSection(page, 'Personalizza', 'Personalizza il profilo');
  await layout.button('Sposta giù Cultura').click();
  const hidden = ['contact'];
  // The tablet hides the contacts while the page has moved the culture down without saving yet.
  await saveThere({ profile_layout: { order: [], hidden, featured: [], variants: {} } });
  await layout.button('Salva disposizione').click();
  await expect(layout.sheet).toBeHidden();
  // Both sides survive: each device's link, the order from the page and the hidden section from
  // the tablet. Fields that are not named here are not compared.
  expect(await tablet.call('get_company_management', { companyId })).toMatchObject({
    company: {
      social_links: { facebook, tiktok },
      profile_layout: {
        order: ['reality', 'projects', 'culture', 'needs', 'contact', 'social'],
        hidden,
      },
    },
  });
});

test('without live hints, no text that another device has just saved is overwritten unasked', async ({
  world,
}) => {
  const company = { company: 'Ferrero Legno', path: '/GestioneAzienda' };
  const page = await world.visit({ as: 'giulia', ...company, blockSockets: true });
  const companyId = world.companyOf('Ferrero Legno').context_id;
  // The typing comes first, so the field holds unsaved text when the other device writes the same
  // column. Pressing save must then ask instead of overwriting: with '011 000 111' typed and '011
  // 999 888' stored, the accepted update leaves the latter in the field. The form is still open
  // afterwards, and the caller closes it where another section follows. The three columns can
  // share these values, as only their difference counts.
  async function editAtOnce(label: string, column: string, save: string) {
    const field = page.getByLabel(label);
    await field.fill('011 000 111');
    const patch = { [column]: '011 999 888' };
    await world.as('giulia').call('update_company_profile', { companyId, patch });
    await press(page, save);
    await press(page, 'Usa i dati aggiornati');
    await expect(field).toHaveValue('011 999 888');
  }

  await page.getByLabel('Modifica', { exact: true }).click();
  await editAtOnce('Bio aziendale', 'description', 'Salva e chiudi');
  await press(page, 'Annulla');

  const data = await openSection(page, 'Dati azienda', 'Dati aziendali');
  await data.button('Modifica').click();
  await editAtOnce('Telefono', 'phone', 'Salva dati');
  await data.button('Chiudi').click();

  await openSection(page, 'Cultura', 'Cultura aziendale');
  await press(page, 'Modifica cultura');
  await editAtOnce('Descrizione cultura', 'culture_description', 'Salva cultura');
});

test('of two logos saved at once the second is refused, and a PDF is no picture', async ({
  world,
}) => {
  const page = await manage(world, 'marco');
  const { sheet } = await openSection(page, 'Immagini', 'Logo e copertina');
  const input = sheet.locator('input[type=file]').first();
  const preview = page.getByRole('dialog', { name: 'Modifica logo aziendale' });
  const save = () => preview.getByRole('button', { name: 'Salva' }).click();
  // Read anew at each call; `first` keeps the state before either logo is saved, with the revision
  // that the rival save has to name.
  const stored = () =>
    world.backend.db.get<{ id: string; logo_asset_id: string | null; brand_revision: number }>(
      "SELECT * FROM company WHERE name = 'Ferrero Legno'",
    )!;
  const first = stored();

  // Name and declared type both say PNG, and only the bytes give the PDF away, so the refusal has
  // to rest on the content.
  await input.setInputFiles({
    name: 'logo.png',
    mimeType: 'image/png',
    buffer: Buffer.from('%PDF-1.7\n'),
  });
  await save();
  await expect(preview.getByRole('alert')).toBeVisible();
  await preview.getByRole('button', { name: 'Annulla' }).click();
  await expect(preview).toBeHidden();

  await input.setInputFiles(picture);
  const release = await holdCall(page, 'update_company_profile');
  // Listening starts before the press, or a quick request could pass unnoticed and the wait would
  // run out.
  const asked = page.waitForRequest(/update_company_profile/);
  await save();
  await asked;
  // Marco's request has left the page and is held, so Giulia's overtakes it with the revision that
  // is still current. Released afterwards, his comes second and is refused, and the logo stays
  // empty as she left it.
  await world.as('giulia').call('update_company_profile', {
    companyId: first.id,
    patch: { logo_asset_id: null },
    expected_brand_revision: first.brand_revision,
  });
  release();
  await expect(preview.getByRole('alert')).toBeVisible();
  expect(stored().logo_asset_id).toBeNull();

  // Refused once more while the other one's change is still being read.
  await expect(async () => {
    // A try may have succeeded after its wait ran out, and the button is then gone; pressing only
    // while the dialog is visible lets the next round finish. A dialog that stays open for ten
    // seconds fails the inner check, which starts another round.
    if (await preview.isVisible()) await save();
    await expect(preview).toBeHidden({ timeout: 10_000 });
  }).toPass();
  await expect(sheet.getByRole('img', { name: 'Logo aziendale' })).toBeVisible();
});

test('a viewer reads the page and has no figures; a new role counts at once', async ({ world }) => {
  const page = await manage(world, 'irina');
  await expect(ownPage(page).getByText('Accesso in sola lettura.')).toBeVisible();
  await expect(ownPage(page).getByText('Come si lavora davvero qui')).toBeVisible();
  // A viewer cannot publish, so the hint about an unpublished section would be of no use here.
  await expect(page.getByText('la sezione non è ancora pubblicata')).toBeHidden();
  await expect(page.getByRole('button', { name: 'Privacy', exact: true })).toBeDisabled();
  // The whole list is compared, so a tab with figures would fail it.
  await expect(page.getByRole('tab')).toHaveText(['Profilo', 'Annunci']);
  // Awaited from before the click, so that the reply to this very opening is not missed.
  const jobs = nextReply(page, 'manage_job_request');
  await page.getByRole('tab', { name: 'Annunci' }).click();
  await jobs;
  await expect(page.getByRole('region', { name: 'Annunci aziendali' })).toBeVisible();
  // The figures also have to stay closed to someone who goes to their address without a tab.
  await navigate(page, '/CompanyIntelligence');
  await expect(page.getByText('Accesso non disponibile')).toBeVisible();

  await page.goBack();
  await expect(ownPage(page).getByText('Accesso in sola lettura.')).toBeVisible();
  // Giulia changes the role while Irina's page stays open; the new tab has to appear without a
  // reload.
  await world.as('giulia').call('manage_company_members', {
    companyId: world.companyOf('Ferrero Legno').context_id,
    action: 'update_role',
    memberId: `member-${world.as('irina').accountId}`,
    role: 'recruiter',
  });
  await expect(page.getByRole('tab', { name: 'Attività' })).toBeVisible();
});

test('an announcement that cannot be read, or is left for its form, leaves the others in place', async ({
  world,
}) => {
  const page = await manage(world, 'giulia');
  const tabs = page.getByRole('tablist');
  await tabs.getByRole('tab', { name: 'Annunci' }).click();
  const jobs = page
    .getByRole('region', { name: 'Annunci aperti dell’azienda' })
    .getByRole('article');
  // Searched anew at each use, so it also serves after the failure and after the return from the
  // form.
  const last = jobs.last().getByRole('button', { name: 'Dettagli' });
  await expect(last).toBeVisible();
  const repair = await failCall(page, 'manage_job_request');
  await last.click();
  // The box is null for an element that is not visible, so both have to be on the page when they
  // are measured.
  const top = async (of: Locator) => (await of.boundingBox())!.y;
  const alert = page.getByRole('alert');
  // Measured from the upper edge of the tabs: with them at 200 the alert has to begin below 244.
  // It thus stands under the tabs and not over them, and within view of whoever pressed the last
  // announcement.
  await expect.poll(async () => (await top(alert)) - (await top(tabs))).toBeGreaterThan(44);
  await expect(alert).toBeInViewport();
  // The backend has to answer again before the retry, which then removes the alert and lets the
  // details open.
  await repair();
  await press(page, 'Riprova');
  await expect(alert).toHaveCount(0);
  await last.click();
  await press(page, 'Modifica annuncio');
  await expect(page.getByText('Passaggio 1 di 3')).toBeVisible();
  await page.goBack();
  await expect(last).toBeVisible();
});

test('the figures follow the period, and come back after a failure', async ({ world }) => {
  // A page whose channel has just joined reads again by itself, and would take the button away.
  const company = { company: 'Ferrero Legno', path: '/GestioneAzienda' };
  const page = await world.visit({ as: 'giulia', ...company, blockSockets: true });
  await press(page, 'Analisi');
  const days = page.getByRole('table', { name: 'Visite profilo' }).getByRole('row');
  // The table has one row per day, so the number of rows gives the period: 30 on opening, 7 after
  // the choice.
  await expect(days).toHaveCount(30);
  await press(page, '7 giorni');
  await expect(days).toHaveCount(7);

  await navigate(page, '/CompanyIntelligence');
  await expect(page.getByText('Stato: aperto').first()).toBeVisible();
  // Broken after the first figures have shown, so the failure belongs to the change of period
  // alone.
  const repair = await failCall(page, 'get_company_intelligence_data');
  await page.getByLabel('Periodo').selectOption('90');
  await expect(page.getByText('Non riusciamo a leggere i dati')).toBeVisible();
  await repair();
  // Pressed inside the alert, so the way back is the one offered with the failure itself.
  await page.getByRole('alert').getByRole('button', { name: 'Aggiorna dati' }).click();
  await expect(page.getByText('Candidature ricevute')).toBeVisible();
});

test('opening the page reads each section once', async ({ world }) => {
  // Without a path the page is not opened yet, which leaves time to record and hold calls before
  // the first read.
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: null });
  const reads = recordCalls(page, 'get_company_management');
  const projects = recordCalls(page, 'manage_company_projects');
  const release = await holdCall(page, 'manage_company_reality');
  // After a join that comes seconds later, as on a busy machine, the sections rightly read again.
  await page.addInitScript(() => {
    // The method needs its own object as receiver, hence `bind`. The page's clock then runs fifty
    // times slower: five real seconds read as 100 milliseconds, so a late join does not look late.
    // The script is installed before the page opens, ahead of the page's own code.
    const now = performance.now.bind(performance);
    performance.now = () => now() / 50;
  });
  await page.goto('/GestioneAzienda');
  // Until then nobody reads that a published one is still to be done.
  const reality = ownPage(page)
    .getByRole('button', { name: /Ririzud Izad/ })
    .first();
  // While the answer is held, the tile shows a dash instead of claiming a state it does not know.
  await expect(reality).toHaveText('—Ririzud Izad');
  release();
  await expect(reality).toContainText('Pubblica');
  // The second makes up for what changed before its channel was joined.
  await expect.poll(() => reads.length).toBe(2);
  // Waits for the network to fall quiet, so that a second, late read of the projects would still
  // be counted.
  await page.waitForLoadState('networkidle');
  expect(projects).toHaveLength(1);
});

test('a logo refused for lost rights takes the editor’s commands away', async ({ world }) => {
  const page = await manage(world, 'marco');
  const { sheet } = await openSection(page, 'Immagini', 'Logo e copertina');
  await sheet.locator('input[type=file]').first().setInputFiles(picture);
  // Holds the upload, so that the role can change between the press and the answer.
  const send = await holdCall(page, 'company-profile-assets');
  await page
    .getByRole('dialog', { name: 'Modifica logo aziendale' })
    .getByRole('button', { name: 'Salva' })
    .click();
  // Only now: a page that is read again would show the new role before the press.
  world.backend.db.run("UPDATE company_member SET role = 'viewer' WHERE role <> 'owner'");
  // The upload now meets a viewer's rights. Its refusal has to make the page read the role again,
  // so the commands go and the read-only notice comes without a reload.
  send();
  await expect(page.getByRole('button', { name: 'Scegli immagine' })).toHaveCount(0);
  await expect(page.getByText('Accesso in sola lettura.')).toBeVisible();
});
