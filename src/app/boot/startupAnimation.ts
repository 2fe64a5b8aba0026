/**
 * Draws the mark along the path of two strokes, in a square of 1254 units: both run in from the
 * lower corners, uncover the picture on their way, and end in a flash at the quill's nib.
 */
const side = 1254;

type Point = readonly [x: number, y: number];
interface Stroke {
  points: Point[];
  /** The way from the start to each point. */
  distances: number[];
}

/** Curves have two control points and an end; a straight line has only an end. */
function trace(start: Point, ...segments: number[][]): Stroke {
  const points: Point[] = [start];
  for (const segment of segments) {
    const [x0, y0] = points.at(-1)!;
    const [x1, y1, x2, y2, x3, y3] = segment as [number, number, number, number, number, number];
    if (segment.length === 2) {
      points.push([x1, y1]);
      continue;
    }
    const reach =
      Math.hypot(x1 - x0, y1 - y0) + Math.hypot(x2 - x1, y2 - y1) + Math.hypot(x3 - x2, y3 - y2);
    const steps = Math.max(22, Math.ceil(reach / 9));
    for (let step = 1; step <= steps; step += 1) {
      const t = step / steps;
      const u = 1 - t;
      const [a, b, c, d] = [u ** 3, 3 * u * u * t, 3 * u * t * t, t ** 3];
      points.push([a * x0 + b * x1 + c * x2 + d * x3, a * y0 + b * y1 + c * y2 + d * y3]);
    }
  }
  const distances = [0];
  for (let i = 1; i < points.length; i += 1) {
    const [[x0, y0], [x1, y1]] = [points[i - 1]!, points[i]!];
    distances.push(distances[i - 1]! + Math.hypot(x1 - x0, y1 - y0));
  }
  return { points, distances };
}

/** The ring of the Q and its quill, as `quillorant-flusso.png` has them: another mark needs others. */
const trails = [
  {
    approach: trace([0, 1030], [260, 1150, 860, 940, 584, 918]),
    approachColour: '#7951dc',
    colour: '#9654f4',
    glow: '#a76cff',
    width: 143,
    stroke: trace(
      [584, 918],
      [400, 918, 250, 769, 250, 584],
      [250, 400, 400, 250, 584, 250],
      [769, 250, 918, 400, 918, 584],
    ),
  },
  {
    approach: trace([1254, 1030], [1300, 1200, 1160, 1160, 1063, 1063]),
    approachColour: '#0fcbea',
    colour: '#18d8ef',
    glow: '#38ddf5',
    width: 300,
    stroke: trace([1063, 1063], [970, 970, 700, 700, 514, 514]),
  },
];
const nib: Point = [514, 514];

const limit = (x: number) => Math.min(1, Math.max(0, x));
const smooth = (x: number) => x * x * (3 - 2 * x);

function pointAt({ points, distances }: Stroke, fraction: number): Point {
  const target = limit(fraction) * distances.at(-1)!;
  const next = Math.max(
    1,
    distances.findIndex((distance) => distance >= target),
  );
  const [[x0, y0], [x1, y1]] = [points[next - 1]!, points[next]!];
  const step = distances[next]! - distances[next - 1]!;
  const part = step ? (target - distances[next - 1]!) / step : 0;
  return [x0 + (x1 - x0) * part, y0 + (y1 - y0) * part];
}

type Pen = CanvasRenderingContext2D;

function drawPart(pen: Pen, stroke: Stroke, from: number, to: number, width: number, ink: string) {
  const [start, end] = [limit(from), limit(to)];
  if (end <= start) return;
  const total = stroke.distances.at(-1)!;
  pen.beginPath();
  pen.moveTo(...pointAt(stroke, start));
  stroke.points.forEach((point, i) => {
    const at = stroke.distances[i]! / total;
    if (at > start && at < end) pen.lineTo(...point);
  });
  pen.lineTo(...pointAt(stroke, end));
  pen.lineWidth = width;
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  pen.strokeStyle = ink;
  pen.stroke();
}

function drawGlow(pen: Pen, [x, y]: Point, colour: string, opacity: number, radius: number) {
  const light = pen.createRadialGradient(x, y, 0, x, y, radius);
  light.addColorStop(0, colour);
  light.addColorStop(0.3, `${colour}b0`);
  light.addColorStop(1, `${colour}00`);
  pen.globalAlpha = opacity;
  pen.fillStyle = light;
  pen.beginPath();
  pen.arc(x, y, radius, 0, 2 * Math.PI);
  pen.fill();
  pen.globalAlpha = 1;
}

function clear(pen: Pen) {
  const { width, height } = pen.canvas;
  pen.setTransform(1, 0, 0, 1, 0, 0);
  pen.clearRect(0, 0, width, height);
  pen.setTransform(width / side, 0, 0, height / side, 0, 0);
  pen.globalAlpha = 1;
  pen.globalCompositeOperation = 'source-over';
}

function drawFrame(pen: Pen, mask: Pen, mark: CanvasImageSource, progress: number): void {
  clear(pen);
  clear(mask);
  const uncovered = smooth(limit((progress - 0.13) / 0.72));

  if (progress < 0.23) {
    const head = smooth(limit(progress / 0.18));
    const opacity = 1 - limit((progress - 0.16) / 0.07);
    for (const { approach, approachColour } of trails) {
      pen.globalAlpha = opacity;
      drawPart(pen, approach, head - 0.23, head, 14, approachColour);
      drawGlow(pen, pointAt(approach, head), approachColour, opacity, 28);
    }
  }

  for (const { stroke, width } of trails) drawPart(mask, stroke, 0, uncovered, width, '#fff');
  mask.globalCompositeOperation = 'source-in';
  mask.drawImage(mark, 0, 0, side, side);
  pen.drawImage(mask.canvas, 0, 0, side, side);

  if (progress > 0.77) {
    pen.globalAlpha = smooth(limit((progress - 0.77) / 0.13));
    pen.drawImage(mark, 0, 0, side, side);
    pen.globalAlpha = 1;
  }
  if (progress > 0.12 && progress < 0.89) {
    const opacity = limit((0.89 - progress) / 0.08);
    for (const { stroke, colour, glow } of trails) {
      pen.globalAlpha = 0.7 * opacity;
      drawPart(pen, stroke, uncovered - 0.055, uncovered, 9, colour);
      drawGlow(pen, pointAt(stroke, uncovered), glow, opacity, 29);
    }
  }
  if (progress > 0.79 && progress < 1) {
    const flash = Math.sin(Math.PI * limit((progress - 0.79) / 0.21));
    drawGlow(pen, nib, '#ffb238', 0.65 * flash, 58);
  }
}

interface AnimationOptions {
  onComplete(): void;
  durationMs?: number;
}

/** Completes early wherever it cannot draw. The returned function ends it without completing. */
export function playStartupAnimation(
  canvas: HTMLCanvasElement,
  mark: CanvasImageSource,
  { onComplete, durationMs = 2200 }: AnimationOptions,
): () => void {
  const duration = Number.isFinite(durationMs) && durationMs > 0 ? durationMs : 2200;
  const second = canvas.ownerDocument.createElement('canvas');
  Object.assign(second, { width: canvas.width, height: canvas.height });
  const [pen, mask] = [canvas.getContext('2d'), second.getContext('2d')];
  let frame = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running = true;

  function stop(): void {
    running = false;
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  }
  function complete(): void {
    if (!running) return;
    stop();
    onComplete();
  }
  if (!pen || !mask) {
    complete();
    return stop;
  }

  let start: number | undefined;
  function next(now: number): void {
    start ??= now;
    const progress = limit((now - start) / duration);
    try {
      drawFrame(pen!, mask!, mark, progress);
    } catch {
      complete();
      return;
    }
    if (progress < 1) frame = requestAnimationFrame(next);
    else complete();
  }
  timer = setTimeout(complete, duration + 250);
  frame = requestAnimationFrame(next);
  return stop;
}
