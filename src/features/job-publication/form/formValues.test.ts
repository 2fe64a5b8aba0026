/*
 * Exercises the form's pure functions and the position reader without rendering anything. Values
 * are mostly built by opening a draft, so they pass through the same layering and settling as a
 * restored form before checks or payload see them. Fake time is used for the rules that depend on
 * the Italian day, and stubbed geolocation for the reader.
 */
import { expect, it, vi } from 'vitest';
import { jobFixture } from '#features/jobs/announcement/job.fixtures.ts';
import { conditionsStepErrors, jobStepErrors } from './formChecks.records.ts';
import {
  initialValues,
  type JobPublicationFormValues,
  resetForMode,
  settleValues,
} from './formValues.records.ts';
import { publicationPayload } from './payload.records.ts';
import { readCurrentPosition } from './position.controller.ts';

/**
 * The location is its own key here, which keeps the expected positions readable.
 */
const keyOf = (location: string) => location;
/**
 * Goes in as a draft without a job, so values that do not fit are dropped and dependent fields are
 * settled before a test sees them.
 */
const opened = (mode: string, values = {}) => initialValues(undefined, { mode, values }, keyOf);
const sent = (values: JobPublicationFormValues) => publicationPayload(values, {}, undefined).data;

it('opens a career with annual pay, and switches to one with monthly pay', () => {
  expect(opened('contratto').compensation_period).toBe('annual');
  expect(resetForMode('contratto').compensation_period).toBe('monthly');
});

it('takes from a damaged draft only what fits', () => {
  // The array and the number fail on their type. 'required' is a string and gets through layOver,
  // but settleValues then forces 'not_required' for a stage.
  const values = opened('stage', {
    title: ['x'],
    location: 'Bari',
    conditions: 7,
    experience_requirement: 'required',
  });
  expect(values).toMatchObject({
    title: '',
    location: 'Bari',
    conditions: {},
    experience_requirement: 'not_required',
  });
});

it('starts an edit with a position only if it was confirmed for this place', () => {
  const job = jobFixture({ location: 'Napoli', latitude: 40.8, longitude: 14.2 });
  const confirmed = { ...job, location_coordinates_confirmed: true };
  expect(initialValues(confirmed, null, keyOf).position).toEqual({
    key: 'Napoli',
    latitude: 40.8,
    longitude: 14.2,
  });
  expect(
    initialValues({ ...job, location_coordinates_confirmed: false }, null, keyOf).position,
  ).toBeNull();
  // This draft has no position of its own, so the confirmed one is considered and fails on its
  // key: 'Napoli' against 'Milano'.
  expect(initialValues(confirmed, { values: { location: 'Milano' } }, keyOf).position).toBeNull();
});

it('makes regime, period and CCNL follow the arrangement', () => {
  const flash = opened('flash', { compensation_period: 'daily' });
  // The agreement is added together with the arrangement that permits it; settling the flash
  // values with an agreement alone would have cleared it.
  const employed = settleValues({
    ...flash,
    conditions: { arrangement: 'subordinate' },
    collective_agreement_id: 'a1',
  });
  expect(employed).toMatchObject({
    employment_regime: 'subordinate',
    compensation_period: 'hourly',
    collective_agreement_id: 'a1',
  });
  expect(
    settleValues({ ...employed, conditions: { arrangement: 'presto' } }).collective_agreement_id,
  ).toBe('');
});

// Each row looks at one field, since the mostly empty forms have other errors too; undefined means
// that this field has none. The rows from 2020 show that a past start is refused only when the
// whole Flash job is over. The freelance row without years relies on the default '0', which is
// below the minimum of 1.
it.each([
  ['flash', { workers_needed: '2.5' }, 'workers_needed', 'Inserisci un numero intero'],
  ['flash', { workers_needed: '0' }, 'workers_needed', 'Minimo 1'],
  ['flash', { date: '2020-05-02' }, 'date', 'Questo giorno è già passato'],
  ['flash', { date: '2020-05-02', date_end: '2020-05-04' }, 'date', 'Questo giorno è già passato'],
  ['flash', { date: '2020-05-02', date_end: '2999-05-04' }, 'date', undefined],
  ['contratto', { date: '2020-05-02' }, 'date', undefined],
  ['contratto', { date: '0026-05-02' }, 'date', 'Inserisci la data'],
  [
    'flash',
    { date: '2030-05-02', date_end: '2030-05-01' },
    'date_end',
    'Non può precedere l’inizio',
  ],
  [
    'freelance',
    { experience_requirement: 'required' },
    'min_experience_years',
    'Inserisci almeno 1 anno',
  ],
  ['freelance', {}, 'required_skills_text', 'Inserisci almeno una competenza'],
  ['stage', {}, 'required_skills_text', undefined],
])('checks the first step of %s with %o', (mode, values, name, message) => {
  expect(jobStepErrors(opened(mode, values))[name]).toBe(message);
});

it('judges a Flash job’s day by the Italian clock', () => {
  // Italy is two hours ahead of UTC in May, so this is 00:30 on 3 May there: 2 May is over
  // although UTC still has it.
  vi.useFakeTimers({ now: Date.parse('2030-05-02T22:30:00Z') });
  const dateError = (date: string) => jobStepErrors(opened('flash', { date })).date;
  expect(dateError('2030-05-02')).toBe('Questo giorno è già passato');
  expect(dateError('2030-05-03')).toBeUndefined();

  // Now it is 17:30 in Italy, so an end at 17:00 has passed and one at 18:00 has not.
  vi.setSystemTime('2030-05-03T15:30:00Z');
  const errorsOf = (date: string, time_start: string, time_end: string) => {
    const { date: day, time_end: end } = jobStepErrors(
      opened('flash', { date, time_start, time_end }),
    );
    return [day, end];
  };
  expect(errorsOf('2030-05-03', '09:00', '17:00')).toEqual([
    undefined,
    'Questo orario è già passato',
  ]);
  expect(errorsOf('2030-05-03', '09:00', '18:00')).toEqual([undefined, undefined]);
  // An end earlier than the start falls on the next day. This shift runs until 18:00 on 3 May,
  // half an hour from now, so its past start day is accepted.
  expect(errorsOf('2030-05-02', '22:00', '18:00')).toEqual([undefined, undefined]);
  // This one ended at 06:00 on 3 May. The day carries the message, and the time stays unmarked so
  // that the fault shows once.
  expect(errorsOf('2030-05-02', '22:00', '06:00')).toEqual([
    'Questo giorno è già passato',
    undefined,
  ]);
  // The test of the position reader waits for a real timer of 1 ms, which would not fire by itself
  // under the fake clock.
  vi.useRealTimers();
});

// One value is negative and the other no number, so each takes a different branch to the same
// field.
it.each(['-5', '150€'])('refuses %s as a superminimum', (superminimum_monthly) => {
  expect(
    conditionsStepErrors(opened('contratto', { superminimum_monthly }), 'company'),
  ).toHaveProperty('superminimum_monthly');
});

it('sends only what the path has', () => {
  const typed = { compensation_min: '12.5', date_end: '2030-05-01', superminimum_monthly: '100' };
  // Flash pay is hourly with a single amount, so 12.5 serves as minimum, maximum and rate. The
  // superminimum was typed but does not apply.
  expect(sent(opened('flash', typed))).toMatchObject({
    compensation_max: 12.5,
    pay_rate: 12.5,
    date_end: '2030-05-01',
    superminimum_monthly: undefined,
  });
  // 20 is above 12.5, so the range survives settling. Annual pay has no hourly rate, and the end
  // date is dropped because the mode is not Flash, even though opening with a date marks the
  // duration as a range.
  expect(sent(opened('contratto', { ...typed, compensation_max: '20' }))).toMatchObject({
    compensation_max: 20,
    pay_rate: undefined,
    date_end: undefined,
    superminimum_monthly: 100,
    ccnl_not_applicable_reason: undefined,
  });
});

it('gives up on a position that is impossible, late or no longer wanted', async () => {
  const offEarth = { coords: { latitude: 91, longitude: 0 } } as GeolocationPosition;
  await expect(
    readCurrentPosition({ geolocation: { getCurrentPosition: (give) => give(offEarth) } }),
  ).rejects.toThrow('posizione valida');
  // A stub that never answers leaves the reader's own timer as the only way out.
  const geolocation = { getCurrentPosition: vi.fn() };
  await expect(readCurrentPosition({ geolocation, timeoutMs: 1 })).rejects.toThrow(
    'Posizione non rilevata',
  );
  const abort = new AbortController();
  // The reader runs up to its await at once, so its listener is in place before the abort.
  const reading = readCurrentPosition({ geolocation, signal: abort.signal });
  abort.abort();
  await expect(reading).rejects.toMatchObject({ name: 'AbortError' });
});
