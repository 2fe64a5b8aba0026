/*
 * Drives the module's history by hand: `visit` plays the part of the router and a mocked
 * `navigate` records the steps that would be taken. Because the mock moves nothing, the list of
 * entries changes only when a test visits again. Listeners added with `onWindowEvent` stand for
 * pages that take over a request, and each is removed at the end of its test so that it cannot
 * answer in the next.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import {
  getNavigationHistory,
  goBackTo,
  postOriginKey,
  recordNavigation,
  requestBack,
  requestDraftNavigation,
  resetNavigationHistory,
  returnScrollFor,
} from './navigationHistory.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';

/**
 * The path serves as the key too, so pushing the same path twice in a row counts as one and the
 * same entry.
 */
const visit = (pathname: string, action?: 'PUSH' | 'REPLACE' | 'POP', context = 'giulia') =>
  recordNavigation({ key: pathname, pathname }, action, context);
const visited = () => getNavigationHistory().entries.map(({ href }) => href);

// The entries and the settling timer belong to the module, so without this a test would start with
// those of the one before.
beforeEach(() => resetNavigationHistory('giulia'));

describe('the way through one context', () => {
  it('follows the router', () => {
    for (const path of ['/Home', '/Network', '/Network', '/Lavoro']) visit(path);
    expect(visited()).toEqual(['/Home', '/Network', '/Lavoro']);
    visit('/Annunci', 'REPLACE');
    expect(visited()).toEqual(['/Home', '/Network', '/Annunci']);
    visit('/Home', 'POP');
    expect(visited()).toEqual(['/Home']);
    visit('/Messaggi');
    // No entry matches `/Azienda`, so nothing of the old list can be trusted to lie behind it and
    // the list begins again with it alone.
    visit('/Azienda', 'POP');
    expect(visited()).toEqual(['/Azienda']);
  });

  it('starts afresh with another context', () => {
    visit('/Home');
    visit('/Lavoro', 'PUSH', 'forno');
    expect(getNavigationHistory()).toMatchObject({ contextKey: 'forno' });
    expect(visited()).toEqual(['/Lavoro']);
  });
});

describe('a request to go back', () => {
  it('takes one step, however often it is asked while that step settles', () => {
    vi.useFakeTimers();
    const navigate = vi.fn();
    visit('/Home');
    visit('/Network');
    // The second request comes while the first still settles and is refused, although two entries
    // are still listed.
    expect([requestBack({ navigate }), requestBack({ navigate })]).toEqual([true, false]);
    expect(navigate.mock.calls).toEqual([[-1]]);
    vi.advanceTimersByTime(700);
    expect(requestBack({ navigate })).toBe(true);
    // A POP ends the settling at once and cuts the list to one entry, so the next request needs no
    // wait and falls back to `/Home`.
    visit('/Home', 'POP');
    expect(requestBack({ navigate, fallbackPath: '/Home' })).toBe(true);
    expect(navigate).toHaveBeenLastCalledWith('/Home', { replace: true });
  });

  it('leads nowhere from the first page without a fallback', () => {
    visit('/Home');
    expect(requestBack({ navigate: vi.fn() })).toBe(false);
  });

  it('is left to a page that holds unsaved work', () => {
    const navigate = vi.fn();
    visit('/Home');
    visit('/CreaPost');
    const stop = onWindowEvent('vesk:request-back', (detail, event) => {
      expect(detail.source).toBe('edge-swipe');
      event.preventDefault();
    });
    // True although nothing moved: the listener prevented the event, which counts as the request
    // being dealt with.
    expect(requestBack({ navigate, source: 'edge-swipe' })).toBe(true);
    expect(navigate).not.toHaveBeenCalled();
    stop();
  });

  it('may close what lies over the page by leaving the page, once', () => {
    const navigate = vi.fn();
    visit('/Notifiche');
    visit('/SignalCenter');
    const close = () => goBackTo('/Notifiche', navigate);
    const stop = onWindowEvent('vesk:request-back', (_, event) => {
      event.preventDefault();
      close();
    });
    // The listener's `close` finds `/Notifiche` one entry back and takes the step, while
    // `requestBack` itself stops at the prevented event. The second `close` falls within the
    // settling time and does nothing.
    requestBack({ navigate });
    close();
    expect(navigate.mock.calls).toEqual([[-1]]);
    stop();
  });
});

it('leaves a draft only when its page lets go', () => {
  const proceed = vi.fn();
  expect(requestDraftNavigation(proceed)).toBe(true);
  let leave = () => {};
  const stop = onWindowEvent('vesk:request-draft-navigation', (detail, event) => {
    event.preventDefault();
    leave = detail.proceed;
  });
  expect(requestDraftNavigation(proceed)).toBe(false);
  expect(proceed).toHaveBeenCalledTimes(1);
  leave();
  expect(proceed).toHaveBeenCalledTimes(2);
  stop();
});

it('restores a scroll position only for the session and context that left it', () => {
  const scope = { isReady: true, context_type: 'worker', context_id: 'w1' } as const;
  const origin = postOriginKey('giulia', 3, scope);
  const state = { postOrigin: origin, returnScrollY: 1200 };
  expect(returnScrollFor(state, origin)).toBe(1200);
  expect(returnScrollFor(state, postOriginKey('giulia', 4, scope))).toBeNull();
  // One above the highest position that is accepted, 10,000,000.
  expect(returnScrollFor({ ...state, returnScrollY: 10_000_001 }, origin)).toBeNull();
  expect(returnScrollFor({ returnScrollY: 5 }, null)).toBeNull();
});
