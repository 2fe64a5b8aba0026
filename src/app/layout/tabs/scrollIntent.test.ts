/*
 * Drives both scroll watchers against a bare main element on a fake clock. The state from page()
 * stands in for the bar: the watchers read its compact flag and write it back, and scroll()
 * returns it once a frame has passed. followScroll gets real DOM events, while the detector is fed
 * plain objects through listeners caught at registration.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createScrollIntentDetector, followScroll } from './scrollIntent.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 10_000 });
});
afterEach(() => {
  document.body.replaceChildren();
});

/** A page whose scroll position is set by hand; a frame passes after each move. */
function page() {
  const element = document.body.appendChild(document.createElement('main'));
  let compact = false;
  const state = {
    element,
    readCompact: () => compact,
    onCompact: (next: boolean) => {
      compact = next;
    },
  };
  const scroll = (position: number) => {
    element.scrollTop = position;
    element.dispatchEvent(new Event('scroll'));
    vi.advanceTimersByTime(16);
    return compact;
  };
  return { element, state, scroll, isCompact: () => compact };
}

describe('the bar that the page draws', () => {
  it('shrinks while somebody scrolls down and grows on the way up', () => {
    const { element, state, scroll } = page();
    element.scrollTop = 77;
    followScroll(state);
    // Past 76 already, but no gesture has begun, so the move counts for nothing.
    expect(scroll(81)).toBe(false);
    element.dispatchEvent(new WheelEvent('wheel'));
    expect(scroll(85)).toBe(true);
    // From 85 to 75 is a move of exactly -10, which is not below the limit of -10. The next one,
    // 75 to 64, is -11 and grows the bar.
    expect(scroll(75)).toBe(true);
    expect(scroll(64)).toBe(false);
  });

  it('forgets a gesture after 700 ms, and at once when the bar is touched', () => {
    const { element, state, scroll } = page();
    element.scrollTop = 200;
    const intent = followScroll(state);
    element.dispatchEvent(new WheelEvent('wheel'));
    // A gesture lasts 700 ms, so the move of 60 comes after its deadline.
    vi.advanceTimersByTime(800);
    expect(scroll(260)).toBe(false);
    element.dispatchEvent(new WheelEvent('wheel'));
    intent.reset();
    expect(scroll(320)).toBe(false);
  });

  it('takes keys for scrolling only outside of text fields', () => {
    const { element, state, scroll } = page();
    const field = element.appendChild(document.createElement('input'));
    element.scrollTop = 200;
    followScroll(state);
    // The event bubbles to main with the input still as its target, and that target is what rules
    // the key out.
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }));
    expect(scroll(260)).toBe(false);
    element.dispatchEvent(new KeyboardEvent('keydown', { key: 'End' }));
    expect(scroll(320)).toBe(true);
  });
});

describe("the shell's own bar", () => {
  /** Only a browser makes trusted events, so the listeners are called directly. */
  function detector() {
    const { element, state, isCompact } = page();
    const listeners = new Map<string, (event: object) => void>();
    // Must be in place before the detector is created, because it registers its listeners at once.
    // The map keeps one listener per type.
    vi.spyOn(element, 'addEventListener').mockImplementation((type: string, listener: unknown) => {
      listeners.set(type, listener as (event: object) => void);
    });
    // The detector reads scrollTop on creation, so the start position has to be set first.
    element.scrollTop = 200;
    let interactive = true;
    createScrollIntentDetector({ ...state, canInteract: () => interactive });
    // Fields given by a test are spread last and so replace the trusted defaults.
    const send = (type: string, event: object = {}) =>
      listeners.get(type)!({ type, isTrusted: true, target: element, ...event });
    const scroll = (...positions: number[]) => {
      for (const position of positions) {
        element.scrollTop = position;
        send('scroll');
        vi.advanceTimersByTime(16);
      }
      return isCompact();
    };
    return { element, send, scroll, cover: () => (interactive = false) };
  }

  it('adds up small moves in one direction', () => {
    const { send, scroll } = detector();
    send('wheel');
    // 202 adds up to 2, which is not above 3; 204 makes 4 and shrinks the bar, and the sum starts
    // again at 0. Going up, 200 and 196 reach -8, still within -10, and 192 makes -12.
    expect(scroll(202, 204)).toBe(true);
    expect(scroll(200, 196)).toBe(true);
    expect(scroll(192)).toBe(false);
  });

  it.each([
    ['an event made by code', { isTrusted: false }],
    ['an event that a screen handled', { defaultPrevented: true }],
    ['a drag on a button', { target: document.createElement('button') }],
  ])('ignores %s', (_name, event) => {
    const { send, scroll } = detector();
    send('wheel', event);
    // Had the wheel counted, this move of 60 would shrink the bar. With no open gesture the scroll
    // listener resets and schedules no frame.
    expect(scroll(260)).toBe(false);
  });

  it('ignores everything while the page is covered', () => {
    const { send, scroll, cover } = detector();
    send('wheel');
    // The gesture is already open here, so this shows that canInteract is asked again at the
    // scroll itself.
    cover();
    expect(scroll(260)).toBe(false);
  });
});
