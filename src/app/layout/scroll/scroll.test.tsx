/*
 * Checks scroll restoring and the edge swipe by their outward effects. The first suite sets the
 * heights of a main element by hand, waits in real time for observers and frames, then reads
 * scrollTop and the saveScroll mock. The second records two history entries before each test,
 * renders EdgeSwipeBack beside some text and a carousel, and sends touches that bubble from there
 * up to the window.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { recordNavigation, resetNavigationHistory } from '#core/routing/navigationHistory.ts';
import { EdgeSwipeBack } from './EdgeSwipeBack.tsx';
import { restoreScrollWhenReady } from './restoreScroll.ts';

describe('restoreScrollWhenReady', () => {
  function page(scrollTop: number) {
    const node = document.body.appendChild(document.createElement('main'));
    // The height is how far the page can scroll, since 500 is added here and taken off again as
    // clientHeight. The new paragraph is needed too: a changed property alone wakes no
    // MutationObserver.
    const grow = (height: number) => {
      Object.defineProperty(node, 'scrollHeight', { value: height + 500, configurable: true });
      node.append(document.createElement('p'));
    };
    Object.defineProperty(node, 'clientHeight', { value: 500 });
    const checkpoint = { scrollTop, saveScroll: vi.fn() };
    const stop = restoreScrollWhenReady({ node, checkpoint });
    return { node, grow, checkpoint, stop };
  }
  const ready = (node: HTMLElement) => {
    const mark = node.appendChild(document.createElement('div'));
    mark.dataset.ownerProfileReady = 'true';
    return mark;
  };
  const settle = () => new Promise((done) => setTimeout(done, 40));

  it('follows content that grows until the remembered position is reached', async () => {
    const { node, grow, checkpoint } = page(3000);
    grow(1500);
    // A wheel before the page is ready ends nothing. The page stays at 7 for now, yet the restore
    // goes on afterwards.
    node.scrollTop = 7;
    fireEvent.wheel(node);
    await settle();
    expect(node.scrollTop).toBe(7);
    ready(node);
    await settle();
    // The smaller of 3000 and the reachable 1500. The target is still out of reach, so nothing is
    // saved yet.
    expect(node.scrollTop).toBe(1500);
    expect(checkpoint.saveScroll).not.toHaveBeenCalled();
    grow(4000);
    await settle();
    expect(node.scrollTop).toBe(3000);
    expect(checkpoint.saveScroll).toHaveBeenLastCalledWith(3000);
    node.scrollTop = 2500;
    fireEvent.scroll(node);
    expect(checkpoint.saveScroll).toHaveBeenLastCalledWith(2500);
  });

  it('waits for no menu that hides the whole page while it closes', async () => {
    // The hidden ancestor lies outside the page's node, so the mark inside still counts as shown.
    document.body.setAttribute('aria-hidden', 'true');
    const { node, grow } = page(300);
    grow(1500);
    ready(node);
    await settle();
    // Before the expectation, so that a failure leaves no hidden body to the next test.
    document.body.removeAttribute('aria-hidden');
    expect(node.scrollTop).toBe(300);
  });

  it('gives way to a touch once the page is ready, and to nothing in a hidden part', async () => {
    const { node, grow, checkpoint, stop } = page(3000);
    grow(1500);
    const mark = ready(node);
    // Here the hidden element is inside the node, so the page is not ready. Taking the attribute
    // away again wakes the observer.
    mark.hidden = true;
    await settle();
    expect(node.scrollTop).toBe(0);
    mark.hidden = false;
    await settle();
    node.scrollTop = 200;
    // The page stood at 1500 on its way to 3000. The touch ends the restore, so 200 is saved and
    // later growth moves nothing.
    fireEvent.touchStart(node);
    expect(checkpoint.saveScroll).toHaveBeenLastCalledWith(200);
    grow(4000);
    await settle();
    expect(node.scrollTop).toBe(200);
    stop();
    node.scrollTop = 300;
    fireEvent.scroll(node);
    expect(checkpoint.saveScroll).toHaveBeenCalledOnce();
  });
});

describe('EdgeSwipeBack', () => {
  const navigate = vi.fn();
  const onBackStart = vi.fn();
  const at = (clientX: number, clientY = 300) => ({ touches: [{ clientX, clientY }] });
  function swipe(target: Element, from: number, ...to: [x: number, y?: number][]) {
    fireEvent.touchStart(target, at(from));
    for (const [x, y] of to) fireEvent.touchMove(target, at(x, y));
  }

  beforeEach(() => {
    navigate.mockReset();
    resetNavigationHistory('context');
    recordNavigation({ pathname: '/Home', key: 'a' }, 'PUSH', 'context');
    recordNavigation({ pathname: '/Cerca', key: 'b' }, 'PUSH', 'context');
    render(
      <>
        <p>testo</p>
        <div data-swipe-ignore>carosello</div>
        <EdgeSwipeBack navigate={navigate} onBackStart={onBackStart} />
      </>,
    );
  });

  it('goes one step back after 76 px, once, also when the system ends the touch', () => {
    const text = screen.getByText('testo');
    // From 10 to 85 makes 75 px, one too few; the next swipe reaches 86 and so exactly 76.
    swipe(text, 10, [60], [85]);
    fireEvent.touchEnd(text, { touches: [] });
    expect(navigate).not.toHaveBeenCalled();
    swipe(text, 10, [60], [86]);
    fireEvent.touchCancel(text, { touches: [] });
    fireEvent.touchEnd(text, { touches: [] });
    expect(navigate.mock.calls).toEqual([[-1]]);
    expect(onBackStart).toHaveBeenCalledOnce();
  });

  // Each swipe ends at least 130 px from its start, far beyond 76, so that only the named reason
  // can stop it.
  it.each<[string, string, number, [number, number?][]]>([
    ['that starts 30 px from the edge', 'testo', 30, [[160]]],
    ['inside a carousel', 'carosello', 10, [[160]]],
    ['that first moves left', 'testo', 10, [[5], [160]]],
    ['that scrolls down first', 'testo', 10, [[15, 330], [160]]],
  ])('ignores a swipe %s', (_name, text, from, to) => {
    const target = screen.getByText(text);
    swipe(target, from, ...to);
    fireEvent.touchEnd(target, { touches: [] });
    expect(navigate).not.toHaveBeenCalled();
  });

  it('offers a button, and nothing where there is no way back', () => {
    fireEvent.click(screen.getByRole('button', { name: 'Torna alla schermata precedente' }));
    expect(navigate).toHaveBeenCalledWith(-1);
    act(() => resetNavigationHistory('other'));
    expect(screen.queryByRole('button')).toBeNull();
  });
});
