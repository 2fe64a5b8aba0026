/*
 * Feeds altered replies to the readers of owned announcements and expects the code of the rule
 * they break. Each row changes a page that otherwise fits the command, so the code shows which
 * comparison failed.
 */
import { expect, it } from 'vitest';
import { jobFixture } from '../announcement/job.fixtures.ts';
import { ownedJobCalls } from './ownedJobs.records.ts';

const scope = { context_type: 'company', context_id: 'c1' } as const;
const answer = { ...scope, ok: true, can_manage: true };
const page = { ...answer, jobs: [jobFixture()], has_more: false, next_cursor: null };
/**
 * Compares the code alone, so the wording of an error may change freely.
 */
const failure = (code: string) => expect.objectContaining({ code });

it.each([
  [{ jobs: [jobFixture(), jobFixture()] }, 'INVALID_OWNED_JOBS'],
  [{ jobs: [jobFixture({ author_context_id: 'c2' })] }, 'INVALID_OWNED_JOBS'],
  [{ has_more: true }, 'INVALID_OWNED_JOBS'],
  [{ has_more: true, next_cursor: { ...scope, id: 'j2' } }, 'INVALID_OWNED_JOBS'],
  [{ jobs: [jobFixture({ opportunity_scope: 'flash' })] }, 'INVALID_OWNED_JOB_SCOPE'],
  [{ jobs: [jobFixture({ status: 'cancellata' })] }, 'INVALID_OWNED_JOB_STATUS'],
])('refuses a page that is not what was asked for (%#)', (change, code) => {
  // Wrapped in a function, since `toThrow` has to make the call itself to catch the error.
  const read = () =>
    ownedJobCalls.listOwned.read(
      { ...page, ...change },
      { ...scope, scope: 'career', status: 'aperta' },
    );
  expect(read).toThrow(failure(code));
});

it('does not take a job that is still open for closed', () => {
  // Revision 2 is what a close from revision 1 must give, which leaves the status as the reason
  // for refusal.
  const reply = { ...answer, job: jobFixture({ revision: 2 }) };
  expect(() =>
    ownedJobCalls.close.read(reply, { ...scope, job_id: 'j1', expected_revision: 1 }),
  ).toThrow(failure('INVALID_JOB_CLOSE'));
});
