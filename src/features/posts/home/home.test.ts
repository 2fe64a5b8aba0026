/*
 * Checks the greeting and mode label that welcome builds, with the time passed in so that the
 * result does not hang on the clock.
 */
import { expect, it } from 'vitest';
import { companyActiveContext, workerActiveContext } from '#core/identity/identity.ts';
import { welcome } from './home.records.ts';

const workerProfile = { id: 'g1', full_name: 'Giulia Maria Ferri' };
const company = { id: 'c1', name: 'Forno Ferri' };
const asWorker = workerActiveContext('giulia', workerProfile);
const asCompany = companyActiveContext('giulia', company);
/**
 * Month 2 is March, as months count from 0; the time is local, which is what getHours reads.
 */
const at = (hour: number, minute = 0) => new Date(2026, 2, 2, hour, minute);

// At 11:59 the hour is still 11, below 12; 12:00 and 18:00 already get the next wish.
it.each([
  [asWorker, [], at(11, 59), 'Buongiorno, Giulia', null],
  [asWorker, [company], at(12), 'Buon pomeriggio, Giulia', 'Lavoratore · Giulia Maria Ferri'],
  [asCompany, [company], at(18), 'Buonasera, Forno Ferri', 'Azienda · Forno Ferri'],
])('greets who acts now', (activeContext, companies, now, greeting, modeLabel) => {
  const contexts = { activeContext, workerProfile, companies };
  expect(welcome(contexts, now)).toEqual({ greeting, modeLabel });
});

it('greets without a name too', () => {
  const contexts = { activeContext: asWorker, workerProfile: { id: 'g1' }, companies: [] };
  expect(welcome(contexts, at(9)).greeting).toBe('Buongiorno');
});
