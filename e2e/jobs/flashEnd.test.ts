/*
 * Checks what becomes of a Flash job once its working hours are past, both for those who want to
 * apply and for its owner. `announceOn` moves a stored job to a chosen shift; the tests then
 * either let time pass over its end or start with a job already over.
 */
import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { workEnds } from '#features/jobs/announcement/workHours.records.ts';
import { expect, press, test, type World } from '../harness/index.ts';
import { field, inDays, jobCard, openJob } from '../job-publication/steps.ts';
import { acceptAs, applyAsSara, stand } from './applicationSteps.ts';

const hedge = 'Potatura della siepe e dell’orto';
const minute = 60_000;

/** The day and the hour on an Italian clock. */
const italian = (at: number) =>
  new Date(at).toLocaleString('sv', { timeZone: 'Europe/Rome' }).slice(0, 16).split(' ');

/**
 * `json_patch` replaces only the fields given and leaves the other details alone. `active_until`
 * is worked out from the same shift, which must be complete enough for `workEnds` to give an end.
 */
const announceOn = ({ backend }: World, title: string, shift: JobDetails) =>
  backend.db.run(
    'UPDATE job_request SET details = json_patch(details, ?), active_until = ? WHERE title = ?',
    shift,
    new Date(workEnds(shift)!).toISOString(),
    title,
  );

test('a Flash job takes applications until its work ends, and its owner reads that it is over', async ({
  world,
}) => {
  // At 15:10 in Italy the shift runs from 14:40 to 15:40. Forty minutes later it is 15:50, ten
  // minutes past the end.
  const [date, time_start] = italian(Date.now() - 30 * minute);
  const [, time_end] = italian(Date.now() + 30 * minute);
  announceOn(world, hedge, { date, time_start, time_end });
  const tommaso = await world.visit({ as: 'tommaso', path: '/Esplora', clock: true });
  const card = tommaso.getByRole('article', { name: hedge });
  await card.getByRole('button', { name: 'Dettagli' }).click();
  await expect(tommaso.getByRole('button', { name: 'Invia candidatura' })).toBeVisible();
  await world.passTime(40 * minute);
  // The page was opened in time and still shows the button, so the end is discovered on pressing
  // it.
  await press(tommaso, 'Invia candidatura');
  await expect(tommaso.getByText('Questo Flash è terminato.')).toBeVisible();
  await tommaso.goto('/Esplora');
  // Some other card must be there first, or the missing one would prove nothing but an empty list.
  await expect(tommaso.getByRole('article').first()).toBeVisible();
  await expect(card).toBeHidden();

  const sara = await world.visit({ as: 'sara', path: '/Annunci', clock: true });
  await expect(sara.getByRole('article', { name: hedge })).toContainText(
    'Questo Flash è terminato',
  );
});

test('a Flash job that is over is published again, and whoever did it can apply for the new day', async ({
  world,
}) => {
  // Sara already has an accepted application for the old days, which must not bar her from the new
  // one.
  await acceptAs(world, 'marco', await applyAsSara(world));
  const over = inDays(-2);
  const hours = { time_start: '08:00', time_end: '16:00' };
  announceOn(world, stand, { date: over, date_end: over, ...hours });
  const marco = await world.visit({ as: 'marco', company: 'Ferrero Legno', path: '/Annunci' });
  await openJob(marco, stand);
  await expect(marco.getByText('Riutilizza l’annuncio e indica nuove date')).toBeVisible();
  await press(marco, 'Modifica');
  // Both dates move, or the last day would lie a week before the first.
  for (const name of ['date', 'date_end']) await field(marco, name).fill(inDays(5));
  await press(marco, 'Continua');
  await press(marco, 'Continua');
  await press(marco, 'Salva modifiche');
  // Saving leaves two cards: a new open one beside the completed one.
  await expect(jobCard(marco, stand).filter({ hasText: 'Aperto' })).toHaveCount(1);
  await expect(jobCard(marco, stand).filter({ hasText: 'Completato' })).toHaveCount(1);

  const sara = await world.visit({ as: 'sara', path: '/Esplora' });
  // The click demands a single match, so the completed job must not be offered here as well.
  await jobCard(sara, stand).getByRole('button', { name: 'Dettagli' }).click();
  await press(sara, 'Invia candidatura');
  await expect(sara.getByText('La proposta è registrata.')).toBeVisible();
});
