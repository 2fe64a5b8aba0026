import { expect, it } from 'vitest';
import { readStoredSession } from './storedSession.ts';

const claims = btoa(JSON.stringify({ session_id: '0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11' }));
const session = {
  access_token: `x.${claims}.x`,
  expires_at: Date.now() / 1000 + 60,
  user: { id: 'giulia' },
};

it.each<[string, unknown, string | null, string?]>([
  ['a valid session', session, 'giulia'],
  ['a valid session and a note of its own', session, 'giulia', 'auth-token-code-verifier'],
  ['an expired one', { ...session, expires_at: 1 }, null],
  ['one without a sign-in', { ...session, access_token: 'x' }, null],
  ['no session', null, null],
  ['a password that is being recovered', session, null, 'email-recovery'],
  ['an account that is being erased', session, null, 'account-erasure'],
])('with %s', (_name, stored, accountId, beside = 'auth-token') => {
  localStorage.setItem(`sb-ref-${beside}`, '{}');
  localStorage.setItem('sb-ref-auth-token', JSON.stringify(stored));
  const { access_token: accessToken } = session;
  expect(readStoredSession('ref')).toEqual(accountId && { accountId, accessToken });
  expect(readStoredSession('other')).toBeNull();
});
