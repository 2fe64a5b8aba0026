/*
 * Drives the provider against a made-up device and checks that three things agree: the theme the
 * hook hands out, the stored preference and the `dark` class on the root. `open` fills the storage
 * before it renders, because the provider reads its first preference from there. `state` reads all
 * three afresh at each call.
 */
import { act, render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { type Theme, ThemeProvider, useTheme } from './theme.tsx';

/**
 * `matchMedia` returns this same object each time, so a test can change `matches` later and the
 * provider will read the new value.
 */
function open(stored: string | null, deviceDark: boolean) {
  const device = Object.assign(new EventTarget(), { matches: deviceDark });
  vi.stubGlobal('matchMedia', () => device);
  if (stored) localStorage.setItem('theme', stored);
  const seen: { theme?: Theme } = {};
  function Reader() {
    seen.theme = useTheme();
    return null;
  }
  render(<Reader />, { wrapper: ThemeProvider });
  const state = () => [
    seen.theme!.theme,
    localStorage.getItem('theme'),
    document.documentElement.classList.contains('dark'),
  ];
  return { device, seen, state };
}

// `blue` is neither `light` nor `dark`, so it counts as `system` and is overwritten with that on
// the first layout effect.
it('takes what is stored, follows the device otherwise, and turns over what is seen', () => {
  const { seen, state } = open('blue', true);
  expect(state()).toEqual(['dark', 'system', true]);
  act(() => seen.theme!.toggleTheme());
  expect(state()).toEqual(['light', 'light', false]);
  act(() => seen.theme!.toggleTheme());
  expect(state()).toEqual(['dark', 'dark', true]);
  act(() => seen.theme!.useSystemTheme());
  expect(state()).toEqual(['dark', 'system', true]);
});

it('notices on return that the device changed while the page was away', () => {
  const { device, state } = open(null, false);
  // Without an event nobody reads the scheme again, so the page stays light until the focus below.
  device.matches = true;
  expect(state()).toEqual(['light', 'system', false]);
  act(() => void window.dispatchEvent(new Event('focus')));
  expect(state()).toEqual(['dark', 'system', true]);
});

it('takes over what is chosen in another tab, and does not write its own back', () => {
  const { device, state } = open(null, false);
  localStorage.setItem('theme', 'light');
  act(() => void window.dispatchEvent(new StorageEvent('storage', { key: 'theme' })));
  // Were the preference still `system`, this focus would turn the page dark and store `system`
  // over the other tab's `light`.
  device.matches = true;
  act(() => void window.dispatchEvent(new Event('focus')));
  expect(state()).toEqual(['light', 'light', false]);
});

it('lasts as long as the page where storage is closed', () => {
  // In place before the render, since the provider already writes once when it mounts.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('closed');
  });
  const { seen } = open(null, false);
  act(() => seen.theme!.toggleTheme());
  expect(document.documentElement.classList.contains('dark')).toBe(true);
});
