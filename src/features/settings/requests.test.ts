/*
 * Checks how premium and privacy commands are turned into backend calls, and which members a
 * privacy reply cannot do without. No backend is involved: the tables pair a command with the call
 * or the error it must give, and a reply with its required members.
 */
import { expect, it } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { asWorker as me, outcomeOf, version } from '#backend/operation.fixtures.ts';
import { premiumCalls } from './plans/plans.records.ts';
import { privacyCalls } from './privacy/privacy.records.ts';
import { managePrivacyRequest } from './privacy/privacyRequests.records.ts';

/**
 * The context expected in the calls below whenever a command spreads `me`.
 */
const context = { context_type: 'worker', context_id: 'w1' };

// Everything but the plan is filled in, so the refusal can only come from `plan_id`.
it.each(['free', 'company_pro'])('takes no interest of a worker in the plan "%s"', (plan_id) => {
  const interest = { ...me, mutation_id: crypto.randomUUID(), expected_grant_version: version };
  const { request } = premiumCalls.registerPremiumInterest;
  expect(outcomeOf(request, { ...interest, plan_id })).toBe('400 INVALID_PREMIUM_COMMAND');
});

// The first row has no `action` and falls to 'list', while its unknown `note` is dropped. The
// `admin_plan` row shows that a context sent along does not reach the admin call. A request id of
// one blank counts as missing, and an unknown action answers 501 where bad input answers 400.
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

// The last column names the demanded members, separated by blanks. For 'list' it is just `ok`,
// although the sample also has `requests`, because that member is optional there; for
// 'admin_queue' both are demanded.
it.each([
  ['list', { requests: [{ id: 'r1', request_type: 'export', status: 'ready' }] }, 'ok'],
  ['request', { idempotent: true }, 'ok'],
  ['export_data', { packet: { id: 'w1' } }, 'ok packet'],
  ['admin_queue', { requests: [{ id: 'r1', context_type: 'worker' }] }, 'ok requests'],
  ['admin_plan', { domains: [{ entity: 'post', count: 2, file_references: 1 }] }, 'ok'],
])('privacy, %s: says what cannot be missing', (action, reply, members) => {
  // The cast drops the union of commands, since the table supplies `action` as a plain string.
  const row = privacyCalls.manageRequest as Call<object, unknown>;
  const demanded = demandedOf(row, { action }, { ok: true, ...reply });
  expect(demanded).toEqual(members.split(' '));
});
