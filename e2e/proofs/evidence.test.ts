/*
 * One unsaved note and its audience are followed through a closed dialog, a restart and a refused
 * save, down to the stored row. openLink runs again after each closing or restart, because the
 * dialog has to be opened anew before its two fields can be read.
 */
import { expect, failCall, type Page, press, restart, test, untilKept } from '../harness/index.ts';

const path = '/ProfiloLavoratore';

async function openLink(page: Page) {
  await press(page, 'Prove');
  const link = page.getByRole('region', { name: 'Collegamento Incastri tradizionali Portfolio' });
  return { audience: link.getByLabel(/^Visibilità/), note: link.getByLabel(/^Nota pubblica/) };
}

test('a note comes back with the audience that it was written for, and a choice without one does not', async ({
  world,
}) => {
  let page = await world.visit({ as: 'giulia', path });
  let link = await openLink(page);
  await expect(link.audience).toHaveValue('public');
  await link.audience.selectOption('Privato');
  await press(page, 'Chiudi prove');
  // Nothing beside it would tell that it was never saved.
  link = await openLink(page);
  await expect(link.audience).toHaveValue('public');

  await link.audience.selectOption('Privato');
  await untilKept(page, undefined, () => link.note.fill('Non per tutti.'));
  await press(page, 'Chiudi prove');
  link = await openLink(page);
  await expect(link.note).toHaveValue('Non per tutti.');
  await expect(link.audience).toHaveValue('private');
  // The restart hands back another page, so the fields must be looked up again on it.
  page = await restart(page, path);
  link = await openLink(page);
  await expect(link.note).toHaveValue('Non per tutti.');
  await expect(link.audience).toHaveValue('private');

  // Just one update is refused, so the second press gets through; in between, the choice must not
  // fall back to public.
  await failCall(page, 'manage_skill_evidence', { status: 409, only: '"update"', times: 1 });
  await press(page, 'Salva collegamento Portfolio');
  await expect(page.getByText('Modifica non salvata.')).toBeVisible();
  await expect(link.audience).toHaveValue('private');
  await press(page, 'Salva collegamento Portfolio');
  await expect(page.getByText('Modifica salvata')).toBeVisible();
  // Comparing the whole result also proves that a single row carries this note.
  const saved = "SELECT visibility FROM proof_evidence WHERE public_note = 'Non per tutti.'";
  expect(world.backend.db.all(saved)).toEqual([{ visibility: 'private' }]);
});
