/** Pixels in a millisecond: faster than this, nobody reads. */
const calmSpeed = 2;

const waiting = new Map<Element, () => void>();
let isRunning = false;
/** Where the page was in the frame before. */
let last = { top: Number.NaN, at: 0 };

function distanceToScreen(row: Element): number {
  const { top, bottom } = row.getBoundingClientRect();
  return Math.max(top - window.innerHeight, -bottom, 0);
}

function step(now: number): void {
  const [some] = waiting.keys();
  isRunning = some !== undefined;
  if (!some) return;
  requestAnimationFrame(step);
  const { scrollTop: top } = some.closest('#quillorant-content') ?? document.documentElement;
  const isCalm = Math.abs(top - last.top) <= calmSpeed * (now - last.at);
  last = { top, at: now };
  if (!isCalm) return;
  const rows = [...waiting.keys()].map((row) => ({ row, distance: distanceToScreen(row) }));
  const { row } = rows.reduce((best, next) => (next.distance < best.distance ? next : best));
  const draw = waiting.get(row)!;
  waiting.delete(row);
  draw();
}

/**
 * Draws one row after another, a frame each, those on screen first, and none while the page flies
 * by. The returned function takes the row out again.
 */
export function drawWhenCalm(row: Element, draw: () => void): () => void {
  waiting.set(row, draw);
  if (!isRunning) {
    isRunning = true;
    last.top = Number.NaN;
    requestAnimationFrame(step);
  }
  return () => waiting.delete(row);
}
