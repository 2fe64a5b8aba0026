/*
 * Draws a row of figures as a stretched SVG line, with a table for screen readers that holds the
 * same values. The largest value sets a round top, and `x` and `y` turn index and value into
 * drawing units by it. Pointer events only store an index; the caption and the marker are derived
 * from it at each render.
 */
import { type PointerEvent, useState } from 'react';
import { formatNumber } from '#core/display/format.ts';

export interface ChartPoint {
  /**
   * Also the key of its table row, so labels must differ within one chart.
   */
  label: string;
  value: number;
}

interface LineChartProps {
  /** What the figures are: "Visite al profilo". */
  label: string;
  /**
   * Spaced evenly by position, from left to right.
   */
  points: readonly ChartPoint[];
  format?(value: number): string;
}

/**
 * Units of the `viewBox`. The drawing is stretched to its box, so the marker takes its `left` as a
 * percentage of this.
 */
const width = 600;
const height = 180;
const room = 8;

/** A round figure at or above the largest value, so that the lines behind mean something. */
function ceilingOf(largest: number): number {
  // The power of ten at or below the value: 230 gives 100, and the first multiple that reaches it
  // is 300. The floor of 1 keeps zero out of the logarithm, so a chart of zeros gets the top 1 and
  // `y` never divides by zero.
  const step = 10 ** Math.floor(Math.log10(Math.max(1, largest)));
  return (
    [1, 1.5, 2, 3, 4, 6, 8, 10].map((times) => times * step).find((top) => top >= largest) ??
    largest
  );
}

/** Figures over time. A finger or the pointer reads single points; the same stands in a table. */
export function LineChart({ label, points, format = formatNumber }: LineChartProps) {
  const [chosen, setChosen] = useState<number | null>(null);
  // The extra 0 covers an empty list, for which `Math.max` would return -Infinity.
  const top = ceilingOf(Math.max(...points.map(({ value }) => value), 0));
  // A single point stands in the middle, as its division would be 0 by 0.
  const x = (index: number) =>
    points.length > 1 ? (index / (points.length - 1)) * width : width / 2;
  // Counts downwards, as SVG does: with a top of 300, the value 0 lies at 172, 150 at 90 and 300
  // at 8.
  const y = (value: number) => height - room - (value / top) * (height - 2 * room);
  const line = points.map(({ value }, index) => `${x(index)},${y(value)}`).join(' ');
  // Undefined too when the list has become shorter than the index kept.
  const read = chosen === null ? undefined : points[chosen];

  function choose({ clientX, currentTarget }: PointerEvent): void {
    const box = currentTarget.getBoundingClientRect();
    const share = (clientX - box.left) / Math.max(1, box.width);
    // Picks the nearest point: with five points, a share of 0.6 gives 2.4 and so index 2. The
    // limits hold a pointer that is beyond the edges.
    setChosen(Math.max(0, Math.min(points.length - 1, Math.round(share * (points.length - 1)))));
  }

  return (
    <figure className="min-w-0">
      <figcaption className="mb-2 flex justify-between gap-3">
        <span className="truncate font-semibold">{label}</span>
        <span aria-hidden className="shrink-0 text-muted tabular-nums">
          {read && `${read.label}: ${format(read.value)}`}
        </span>
      </figcaption>
      <div
        aria-hidden
        data-swipe-ignore
        className="relative touch-pan-y"
        onPointerDown={choose}
        onPointerMove={choose}
        onPointerLeave={() => setChosen(null)}
      >
        <svg viewBox={`0 0 ${width} ${height}`} preserveAspectRatio="none" className="h-45 w-full">
          {[0, top / 2, top].map((value) => (
            <line
              key={value}
              x1={0}
              x2={width}
              y1={y(value)}
              y2={y(value)}
              className="ql-chart-rule"
            />
          ))}
          <polygon
            points={`${x(0)},${y(0)} ${line} ${x(points.length - 1)},${y(0)}`}
            className="ql-chart-area"
          />
          <polyline points={line} className="ql-chart-line" />
        </svg>
        <span className="absolute top-2.5 left-0 text-2xs text-muted">{format(top)}</span>
        {read && (
          <span
            className="ql-chart-point"
            style={{ left: `${(x(chosen!) / width) * 100}%`, top: y(read.value) }}
          />
        )}
      </div>
      <div aria-hidden className="mt-1 flex justify-between text-2xs text-muted">
        <span>{points[0]?.label}</span>
        <span>{points.at(-1)?.label}</span>
      </div>
      <table className="sr-only">
        <caption>{label}</caption>
        <tbody>
          {points.map((point) => (
            <tr key={point.label}>
              <th scope="row">{point.label}</th>
              <td>{format(point.value)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </figure>
  );
}
