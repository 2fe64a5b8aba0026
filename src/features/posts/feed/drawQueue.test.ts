/*
 * Runs the draw queue on fake time and reads the order of drawing from a string of letters. Rows
 * have fixed places; the speed comes only from the scrollTop of the scroller, so the two can be
 * set apart.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { drawWhenCalm, isPageFlying } from './drawQueue.controller.ts';

let scroller: HTMLElement;
let drawn: string[];
beforeEach(() => {
  vi.useFakeTimers();
  scroller = document.createElement('main');
  scroller.id = 'quillorant-content';
  document.body.append(scroller);
  drawn = [];
});

/** A row that was on screen when it was drawn is written in capitals. */
function add(name: string, top: number) {
  const row = document.createElement('div');
  scroller.append(row);
  row.getBoundingClientRect = () => new DOMRect(0, top, 300, 200);
  return drawWhenCalm(row, (isOnScreen) => drawn.push(isOnScreen ? name.toUpperCase() : name));
}
function frame(speed = 0) {
  scroller.scrollTop += speed;
  vi.advanceTimersToNextFrame();
  return drawn.join('');
}
function after(ms: number) {
  vi.advanceTimersByTime(ms);
  return drawn.join('');
}

it('draws what is on screen first, a frame each, once the page no longer flies by', () => {
  add('a', -900);
  const leave = add('b', 2000);
  add('c', 300);
  add('d', 500);
  add('e', 3000);
  expect([frame(100), frame(100), frame(100), isPageFlying()]).toEqual(['', '', '', true]);
  leave();
  // Ten pixels a frame is below calmSpeed, so c and d are drawn a frame each; a and e wait out the
  // 500 ms head start, then 100 ms between them.
  expect([frame(10), frame(10), frame(), isPageFlying()]).toEqual(['C', 'CD', 'CD', false]);
  expect([after(400), after(100), after(100)]).toEqual(['CD', 'CDa', 'CDae']);
  add('f', 0);
  frame();
  expect(frame()).toBe('CDaeF');
});

it('does not keep whoever tabs on waiting', () => {
  // The queue's busyUntil outlives a test, so the clock first moves past it.
  after(1000);
  add('a', 2000);
  expect([frame(), frame(400), frame()]).toEqual(['', '', 'a']);
});

it('draws nothing under a saved page, whose live one waits for its own pictures', () => {
  const cover = document.body.appendChild(document.createElement('div'));
  cover.dataset.cachedPresentationLayer = '';
  add('a', 0);
  expect(after(1000)).toBe('');
  cover.remove();
  // The queue kept asking for frames under the cover, so two frames are enough.
  expect(after(50)).toBe('A');
});
