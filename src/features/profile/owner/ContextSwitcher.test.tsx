/*
 * Exercises the identity switcher inside a hand-made user context, with the real menu and toast
 * host around it. The tests cover when the button appears, keyboard use, the cleaned address and
 * history state, a failed switch, and a draft that holds the switch back.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { workerActiveContext } from '#core/identity/identity.ts';
import { UserContext, type UserContextValue } from '#core/identity/userContext.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import ContextSwitcher from './ContextSwitcher.tsx';
import { ToastHost } from '#ui/overlays/toast.tsx';

const workerProfile = { id: 'worker-1', full_name: 'Giulia Rossi' };

/**
 * The defaults give one worker and one company, the smallest set for which the button is drawn.
 */
function open({ switched = true, companies = [{ id: 'c1', name: 'Officine Rossi' }] } = {}) {
  const switchContext = vi.fn(async () => switched);
  const value: UserContextValue = {
    user: { id: 'account-1' },
    workerProfile,
    companies,
    activeContext: workerActiveContext('account-1', workerProfile, 'owner'),
    loading: false,
    error: null,
    switchContext,
    refresh: () => undefined,
    recheck: async () => {},
    onConfirmedProfilePolicy: () => true,
  };
  render(
    <UserContext value={value}>
      <ContextSwitcher />
      <ToastHost />
    </UserContext>,
  );
  return { switchContext, person: userEvent.setup() };
}
const button = () => screen.queryByRole('button', { name: 'Cambia identità attiva' });

it('is not there for a person with one identity', () => {
  open({ companies: [] });
  expect(button()).toBeNull();
});

it('switches by keyboard alone and closes the old identity’s conversation', async () => {
  // The conversation stands both in the query and in the router's state; `a=1`, `#b`, `from` and
  // `key` are there to prove that the rest survives.
  history.replaceState(
    { usr: { conversationId: 'x', from: '/Home' }, key: 'k' },
    '',
    '/Messaggi?conversationId=x&prefill=Ciao&a=1#b',
  );
  const { person, switchContext } = open();
  await person.tab();
  await person.keyboard('{Enter}');
  expect(screen.getByRole('menuitem', { name: /Giulia Rossi/ })).toHaveFocus();
  // The first Enter picks the identity already active, which switches nothing; the second opens
  // the menu again, and the arrow leads to the company. Hence one call in all.
  await person.keyboard('{Enter}{Enter}{ArrowDown}{Enter}');
  expect(switchContext.mock.calls).toEqual([['company', 'c1']]);
  expect(location.href).toBe('https://quillorant.test/Messaggi?a=1#b');
  expect(history.state).toEqual({ usr: { conversationId: null, from: '/Home' }, key: 'k' });
  await waitFor(() => expect(button()).toHaveFocus());
});

it('says so when the switch failed', async () => {
  const { person } = open({ switched: false });
  await person.click(button()!);
  await person.click(screen.getByRole('menuitem', { name: /Officine Rossi/ }));
  expect(await screen.findByText('Cambio profilo non riuscito. Riprova.')).toBeInTheDocument();
});

it('asks an open draft first, and leaves everything as it is until the person agrees', async () => {
  let proceed = () => {};
  // Plays the open draft: it cancels the event and keeps `proceed`, so the switch waits until the
  // test calls it.
  const stop = onWindowEvent('vesk:request-draft-navigation', (detail, event) => {
    event.preventDefault();
    proceed = detail.proceed;
  });
  const { person, switchContext } = open();
  await person.click(button()!);
  await person.click(screen.getByRole('menuitem', { name: /Officine Rossi/ }));
  expect(switchContext).not.toHaveBeenCalled();
  proceed();
  // No waiting is needed, because `switchTo` calls `switchContext` before its first `await`.
  expect(switchContext).toHaveBeenCalledWith('company', 'c1');
  stop();
});
