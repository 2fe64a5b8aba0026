/*
 * Checks when the top bar hides and returns, and which inbox items light the bell. The helper
 * `open` renders the header beside a hand-made scroll element and returns the moves a test can
 * make. Hiding is read from the `inert` attribute, not from the styles.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { createRef } from 'react';
import { MemoryRouter, useNavigate } from 'react-router';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { UnreadSignalsDot } from './NotificationsButton.tsx';
import { TopHeaderBar } from './TopHeaderBar.tsx';

describe('TopHeaderBar', () => {
  beforeEach(() => {
    vi.useFakeTimers();
  });

  function open(contentHeight = 2000) {
    const mainRef = createRef<HTMLElement>();
    const main = document.body.appendChild(document.createElement('main'));
    // The test DOM does no layout, so the heights are set by hand: 2000 less 800 leaves a range of
    // 1200 px.
    Object.defineProperties(main, {
      scrollHeight: { value: contentHeight },
      clientHeight: { value: 800 },
    });
    mainRef.current = main;
    let navigate: ReturnType<typeof useNavigate>;
    function Header({ isMenuOpen = false }) {
      // Kept outside the component so that `go` can navigate from the test.
      navigate = useNavigate();
      return (
        <TopHeaderBar
          mainRef={mainRef}
          isMenuOpen={isMenuOpen}
          onMenuToggle={() => {}}
          onNavigate={() => {}}
        />
      );
    }
    const view = render(<Header />, { wrapper: MemoryRouter });
    const isHidden = () => screen.getByRole('banner', { hidden: true }).hasAttribute('inert');
    const scroll = (position: number) => {
      main.scrollTop = position;
      // The scroll handler defers its work to a frame, so the clock is moved on before the result
      // is read.
      act(() => {
        fireEvent.scroll(main);
        vi.advanceTimersByTime(16);
      });
      return isHidden();
    };
    return {
      scroll,
      isHidden,
      openMenu: () => view.rerender(<Header isMenuOpen />),
      go: (path: string) => act(() => navigate(path)),
    };
  }

  // Traces the thresholds: 66 is not past 72, 74 moves just 8, and 83 moves 9 and hides. Going up,
  // 69 is a move of exactly 14 and changes nothing, while 54 moves 15 and shows the bar. At 12 or
  // less it is shown however it got there.
  it('makes way for whoever reads on, and comes back on the way up', () => {
    const { scroll } = open();
    expect(scroll(66)).toBe(false);
    expect(scroll(74)).toBe(false);
    expect(scroll(83)).toBe(true);
    expect(scroll(69)).toBe(true);
    expect(scroll(54)).toBe(false);
    expect(scroll(300)).toBe(true);
    expect(scroll(12)).toBe(false);
  });

  // The range is 90 px, below the minimum of 96, although 85 is past the hiding threshold.
  it('stays on a page that hardly scrolls', () => {
    expect(open(890).scroll(85)).toBe(false);
  });

  it('comes back for a new page and for the menu', async () => {
    const { scroll, isHidden, openMenu, go } = open();
    expect(scroll(300)).toBe(true);
    await go('/Aiuto');
    expect(isHidden()).toBe(false);
    expect(scroll(600)).toBe(true);
    openMenu();
    expect(isHidden()).toBe(false);
  });

  it('is out of the way while the body says that a modal is open', async () => {
    const { isHidden } = open();
    // A `MutationObserver` reports in a microtask, so `act` has to be awaited.
    await act(async () => document.body.classList.add('modal-open'));
    expect(isHidden()).toBe(true);
    await act(async () => document.body.classList.remove('modal-open'));
    expect(isHidden()).toBe(false);
  });
});

it.each([
  ['nothing', null, false],
  ['unread messages alone', [{ type: 'new_message', is_read: false }], false],
  ['what was read', [{ type: 'post_like', is_read: true }], false],
  ['a signal that says nothing about being read', [{ type: 'post_like' }], true],
])('%s lights the bell: %s', (_name, items, lit) => {
  render(<UnreadSignalsDot items={items} />);
  expect(screen.queryByText('Segnali da leggere') !== null).toBe(lit);
});
