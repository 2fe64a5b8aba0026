/*
 * Checks the lookups in both directions, from a job to its path and from an id to a path,
 * including pairs and ids that fit nothing.
 */
import { expect, it } from 'vitest';
import { findWorkPath, matchesWorkPath, workPathOfJob } from './workPaths.records.ts';

it('finds the path of an announcement by its scope and contract', () => {
  const stage = { opportunity_scope: 'career', contract_type: 'stage' };
  expect(workPathOfJob(stage)?.label).toBe('Stage');
  expect(matchesWorkPath(stage, 'internship')).toBe(true);
  expect(workPathOfJob({ ...stage, contract_type: 'flash' })).toBeNull();
  expect([findWorkPath('all'), matchesWorkPath({}, 'all')]).toEqual([null, false]);
});
