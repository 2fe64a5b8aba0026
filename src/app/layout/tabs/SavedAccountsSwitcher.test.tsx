/*
 * Checks how the switcher tells a tap from a long press, what its list allows, and when it is
 * offered at all. Fake timers make the length of a press exact to the millisecond.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { type AccountActions, offersSavedAccounts } from './savedAccounts.ts';
import SavedAccountsSwitcher from './SavedAccountsSwitcher.tsx';

beforeEach(() => {
  vi.useFakeTimers();
});

/**
 * The second account has neither name nor email, so its row falls back to the fixed label.
 */
const accounts = [{ accountId: 'a', fullName: 'Giulia Rossi' }, { accountId: 'b' }];

/**
 * The button stands for the profile tab, and navigate counts the clicks that get through to it.
 * Given actions come last and so replace the defaults.
 */
function open(actions: Partial<AccountActions> = {}) {
  const navigate = vi.fn();
  render(
    <SavedAccountsSwitcher
      currentAccountId="a"
      onBeforeOpen={() => {}}
      accounts={accounts}
      {...actions}
    >
      <button type="button" onClick={navigate}>
        Profilo
      </button>
    </SavedAccountsSwitcher>,
  );
  return { navigate, tab: screen.getByRole('button', { name: 'Profilo' }) };
}
const isOpen = () => screen.queryByText('Cambia account') !== null;

// Both limits from either side: 520 ms is long enough, and 12 px is still allowed.
it.each([
  ['519 ms: a tap', 519, 0, true],
  ['520 ms: the list', 520, 0, false],
  ['520 ms with a finger that wanders 12 px: the list', 520, 12, false],
  ['520 ms with a finger that moves 13 px: a tap', 520, 13, true],
])('%s', (_name, duration, moved, isTap) => {
  const { tab, navigate } = open();
  fireEvent.pointerDown(tab, { pointerType: 'touch', clientX: 0, clientY: 0 });
  fireEvent.pointerMove(tab, { pointerType: 'touch', clientX: moved, clientY: 0 });
  act(() => {
    vi.advanceTimersByTime(duration);
  });
  fireEvent.pointerUp(tab, { pointerType: 'touch' });
  // Sent after a long press too, as a browser would; the switcher has to swallow it.
  fireEvent.click(tab);
  expect(isOpen()).toBe(!isTap);
  expect(navigate).toHaveBeenCalledTimes(isTap ? 1 : 0);
});

it('opens on a secondary click and enters another account, one at a time', () => {
  const onSwitchAccount = vi.fn();
  const { tab } = open({ onSwitchAccount });
  fireEvent.contextMenu(tab);
  const [own, other, add] = screen.getAllByRole('menuitem');
  expect(own).toHaveAttribute('aria-disabled', 'true');
  expect(other).toHaveTextContent('Account Quillorant');
  // Disabled because no onAddAccount was given.
  expect(add).toHaveAttribute('aria-disabled', 'true');
  fireEvent.click(other!);
  expect(onSwitchAccount).toHaveBeenCalledWith('b');
  // Choosing an account leaves the list open, so that its progress can be seen.
  expect(isOpen()).toBe(true);
});

it.each([
  ['accounts of somebody else', { accountId: 'b', onAddAccount: () => {} }, false],
  [
    'one account and no way to add',
    { accountId: 'a', accounts: [accounts[0]!], onSwitchAccount: () => {} },
    false,
  ],
  ['another account to enter', { accountId: 'a', accounts, onSwitchAccount: () => {} }, true],
  ['a way to add one', { accountId: 'a', onAddAccount: () => {} }, true],
])('with %s the switcher is offered: %s', (_name, actions, offered) => {
  expect(offersSavedAccounts(actions, 'a')).toBe(offered);
});
