/*
 * Checks the rules for a page of jobs and for a restored search. A valid page is built once and
 * each refusal changes one thing in it, so a failure points at a single rule.
 */
import { expect, it } from 'vitest';
import { jobFixture } from '../announcement/job.fixtures.ts';
import {
  defaultDiscoveryFilters,
  restoreDiscoveryFilters,
  validateJobDiscoveryReceipt,
} from './discovery.records.ts';

const reader = { context_type: 'worker', context_id: 'w1' } as const;
const path = { opportunity_scope: 'career', work_path: 'career' } as const;
/**
 * The id is that of the one job on the page, as the cursor must point at the last job.
 */
const cursor = { ...reader, id: 'j1', criteria: path };
const page = {
  ...{ ok: true, ...reader, ...path, applications_available: true },
  ...{ jobs: [jobFixture()], has_more: true, next_cursor: cursor },
};
const broken = expect.objectContaining({ code: 'INVALID_JOB_DISCOVERY' });
/**
 * The valid form of a last page: no more jobs and no cursor.
 */
const last = { ...page, has_more: false, next_cursor: null };

it.each<[string, object]>([
  ['another reader', { context_id: 'w2' }],
  ['a job twice', { jobs: [jobFixture(), jobFixture()] }],
  ['a closed job', { jobs: [jobFixture({ status: 'cancellata' })] }],
  ['a job of another path', { jobs: [jobFixture({ contract_type: 'stage' })] }],
  ['a cursor on the last page', { has_more: false }],
  ['a cursor of another context', { next_cursor: { ...cursor, context_id: 'w2' } }],
  ['a cursor behind another job', { next_cursor: { ...cursor, id: 'j2' } }],
  ['a cursor of another path', { next_cursor: { ...cursor, criteria: { work_path: 'flash' } } }],
])('refuses a page with %s', (_fault, change) => {
  // The unchanged page must pass first; otherwise the refusal below could come from a broken
  // fixture.
  expect(validateJobDiscoveryReceipt(page, reader, path)).toBe(page);
  expect(() => validateJobDiscoveryReceipt({ ...page, ...change }, reader, path)).toThrow(broken);
});

it('takes as a detail only the job that was asked for', () => {
  expect(validateJobDiscoveryReceipt(last, reader, path, 'j1')).toBe(last);
  expect(() => validateJobDiscoveryReceipt(last, reader, path, 'j2')).toThrow(broken);
  // The job is the right one, but a page with more to come is no detail.
  expect(() => validateJobDiscoveryReceipt(page, reader, path, 'j1')).toThrow(broken);
});

it('restores only a consistent search of this person and session', () => {
  // The scope is `flash` by default, where career access has no meaning: `junior` is valid here
  // but comes back as `all`. The spaces around `bar` must survive.
  const filters = { ...defaultDiscoveryFilters, search: ' bar ', career_access: 'junior' };
  const state = { accountId: 'a', authGeneration: 2, contextType: 'worker', contextId: 'w1' };
  const restore = (change: object) =>
    restoreDiscoveryFilters({ ...state, filters, ...change }, 'a', { ...reader, isReady: true }, 2);
  // `toEqual` is right here because a restored search is a new object.
  expect(restore({})).toEqual({ ...defaultDiscoveryFilters, search: ' bar ' });
  // Each of these must yield the shared defaults themselves, hence `toBe`. A null work path is not
  // the same as one left out.
  for (const change of [
    { authGeneration: 1 },
    { contextId: 'w2' },
    { filters: { ...filters, work_path: 'internship' } },
    { filters: { ...filters, work_path: null } },
  ])
    expect(restore(change)).toBe(defaultDiscoveryFilters);
});
