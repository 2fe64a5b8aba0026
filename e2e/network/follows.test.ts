/*
 * Follows between a worker and companies or colleagues, seen from the Radar tab of the network
 * page. One test needs both sides open, as the name of an anonymous company depends on its answer;
 * the other takes a profile off with the reply lost on the way.
 */
import { expect, loseReply, press, test } from '../harness/index.ts';
import { pressIn, rowOf } from './steps.ts';

test('an anonymous company is named only once it has agreed', async ({ world }) => {
  const giulia = await world.visit({ as: 'giulia', path: '/Network?tab=radar' });
  await pressIn(giulia, 'Azienda anonima', 'Richiedi visibilità');
  await expect(rowOf(giulia, 'Azienda anonima')).toContainText('in attesa di risposta');

  const elena = await world.visit({ as: 'elena', company: 'Casa Adige', path: '/Home' });
  await elena.getByRole('button', { name: /^Notifiche/ }).click();
  await elena.getByText('Giulia Ferrero chiede di sapere chi sei.').click();
  await pressIn(elena, 'Giulia Ferrero', 'Rifiuta visibilità');
  // Giulia's page has been open all along and is not reloaded, so each answer has to reach it by
  // itself.
  await expect(rowOf(giulia, 'Azienda anonima')).toContainText('non mostrarsi');
  // A refusal is not final: the company can still share its name afterwards.
  await pressIn(elena, 'Giulia Ferrero', 'Condividi visibilità');
  await expect(rowOf(giulia, 'Casa Adige')).toBeVisible();
  await expect(rowOf(giulia, 'Azienda anonima')).toBeHidden();
});

test('a profile is taken off the Radar, also when the reply is lost', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Network?tab=radar' });
  await press(page, 'Professionisti');
  await loseReply(page, 'manage_follow_radar');
  await pressIn(page, 'Luca Gattuso', 'Rimuovi dal Radar');
  await press(page, 'Rimuovi');
  // Repeats the removal whose outcome was unknown; one that had already taken effect must not end
  // in an error.
  await press(page, 'Riprova la stessa operazione Radar');
  await expect(page.getByText('Operazione Radar non confermata.')).toBeHidden();
  await expect(rowOf(page, 'Luca Gattuso')).toBeHidden();
  // Another profile is still listed, so the missing one was removed and the list is not simply
  // empty.
  await expect(rowOf(page, 'Nadia Sanna')).toBeVisible();
});
