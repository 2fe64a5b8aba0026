import { expect, it } from 'vitest';
import { asWorker as me, outcomeOf } from '#backend/operation.fixtures.ts';
import { manageUserDigest } from './digest/digestRequests.records.ts';

const context = { context_type: 'worker', context_id: 'w1' };
const wrongDigest = '400 INVALID_DIGEST_COMMAND';
const mutation_id = 'a'.repeat(16);

it.each([
  [{ ...me, action: 'get' }, { manage_user_digest: { action: 'get', ...context } }],
  [
    { ...me, action: 'generate', mutation_id },
    { manage_user_digest: { action: 'generate', ...context, mutation_id } },
  ],
  [{ ...me, action: 'get', cursor: null }, wrongDigest],
  [{ ...me, action: 'generate', mutation_id: 'short' }, wrongDigest],
  [{ ...me, action: 'get', context_id: 'w'.repeat(121) }, wrongDigest],
  [{ ...me }, wrongDigest],
])('digest %j', (command, outcome) => {
  expect(outcomeOf(manageUserDigest, command)).toEqual(outcome);
});
