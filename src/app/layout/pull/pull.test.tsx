/*
 * Exercises the whole pull path with real touch events: gesture, blocking rules, timing and
 * indicator. `Page` renders a screen that registers its refresh in `slot` and the shell component
 * that reads it, and `pull` plays one finger over an element. Timers are fake, so durations are
 * checked to the millisecond by `wait`.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { createRef, StrictMode } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { useManualRefreshTarget } from '#core/page/manualRefresh.ts';
import type { ManualRefreshTarget } from '#core/identity/screenRuntime.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { ShellPullToRefresh } from './ShellPullToRefresh.tsx';

type Refresh = ManualRefreshTarget['refresh'];
const mainRef = createRef<HTMLElement>();
let slot: { current: ManualRefreshTarget | null };

/**
 * Always current, so only the key decides whether the shell accepts this registration.
 */
function Screen({ refreshKey, refresh }: { refreshKey: string; refresh: Refresh }) {
  useManualRefreshTarget({ targetRef: slot, key: refreshKey, isCurrent: () => true, refresh });
  return (
    <>
      <p>testo</p>
      <button type="button">comando</button>
      <input aria-label="campo" />
      <div data-testid="carosello" style={{ overflowX: 'auto' }}>
        <p>scheda</p>
      </div>
    </>
  );
}

/**
 * The screen registers under `a` whatever `shellKey` is; another value makes the two disagree.
 */
function Page({ refresh, shellKey = 'a', disabled = false }: PageProps) {
  return (
    <StrictMode>
      <main ref={mainRef}>
        <Screen refreshKey="a" refresh={refresh} />
      </main>
      <ShellPullToRefresh
        mainRef={mainRef}
        disabled={disabled}
        manualRefreshRef={slot}
        manualRefreshKey={shellKey}
        isManualRefreshCurrent={() => true}
      />
    </StrictMode>
  );
}
interface PageProps {
  refresh: Refresh;
  shellKey?: string;
  disabled?: boolean;
}

/** The travel that gives exactly this distance on the pull curve. */
const travelFor = (distance: number) => (distance / 2.15) ** 1.25 + 1e-9;

const at = (clientX: number, clientY: number) => ({ touches: [{ clientX, clientY }] });
/**
 * The default distance of 80 lies above the 72 px that arm a pull, and needs about 92 px of finger
 * travel. With `release` false the finger stays down.
 */
function pull(target: Element, { down = travelFor(80), aside = 0, release = true } = {}) {
  fireEvent.touchStart(target, at(100, 100));
  fireEvent.touchMove(target, at(100 + aside, 100 + down));
  if (release) fireEvent.touchEnd(target, { touches: [] });
}
const indicator = (name: string) => screen.queryByRole('status', { name });
/**
 * The async variant also lets promise callbacks run between timers, and `act` applies the state
 * changes they cause.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  // The faked clock covers `Date.now` too, which the hook uses for its interval and its shortest
  // display.
  vi.useFakeTimers();
  slot = { current: null };
});

describe('pull to refresh', () => {
  it('reloads the screen on top and shows it for at least 320 ms', async () => {
    const refresh = vi.fn(async () => true);
    render(<Page refresh={refresh} />);
    pull(screen.getByText('testo'), { release: false });
    expect(indicator('Trascina per aggiornare')).not.toBeNull();
    fireEvent.touchEnd(screen.getByText('testo'), { touches: [] });
    expect(refresh).toHaveBeenCalledOnce();
    // The refresh resolves at once, so only the 320 ms minimum keeps the indicator: present at
    // 319, gone at 320.
    await wait(319);
    expect(indicator('Aggiornamento in corso')).not.toBeNull();
    await wait(1);
    expect(screen.queryByRole('status')).toBeNull();
  });

  it('is armed at 72 px, not before, and lets a sideways drag pass', () => {
    const refresh = vi.fn();
    render(<Page refresh={refresh} />);
    const text = screen.getByText('testo');
    pull(text, { down: travelFor(71) });
    // Sideways travel may be at most 0.7 of the downward one: 71 is more than 0.7 × 100 = 70, so
    // the pull is dropped.
    pull(text, { down: 100, aside: 71 });
    pull(text, { down: -50 });
    expect(refresh).not.toHaveBeenCalled();
    pull(text, { down: travelFor(72) });
    expect(refresh).toHaveBeenCalledOnce();
  });

  it('starts one refresh per 900 ms', async () => {
    const refresh = vi.fn(async () => true);
    render(<Page refresh={refresh} />);
    const text = screen.getByText('testo');
    pull(text);
    await wait(500);
    // The first refresh has ended by now, but 500 ms is still within 900 of its start. After 400
    // more the gap is exactly 900, which is enough.
    pull(text);
    expect(refresh).toHaveBeenCalledOnce();
    await wait(400);
    pull(text);
    expect(refresh).toHaveBeenCalledTimes(2);
  });

  it('begins on a button as well', () => {
    const refresh = vi.fn();
    render(<Page refresh={refresh} />);
    pull(screen.getByRole('button'));
    expect(refresh).toHaveBeenCalledOnce();
  });

  it.each<[string, (text: Element) => Element | void]>([
    ['a field', () => screen.getByRole('textbox')],
    [
      'a carousel',
      () => {
        const carousel = screen.getByTestId('carosello');
        // The blocking check compares `scrollWidth` with `clientWidth`, so the overflow is
        // declared by hand.
        Object.defineProperty(carousel, 'scrollWidth', { value: 500 });
        // The pull starts on the card inside, so the check has to climb to the carousel to find
        // it.
        return carousel.firstElementChild!;
      },
    ],
    ['a page that is scrolled down', () => void (mainRef.current!.scrollTop = 10)],
    ['a focused field', () => screen.getByRole('textbox').focus()],
    ['selected text', (text) => document.getSelection()!.selectAllChildren(text)],
    ['an open keyboard', () => void vi.stubGlobal('visualViewport', { height: 400, offsetTop: 0 })],
    ['a paused session', () => document.body.setAttribute('data-native-session-paused', '')],
    [
      'an open dialog',
      () => {
        const dialog = document.body.appendChild(document.createElement('div'));
        dialog.setAttribute('role', 'dialog');
        // An overlay counts as visible only with at least one client rect. Just the length is
        // read, so an empty object will do.
        dialog.getClientRects = () => [{}] as unknown as DOMRectList;
      },
    ],
  ])('does nothing over %s', (_name, prepare) => {
    const refresh = vi.fn();
    render(<Page refresh={refresh} />);
    const text = screen.getByText('testo');
    // Rows that only change the page return nothing, and the pull then starts on the text.
    pull(prepare(text) ?? text);
    expect(refresh).not.toHaveBeenCalled();
    // A selection belongs to the document and would otherwise block pulls in later tests.
    document.getSelection()?.removeAllRanges();
  });

  it('leaves alone a screen that registered for an earlier page, and a disabled page', () => {
    const refresh = vi.fn();
    const { rerender } = render(<Page refresh={refresh} shellKey="b" />);
    pull(screen.getByText('testo'));
    // The key matches again here, so `disabled` alone has to stop the pull.
    rerender(<Page refresh={refresh} disabled />);
    pull(screen.getByText('testo'));
    expect(refresh).not.toHaveBeenCalled();
  });

  it('ends with a trip to the background and starts afresh after it', async () => {
    let assertCurrent = () => {};
    const refresh = vi.fn<Refresh>((options) => {
      assertCurrent = options.assertCurrent;
      // Takes 2000 ms, so the refresh is still running when the app goes to the background.
      return new Promise((done) => setTimeout(done, 2000));
    });
    render(<Page refresh={refresh} />);
    pull(screen.getByText('testo'));
    expect(assertCurrent).not.toThrow();
    act(() => void sendWindowEvent('vesk:native-app-state-change', { isActive: false }));
    expect(screen.queryByRole('status')).toBeNull();
    expect(assertCurrent).toThrow(expect.objectContaining({ code: 'MANUAL_REFRESH_RETIRED' }));
    // No second refresh starts while the first is pending. It resolves at 2000, and the extra
    // millisecond leaves room for the hook's closing timer.
    await wait(2001);
    pull(screen.getByText('testo'));
    expect(refresh).toHaveBeenCalledTimes(2);
  });
});
