/*
 * Checks how the creator's address is read: where to return afterwards, and whether it is meant
 * for a profile other than the acting one.
 */
import { expect, it } from 'vitest';
import { isMeantForAnother, returnPath } from './entry.records.ts';

// An outside address loses its slashes and dot, and so stays a path within the app.
it.each([
  ['', null],
  ['returnTo=Home', '/Home'],
  ['returnTo=//altrove.example', '/altroveexample'],
  ['returnTo=ProfiloAzienda&companyId=c1', '/ProfiloAzienda?companyId=c1'],
  ['returnTo=ProfiloLavoratore&workerId=w1', '/ProfiloLavoratore?workerId=w1'],
  ['returnTo=ProfiloLavoratore', '/ProfiloLavoratore'],
])('returns from "%s" to %s', (query, path) => {
  expect(returnPath(new URLSearchParams(query))).toBe(path);
});

// A type without its id names no profile, so nothing is waited for.
it.each([
  ['contextType=company&companyId=c1', true],
  ['contextType=worker&workerId=w2', true],
  ['contextType=worker&workerId=w1', false],
  ['contextType=company', false],
])('waits for another profile at "%s": %s', (query, waits) => {
  const acting = { context_type: 'worker', context_id: 'w1' };
  expect(isMeantForAnother(new URLSearchParams(query), acting)).toBe(waits);
});
