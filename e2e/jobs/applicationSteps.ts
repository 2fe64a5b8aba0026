/*
 * Puts an application for the trade fair stand in place through backend calls, acting for Sara
 * when she applies and for Ferrero Legno when the company accepts.
 */
import type { World } from '../harness/index.ts';

export const stand = 'Aiuto montatore per lo stand in fiera';

/** The work has been under way since yesterday, around the clock, and goes on. */
export const letStandBegin = ({ backend }: World) =>
  backend.db.run(
    `UPDATE job_request SET details = json_set(details, '$.date', date('now', '-1 day'),
       '$.time_start', '00:00', '$.time_end', '00:00') WHERE title = ?`,
    stand,
  );

/** Sara applies for the stand; gives the application's id. */
export async function applyAsSara(world: World): Promise<string> {
  const { call, acting } = world.as('sara');
  // The job must be in the database under this exact title. `letStandBegin` sets only its details,
  // not its revision, so the 1 expected below still fits after it.
  const job = world.backend.db.get('SELECT id FROM job_request WHERE title = ?', stand)!;
  const reply = await call<{ application: { id: string } }>('manage_job_applications', {
    ...acting,
    action: 'apply',
    job_request_id: job.id,
    opportunity_scope: 'flash',
    expected_revision: 1,
    submission_id: crypto.randomUUID(),
  });
  return reply.application.id;
}

/**
 * The login decides who acts for the company. It fits a fresh application only, since revision 1
 * is expected.
 */
export const acceptAs = (world: World, login: string, application_id: string) =>
  world.as(login).call('manage_job_applications', {
    ...world.companyOf('Ferrero Legno'),
    action: 'decide',
    application_id,
    status: 'accettata',
    expected_revision: 1,
    mutation_id: crypto.randomUUID(),
  });
