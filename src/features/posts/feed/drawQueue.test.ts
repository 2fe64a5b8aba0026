import { expect, it, vi } from 'vitest';
import { drawWhenCalm } from './drawQueue.controller.ts';

it('draws what is on screen first, a frame each, once the page no longer flies by', () => {
  vi.useFakeTimers();
  const scroller = document.createElement('main');
  scroller.id = 'quillorant-content';
  document.body.append(scroller);
  const drawn: string[] = [];
  const add = (name: string, top: number) => {
    const row = document.createElement('div');
    scroller.append(row);
    row.getBoundingClientRect = () => new DOMRect(0, top, 300, 200);
    return drawWhenCalm(row, () => drawn.push(name));
  };
  const frame = (speed = 0) => {
    scroller.scrollTop += speed;
    vi.advanceTimersToNextFrame();
    return drawn.join('');
  };
  add('a', -900);
  const leave = add('b', 2000);
  add('c', 300);
  expect([frame(100), frame(100), frame(100)]).toEqual(['', '', '']);
  leave();
  expect([frame(10), frame(10), frame()]).toEqual(['c', 'ca', 'ca']);
  add('d', 0);
  frame();
  expect(frame()).toBe('cad');
});
