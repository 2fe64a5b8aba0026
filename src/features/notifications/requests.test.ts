import { expect, it } from 'vitest';
import { asWorker as me, outcomeOf } from '#backend/operation.fixtures.ts';
import { manageUserDigest } from './digest/digestRequests.records.ts';
import { managePrivacyRequest } from '#features/settings/privacy/privacyRequests.records.ts';

const context = { context_type: 'worker', context_id: 'w1' };
const wrongDigest = '400 INVALID_DIGEST_COMMAND';
const mutation_id = 'a'.repeat(16);

it.each([
  [{ ...me, note: 'x' }, { manage_privacy_subject_request: { action: 'list', ...context } }],
  [
    { ...me, action: 'request', request_type: 'deletion' },
    { manage_privacy_subject_request: { action: 'request', ...context, request_type: 'deletion' } },
  ],
  [
    { ...me, action: 'export_data', request_id: 'r1' },
    { export_privacy_subject_data: { action: 'export_data', ...context, request_id: 'r1' } },
  ],
  [{ action: 'admin_queue' }, { manage_privacy_admin_request: { action: 'admin_queue' } }],
  [
    { ...me, action: 'admin_plan', request_id: 'r1' },
    { manage_privacy_admin_request: { action: 'admin_plan', request_id: 'r1' } },
  ],
  [{ action: 'admin_inventory' }, '400 REQUEST_ID_REQUIRED'],
  [{ ...me, action: 'cancel', request_id: ' ' }, '400 REQUEST_ID_REQUIRED'],
  [{ ...me, action: 'request' }, '400 INVALID_REQUEST_TYPE'],
  [{ context_type: 'worker' }, '400 INVALID_CONTEXT'],
  [{ action: 'admin_execute', request_id: 'r1' }, '501 PRIVACY_CAPABILITY_NOT_MIGRATED'],
])('privacy %j', (command, outcome) => {
  expect(outcomeOf(managePrivacyRequest, command)).toEqual(outcome);
});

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
