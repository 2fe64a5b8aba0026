/*
 * Drives the shield with a hand-made gate and window events, then reads the outcome from the real
 * body: its attributes, which children are inert, and calls to media. Each test starts with
 * `open`, which rebuilds the body before rendering, so the order of children is fixed. State is
 * changed through `set` or an event, and the guard answers both by evaluating anew.
 */
import { act, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, it, vi } from 'vitest';
import { AuthContext, type AuthState } from '#core/identity/auth.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { SessionResumeShield } from './SessionResumeShield.tsx';

function open({ native = true, cachedView = null as ReactNode } = {}) {
  const state = { blocked: false, hibernating: false };
  const listeners = new Set<(blocked: boolean) => void>();
  const gate = {
    isBlocked: () => state.blocked,
    isHibernating: () => state.hibernating,
    subscribe: (listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  // The inert `aside` shows whether release restores what was there or merely removes `inert`.
  // Rendering adds the container third and the portal's cover fourth, which is the order `free`
  // and `closed` list.
  document.body.innerHTML = '<div><video></video></div><aside inert></aside>';
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(() => {});
  const auth = {
    sessionRuntime: { requestGate: native ? gate : null },
  } as Partial<AuthState> as AuthState;
  const view = render(<SessionResumeShield cachedView={cachedView} />, {
    wrapper: ({ children }) => <AuthContext value={auth}>{children}</AuthContext>,
  });
  // The state changes before the listeners run, because the guard asks the gate again and ignores
  // what it is passed.
  const set = (change: Partial<typeof state>) => {
    Object.assign(state, change);
    act(() => listeners.forEach((listener) => listener(state.blocked)));
  };
  const inert = () => [...document.body.children].map((child) => child.hasAttribute('inert'));
  return { ...view, set, pause, inert, listeners };
}
const marks = () => [...document.body.attributes].map(({ name }) => name);
const free = [false, true, false, false];
const closed = [true, true, true, false];

it('closes the page while the app is away, and gives it back as it was', () => {
  const { pause, inert } = open();
  expect(inert()).toEqual(free);
  sendWindowEvent('vesk:native-app-state-change', { isActive: false });
  expect(marks()).toEqual(['data-native-session-paused']);
  expect(inert()).toEqual(closed);
  expect(pause).toHaveBeenCalledOnce();
  sendWindowEvent('vesk:native-app-state-change', { isActive: true });
  expect(marks()).toEqual([]);
  expect(inert()).toEqual(free);
});

it('lets go on what played when the app was only covered, and nothing after it was hidden', () => {
  open();
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  // `pause` is a mock and stops nothing, so the video has to claim that it plays or the guard
  // would not remember it.
  vi.spyOn(HTMLMediaElement.prototype, 'paused', 'get').mockReturnValue(false);
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  const leaveAndReturn = () => {
    sendWindowEvent('vesk:native-app-state-change', { isActive: false });
    document.dispatchEvent(new Event('visibilitychange'));
    // Still hidden, the page would count as away when the app becomes active, and release would
    // not run at all.
    hidden.mockReturnValue(false);
    sendWindowEvent('vesk:native-app-state-change', { isActive: true });
  };
  leaveAndReturn();
  expect(play).toHaveBeenCalledOnce();
  hidden.mockReturnValue(true);
  leaveAndReturn();
  expect(play).toHaveBeenCalledOnce();
});

it('hides the page until the session is confirmed, whatever opens meanwhile', async () => {
  const { set, inert, getByText, unmount, listeners } = open();
  set({ blocked: true });
  expect(marks()).toEqual(['data-native-session-paused', 'data-native-session-obscured']);
  getByText('Riprendo la sessione…');
  // The observer reports only after the current code has finished, hence the wait. The dialog
  // lands behind the cover as a fifth child.
  document.body.append(document.createElement('dialog'));
  await vi.waitFor(() => expect(inert()).toEqual([...closed, true]));
  // The gate still blocks here, so the marks go because disposal releases the page without asking
  // it.
  unmount();
  expect(marks()).toEqual([]);
  expect(listeners.size).toBe(0);
});

it('only keeps fingers off while the app merely sleeps', () => {
  const { set, inert, pause } = open();
  set({ hibernating: true });
  expect(marks()).toEqual([]);
  expect(inert()).toEqual(closed);
  expect(pause).not.toHaveBeenCalled();
});

it('is nothing in a browser, except the place of a saved page', () => {
  const empty = open({ native: false });
  expect(document.querySelector('.ql-shield')).toBeNull();
  empty.unmount();
  open({ native: false, cachedView: <p>Salvata</p> });
  const host = document.querySelector('[data-cached-presentation-layer]')!;
  expect(host.textContent).toBe('Salvata');
  expect(host.hasAttribute('inert')).toBe(false);
  expect(host.hasAttribute('data-native-resume-shield')).toBe(false);
});
