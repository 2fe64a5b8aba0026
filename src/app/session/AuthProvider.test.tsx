import { act, render, screen } from '@testing-library/react';
import { StrictMode } from 'react';
import { expect, it, vi } from 'vitest';
import { useAuth } from '#core/identity/auth.ts';
import { AuthProviderSwitch } from './AuthProvider.tsx';
import { createClientDouble, memoryStorage, sessionOf } from './session.fixtures.ts';
import { createSessionRuntime } from './sessionRuntime.ts';

const runtimeFor = (accountId: string) =>
  createSessionRuntime(createClientDouble(sessionOf(accountId)).client, {
    navigateToLogin: () => undefined,
    flowStorage: memoryStorage(),
  });

function Reader() {
  const { user, isAuthenticated, isLoadingAuth, logout } = useAuth();
  const text = isLoadingAuth ? 'checking' : isAuthenticated ? user?.id : 'nobody';
  return <button onClick={() => void logout()}>{text}</button>;
}

it('follows one runtime through a double mount, and another one from the start', async () => {
  const page = (runtime: ReturnType<typeof runtimeFor>) => (
    <StrictMode>
      <AuthProviderSwitch sessionRuntime={runtime}>
        <Reader />
      </AuthProviderSwitch>
    </StrictMode>
  );
  const { rerender } = render(page(runtimeFor('anna')));
  screen.getByRole('button', { name: 'checking' });
  const first = await screen.findByRole('button', { name: 'anna' });
  rerender(page(runtimeFor('bruno')));
  const second = await screen.findByRole('button', { name: 'bruno' });
  expect(second).not.toBe(first);
  await act(async () => second.click());
  await screen.findByRole('button', { name: 'nobody' });
});

it('refuses to read the session outside its provider', () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  expect(() => render(<Reader />)).toThrow('useAuth must be used within an AuthProvider');
});
