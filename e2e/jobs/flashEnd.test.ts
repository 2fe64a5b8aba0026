import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { workEnds } from '#features/jobs/announcement/workHours.records.ts';
import { expect, press, test } from '../harness/index.ts';

const hedge = 'Potatura della siepe e dell’orto';
const minute = 60_000;

/** The day and the hour on an Italian clock. */
const italian = (at: number) =>
  new Date(at).toLocaleString('sv', { timeZone: 'Europe/Rome' }).slice(0, 16).split(' ');

test('a Flash job takes applications until its work ends, and its owner reads that it is over', async ({
  world,
}) => {
  const [date, time_start] = italian(Date.now() - 30 * minute);
  const [, time_end] = italian(Date.now() + 30 * minute);
  const shift = { date, time_start, time_end } satisfies JobDetails;
  world.backend.db.run(
    'UPDATE job_request SET details = json_patch(details, ?), active_until = ? WHERE title = ?',
    shift,
    new Date(workEnds(shift)!).toISOString(),
    hedge,
  );
  const tommaso = await world.visit({ as: 'tommaso', path: '/Esplora', clock: true });
  const card = tommaso.getByRole('article', { name: hedge });
  await card.getByRole('button', { name: 'Dettagli' }).click();
  await expect(tommaso.getByRole('button', { name: 'Invia candidatura' })).toBeVisible();
  await world.passTime(40 * minute);
  await press(tommaso, 'Invia candidatura');
  await expect(tommaso.getByText('Questo Flash è terminato.')).toBeVisible();
  await tommaso.goto('/Esplora');
  await expect(tommaso.getByRole('article').first()).toBeVisible();
  await expect(card).toBeHidden();

  const sara = await world.visit({ as: 'sara', path: '/Annunci', clock: true });
  await expect(sara.getByRole('article', { name: hedge })).toContainText(
    'Questo Flash è terminato',
  );
});
