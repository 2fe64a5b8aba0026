/*
 * Checks what `PostDraftAuthGate` reports to a draft store when a signed-in session changes, one
 * change per row.
 */
import { render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { AuthContext, type AuthState } from '#core/identity/auth.ts';
import { PostDraftAuthGate } from './PostDraftAuthGate.tsx';

const signedIn = { user: { id: 'me' }, isAuthenticated: true, sessionContinuity: {} };

it.each([
  ['a resume', { user: null, isResumingSession: true }, { phase: 'checking', accountId: 'me' }],
  ['a sign-out', { user: null, isAuthenticated: false }, { phase: 'retired' }],
  ['a recovery', { isRecoveringPassword: true }, { phase: 'retired' }],
  ['an erasure', { user: { id: 'me', account_erasure_pending: true } }, { phase: 'retired' }],
])('drafts hear of %s', (_what, change, heard) => {
  const services = { postDraftSession: { observe: vi.fn(), clear: vi.fn() } };
  const gate = (auth: object) => (
    <AuthContext value={auth as AuthState}>
      <PostDraftAuthGate services={services}>{null}</PostDraftAuthGate>
    </AuthContext>
  );
  // The spread keeps the same `sessionContinuity` object, which is how the resume row still yields
  // account `me` with a null user. Exactly one call is expected, so the first, signed-in render
  // must have reported nothing.
  render(gate(signedIn)).rerender(gate({ ...signedIn, ...change }));
  expect(services.postDraftSession.observe.mock.calls).toMatchObject([[heard]]);
});
