/*
 * Checks which saved search and work agreement commands are sent and with which code the others
 * are refused. Both requests take an `action` that decides which further members are needed or
 * forbidden. Outcomes are written as a payload under the name of its backend function, or as a
 * string of status and code.
 */
import { describe, expect, it } from 'vitest';
import { asCompany, asWorker as me, outcomeOf, version } from '#backend/operation.fixtures.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { manageAgreements } from './agreements.records.ts';
import { manageSavedSearches } from './savedSearches.records.ts';

const context = { context_type: 'worker', context_id: 'w1' };
const company = { context_type: 'company', context_id: 'c1' };

describe('saved searches', () => {
  // Workers search for jobs and companies for workers; a worker who asks for 'workers' is refused.
  const jobs = { ...me, search_type: 'jobs' };
  // Consent is given as a pair or left out. `notify_email` alone is refused, and so is the pair
  // from a company or when archiving.
  const alerts = { notify_in_app: true, notify_email: false };
  // The revision has to suit the action: creating goes with 0, as nothing is stored yet, and
  // updating with 1 or more. The rows swap the two to get INVALID_SAVED_SEARCH_CAS.
  const stamp = (expected_revision: number) => ({
    mutation_id: idOf(1),
    expected_write_version: version,
    expected_revision,
    expected_inventory_revision: 3,
  });
  // Empty text is allowed for `keyword` and `location`, but padding is not: ' cuoco' is refused.
  // `career_access` does not go with the scope 'flash'.
  const filters = {
    opportunity_scope: 'career',
    category: 'all',
    keyword: '',
    location: '',
    career_access: 'junior',
  };
  // Valid without the alerts, so rows can add them or break a single member.
  const search = { ...jobs, ...stamp(0), action: 'create', name: 'Cucina', filters };
  // Fits a search for workers only; in a search for jobs the same filters are refused.
  const workers = { opportunity_scope: 'flash', category: '', keyword: 'cuoco' };

  it.each<[command: object, outcome: unknown]>([
    [
      { ...search, ...alerts },
      {
        manage_saved_searches: {
          action: 'create',
          ...context,
          search_type: 'jobs',
          ...stamp(0),
          name: 'Cucina',
          filters,
          ...alerts,
        },
      },
    ],
    [
      { ...asCompany, action: 'list', search_type: 'workers' },
      { manage_saved_searches: { action: 'list', ...company, search_type: 'workers' } },
    ],
    [{ ...me, action: 'list', search_type: 'workers' }, '400 INVALID_SAVED_SEARCH_COMMAND'],
    [{ ...jobs, action: 'list', name: 'Cucina' }, '400 INVALID_SAVED_SEARCH_COMMAND'],
    [{ ...jobs, action: 'rename' }, '400 INVALID_SAVED_SEARCH_COMMAND'],
    [{ ...search, ...asCompany, ...alerts }, '400 INVALID_ALERT_CONSENT'],
    [{ ...search, notify_email: true }, '400 INVALID_ALERT_CONSENT'],
    [
      { ...jobs, ...stamp(1), action: 'archive', search_id: 's1', ...alerts },
      '400 INVALID_ALERT_CONSENT',
    ],
    [{ ...search, ...stamp(1) }, '400 INVALID_SAVED_SEARCH_CAS'],
    [{ ...search, ...stamp(0), action: 'update', search_id: 's1' }, '400 INVALID_SAVED_SEARCH_CAS'],
    [{ ...jobs, ...stamp(1), action: 'delete' }, '400 INVALID_SAVED_SEARCH_ID'],
    [{ ...search, name: 'Cucina ' }, '400 INVALID_SAVED_SEARCH_NAME'],
    ...[
      { ...filters, opportunity_scope: 'flash' },
      { ...filters, work_path: 'flash' },
      { ...filters, keyword: ' cuoco' },
      workers,
    ].map((wrong): [object, string] => [
      { ...search, filters: wrong },
      '400 INVALID_SAVED_SEARCH_FILTERS',
    ]),
  ])('%j', (command, outcome) => {
    expect(outcomeOf(manageSavedSearches, command)).toEqual(outcome);
  });

  it('of workers by companies, and along a work path, have filters of their own', () => {
    // A refusal is a string, and the keys of a string are its indexes '0', '1' and so on. It can
    // therefore never equal the one function name expected.
    const sent = (command: object) => Object.keys(outcomeOf(manageSavedSearches, command));
    const saved = ['manage_saved_searches'];
    expect(sent({ ...search, filters: { ...filters, work_path: 'professionals' } })).toEqual(saved);
    // `asCompany` must come after `search` to replace the worker's context that `search` carries.
    expect(sent({ ...search, ...asCompany, search_type: 'workers', filters: workers })).toEqual(
      saved,
    );
  });
});

describe('work agreements', () => {
  // A valid attempt for the actions that change an agreement. `get` refuses it as surplus, and
  // `create` without one is refused too.
  const step = { agreement_id: 'g1', expected_revision: 1, mutation_id: 'a'.repeat(16) };
  // An unknown action such as 'sign' gets the general payload code, as does an empty
  // `expected_account_id`. Revision 0 gets the code of the attempt.
  it.each<[command: object, outcome: unknown]>([
    [
      { ...me, action: 'report_payment', ...step, payment_method: 'other' },
      {
        manage_work_agreements: {
          action: 'report_payment',
          ...context,
          ...step,
          payment_method: 'other',
        },
      },
    ],
    [{ ...me, action: 'get', ...step }, '400 INVALID_AGREEMENT_PAYLOAD'],
    [{ ...me, action: 'sign', ...step }, '400 INVALID_AGREEMENT_PAYLOAD'],
    [
      { ...me, action: 'get', agreement_id: 'g1', expected_account_id: '' },
      '400 INVALID_AGREEMENT_PAYLOAD',
    ],
    [{ ...me, action: 'dispute', ...step, expected_revision: 0 }, '400 INVALID_AGREEMENT_ATTEMPT'],
    [{ ...me, action: 'create', application_id: 'p1' }, '400 INVALID_AGREEMENT_ATTEMPT'],
  ])('%j', (command, outcome) => {
    expect(outcomeOf(manageAgreements, command)).toEqual(outcome);
  });
});
