/*
 * Defines how the skill report is kept as a saved copy: roles other than owner are refused first,
 * then validateSkillMatching checks the report against its scope.
 */
import { exact } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { invalidSecondary, type SavedResults } from '#storage/snapshots/secondary.records.ts';
import { validateSkillMatching } from './skillMatching.records.ts';

/** The whole report, for the worker alone. */
export const savedSkills: SavedResults = {
  page: 'skills',
  filters: exact({}),
  keep(data, _filters, { scope }) {
    if (scope.role !== 'owner') throw invalidSecondary();
    return { data: validateSkillMatching(data, scope) };
  },
  answerOf: ({ data }) => data as PlainRecord,
};
