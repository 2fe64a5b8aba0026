/*
 * Takes a market observation through simulation, approval and revocation, then rejects a proposal
 * that has changed in the meantime. Each decision passes through the same confirmation, and a
 * request without a reply must be repeated as it was, so that it leaves one proposal.
 */
import type { Page } from '@playwright/test';
import { expect, loseReply, press, test } from '../harness/index.ts';

const path = '/MarketIntelligence';
const rows = (page: Page, step: string) =>
  page.getByRole('region', { name: step }).getByRole('listitem');
const choose = (page: Page, step: string, name: string) =>
  rows(page, step).filter({ hasText: 'Flash' }).getByRole('button', { name }).click();

async function confirmChoice(page: Page): Promise<void> {
  await page.getByLabel('Ho verificato i dati').check();
  await press(page, 'Conferma la scelta');
}

test('an observation becomes a proposal once, which is approved and revoked', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  await choose(page, 'Segnali osservati', 'Salva osservazione');
  await choose(page, 'Memoria del mercato', 'Prepara simulazione');
  // The form stays open after 99 is confirmed, and the number is replaced by 3 before anything is
  // created.
  await page.getByLabel('Numero di iniziative').fill('99');
  await confirmChoice(page);
  await page.getByLabel('Numero di iniziative').fill('3');
  await loseReply(page, 'manage_market_intelligence');
  await confirmChoice(page);
  // While the outcome is unknown, the ordinary refresh is blocked and only the same request can be
  // verified.
  await expect(page.getByRole('button', { name: 'Aggiorna', exact: true })).toBeDisabled();
  await press(page, 'Verifica la stessa richiesta');
  // Exactly two entries are expected, so a duplicate from the repetition would show up as a third.
  await expect(rows(page, 'Simulazioni da revisionare')).toHaveText([/di 3 /, /di 4 /]);

  await choose(page, 'Simulazioni da revisionare', 'Revisiona e approva');
  await confirmChoice(page);
  await choose(page, 'Decisioni registrate', 'Revoca decisione');
  await confirmChoice(page);
  await expect(page.getByText('Flash · Revocata')).toBeVisible();
});

test('a decision on a proposal that changed meanwhile asks for a new read', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  await press(page, 'Revisiona e rifiuta');
  // The page still holds the earlier revision, so its decision no longer fits the stored proposal.
  world.backend.db.run('UPDATE market_simulation SET revision = revision + 1');
  await confirmChoice(page);
  await expect(page.getByRole('alert')).toHaveText(/I dati sono cambiati/);
  // The outdated lists are cleared, and come back only after a new read.
  await expect(rows(page, 'Segnali osservati')).toHaveCount(0);
  await press(page, 'Aggiorna');
  await expect(rows(page, 'Segnali osservati')).toHaveCount(2);
});
