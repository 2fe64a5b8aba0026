/*
 * Gives two job seekers a list of saved jobs and one saved search each. The saved list is read
 * first, only for the write version that the following commands have to name.
 */
import type { SavedJobsPage } from '#features/jobs/hub/activity.records.ts';
import { newId } from '../core/tools.ts';
import { defineSeed } from './world.ts';

/**
 * Shared defaults: a seeker overrides them by naming a key after the spread, as Sara does with
 * `career_access`.
 */
const career = { opportunity_scope: 'career', category: 'all', location: '', career_access: 'all' };
const seekers = [
  {
    login: 'sara',
    saved: ['Apprendista installatore fotovoltaico', 'Accoglienza per le giornate in cantina'],
    name: 'Primo impiego',
    filters: { ...career, work_path: 'career', keyword: '', career_access: 'accessible' },
  },
  {
    login: 'luca',
    saved: ['Fotografo per il nuovo catalogo'],
    name: 'Servizi fotografici',
    filters: { ...career, work_path: 'professionals', keyword: 'fotograf' },
  },
];

export default defineSeed(async ({ backend, daysAgo, through }) => {
  daysAgo(1, '21:10');
  for (const { login, saved, name, filters } of seekers) {
    const { act } = through(login);
    const { write_access } = await act<SavedJobsPage>('manage_job_activity', {
      action: 'list_saved',
    });
    // A function, so that each command gets its own mutation id. Revision 0 stands for something
    // not saved before.
    const first = () => ({
      expected_revision: 0,
      expected_write_version: write_access.version,
      mutation_id: newId(),
    });
    // Looks jobs up by title and takes only open ones that are still active; a title without such
    // a job is passed over silently.
    const jobs = backend.db.all<{ id: string }>(
      `SELECT id FROM job_request WHERE title IN (SELECT value FROM json_each(?))
         AND status = 'aperta' AND active_until > ?`,
      saved,
      backend.clock.now(),
    );
    for (const { id } of jobs) {
      const command = { ...first(), action: 'save', job_id: id, saved: true };
      await act('manage_job_activity', command);
    }
    await act('manage_saved_searches', {
      ...first(),
      ...{ action: 'create', search_type: 'jobs', expected_inventory_revision: 0, name, filters },
    });
  }
});
