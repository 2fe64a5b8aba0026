/*
 * Turns the pointer events on an overlay into selecting, moving, scaling, deleting and editing,
 * all reported through the actions it is given. A gesture starts with down, goes on with move and
 * finishes with up or cancel when the last finger leaves. The mode begins as a press, becomes a
 * drag past a small threshold, or a pinch once a second finger lands. Changes are computed from a
 * snapshot taken at the latest down, not from the previous move, so errors do not add up.
 */
import {
  clamp,
  type EditorOverlay,
  isOverBin,
  type OverlayChange,
  placeOverlay,
} from './overlays.records.ts';

export interface Finger {
  pointerId: number;
  clientX: number;
  clientY: number;
  timeStamp: number;
}

export type BinState = 'hidden' | 'visible' | 'active';

/** What a gesture may do to the story. */
export interface OverlayActions {
  select(id: string | null): void;
  updateOverlay(id: string, change: OverlayChange): void;
  deleteOverlay(id: string): void;
  requestEditText(id: string): void;
  setBin(bin: BinState): void;
}

const doubleTapMs = 300;
/**
 * In pixels along the larger axis, so that a slightly unsteady tap is not taken for a drag.
 */
const dragThreshold = 4;

/**
 * Needs two fingers and ignores further ones. The fallback to 1 keeps the ratio in pinched from
 * dividing by zero when both are at the same point. The angle is in degrees.
 */
function span([first, second]: Finger[]) {
  const [dx, dy] = [second!.clientX - first!.clientX, second!.clientY - first!.clientY];
  return { distance: Math.hypot(dx, dy) || 1, angle: (Math.atan2(dy, dx) * 180) / Math.PI };
}

/**
 * A text grows by the difference in distance, 100 pixels of spread adding 0.5, and never turns.
 */
function pinched(overlay: EditorOverlay, from: Finger[], to: Finger[]): OverlayChange {
  const [before, now] = [span(from), span(to)];
  if (overlay.type === 'text') {
    return { scale: clamp(overlay.scale + (now.distance - before.distance) * 0.005, 0.5, 4) };
  }
  // A sticker grows by the ratio of the distances and follows the angle. From scale 2 and rotation
  // 300, a spread from 50 to 200 pixels with a quarter turn gives 8, held at 6.5, and 390, wrapped
  // to 30.
  return {
    scale: clamp((overlay.scale * now.distance) / before.distance, 0.28, 6.5),
    rotation: (overlay.rotation + now.angle - before.angle) % 360,
  };
}

/** Taps, drags and pinches on one text or sticker, by finger or mouse. */
export function createOverlayGesture(actions: OverlayActions) {
  // A Map keeps a finger's place when its entry is overwritten, so the current fingers line up
  // with those in the snapshot.
  const fingers = new Map<number, Finger>();
  let mode: 'press' | 'drag' | 'pinch' = 'press';
  let start: { overlay: EditorOverlay; fingers: Finger[]; width: number; height: number };
  let lastTapAt = -Infinity;

  function down(finger: Finger, overlay: EditorOverlay, stage: { width: number; height: number }) {
    const isFirst = fingers.size === 0;
    const isSecondTap = isFirst && finger.timeStamp - lastTapAt <= doubleTapMs;
    // A second tap clears the time, so a third starts a new pair; so does another finger, so a
    // pinch never counts as a first tap.
    lastTapAt = isFirst && !isSecondTap ? finger.timeStamp : -Infinity;
    // Returns before the finger is recorded, so its later move and release are ignored and do not
    // disturb the editing.
    if (isSecondTap && overlay.type === 'text') return actions.requestEditText(overlay.id);
    fingers.set(finger.pointerId, finger);
    mode = isFirst ? 'press' : 'pinch';
    // Taken after the finger is added, so that a pinch snapshot holds both. A second finger
    // therefore restarts from the overlay passed with it, which has to be the current one.
    start = { overlay, fingers: [...fingers.values()], width: stage.width, height: stage.height };
    actions.select(overlay.id);
    actions.setBin(isFirst && overlay.type === 'sticker' ? 'visible' : 'hidden');
  }

  function move(finger: Finger): void {
    if (!fingers.has(finger.pointerId)) return;
    fingers.set(finger.pointerId, finger);
    const { overlay, width, height } = start;
    if (mode === 'pinch') {
      // After one finger of a pinch lifts, the mode stays, so the remaining finger neither scales
      // nor drags.
      if (fingers.size < 2) return;
      actions.updateOverlay(overlay.id, pinched(overlay, start.fingers, [...fingers.values()]));
      return;
    }
    const dx = finger.clientX - start.fingers[0]!.clientX;
    const dy = finger.clientY - start.fingers[0]!.clientY;
    if (mode === 'press' && Math.max(Math.abs(dx), Math.abs(dy)) <= dragThreshold) return;
    mode = 'drag';
    // Positions are fractions of the stage: 40 pixels on a stage 400 wide move the overlay by 0.1.
    const place = placeOverlay(overlay, overlay.x + dx / width, overlay.y + dy / height);
    actions.updateOverlay(overlay.id, place);
    actions.setBin(isOverBin(finger.clientY, window.innerHeight) ? 'active' : 'visible');
  }

  // Only the release of the last known finger finishes the gesture. A mere press leaves the
  // overlay selected, while a drag or pinch deselects it. Deleting also demands a drag, so a pinch
  // that ends over the bin removes nothing.
  function end(finger: Finger, mayDelete: boolean): void {
    if (!fingers.delete(finger.pointerId) || fingers.size > 0) return;
    actions.setBin('hidden');
    if (mode === 'press') return;
    actions.select(null);
    if (mayDelete && mode === 'drag' && isOverBin(finger.clientY, window.innerHeight)) {
      actions.deleteOverlay(start.overlay.id);
    }
  }

  return Object.freeze({
    down,
    move,
    up: (finger: Finger) => end(finger, true),
    /** The system took the finger away: that is no wish to delete. */
    cancel: (finger: Finger) => end(finger, false),
  });
}
