/*
 * Opens pages while calls fail and the browser reports being offline. Each has to name the missing
 * network as the reason, without also claiming that something is unavailable or impossible, and
 * has to recover by itself once the network returns. Sheets that open over a page are held to the
 * same.
 */
import {
  content,
  dropCall,
  everyCall,
  expect,
  navigate,
  type Page,
  test,
} from '../harness/index.ts';

/**
 * Each key is a person and becomes one test, which goes through that person's addresses in turn.
 */
const pagesOf = {
  sara: [
    ...['/Accordi', '/Candidature', '/Annunci', '/Esplora', '/Network', '/Messaggi'],
    ...['/DisponibilitaLavoratore', '/ReferenzeProfessionali', '/AnalyticsLavoratore', '/Premium'],
    '/SmartMatches',
  ],
  admin: [
    ...['/AdminCompanyVerification', '/AdminCnelImport', '/MarketIntelligence', '/admin/monitor'],
    ...['/ModerazionePost', '/ModerazioneRecensioni'],
  ],
};

/** Only calls fail: without its code no page would get as far as having something to say. */
async function losesNetwork(page: Page): Promise<() => Promise<void>> {
  const tell = (isOnline: boolean) =>
    page.evaluate((onLine) => {
      // Lays a property of its own over the browser's. It must be configurable, or the second
      // call, which reports the return, would throw.
      Object.defineProperty(navigator, 'onLine', { configurable: true, value: onLine });
      window.dispatchEvent(new Event(onLine ? 'online' : 'offline'));
    }, isOnline);
  // Calls fail before the page hears of it, and work again before it hears of the return. The
  // other way round, whatever it reads on 'online' could still fail.
  const repair = await dropCall(page, everyCall);
  await tell(false);
  return async () => {
    await repair();
    await tell(true);
  };
}

for (const [as, pages] of Object.entries(pagesOf)) {
  test(`a page that is opened offline says so, blames nothing else, and reads once the network is back (${as})`, async ({
    world,
  }) => {
    test.slow();
    const page = await world.visit({ as, path: '/Aiuto' });
    for (const address of pages) {
      await test.step(address, async () => {
        const returns = await losesNetwork(page);
        await navigate(page, address);
        const notice = content(page)
          .getByText(/^Sei offline\b/)
          .filter({ visible: true });
        await expect(notice.first()).toBeVisible();
        const others = content(page)
          .getByText(/non (?:è )?disponibil|Impossibile|non è stato possibile/i)
          .filter({ visible: true, hasNotText: 'Versione installata' });
        // Checked only after the notice is visible, since a page that shows nothing yet would pass
        // at once.
        await expect(others).toHaveCount(0);
        await returns();
        await expect(notice).toHaveCount(0);
        await expect(others).toHaveCount(0);
      });
    }
  });
}

test('a sheet that is opened offline blames neither consents nor rights', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/CompanyRadar' });
  await expect(page.getByText(/talenti in questa pagina/)).toBeVisible();
  const returns = await losesNetwork(page);
  for (const opener of [/^Apri segnali Radar/, 'Apri talenti salvati']) {
    await page.getByRole('button', { name: opener }).click();
    const sheet = page.getByRole('dialog');
    await expect(sheet.getByText('Sei offline.')).toBeVisible();
    await expect(sheet.getByText(/non disponibil/)).toHaveCount(0);
    await page.keyboard.press('Escape');
    // The next round looks for a dialog without a name, so this one has to be gone first.
    await expect(sheet).toHaveCount(0);
  }
  await returns();
});
