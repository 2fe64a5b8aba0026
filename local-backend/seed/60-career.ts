import { countVisit } from '../domain/workers/visits.ts';
import { defineSeed } from './world.ts';

/** Three months of visits to the workers' profiles, more of them lately. */
export default defineSeed(({ backend, daysAgo }) => {
  const workers = backend.db.all<{ id: string; accountId: string }>(
    'SELECT id, account_id AS accountId FROM worker WHERE is_public AND account_id IS NOT NULL ORDER BY full_name',
  );
  // The same world at every start: no real chance.
  let state = 7;
  const draw = () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;

  for (let days = 89; days >= 1; days -= 1) {
    daysAgo(days, '13:15');
    backend.command((tools) => {
      for (const { id } of workers) {
        const interest = draw() * (0.45 - days / 280);
        for (const viewer of workers) {
          if (draw() < interest) countVisit(tools, { type: 'worker', ...viewer }, id);
        }
      }
    });
  }
});
