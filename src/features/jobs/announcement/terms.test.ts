import { expect, it } from 'vitest';
import { conditionFields } from '#features/job-publication/rules/conditionFields.records.ts';
import { publicationModes } from '#features/job-publication/rules/modes.records.ts';
import { jobFixture } from './job.fixtures.ts';
import type { JobRequest } from './job.records.ts';
import { changedTerms, describeChanges } from './terms.records.ts';

const values = {
  select: (options: readonly { value: string }[] = []) => options.map(({ value }) => value),
  date: () => ['2027-05-01', '2027-06-01'],
  number: () => [10, 20],
  text: () => ['Prima', 'Dopo'],
  textarea: () => ['Prima', 'Dopo'],
  checkbox: () => [false, true],
};
/** Answers that open further questions. */
const openings = [
  {},
  { arrangement: 'subordinate', contract_kind: 'intermittent', contract_term: 'fixed_term' },
  { contract_kind: 'intermittent', contract_term: 'fixed_term' },
  { contract_kind: 'apprenticeship' },
  { contract_kind: 'fixed_term' },
];

it('tells a change of whatever an announcement declares', () => {
  const tried = new Set<string>();
  for (const { id: path, opportunity_scope, contract_type } of publicationModes) {
    for (const opening of openings) {
      for (const field of conditionFields(path, opening)) {
        if (field.private) continue;
        const [before, after] = values[field.type](field.options).map((value) =>
          jobFixture({
            ...{ opportunity_scope, contract_type },
            conditions: { ...opening, [field.key]: value },
          }),
        );
        const told = changedTerms(before!, after!).map(({ label }) => label);
        expect(told, `${path} ${field.key}`).toContain(field.label);
        tried.add(field.key);
      }
    }
  }
  expect([...tried]).toEqual(
    expect.arrayContaining(['expenses', 'payment_terms', 'milestones', 'call_schedule']),
  );
});

it.each<[string, Partial<JobRequest>]>([
  ['Livello', { ccnl_level_code: 'C' }],
  ['Mensilità', { ccnl_monthly_payments: 13 }],
  ['Superminimo mensile', { superminimum_monthly: 100 }],
  ['Compenso variabile', { variable_compensation_note: 'Premio a fine stagione' }],
  ['Compenso', { compensation_period: 'hourly' }],
])('tells a change of %s', (label, change) => {
  const told = changedTerms(jobFixture(), jobFixture(change));
  expect(told.map((one) => one.label)).toEqual([label]);
});

it('names in a notice what is too long for it, so that the rest is still told', () => {
  const long = { label: 'Attività', before: 'a'.repeat(900), after: 'b'.repeat(900) };
  const short = { label: 'Luogo', before: 'Asti', after: 'Alba.' };
  expect(describeChanges([long, short])).toBe(
    'Luogo: prima Asti, adesso Alba. Da rileggere nei dettagli: Attività.',
  );
});
