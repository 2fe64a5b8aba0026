/*
 * Checks connection commands and the public search without a backend. A table runs each operation
 * on a command and compares either the arguments that would be sent, under the name of the
 * database function, or the status and code of the refusal. A second test feeds replies to the
 * parser of the search.
 */
import { expect, it } from 'vitest';
import { asWorker as me, outcomeOf, version } from '#backend/operation.fixtures.ts';
import { parsePublicIdentitySearch, publicSearch } from '../directory/publicSearch.records.ts';
import { answerOperation, readStatus, requestOperation } from './connectionCalls.records.ts';

/**
 * The letter at the end matters: in upper case the id becomes another string, which one refusal
 * below depends on.
 */
const mutation_id = '00000000-0000-4000-8000-00000000000a';
const read = { expected_revision: 1, expected_write_version: version, mutation_id };
const ada = { target_context_type: 'worker', target_context_id: 'ada' };
const request = { ...me, ...read, ...ada, action: 'request' };
const answer = { ...me, ...read, action: 'accept', connection_id: 'c1' };
/**
 * The account id must be in the command but is not among the arguments sent, so the expected
 * payloads use `acting`.
 */
const { expected_account_id: _, ...acting } = me;

it.each([
  [
    readStatus,
    { ...me, ...ada },
    { get_network_commands: { ...acting, ...ada, action: 'status' } },
  ],
  [readStatus, { ...me, ...ada, view: 'sent' }, '400 INVALID_NETWORK_COMMAND'],
  [readStatus, { ...ada }, '400 INVALID_NETWORK_COMMAND'],
  [readStatus, { ...me, ...ada, target_context_id: ' ada' }, '400 INVALID_NETWORK_TARGET'],
  [
    requestOperation,
    { ...request, expected_revision: 0 },
    {
      manage_network_command: {
        ...acting,
        ...read,
        ...ada,
        action: 'request',
        expected_revision: 0,
      },
    },
  ],
  [requestOperation, { ...request, connection_id: 'c1' }, '400 INVALID_NETWORK_COMMAND'],
  [
    requestOperation,
    { ...request, mutation_id: mutation_id.toUpperCase() },
    '400 INVALID_NETWORK_CAS',
  ],
  [requestOperation, { ...request, expected_revision: 2 ** 53 - 1 }, '400 INVALID_NETWORK_CAS'],
  [answerOperation, { ...answer, expected_revision: 0 }, '400 INVALID_NETWORK_CAS'],
  [answerOperation, { ...answer, action: 'request' }, '400 INVALID_NETWORK_CAS'],
  [
    publicSearch,
    { ...me, context_id: ' w1 ', query: 'legno', limit: 12 },
    {
      search_public_identities: {
        ...acting,
        opportunity_scope: 'career',
        query: 'legno',
        limit: 12,
      },
    },
  ],
  [publicSearch, { ...me, context_id: 'x'.repeat(121) }, '400 INVALID_SEARCH_CONTEXT'],
])('%#: sends or refuses a command', (operation, command, outcome) => {
  expect(outcomeOf(operation, command)).toEqual(outcome);
});

it('trusts only a search that counts what it found', () => {
  const found = {
    ok: true,
    workers: [],
    companies: [],
    opportunity_scope: 'flash',
    counts: { workers: 0, companies: 0 },
    has_more: { workers: false, companies: false },
  };
  expect(parsePublicIdentitySearch({ data: found }, 'flash')).toEqual(found);
  // A bare reply is accepted like one wrapped in `data`, and the result is a new object.
  expect(parsePublicIdentitySearch(found, 'flash')).not.toBe(found);
  // In turn: a count of 1 over no rows, an undeclared member, a worker with nothing but an id, and
  // no reply.
  for (const reply of [
    { ...found, counts: { workers: 1, companies: 0 } },
    { ...found, next: null },
    { ...found, workers: [{ id: 'ada' }], counts: { workers: 1, companies: 0 } },
    null,
  ]) {
    expect(() => parsePublicIdentitySearch(reply, 'flash')).toThrow('DIRECTORY_UNAVAILABLE');
  }
  // The reply says `flash`, so it is no answer to a search for `career`.
  expect(() => parsePublicIdentitySearch(found, 'career')).toThrow('DIRECTORY_UNAVAILABLE');
});
