/*
 * Follows the hook through changes of address, as the shell would make them, and checks when Home
 * stays on screen and when Messages takes over. `start` renders with everything in favour of
 * holding, so each case states only what differs. Rerendering with another location plays the
 * navigation.
 */
import { act, renderHook } from '@testing-library/react';
import type { Location } from 'react-router';
import { describe, expect, it, vi } from 'vitest';
import { useMessagesPresentationHold } from './useMessagesPresentationHold.ts';

/**
 * The key defaults to the path; two visits to the same path need different keys to count as
 * separate presentations.
 */
const at = (pathname: string, key = pathname) =>
  ({ key, pathname, search: '', hash: '', state: null }) as Location;
const home = at('/Home');
const request = { key: 'r', conversationId: 'c1', blocked: false };

interface Situation {
  location: Location;
  request?: typeof request | null;
  identity?: string;
  canPark?: boolean;
  canKeep?: boolean;
}
function start(first: Situation) {
  // `rest` comes after the default request, so a case that passes `request: null` really has none,
  // while one that leaves it out keeps the default.
  return renderHook(
    ({ canPark = true, canKeep = true, identity = 'giulia', ...rest }: Situation) =>
      useMessagesPresentationHold({
        request,
        ...rest,
        identity,
        canParkHome: () => canPark,
        canKeepPresentation: () => canKeep,
      }),
    { initialProps: first, reactStrictMode: true },
  );
}

describe('useMessagesPresentationHold', () => {
  it('holds Home until the conversation that was opened from it is ready', () => {
    const { result, rerender } = start({ location: home });
    expect(result.current.holding).toBe(false);
    rerender({ location: at('/Messaggi', 'a') });
    expect(result.current.presentationLocation).toBe(home);
    const { onReady } = result.current;
    // A new key makes a new hold, which takes over Home from the one before because that was not
    // ready yet.
    rerender({ location: at('/Messaggi', 'b') });
    expect(result.current.presentationLocation).toBe(home);
    // This callback belongs to the hold of visit "a". Reporting it ready must not end the hold of
    // visit "b".
    act(onReady);
    expect(result.current.holding).toBe(true);
    act(() => result.current.onReady());
    expect([result.current.holding, result.current.presentationLocation]).toEqual([false, null]);
    // The previous address is now Messages and its hold was ready, so there is no Home left to
    // inherit.
    rerender({ location: at('/Messaggi', 'c') });
    expect(result.current.holding).toBe(false);
  });

  // Each row spoils one condition, either in the starting page or in the change that comes with
  // the navigation. In the waiting row, 1000 ms have gone by already, which leaves 1000 - 1000 = 0
  // and so no hold.
  it.each<[string, Location, Partial<Situation>]>([
    ['from another page', at('/Cerca'), {}],
    ['without a conversation', home, { request: null }],
    ['with a blocked request', home, { request: { ...request, blocked: true } }],
    ['when Home cannot stay', home, { canPark: false }],
    ['when the session does not vouch for Home', home, { canKeep: false }],
    [
      'for who waited long since the press',
      home,
      { location: { ...at('/Messaggi'), state: { waitedMs: 1000 } } },
    ],
    ['after another person took over', home, { identity: 'marco' }],
  ])('shows Messages at once %s', (_name, from, change) => {
    const { result, rerender } = start({ location: from });
    rerender({ location: at('/Messaggi'), ...change });
    expect(result.current.holding).toBe(false);
  });

  it('shows Messages after a second, whatever the conversation waits for', () => {
    // Must come before the render, so that the timer set by the hook's effect is a fake one.
    vi.useFakeTimers();
    const { result, rerender } = start({ location: home });
    rerender({ location: at('/Messaggi') });
    expect(result.current.holding).toBe(true);
    act(() => void vi.advanceTimersByTime(1000));
    expect(result.current.holding).toBe(false);
    vi.useRealTimers();
  });

  it('gives up for good when Home may no longer be kept', () => {
    const { result, rerender } = start({ location: home });
    const messages = at('/Messaggi');
    rerender({ location: messages });
    // Losing permission replaces the hold with one that has no origin. When permission returns,
    // the next hold inherits that null, so Home does not come back over Messages.
    rerender({ location: messages, canKeep: false });
    rerender({ location: messages });
    expect(result.current.holding).toBe(false);
  });
});
