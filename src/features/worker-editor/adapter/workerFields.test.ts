/*
 * Tries how commands about a worker become requests: the choice of the id, the standard form of
 * addresses, operations the backend lacks, and the tax call. Most cases compare the outcome of an
 * operation, which is either the request by name or a status with its code.
 */
import { describe, expect, it } from 'vitest';
import { outcomeOf } from '#backend/operation.fixtures.ts';
import { rpc } from '#backend/operation.records.ts';
import { manageTaxProfile } from '../fiscal/taxProfile.records.ts';
import {
  normalizeWorkerProfilePatch,
  workerContext,
  workerOperationsNotMigrated,
} from './workerFields.records.ts';

const context = { context_type: 'worker', context_id: 'w1' };
const wrong = '400 INVALID_WORKER_CONTEXT';

describe('the worker who acts', () => {
  const read = rpc('get_worker', 'INVALID', [workerContext]);
  // Null does not count as an id, so the search goes on, and `actor_context_id` comes before
  // `profile_id`: `w1` wins over `w2`. Blanks around an id are removed, yet they count towards the
  // limit: 120 letters and a blank make 121 and are refused.
  it.each([
    [{ workerId: ' w1 ' }, { get_worker: context }],
    [{ context_id: null, actor_context_id: 'w1', profile_id: 'w2' }, { get_worker: context }],
    [{ context_type: 'company', workerId: 'w1' }, wrong],
    [{ actor_context_type: 'company', workerId: 'w1' }, wrong],
    [{ workerId: `${'w'.repeat(120)} ` }, wrong],
    [{ workerId: ' ' }, wrong],
    [{}, wrong],
  ])('%j', (command, outcome) => {
    expect(outcomeOf(read, command)).toEqual(outcome);
  });
});

it('addresses of a profile are written in their standard form', () => {
  const [given, clean] = [' HTTPS://Esempio.IT ', 'https://esempio.it/'];
  // The bio, the education title and the phone number keep their blanks and capitals in the
  // expected result too, since only the members known to hold addresses or links are rewritten.
  // Entries that are no records, such as `'Liceo'`, pass unchanged.
  const profile = (address: string) => ({
    bio: ' HTTPS://Esempio.IT ',
    cover_image: address,
    social_links: { web: address, phone: ' 333 ' },
    education: ['Liceo', { file_url: address, title: given }],
    portfolio_items: [{ image_url: address, file_urls: [address, '/mio/file', 7] }],
  });
  expect(normalizeWorkerProfilePatch(profile(given))).toEqual(profile(clean));
  expect(normalizeWorkerProfilePatch([given])).toEqual([given]);
});

it('what the backend cannot do yet says so by name', () => {
  const { uploadFile } = workerOperationsNotMigrated;
  expect(outcomeOf(uploadFile, {})).toBe('501 WORKER_NOT_MIGRATED:uploadFile');
});

/**
 * The expected account is not among the arguments expected here, though a command without it is
 * refused.
 */
const taxes = (action: string, rest = {}) => ({
  manage_worker_tax_profile: { action, ...context, ...rest },
});
// The save drops `iban` but keeps the empty `pec`, so a field can be sent as empty. A list in
// place of the profile is refused.
it.each([
  [{ workerId: 'w1', expected_account_id: 'a1' }, taxes('get')],
  [
    { ...context, expected_account_id: 'a1', action: 'save', profile: { pec: '', iban: 'IT00' } },
    taxes('save', { profile: { pec: '' } }),
  ],
  [
    { ...context, expected_account_id: 'a1', action: 'save', profile: [] },
    '400 INVALID_TAX_PROFILE',
  ],
  [{ ...context, expected_account_id: 'a1', action: 'export' }, '400 INVALID_TAX_ACTION'],
  [{ context_type: 'company', context_id: 'c1', expected_account_id: 'a1' }, wrong],
  [context, '400 EXPECTED_ACCOUNT_REQUIRED'],
])('fiscal data %j', (command, outcome) => {
  expect(outcomeOf(manageTaxProfile, command)).toEqual(outcome);
});
