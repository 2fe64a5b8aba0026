/*
 * Exercises the company verification queue, the monitor and the closed administration addresses.
 * The decision tests let a page fall behind the backend, through a second administrator or a lost
 * reply, and expect it to ask for a fresh list. The last two tests cover what is shown when a read
 * fails and what is requested when access is refused.
 */
import type { Page } from '@playwright/test';
import {
  expect,
  failCall,
  loseReply,
  navigate,
  press,
  recordCalls,
  setHidden,
  test,
} from '../harness/index.ts';

const path = '/AdminCompanyVerification';
const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name });
const open = (page: Page, name: string) =>
  card(page, name).getByRole('button', { name: 'Visualizza' }).click();

test('two administrators decide on one request: the second is told to reload', async ({
  world,
}) => {
  const first = await world.visit({ as: 'admin', path: '/AdminDashboard' });
  await first.getByRole('link', { name: /Verifiche aziende/ }).click();
  const second = await world.visit({ as: 'admin', path });
  // Both dialogs open on the same state before either administrator acts. The second one is
  // therefore out of date as soon as the first starts the review.
  for (const page of [first, second]) await open(page, 'Forno Vesuvio');

  await press(first, 'Avvia revisione');
  await expect(first.getByRole('dialog')).toContainText('In revisione');
  await press(first, 'Approva');
  await expect(first.getByRole('dialog')).toBeHidden();
  await press(first, 'Aziende verificate');
  await card(first, 'Forno Vesuvio').getByRole('button', { name: 'Sospendi badge' }).click();
  await expect(card(first, 'Forno Vesuvio')).toContainText('Badge sospeso');
  await open(first, 'Forno Vesuvio');
  await expect(first.getByRole('heading', { name: 'Forno Vesuvio' })).toBeVisible();
  // Going back must show the list with the suspended badge, not its state before the suspension.
  await first.goBack();
  await expect(card(first, 'Forno Vesuvio')).toContainText('Badge sospeso');

  await press(second, 'Rifiuta');
  await second.getByLabel('Motivazione').fill('Partita IVA cessata');
  await press(second, 'Conferma');
  await expect(second.getByRole('alert')).toContainText('La richiesta o il badge sono cambiati');
  await press(second, 'Aggiorna verifiche');
  await expect(second.getByRole('article')).toHaveCount(1);
});

test('a refused reason stays, and a lost reply asks for a fresh list', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  await open(page, 'Forno Vesuvio');
  await press(page, 'Modifiche');
  // The outer spaces are deliberate: '  Manca il numero civico ' has to reach the table as 'Manca
  // il numero civico'.
  await page.getByLabel('Motivazione').fill('  Manca il numero civico ');
  // To look the company up in a register.
  await setHidden(page);
  await expect(page.getByText('La revisione è in pausa.')).toBeVisible();
  await setHidden(page, false);
  // With `times: 1` only the first confirmation is refused. The second one sends the text that
  // stayed in the field, since nothing is typed again.
  await failCall(page, 'manage_company_verification', { status: 400, times: 1 });
  await press(page, 'Conferma');
  await expect(page.getByRole('dialog')).toContainText('Controlla i dati e la motivazione.');
  await loseReply(page, 'manage_company_verification');
  await press(page, 'Conferma');
  await expect(page.getByRole('alert')).toContainText('Operazione non confermata.');
  await press(page, 'Aggiorna verifiche');
  await expect(card(page, 'Forno Vesuvio')).toContainText('Da aggiornare');
  // The decision whose reply was lost did arrive, and the refused one left no row.
  expect(world.backend.db.all('SELECT decision, reason FROM admin_decision')).toEqual([
    { decision: 'needs_changes', reason: 'Manca il numero civico' },
  ]);
});

test('the monitor reads at every return, and drops what it cannot renew', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path: '/admin/monitor' });
  await expect(page.getByRole('article')).toHaveCount(4);
  await setHidden(page);
  await setHidden(page, false);
  await expect(page.getByRole('article')).toHaveCount(4);
  // This failure lasts, unlike one with `times`. The four cards must go, so that old figures don't
  // stand beside the error as if they were current.
  await failCall(page, 'get_admin_monitor');
  await press(page, 'Aggiorna');
  await expect(page.getByRole('alert')).toContainText('Monitor temporaneamente non disponibile');
  await expect(page.getByRole('article')).toHaveCount(0);
});

test('whoever is no administrator finds every address closed', async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/AdminDashboard' });
  const sent = ['get_admin_monitor', 'manage_company_verification', 'manage_post_moderation'].map(
    (name) => recordCalls(page, name),
  );
  const refusal = page.getByRole('heading', { name: /non consentito|riservata agli/ });
  await expect(refusal).toBeVisible();
  const paths = [
    '/admin/monitor',
    '/ModerazionePost',
    '/AdminAccountReset',
    '/ModerazioneRecensioni',
  ];
  for (const closed of [...paths, path]) {
    // Or the refusal of the last address would do for this one.
    await navigate(page, '/Aiuto');
    await expect(refusal).toHaveCount(0);
    await navigate(page, closed);
    await expect(refusal).toBeVisible();
  }
  // `sent` holds three recordings, one per call name. Flattened and empty, they show that none of
  // these calls went out while the five addresses were visited.
  expect(sent.flat()).toEqual([]);
});
