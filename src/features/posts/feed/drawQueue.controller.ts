import { isSavedPageShown } from '#core/page/windowEvents.ts';

/** Pixels in a millisecond: faster than this, nobody reads. */
const calmSpeed = 2;
/** After a flight, what is on screen has the phone and the line to itself for this long. */
const headStartMs = 500;
/** Between one card out of sight and the next: time for its pictures, and less than a reader takes. */
const restMs = 100;

type Draw = (isOnScreen: boolean) => void;

const waiting = new Map<Element, Draw>();
let isRunning = false;
let isFlying = false;
/** Where the page was in the frame before. */
let last = { top: Number.NaN, at: 0 };
/** Until then nothing out of sight is drawn. */
let busyUntil = 0;

/** Known while rows wait, which they do in every flight: what passes then needs no more than a look. */
export const isPageFlying = () => isFlying;

function distanceToScreen(row: Element): number {
  const { top, bottom } = row.getBoundingClientRect();
  return Math.max(top - window.innerHeight, -bottom, 0);
}

function step(now: number): void {
  const [some] = waiting.keys();
  isRunning = some !== undefined;
  const wasFlying = isFlying;
  isFlying = false;
  if (!some) return;
  requestAnimationFrame(step);
  if (isSavedPageShown()) return;

  const { scrollTop: top } = some.closest('#quillorant-content') ?? document.documentElement;
  const speed = Math.abs(top - last.top) / (now - last.at);
  last = { top, at: now };
  isFlying = speed > calmSpeed;
  // One leap is no flight: the focus makes them, and must find the next card drawn.
  if (isFlying && wasFlying) busyUntil = now + headStartMs;
  if (isFlying || Number.isNaN(speed)) return;

  const rows = [...waiting.keys()].map((row) => ({ row, distance: distanceToScreen(row) }));
  const { row, distance } = rows.reduce((best, next) =>
    next.distance < best.distance ? next : best,
  );
  if (distance > 0 && now < busyUntil) return;
  busyUntil = Math.max(busyUntil, now + restMs);
  const draw = waiting.get(row)!;
  waiting.delete(row);
  draw(distance === 0);
}

/**
 * Draws one row after another, those on screen first and a frame each, and none while the page flies
 * by. The returned function takes the row out again.
 */
export function drawWhenCalm(row: Element, draw: Draw): () => void {
  waiting.set(row, draw);
  if (!isRunning) {
    isRunning = true;
    last.top = Number.NaN;
    requestAnimationFrame(step);
  }
  return () => waiting.delete(row);
}
