/*
 * Feeds made-up backend answers to `readContexts` and checks the active context, the companies and
 * the errors that come out. The groups on choosing a context start from the shared `answer` and
 * replace single top-level fields by spreading, so whatever a case leaves out keeps its valid
 * value. The later groups write whole replies of their own, to separate a person without profiles
 * from a reply that says nothing usable.
 */
import { describe, expect, it, vi } from 'vitest';
import { readContexts } from './contexts.records.ts';

const authority = 'a'.repeat(64);
/**
 * `c1` stands twice with a `null` between: the list has to come out as one company, under the
 * later name `Forno Aurora`.
 */
const answer = {
  worker_profile: { id: 'w1', full_name: 'Giulia Rinaldi' },
  companies: [{ id: 'c1', name: 'Vecchio nome' }, null, { id: 'c1', name: 'Forno Aurora' }],
  active_context: { context_type: 'company', context_id: 'c1' },
  contexts: [
    { context_type: 'worker', context_id: 'w1', role: 'owner', authority_version: authority },
    { context_type: 'company', context_id: 'c1', role: 'admin', authority_version: authority },
  ],
};
const row = answer.contexts[1]!;

describe('the active context of a backend answer', () => {
  // Rights do not decide readiness. Two matching rows or an unknown role cost both role and
  // version, while a version of 64 capital `A`s fails `isHex64` and costs the version alone.
  it.each([
    ['a company with its rights', {}, ['Forno Aurora', 'admin', authority]],
    [
      'the older place of the active context',
      { active_context: null, active_context_type: 'worker', active_context_id: 'w1' },
      ['Giulia Rinaldi', 'owner', authority],
    ],
    ['two rows of rights', { contexts: [row, row] }, ['Forno Aurora', null, null]],
    ['an unknown role', { contexts: [{ ...row, role: 'chief' }] }, ['Forno Aurora', null, null]],
    [
      'a version in capitals',
      { contexts: [{ ...row, authority_version: 'A'.repeat(64) }] },
      ['Forno Aurora', 'admin', null],
    ],
  ])('%s: ready', (_name, change, expected) => {
    const { activeContext, companies } = readContexts({ data: { ...answer, ...change } }, 'me');
    const { displayName, role, authority_version, isReady, userId } = activeContext;
    expect([displayName, role, authority_version]).toEqual(expected);
    expect([isReady, userId, companies.length]).toEqual([true, 'me', 1]);
  });

  it.each([
    ['a company that is not among the companies', { context_type: 'company', context_id: 'c2' }],
    ['another person’s profile', { context_type: 'worker', context_id: 'w2' }],
    ['none', {}],
  ])('%s: not ready', (_name, active_context) => {
    // Passed without the `data` wrapper, which is accepted too. An empty `{}` still counts as a
    // record, so the older top-level fields are not consulted for it.
    const { activeContext } = readContexts({ ...answer, active_context }, 'me');
    expect(activeContext).toMatchObject({ isReady: false, context_id: null, userId: 'me' });
  });

  it('knows a context whose id is a number in one place, and shows no name that is no text', () => {
    // The profile and the row write 7 as a number, the active context as text. All three must meet
    // as `'7'`, because ids are compared with `===`.
    const { activeContext } = readContexts(
      {
        worker_profile: { id: 7, full_name: {}, name: 'Giulia' },
        active_context: { context_type: 'worker', context_id: '7' },
        contexts: [{ context_type: 'worker', context_id: 7, role: 'owner' }],
      },
      'me',
    );
    expect(activeContext).toMatchObject({ context_id: '7', displayName: 'Giulia', role: 'owner' });
  });

  it('fails with the answer’s own error', () => {
    expect(() => readContexts({ data: { error: 'profilo sospeso' } }, 'me')).toThrow(
      'profilo sospeso',
    );
  });

  it.each([
    { worker_profile: null },
    { companies: [7] },
    { worker_profile: null, companies: null },
    { contexts: [] },
  ])('takes %j for a person without profiles', (reply) => {
    expect(readContexts(reply, 'me')).toMatchObject({ workerProfile: null, companies: [] });
  });

  // Rights without any profile field prove nothing: only an empty `contexts` may stand in for the
  // missing `worker_profile` and `companies`.
  it.each([{}, { contexts: [row] }, { worker_profile: 'Giulia', companies: [] }, { companies: 3 }])(
    'takes %j for no answer, not for a person without profiles',
    (reply) => {
      vi.spyOn(console, 'warn').mockImplementation(() => {});
      expect(() => readContexts(reply, 'me')).toThrow('Servizio temporaneamente non disponibile');
    },
  );
});
