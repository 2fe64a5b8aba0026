import { readFileSync } from 'node:fs';
import { AxeBuilder } from '@axe-core/playwright';
import { expect, navigate, type Page, test, type World } from '../harness/index.ts';

const table = readFileSync(new URL('../../src/app/routes.ts', import.meta.url), 'utf8');
const addresses = [...new Set(table.match(/(?<=')\/[\w/-]*(?=')/g))];

/** What is still fading in would be measured in a colour that it never has. */
const still = { reducedMotion: 'reduce' } as const;

/** Pages that show one thing, which their address names. */
const targets = (world: World) => [
  `/Post?id=${world.backend.db.get<{ id: string }>("SELECT id FROM post WHERE privacy = 'public'")!.id}`,
  `/ProfiloLavoratore?workerId=${world.as('chiara').workerId}`,
  `/ProfiloAzienda?companyId=${world.companyOf('Ferrero Legno').context_id}`,
  '/azienda/@fornovesuvio',
  '/profile/@saraconti',
  '/@marco.bellandi',
];

const refusals = [
  ...['Sezione non disponibile', 'Accesso non consentito', 'Accesso non disponibile'],
  ...['Accesso amministratore richiesto', 'Questa area è riservata agli amministratori'],
  ...['Post non disponibile', 'Profilo non disponibile', 'Attiva il tuo profilo lavoratore'],
  ...['Il ruolo attuale non consente', 'Questo profilo non ha il permesso'],
  'Statistiche non disponibili per il profilo attivo',
];
const refusal = new RegExp(`^(${refusals.join('|')})`, 'm');
const needsTarget = ['/Post', '/ProfiloAzienda', '/SignalCenter'];
const unknown = '/nessuna/pagina';
const ofCompanies = [
  ...['/GestioneAzienda', '/CompanyIntelligence', '/CompanyRadar', '/TalentRadar'],
  '/AnalyticsAzienda',
];
const ofManagers = ['/CompanyIntelligence', '/AnalyticsAzienda', '/NuovaRichiesta', '/CreaPost'];
const ofWorkers = ['/AnalyticsLavoratore', '/Gamification'];
/** Leads a company to its own page. */
const ownWorkerPage = '/ProfiloLavoratore';
const ofAdministrators = [
  ...['/MarketIntelligence', '/ModerazioneRecensioni', '/ModerazionePost', '/AdminDashboard'],
  ...['/AdminAccountReset', '/AdminCompanyVerification', '/admin/monitor', '/AdminCnelImport'],
];

const people: { who: string; as: string; company?: string; refused: string[] }[] = [
  { who: 'a worker', as: 'sara', refused: [...ofCompanies, ...ofAdministrators] },
  {
    ...{ who: 'a company’s owner', as: 'giulia', company: 'Ferrero Legno' },
    refused: [...ofWorkers, ...ofAdministrators],
  },
  {
    ...{ who: 'a company’s viewer', as: 'irina', company: 'Ferrero Legno' },
    refused: [...ofWorkers, ...ofAdministrators, ...ofManagers],
  },
  { who: 'an administrator', as: 'admin', refused: ofCompanies },
];

/** A page of one shape is examined once. Those who have it take turns, since it takes a while. */
function examiner(address: string) {
  const able = people.filter(
    ({ refused, company }) => !refused.includes(address) && !(company && address === ownWorkerPage),
  );
  // What is not in the table counts as -1, and so falls to the last of them.
  return able.at(addresses.indexOf(address) % able.length);
}

/** What the page there says once nothing on it loads any more, and whether it fits. */
async function open(page: Page, address: string) {
  await navigate(page, address);
  // Until the step is drawn, the page before it would answer in its place.
  await page.evaluate(() => new Promise((drawn) => requestIdleCallback(drawn)));
  const settled = await page.waitForFunction(() => {
    const content = document.querySelector<HTMLElement>('#quillorant-content');
    const shown = (selector: string) =>
      [...document.querySelectorAll(selector)].some((one) => one.checkVisibility());
    const text = content?.innerText.trim() ?? '';
    if (!shown('#quillorant-content [data-persistent-page-ready="true"]')) return null;
    // "Caricamento profilo…" and its like stand alone, or in a status below the title.
    const states = [...content!.querySelectorAll<HTMLElement>('output, [role="status"]')];
    const isWaiting = states.some((one) => one.checkVisibility() && one.innerText.endsWith('…'));
    if (shown('[aria-busy="true"]') || isWaiting) return null;
    if (text.length < 15 || /^.*…$/.test(text)) return null;
    const boxes = [document.documentElement, content!];
    const isWide = boxes.some((one) => one.scrollWidth > innerWidth);
    return { text, isWide, hasFailed: shown('#quillorant-content [role="alert"]') };
  });
  return (await settled.jsonValue())!;
}

async function examine(page: Page): Promise<string[]> {
  const { violations } = await new AxeBuilder({ page })
    // Many labels are fixed wordings that say what a press does, not what the button shows.
    .disableRules('label-content-name-mismatch')
    .setLegacyMode()
    .analyze();
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join('\n')}`);
}

for (const person of people) {
  test(`every address answers ${person.who}`, async ({ world }) => {
    test.slow();
    const page = await world.visit({ as: person.as, company: person.company, device: still });
    const refused: string[] = [];
    const faults: string[] = [];
    for (const address of [...addresses, ...targets(world), unknown]) {
      const { text, isWide, hasFailed } = await test.step(address, () => open(page, address));
      if (refusal.test(text)) refused.push(address);
      else if (hasFailed) faults.push(`${address} shows an error: ${text}`);
      if (isWide) faults.push(`${address} is wider than the screen`);
      if (examiner(address) !== person || needsTarget.includes(address)) continue;
      faults.push(...(await examine(page)).map((finding) => `${address} ${finding}`));
    }
    expect(faults).toEqual([]);
    expect(refused.sort()).toEqual([...person.refused, ...needsTarget, unknown].sort());
  });
}

test('every address answers somebody signed out', async ({ world }) => {
  const page = await world.visit({ path: '/Home', device: still });
  const landing = page.getByRole('heading', { name: 'Il lavoro comincia dalle persone' });
  const signIn = page.getByLabel('Email');
  const profiles = {
    [`/ProfiloLavoratore?workerId=${world.as('chiara').workerId}`]: 'Chiara Lombardi',
    [`/ProfiloAzienda?companyId=${world.companyOf('Ferrero Legno').context_id}`]: 'Ferrero Legno',
    '/azienda/@fornovesuvio': 'Forno Vesuvio',
    '/profile/@saraconti': 'Sara Conti',
    '/@marco.bellandi': 'Marco Bellandi',
  };
  const shapes = new Map([
    ['/Home', landing],
    ['/dev-access', signIn],
  ]);
  for (const [address, name] of Object.entries(profiles)) {
    shapes.set(address, page.getByRole('heading', { name, level: 1 }));
  }
  const faults: string[] = [];
  for (const address of [...addresses, ...targets(world), unknown]) {
    // Most look the same: without another page between them, the one before would answer.
    await navigate(page, '/dev-access');
    await expect(signIn).toBeVisible();
    await navigate(page, address);
    await expect(shapes.get(address) ?? landing, address).toBeVisible();
    // The page cuts off what sticks out, so that only the boxes tell. Strips scroll by themselves.
    const text = page
      .locator(':is(h1, h2, p, a, button, input):not([data-swipe-ignore] *)')
      .filter({ visible: true });
    const edges = await text.evaluateAll((all) => all.map((o) => o.getBoundingClientRect().right));
    if (Math.max(...edges) > page.viewportSize()!.width)
      faults.push(`${address} is wider than the screen`);
    if (shapes.has(address)) faults.push(...(await examine(page)));
  }
  expect(faults).toEqual([]);
});
