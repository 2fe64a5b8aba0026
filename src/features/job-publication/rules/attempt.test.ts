/*
 * Checks the rules for writing a job: how a stored attempt becomes a request, which receipts of an
 * edit are accepted, and how failures are sorted. The functions are called directly, without a
 * service or a device's storage.
 */
import { expect, it } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { jobFixture } from '#features/jobs/announcement/job.fixtures.ts';
import { jobDraftEnvelope, toPublicationRequest } from './attempt.records.ts';
import { validateEditReceipt } from './receipts.records.ts';
import { classifyJobWriteError } from './writeErrors.records.ts';

const scope = { context_type: 'company', context_id: 'c1' } as const;
const target = { id: 'j1', revision: 3, opportunity_scope: 'career' } as const;

it('takes neither the actor nor the attempt from the data, which stays as it was', () => {
  const data = {
    conditions: { a: 1 },
    context_id: 'other',
    publication_id: 'old',
    expected_updated_date: 'x',
  };
  const attempt = jobDraftEnvelope('attempt', { data, target });
  // Changed after the envelope was made: the request must still carry 1, which shows that nested
  // values were copied and not merely frozen.
  data.conditions.a = 2;
  expect(Object.isFrozen(attempt.payload.data.conditions)).toBe(true);
  // With a target, the attempt's id becomes `mutation_id` and no `publication_id` is sent. Without
  // a position there are no coordinates and the flag is false.
  expect(toPublicationRequest(attempt, { ...scope, expected_account_id: 'a1' })).toEqual({
    ...scope,
    conditions: { a: 1 },
    expected_account_id: 'a1',
    edit_job_id: 'j1',
    expected_revision: 3,
    mutation_id: 'attempt',
    location_coordinates_confirmed: false,
  });
});

it('lets only a repeated edit show a job that has moved on', () => {
  const read = (replayed: boolean, change: object) => () =>
    validateEditReceipt(
      { ok: true, replayed, applied_revision: 4, job: jobFixture({ revision: 4, ...change }) },
      scope,
      target,
    );
  // The edit started from revision 3 and was applied as 4, so a job at 6 has changed since. That
  // fits a replayed answer, not a first one; another scope or author is refused even when
  // replayed.
  const movedOn = { revision: 6, status: 'completata' };
  expect(read(false, {})).not.toThrow();
  expect(read(true, movedOn)).not.toThrow();
  expect(read(false, movedOn)).toThrow('Esito non confermato');
  expect(read(true, { opportunity_scope: 'flash' })).toThrow('Esito non confermato');
  expect(read(true, { author_context_id: 'c2' })).toThrow(
    'La pubblicazione non è stata confermata',
  );
});

// The flags are compared in the order of the result's members. An empty list means that the
// failure neither settles the write nor ends access.
it.each([
  [409, 'BACKEND_409', ['definitive', 'review']],
  [403, 'BACKEND_403', ['definitive', 'accessLost']],
  [409, 'ACCOUNT_CHANGED', ['accessLost']],
  [400, 'INVALID_JOB_ID', []],
  [500, 'BACKEND_500', []],
])('sorts the failure %i %s', (status, code, flags) => {
  const sorted = Object.entries(classifyJobWriteError(createBackendError(status, code)));
  expect(sorted.filter(([, holds]) => holds).map(([name]) => name)).toEqual(flags);
});
