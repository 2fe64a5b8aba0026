/*
 * Draws useOwnToasts beside a ToastHost and moves the auth state by rerendering, from signed in
 * through an ended session and back to the same account.
 */
import { render, screen, waitFor } from '@testing-library/react';
import { expect, it } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { authState, signedOut } from '#core/identity/auth.fixtures.ts';
import { AuthContext, type AuthState } from '#core/identity/auth.ts';
import { toast, ToastHost } from '#ui/overlays/toast.tsx';
import { useOwnToasts } from './useOwnToasts.ts';

function Root() {
  useOwnToasts();
  return <ToastHost />;
}
const draw = (state: Partial<AuthState>) => (
  <AuthContext value={authState(state)}>
    <Root />
  </AuthContext>
);

it('asks nobody to sign in who has just done so, and leaves what else they were told', async () => {
  const { rerender } = render(draw({}));
  // Neither toast runs out by itself, so one that goes has been dismissed.
  toast.error(createBackendError(401).message, { duration: Infinity });
  toast.error('Commento non inviato', { duration: Infinity });
  await screen.findByText('Accedi nuovamente');
  const ended = { type: 'auth_required', message: 'Sessione non disponibile' } as const;
  // No user but an authError leaves it open who comes back, so the hook dismisses nothing and
  // keeps the id it remembers.
  rerender(draw({ ...signedOut, authError: ended }));
  expect(screen.getByText('Accedi nuovamente')).toBeInTheDocument();
  rerender(draw({}));
  await waitFor(() => expect(screen.queryByText('Accedi nuovamente')).toBeNull());
  expect(screen.getByText('Commento non inviato')).toBeInTheDocument();
});
