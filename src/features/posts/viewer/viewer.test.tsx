/*
 * Drives the image viewer with touches, wheel and keys, and reads the outcome from the position
 * text, the picture's transform and the calls of `onOpenChange`. `open` mounts it on the middle
 * one of three pictures, so there is a neighbour on both sides, and returns the helpers that the
 * tests act and look with. The viewer stays open whatever it asks for, as `open` is fixed to true.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { ImageViewerDialog } from '#ui/overlays/ImageViewer.tsx';

const images = ['https://a.test/1.png', 'https://a.test/2.png', 'https://a.test/3.png'];

function open(initialIndex = 1) {
  const onOpenChange = vi.fn<(open: boolean) => void>();
  const viewer = (shown: readonly string[]) => (
    <ImageViewerDialog open images={shown} {...{ initialIndex, onOpenChange }} />
  );
  const { rerender } = render(viewer(images));
  const picture = () => screen.getByRole('img');
  /** A finger goes from one point to another. */
  const swipe = (x: number, y: number, from = { clientX: 200, clientY: 200 }) => {
    // A distance of 0, 0 makes the gesture a tap.
    const to = { clientX: from.clientX + x, clientY: from.clientY + y };
    fireEvent.touchStart(picture(), { touches: [from], changedTouches: [from] });
    fireEvent.touchMove(picture(), { touches: [to], changedTouches: [to] });
    fireEvent.touchEnd(picture(), { changedTouches: [to] });
  };
  return {
    onOpenChange,
    swipe,
    picture,
    // Leaves the first `count` pictures in a viewer that stays mounted, so its own position is
    // kept and has to fit the new list.
    keep: (count: number) => rerender(viewer(images.slice(0, count))),
    zoom: () => picture().style.transform,
    shown: () => screen.getByText(/ \/ /).textContent,
  };
}

// A hundred pixels sideways turn the page and sixty do not; a small drift in the other direction
// does not matter. Moving down 150 asks to close once and leaves the position alone.
it.each([
  ['to the next picture', -100, 10, '3 / 3', 0],
  ['to the one before', 100, 10, '1 / 3', 0],
  ['too short to mean anything', -60, 0, '2 / 3', 0],
  ['down, which closes', 40, 150, '2 / 3', 1],
])('follows a finger %s', (_what, x, y, position, closed) => {
  const { swipe, shown, onOpenChange } = open();
  swipe(x, y);
  expect([shown(), onOpenChange.mock.calls.length]).toEqual([position, closed]);
});

it('stays on the last picture, also when others go and come back', () => {
  const { swipe, shown, keep } = open(2);
  swipe(-100, 0);
  expect(shown()).toBe('3 / 3');
  keep(2);
  expect(shown()).toBe('2 / 2');
  keep(3);
  // The position moved to the second picture when the third went, and it does not jump back when
  // that one returns.
  expect(shown()).toBe('2 / 3');
});

it('zooms at a double tap; then a finger moves the picture instead of leaving it', () => {
  const { swipe, zoom, shown, onOpenChange } = open();
  swipe(0, 0);
  // This tap is 25 px from the first, too far for a double tap. The next is 5 px from this one,
  // which shows that a tap is compared with the latest one.
  swipe(0, 0, { clientX: 225, clientY: 200 });
  expect(zoom()).toContain('scale(1)');
  swipe(0, 0, { clientX: 230, clientY: 200 });
  expect(zoom()).toContain('scale(2)');
  swipe(40, 150);
  // The downward moves would add up to 150 + 400 = 550 px, but the picture stops at 300. Without
  // the zoom, the first of them would already have closed the viewer.
  swipe(0, 400);
  expect([zoom(), shown()]).toEqual(['translate(40px, 300px) scale(2)', '2 / 3']);
  expect(onOpenChange).not.toHaveBeenCalled();
});

it('zooms with two fingers, which neither turn the page nor close when they leave', () => {
  const { picture, zoom, shown, onOpenChange } = open();
  const still = { clientX: 200, clientY: 200 };
  const [near, far] = [300, 400].map((clientY) => ({ clientX: 200, clientY }));
  fireEvent.touchStart(picture(), { touches: [still], changedTouches: [still] });
  // The fingers are 100 px apart here and 200 after the move, which gives a scale of 200 / 100 =
  // 2. Moving back to 100 gives 1 again.
  fireEvent.touchStart(picture(), { touches: [still, near], changedTouches: [near] });
  fireEvent.touchMove(picture(), { touches: [still, far], changedTouches: [far] });
  expect(zoom()).toContain('scale(2)');
  fireEvent.touchMove(picture(), { touches: [still, near], changedTouches: [near] });
  // This finger leaves 200 px below where the first one landed. Taken for a swipe, that would
  // close the viewer.
  fireEvent.touchEnd(picture(), { touches: [still], changedTouches: [far] });
  fireEvent.touchEnd(picture(), { touches: [], changedTouches: [still] });
  expect(zoom()).toContain('scale(1)');
  expect(shown()).toBe('2 / 3');
  expect(onOpenChange).not.toHaveBeenCalled();
});

it('zooms with the wheel, and another picture starts unzoomed', () => {
  const { picture, zoom } = open();
  // Far more than is needed, to show that the zoom ends at 3.
  fireEvent.wheel(picture(), { deltaY: -9000 });
  expect(zoom()).toContain('scale(3)');
  fireEvent.keyDown(picture(), { key: 'ArrowLeft' });
  expect(zoom()).toContain('scale(1)');
});

it('follows the arrow keys after a click on the picture', async () => {
  const { picture, shown } = open();
  await userEvent.click(picture());
  // The keys go to whatever has the focus after the click, so the click must not take it out of
  // the viewer's reach.
  await userEvent.keyboard('{ArrowRight}');
  expect(shown()).toBe('3 / 3');
});
