/*
 * Builds SVG fragments as plain strings, which callers join with plus signs; whatever is joined
 * later is painted on top. Small shapes come first, then helpers that place and repeat them, and
 * from these the backdrops and a few objects are composed. Line and shape are passed on, so a
 * scene can take all its tools from here.
 */
import { line, shape } from './portraits.ts';
export { line, shape };

/** The pictures of the demo posts: places and things of work in flat shapes, 1200 by 900. */
export const box = (x: number, y: number, w: number, h: number, fill: string, r = 0) =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${fill}"/>`;
export const dot = (x: number, y: number, r: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"/>`;
export const oval = (x: number, y: number, rx: number, ry: number, fill: string) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}"/>`;
export const shade = (x: number, y: number, rx: number, ry = 16) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="#1F2937" opacity=".14"/>`;
/**
 * Scales first, then turns around the drawing's own origin, then moves. Draw a thing around 0,0
 * for this to work as expected.
 */
export const at = (x: number, y: number, drawn: string, scale = 1, turn = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale})">${drawn}</g>`;
/**
 * The index starts at 0, and a count of 0 gives an empty string.
 */
export const many = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('');

/** Puts things over a field evenly, without rows that catch the eye. */
export const scatter = (
  count: number,
  [x, y, w, h]: [number, number, number, number],
  draw: (x: number, y: number, index: number) => string,
) => many(count, (i) => draw(x + w * ((i * 0.7549) % 1), y + h * ((i * 0.5698) % 1), i));

export const wall = (fill: string) => box(0, 0, 1200, 900, fill) + dot(600, 400, 360, '#ffffff70');
/** A wall with a table in front of it, seen from its edge. */
export const room = (fill: string, table: string, edge: string, y = 640) =>
  wall(fill) + box(0, y, 1200, 900 - y, table) + box(0, y, 1200, 14, edge);
/**
 * The halo is 1.7 times the disc, 153 for the default 90, and comes first so that the disc stays
 * clear.
 */
export const sky = (fill: string, x: number, y: number, sun: string, r = 90) =>
  box(0, 0, 1200, 900, fill) + dot(x, y, r * 1.7, '#ffffff50') + dot(x, y, r, sun);
export const windowPane = (x: number, y: number, w: number, h: number, glass: string) =>
  box(x - 14, y - 14, w + 28, h + 28, '#F8FAFC', 10) +
  box(x, y, w, h, glass, 4) +
  box(x + w / 2 - 5, y, 10, h, '#F8FAFC') +
  box(x, y + h / 2 - 5, w, 10, '#F8FAFC');
/**
 * Five leaves fan out from -52 to 52 degrees in steps of 26. The pot comes last to hide their
 * feet, and stands on y 0.
 */
export const plant = (pot: string, leaf = '#3F8F5F') =>
  many(5, (i) =>
    at(
      0,
      -70,
      shape('M0 0C-34-40-26-110 0-140C26-110 34-40 0 0Z', i % 2 ? leaf : '#2F7550'),
      1,
      (i - 2) * 26,
    ),
  ) + shape('M-46-76h92l-12 76h-68Z', pot);
export const cup = (fill: string) =>
  line('M44-52c36-6 36 44-4 40', fill, 11) +
  shape('M-46-70h92v34c0 50-92 50-92 0Z', fill) +
  oval(0, -70, 46, 10, '#7C4A27');
/**
 * Takes the position directly; both wisps rise 62 from y.
 */
export const steam = (x: number, y: number) =>
  [-20, 8].map((dx) => line(`M${x + dx} ${y}c-18-26 18-34 0-62`, '#ffffffB0', 8)).join('');
