import type { SavedJobsPage } from '#features/jobs/hub/activity.records.ts';
import { ownerOfAlias } from '../domain/aliases.ts';
import { defineSeed } from './world.ts';

const career = { opportunity_scope: 'career', category: 'all', location: '', career_access: 'all' };
const seekers = [
  {
    login: 'sara',
    alias: 'saraconti',
    saved: ['Apprendista installatore fotovoltaico', 'Accoglienza per le giornate in cantina'],
    name: 'Primo impiego',
    filters: { ...career, work_path: 'career', keyword: '', career_access: 'accessible' },
  },
  {
    login: 'luca',
    alias: 'luca.gattuso',
    saved: ['Fotografo per il nuovo catalogo'],
    name: 'Servizi fotografici',
    filters: { ...career, work_path: 'professionals', keyword: 'fotograf' },
  },
];

export default defineSeed(async ({ as, backend, daysAgo }) => {
  daysAgo(1, '21:10');
  for (const { login, alias, saved, name, filters } of seekers) {
    const { context_type, context_id } = ownerOfAlias(backend.db, alias)!;
    const acting = { context_type, context_id };
    const { write_access } = await as(login).call<SavedJobsPage>('manage_job_activity', {
      ...acting,
      action: 'list_saved',
    });
    const first = () => ({
      ...acting,
      expected_revision: 0,
      expected_write_version: write_access.version,
      mutation_id: crypto.randomUUID(),
    });
    const jobs = backend.db.all<{ id: string }>(
      `SELECT id FROM job_request WHERE title IN (SELECT value FROM json_each(?))
         AND status = 'aperta' AND active_until > ?`,
      saved,
      backend.clock.now(),
    );
    for (const { id } of jobs) {
      const command = { ...first(), action: 'save', job_id: id, saved: true };
      await as(login).call('manage_job_activity', command);
    }
    await as(login).call('manage_saved_searches', {
      ...first(),
      ...{ action: 'create', search_type: 'jobs', expected_inventory_revision: 0, name, filters },
    });
  }
});
