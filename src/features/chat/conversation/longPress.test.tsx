/*
 * Tries the long press detector by itself and then through the props that a message gets from
 * useMessageActionTarget. Fake timers stand for the holding time.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { createLongPressDetector } from './longPress.controller.ts';
import { useMessageActionTarget } from './useMessageGestures.ts';

afterEach(() => void vi.useRealTimers());

// Columns: markup, mouse button, movement in px, whether the menu opens. Exactly 8 px is still
// within the tolerance, 9 px is not. An enabled preview button gives up its press, a disabled one
// keeps it.
it.each([
  ['<p id="at"></p>', 0, 8, true],
  ['<p id="at"></p>', 0, 9, false],
  ['<p id="at"></p>', 2, 0, false],
  ['<a><b id="at"></b></a>', 0, 0, false],
  ['<img id="at">', 0, 0, false],
  ['<button data-message-preview-trigger><img id="at"></button>', 0, 0, true],
  ['<button data-message-preview-trigger disabled id="at"></button>', 0, 0, false],
])('on %s with button %i, moved by %i px: %s', (html, button, moved, opens) => {
  vi.useFakeTimers();
  document.body.innerHTML = html;
  const open = vi.fn();
  const press = createLongPressDetector(open);
  press.down({ button, clientX: 0, clientY: 0, target: document.querySelector('#at') });
  press.move({ clientX: moved, clientY: 0 });
  vi.advanceTimersByTime(550);
  expect(open).toHaveBeenCalledTimes(Number(opens));
  // Asked twice, because the first answer uses up the mark: one long press swallows one click at
  // most.
  expect([press.consumeClick(), press.consumeClick()]).toEqual([opens, false]);
});

it('runs no command of the menu that opens under the finger', () => {
  vi.useFakeTimers();
  const run = vi.fn();
  function Message() {
    return <p {...useMessageActionTarget(() => {})}>Ciao</p>;
  }
  render(
    <>
      <Message />
      <button type="button" onClick={run}>
        Elimina per me
      </button>
    </>,
  );
  const command = screen.getByRole('button');
  fireEvent.pointerDown(screen.getByText('Ciao'), { button: 0 });
  vi.advanceTimersByTime(550);
  // This click ends the long press and must not run the button; after a new pointerDown the next
  // one does.
  fireEvent.click(command, { detail: 1 });
  expect(run).not.toHaveBeenCalled();
  fireEvent.pointerDown(command);
  fireEvent.click(command, { detail: 1 });
  expect(run).toHaveBeenCalledOnce();
});
