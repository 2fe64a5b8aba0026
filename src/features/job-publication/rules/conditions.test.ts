/*
 * Pins down the publication rules through their public functions: validation and sanitizing of
 * conditions, the choice of fields, the advice for Flash jobs and the check of agreement and
 * level. Two valid jobs, one for a career and one for Flash, serve as the base, and each case
 * changes a few answers so that its outcome can be put down to that change. The fixture must
 * itself stay valid, or the cases that expect no errors fail first.
 */
import { expect, it } from 'vitest';
import { jobFixture } from '#features/jobs/announcement/job.fixtures.ts';
import { validateCcnlSelection } from './ccnlSelection.records.ts';
import { conditionFields } from './conditionFields.records.ts';
import { sanitizeJobConditions, validateJobConditions } from './conditions.records.ts';
import { adviseFlashArrangement } from './flashAdvisor.records.ts';

const career = jobFixture();
/**
 * Exactly the answers that PrestO asks for. The sanitizing test compares against this object, so a
 * new PrestO question must be added here too.
 */
const presto = { arrangement: 'presto', eligibility_reviewed: true, activation_acknowledged: true };
const flash = jobFixture({
  opportunity_scope: 'flash',
  contract_type: 'flash',
  employment_regime: 'occasional',
  compensation_period: 'total',
  conditions: presto,
});
/**
 * Overrides single answers in a copy, leaving the shared jobs untouched for the next case.
 */
const asking = (job: typeof career, answers: object) => ({
  ...job,
  conditions: { ...job.conditions, ...answers },
});
const number = 'Inserisci un valore valido maggiore di zero.';

// The rows pair a job with its complete set of errors. The third shows two allowances at once:
// "60" as text is read as a number at the limit, and an unknown region is ignored because a
// contract does not ask for one.
it.each<[object, object]>([
  [career, {}],
  [flash, {}],
  [asking(career, { weekly_hours: '60', region: 'Marte' }), {}],
  [asking(career, { weekly_hours: 60.5 }), { weekly_hours: number }],
  [
    asking(career, {
      contract_kind: 'apprenticeship',
      apprenticeship_kind: 'professional',
      training_months: 6.5,
    }),
    { training_months: number },
  ],
  [
    asking(career, { contract_kind: 'fixed_term', end_date: '2027-03-04' }),
    { end_date: 'La data deve essere valida e non precedere l’inizio.' },
  ],
  [
    asking(career, { probation: ' ' }),
    { probation: 'Inserisci un testo valido (massimo 200 caratteri).' },
  ],
  [
    asking(flash, { eligibility_reviewed: 'true' }),
    { eligibility_reviewed: 'Conferma esplicitamente questa dichiarazione.' },
  ],
  [
    { ...flash, contract_type: 'stage' },
    { conditions: 'Il formato Flash deve corrispondere alla scelta iniziale.' },
  ],
  [
    { ...flash, compensation_max: 2000 },
    { compensation_max: 'Questo percorso richiede un solo importo.' },
  ],
  [
    { ...flash, title: 'Cambio caldaia' },
    { arrangement: expect.stringContaining('impresa abilitata') },
  ],
  [
    { ...career, compensation_max: 900 },
    { compensation_max: 'Il massimo non può essere inferiore al minimo.' },
  ],
  [
    { ...career, compensation_period: 'weekly' },
    { compensation_period: 'Scegli un periodo coerente con questo rapporto.' },
  ],
  [{ ...career, conditions: [] }, { conditions: expect.stringContaining('modulo aggiornato') }],
])('judges the conditions of a company (%#)', (job, errors) => {
  // Compares the whole object, so an unexpected extra message fails the case as well.
  expect(validateJobConditions(job, 'company')).toEqual(errors);
});

it('leaves a replaced message in its place, since the author is shown the first', () => {
  // A worker is not offered PrestO, so the loop first faults `arrangement` as an invalid option;
  // the refusal then overwrites that text. Had the key been new, it would have come after
  // `activation_acknowledged`. Comparing entries instead of objects is what makes the order count.
  const errors = validateJobConditions(asking(flash, { activation_acknowledged: false }), 'worker');
  expect(Object.entries(errors)).toEqual([
    ['arrangement', 'Per questo percorso passa al profilo azienda / studio professionale.'],
    ['activation_acknowledged', expect.stringMatching(/^Completa: Confermo che attiverò/)],
  ]);
});

it('lets only a curricular internship be unpaid', () => {
  // Most internship answers are absent, so other errors are expected and just `compensation_min`
  // is read. The number 0 and the text "0" show that amounts are compared after parsing.
  const unpaid = (internship_kind: string) =>
    validateJobConditions(
      {
        ...career,
        contract_type: 'stage',
        conditions: { internship_kind },
        compensation_min: 0,
        compensation_max: '0',
      },
      'company',
    ).compensation_min;
  expect([unpaid('curricular'), unpaid('extracurricular')]).toEqual([
    undefined,
    'Inserisci un importo maggiore di zero.',
  ]);
});

it('asks for calls instead of hours on call', () => {
  const fields = conditionFields('contratto', {
    contract_kind: 'intermittent',
    contract_term: 'fixed_term',
  });
  // `working_time` and `weekly_hours` are gone, and `end_date` is present because the term, not
  // the kind, is fixed.
  expect(fields.map(({ key }) => key).join(' ')).toBe(
    'contract_kind contract_term on_call call_schedule end_date probation',
  );
});

it('keeps declarations private and drops what is no longer asked', () => {
  const job = asking(flash, { notes: 'x', region: 'Lazio' });
  // Both ticks of the PrestO job are private, which leaves the arrangement; the next call asks for
  // them and gets them back.
  expect(sanitizeJobConditions(job)).toEqual({ arrangement: 'presto' });
  expect(sanitizeJobConditions(job, true)).toEqual(presto);
  expect(
    sanitizeJobConditions(asking(career, { weekly_hours: '7.5', probation: ' Un mese ' })),
  ).toMatchObject({ weekly_hours: 7.5, probation: 'Un mese' });
});

it.each([
  [{ description: 'Con dichiarazione di conformità' }, 'company', 'regulated_activity'],
  [{ title: 'Servizio notturno' }, 'company', 'company_short_work'],
  [{ title: 'Babysitter' }, 'company', 'company_review'],
  [{ title: 'Baby-sitter' }, 'worker', 'family_care'],
  [{ category: 'pulizie' }, 'worker', 'family_domestic'],
  [{ category: 'ux_ui' }, 'worker', 'autonomous_project'],
  [{ category: 'edilizia' }, undefined, 'technical_review'],
  [{}, 'worker', 'manual_review'],
])('advises on %j by a %s', (job, actor, code) => {
  // The rows also fix the order of the rules. "Servizio notturno" matches because "notturno"
  // contains "turno", and "Babysitter" leads to family care for a worker but not for a company,
  // whose branch returns earlier.
  expect(adviseFlashArrangement(job, actor).code).toBe(code);
});

it('wants a company and a verified level with a minimum for an employee', () => {
  const chosen = { employmentRegime: 'subordinate', collectiveAgreementId: 'a', levelId: 'l' };
  // Starts from a level with an accepted status and no minimum, so each call shows what the added
  // figures change. Just the keys are returned, since the test is about which field is blamed.
  const faults = (actorType: string, level: object) =>
    Object.keys(
      validateCcnlSelection({
        ...chosen,
        actorType,
        level: { verification_status: 'official', ...level },
      }),
    );
  // The level here has no minimum either, yet the actor is the fault reported, because it is
  // checked before the level.
  expect(faults('worker', {})).toEqual(['arrangement']);
  expect(faults('company', { minimum_monthly_gross: 0 })).toEqual([
    'collective_agreement_level_id',
  ]);
  // An hourly figure alone satisfies the check, and the absent `verified_economic_data` is not
  // held against the level.
  expect(faults('company', { minimum_hourly_gross: 9 })).toEqual([]);
});
