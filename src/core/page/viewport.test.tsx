/*
 * Checks the two ways a keyboard becomes known: a window that shrinks, and a height published on
 * the root element. The first test feeds window sizes to the hook and reads its measure. The
 * second gives an editor fixed geometry, then compares scroll position, reserve and menu limit on
 * focus and after blur.
 */
import { act, render, renderHook, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { useComposerKeyboardFit } from './keyboardFit.ts';
import { useComposerViewport } from './viewport.ts';

/**
 * The sizes must change before the event, because the hook measures again in the render that the
 * event causes.
 */
function resize(width: number, height: number): void {
  vi.stubGlobal('innerWidth', width);
  vi.stubGlobal('innerHeight', height);
  act(() => void window.dispatchEvent(new Event('resize')));
}

it('takes a window that shrinks for a keyboard, unless the device was rotated', () => {
  resize(390, 800);
  const { result } = renderHook(() => useComposerViewport());
  // 800 − 680 = 120 is only the limit itself, and a keyboard must exceed it.
  resize(390, 680);
  expect(result.current).toMatchObject({ keyboardInset: 120, keyboardOpen: false });
  // The width grew by 40, which is still tolerated, so the height of 800 stays remembered and 121
  // counts as a keyboard.
  resize(430, 679);
  expect(result.current).toMatchObject({ keyboardInset: 121, keyboardOpen: true });
  // 370 wider is a rotation: the remembered 800 is dropped and the layout starts again at 390.
  resize(800, 390);
  expect(result.current).toMatchObject({ keyboardInset: 0, layoutHeight: 390 });
});

function Editor() {
  const { fieldRef, reserveRef, ...focus } = useComposerKeyboardFit({
    enabled: true,
    canEdit: () => true,
  });
  return (
    <div data-testid="scroller" style={{ overflowY: 'auto' }}>
      <div data-testid="field" ref={fieldRef} {...focus}>
        <input />
      </div>
      <div data-testid="reserve" ref={reserveRef} />
    </div>
  );
}

it('scrolls the field above the native keyboard, and makes the room that is missing', () => {
  resize(390, 800);
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  // The published height counts only while this flag is exactly `true`.
  document.documentElement.dataset.nativeKeyboardOpen = 'true';
  document.documentElement.style.setProperty('--quillorant-keyboard-height', '300px');
  render(<Editor />);
  const [scroller, field, reserve] = ['scroller', 'field', 'reserve'].map((id) =>
    screen.getByTestId(id),
  );
  // The field ends at 700 and the keyboard starts at 800 − 300 = 500, so 200 must be scrolled. The
  // content allows 850 − 800 = 50, and the reserve supplies the other 150.
  Object.defineProperties(scroller, { scrollHeight: { value: 850 }, clientHeight: { value: 800 } });
  field!.getBoundingClientRect = () => new DOMRect(0, 300, 390, 400);
  const menuHeight = () => field!.style.getPropertyValue('--ql-composer-menu-max');

  act(() => screen.getByRole('textbox').focus());
  expect([scroller!.scrollTop, reserve!.style.height, menuHeight()]).toEqual([
    200,
    '150px',
    '100px',
  ]);
  act(() => screen.getByRole('textbox').blur());
  expect([reserve!.style.height, menuHeight()]).toEqual(['0px', '']);
});
