/*
 * Checks `profilePolicyPatch` against one complete worker receipt and one complete company
 * receipt. The accepted cases compare the exact patch; the refused ones alter the receipt, the
 * context or the options and expect null.
 */
import { describe, expect, it } from 'vitest';
import { companyActiveContext, workerActiveContext } from '#core/identity/identity.ts';
import { profilePolicyPatch } from './profilePolicy.records.ts';

const worker = workerActiveContext('me', { id: 'w1' }, 'owner');
const company = companyActiveContext('me', { id: 'c1' }, null, 'admin');
const owned = { context_type: 'worker', context_id: 'w1' };
/**
 * The context's type and id stand both in `context` and inside `profile`, since a worker's receipt
 * is accepted only when both name it.
 */
const workerSave = {
  ok: true,
  context: owned,
  profile: {
    id: 'w1',
    ...owned,
    visibility: { email: 'private', skills: 'public' },
    is_public: false,
  },
  permissions: { can_manage_privacy: true, can_edit: true },
};
/**
 * A company's receipt has no `context`; it is proven by the company's id, `can_view` and a role
 * equal to the context's.
 */
const companySave = {
  ok: true,
  company: { id: 'c1', visibility: { email: 'followers' } },
  permissions: { can_manage_privacy: true, can_view: true, role: 'admin' },
};
/**
 * `workerSave` also holds `skills`, which these options do not ask for, so the expected patch must
 * leave it out.
 */
const email = { visibilityKeys: ['email'], isPublic: false };

describe('what a privacy save changed', () => {
  it.each([
    ['one key', workerSave, worker, email, { visibility: { email: 'private' } }],
    [
      'public or not, alone',
      workerSave,
      worker,
      { visibilityKeys: [], isPublic: true },
      { is_public: false },
    ],
    ['a company’s key', companySave, company, email, { visibility: { email: 'followers' } }],
  ])('%s', (_name, result, context, options, patch) => {
    expect(profilePolicyPatch(result, context, options)).toEqual(patch);
  });

  // `k0` to `k80` are 81 distinct, well-formed keys, one more than the limit of 80.
  const keys = Array.from({ length: 81 }, (_, i) => `k${i}`);
  it.each([
    ['a company that claims to be public', companySave, company, { ...email, isPublic: true }],
    ['no change at all', workerSave, worker, { visibilityKeys: [], isPublic: false }],
    ['too many keys', workerSave, worker, { visibilityKeys: keys, isPublic: false }],
    ['the same key twice', workerSave, worker, { ...email, visibilityKeys: ['email', 'email'] }],
    ['a key that was not saved', workerSave, worker, { ...email, visibilityKeys: ['phone'] }],
    ['another context', { ...workerSave, context: { ...owned, context_id: 'w2' } }, worker, email],
    ['another role than the context’s', companySave, { ...company, role: 'owner' as const }, email],
    ['a viewer', companySave, { ...company, role: 'viewer' as const }, email],
    ['a refused save', { ...workerSave, ok: false }, worker, email],
  ])('refuses %s', (_name, result, context, options) => {
    expect(profilePolicyPatch(result, context, options)).toBeNull();
  });
});
