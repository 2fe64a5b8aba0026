/*
 * Follows one calendar connection from a refused consent to import, export and disconnection, and
 * then checks what a recruiter sees of a company's agenda. The import is made to fail once and is
 * later interrupted by hiding the page, so that the repeated command can be observed.
 */
import {
  expect,
  failCall,
  holdCall,
  press,
  recordCalls,
  setHidden,
  test,
} from '../harness/index.ts';
import { addEvent, awaitNewMonth, path } from './steps.ts';

test.beforeEach(({ world }) => awaitNewMonth(world));

const connect = 'Collega Google Calendar nel browser';

test('refuses, connects, imports through a pause, exports and disconnects', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path: `${path}?section=calendar` });
  await expect(page.getByRole('region', { name: 'Collegamenti Google Calendar' })).toBeFocused();
  await press(page, connect);
  await press(page, 'Rifiuta');
  await press(page, connect);
  await press(page, 'Consenti');
  await expect(page.getByText('Collegamento attivo', { exact: true })).toBeVisible();

  // Only one import is refused, so the next one meets the hold set below instead.
  await failCall(page, 'google-calendar', { status: 409, times: 1 });
  await press(page, 'Importa eventi Google del periodo visualizzato');
  await expect(page.getByText('Operazione non eseguita.')).toBeVisible();

  const sent = recordCalls(page, 'google-calendar');
  const release = await holdCall(page, 'google-calendar');
  await page.getByLabel('Usa gli impegni di questa importazione').check();
  await press(page, 'Importa eventi Google del periodo visualizzato');
  // The request must have left before the page is hidden; otherwise the pause would catch a
  // command that was never sent.
  await expect.poll(() => sent.length).toBe(1);
  await setHidden(page);
  release();
  await setHidden(page, false);
  // The consent ticked before the pause is still part of the waiting command, so the retry sends
  // the same choice.
  await expect(
    page.getByText('Consenso alla condivisione dei soli orari del comando: sì.'),
  ).toBeVisible();
  await press(page, 'Riprova lo stesso comando Calendar');
  await expect(page.getByText('4 eventi privati importati.')).toBeVisible();
  await expect(page.getByText('Eventi privati presenti: 4.')).toBeVisible();

  await addEvent(page, 'Da esportare');
  await page.getByText('Esporta un solo evento manuale').click();
  await page
    .getByRole('combobox', { name: 'Evento manuale' })
    .selectOption({ label: 'Da esportare' });
  await page.getByLabel('Invia titolo, note e luogo').check();
  await press(page, 'Esporta questo evento manuale');
  await expect(page.getByText('Evento manuale esportato su Google.')).toBeVisible();

  await page.getByLabel('Rimuovi da Quillorant il collegamento').check();
  await press(page, 'Scollega Google Calendar');
  // Starts a new connection after the old one was removed. The event exported earlier must still
  // be named on the page.
  await press(page, connect);
  await expect(page.getByText(/Da esportare, .* UTC/)).toBeVisible();
});

test('a recruiter keeps the company’s agenda, but not its calendar', async ({ world }) => {
  const page = await world.visit({ as: 'marco', company: 'Ferrero Legno', path });
  await expect(page.getByText('solo al proprietario del contesto attivo')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Nuovo evento' })).toBeEnabled();
  // Checked once the agenda is usable, so the absence is not just a page that is still loading.
  await expect(page.getByText('Disponibilità settimanale')).toHaveCount(0);
  await press(page, 'Nuovo evento');
  await expect(page.getByLabel('Visibilità')).toContainText('Solo il team');
});
