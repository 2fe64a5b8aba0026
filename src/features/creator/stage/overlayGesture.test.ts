/*
 * Drives the gesture with hand-made fingers and checks which actions it calls. Each test opens a
 * fresh gesture on mock actions, so no finger or tap time carries over. The window is stubbed
 * because the bin's position is worked out from its height.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createOverlayGesture } from './overlayGesture.controller.ts';
import { normalizeStickerOverlay, normalizeTextOverlay } from './overlays.records.ts';

/**
 * The stage is as high as the stubbed window, and the bin begins below y = 680.
 */
const stage = { width: 400, height: 800 };
const text = normalizeTextOverlay({ content: 'Ciao' });
/**
 * Scale and rotation are high enough for one pinch to reach the upper scale limit and pass a full
 * turn.
 */
const sticker = normalizeStickerOverlay({ content: '🔥', scale: 2, rotation: 300 });
const at = (clientX: number, clientY: number, pointerId = 1, timeStamp = 0) => ({
  clientX,
  clientY,
  pointerId,
  timeStamp,
});

function open() {
  const actions = {
    select: vi.fn(),
    updateOverlay: vi.fn(),
    deleteOverlay: vi.fn(),
    requestEditText: vi.fn(),
    setBin: vi.fn(),
  };
  // Spreads the mocks and the handlers into one object, so a test can both drive the gesture and
  // inspect its calls.
  return { ...actions, ...createOverlayGesture(actions) };
}

beforeEach(() => void vi.stubGlobal('window', { innerHeight: 800 }));
afterEach(() => void vi.unstubAllGlobals());

// The second row ends exactly at 800 - 120 = 680, which is not yet in the bin. The third moves 3
// pixels, within the drag threshold, and so remains a tap although it lies in the bin's area.
it.each([
  ['a drag into the bin', 400, 700, 'up', 1],
  ['a drag to its upper edge', 400, 680, 'up', 0],
  ['a tap where the bin would be', 750, 753, 'up', 0],
  ['a drag that the system ended', 400, 700, 'cancel', 0],
] as const)('deletes only what is dropped in the bin: %s', (_, from, to, end, deletions) => {
  const gesture = open();
  gesture.down(at(200, from), text, stage);
  gesture.move(at(200, to));
  gesture[end](at(200, to));
  expect(gesture.deleteOverlay).toHaveBeenCalledTimes(deletions);
  expect(gesture.setBin).toHaveBeenLastCalledWith('hidden');
});

it('snaps a text to the middle and keeps it on the stage', () => {
  const gesture = open();
  gesture.down(at(200, 400), text, stage);
  // Six pixels of 400 shift x by 0.015, close enough to the middle to snap back to 0.5. The move
  // far above the stage is held at the text's upper limit of 0.08.
  gesture.move(at(206, -900));
  expect(gesture.updateOverlay).toHaveBeenLastCalledWith(text.id, { x: 0.5, y: 0.08 });
});

it('scales and turns a sticker, and the finger that stays does not drag it', () => {
  const gesture = open();
  gesture.down(at(100, 100), sticker, stage);
  gesture.down(at(150, 100, 2), sticker, stage);
  gesture.move(at(100, 300, 2));
  gesture.up(at(100, 300, 2));
  // Finger 1 is left over from the pinch. Its move must add no second update, and its release at
  // 790, deep in the bin, must not delete.
  gesture.move(at(100, 790));
  gesture.up(at(100, 790));
  expect(gesture.updateOverlay.mock.calls).toEqual([[sticker.id, { scale: 6.5, rotation: 30 }]]);
  expect(gesture.deleteOverlay).not.toHaveBeenCalled();
});

it('edits a text at a double tap, but not at a slow one or a pinch', () => {
  const gesture = open();
  gesture.down(at(0, 0, 1, 0), text, stage);
  gesture.down(at(9, 0, 2, 20), text, stage);
  for (const id of [1, 2]) gesture.up(at(0, 0, id));
  // The first press is too late to pair with the earlier ones, 1400 comes 400 ms after it and is
  // too slow, and 1600 comes 200 ms later and is the double tap. The check runs before each press,
  // so it proves that nothing earlier asked for editing.
  for (const time of [1000, 1400, 1600]) {
    expect(gesture.requestEditText).not.toHaveBeenCalled();
    gesture.down(at(0, 0, 1, time), text, stage);
    gesture.up(at(0, 0));
  }
  expect(gesture.requestEditText).toHaveBeenCalledOnce();
});
