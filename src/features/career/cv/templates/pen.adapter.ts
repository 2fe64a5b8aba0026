import { jsPDF } from 'jspdf';
import { productName } from '#core/release/product.ts';
import type { Rgb } from './cv.records.ts';
import type { CvContactItem } from './cvTexts.records.ts';
import { deviceWidth, deviceWrap, drawByDevice, needsDevice } from './deviceLetters.adapter.ts';

/* Lengths are millimetres from the upper left of an A4 page; the y of a text is its baseline. */

export const bottom = 282;
export const white: Rgb = [255, 255, 255];

export interface Style {
  size: number;
  color: Rgb;
  face: 'normal' | 'bold';
  /** Lines are wrapped in the regular face: a wider bold one is set smaller, to stay in its room. */
  room?: number;
}
export const regular = (size: number, color: Rgb): Style => ({ size, color, face: 'normal' });
export const bold = (size: number, color: Rgb, room = Infinity): Style => ({
  ...{ size, color, room },
  face: 'bold',
});

type Align = 'left' | 'right' | 'center';
type Stroke = readonly [color: Rgb, width: number];
interface Paint {
  fill?: Rgb;
  stroke?: Stroke;
  radius?: number;
}

/** TrueType files, one character for each byte. */
export type WideFaces = Record<Style['face'], string>;

/** One letter beyond the built-in faces, such as ș or ł, garbles its whole line. */
export const needsWideFace = (text: string) =>
  /[^\n\x20-\x7e\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/.test(printable(text));

const printable = (text: string) =>
  text
    .normalize()
    .replace(/\r\n?/g, '\n')
    .replace(/[^\P{Cc}\n]/gu, ' ')
    // Joiners and the like have no shape of their own, yet the wide face draws one.
    .replace(/[\p{Cf}\p{Variation_Selector}]/gu, '');

const lineHeight = (1.15 * 25.4) / 72;

/** A new document, and what the templates draw on it with. */
export function createPen(wideFaces?: WideFaces) {
  const doc = new jsPDF({ unit: 'mm', format: 'a4', compress: true, putOnlyUsedFonts: true });
  for (const [face, file] of Object.entries(wideFaces ?? {})) {
    doc.addFileToVFS(`${face}.ttf`, file);
    doc.addFont(`${face}.ttf`, 'Arimo', face);
  }

  /** Chooses the font for this text, and gives the text as it can be drawn. */
  function set(text: string, size: number, face: Style['face'] = 'normal'): string {
    doc.setFont(wideFaces && needsWideFace(text) ? 'Arimo' : 'helvetica', face).setFontSize(size);
    return printable(text);
  }

  function paint({ fill, stroke }: Paint): string {
    if (fill) doc.setFillColor(...fill);
    if (stroke) doc.setDrawColor(...stroke[0]).setLineWidth(stroke[1]);
    if (!stroke) return 'F';
    return fill ? 'FD' : 'S';
  }

  const measure = (text: string, size: number, face?: Style['face']) =>
    needsDevice(text) ? deviceWidth(text, size, face) : doc.getTextWidth(set(text, size, face));

  function write(line: string, x: number, y: number, style: Style, align: Align): void {
    const { size, color, face } = style;
    if (!needsDevice(line)) return void doc.text(set(line, size, face), x, y, { align });
    const { data, width, height, baseline } = drawByDevice(printable(line), size, face, color);
    const start = { left: 0, center: width / 2, right: width }[align];
    doc.addImage(data, 'PNG', x - start, y - baseline, width, height, undefined, 'FAST');
  }

  const pen = {
    doc,
    /** Measured in the regular face, however it is drawn. An empty text is one line. */
    wrap(text: string, width: number, size: number, max = Infinity): string[] {
      const lines: string[] = needsDevice(text)
        ? deviceWrap(printable(text), width, size)
        : doc.splitTextToSize(set(text, size), width);
      if (lines.length <= max) return lines;
      let last = lines[max - 1]!;
      while (last && measure(`${last}…`, size) > width) last = last.slice(0, -1);
      return [...lines.slice(0, max - 1), `${last.replace(/[\s.,;:]+$/, '')}…`];
    },
    /** For names, which are set smaller rather than cut. */
    wrapWhole(text: string, width: number, largest: number, max: number) {
      let size = largest;
      while (size > largest / 2 && pen.wrap(text, width, size).length > max) size -= 0.5;
      return { size, lines: pen.wrap(text, width, size, max) };
    },
    widthOf: (text: string, size: number) => measure(text, size),
    text(
      lines: string | readonly string[],
      x: number,
      y: number,
      style: Style,
      align: Align = 'left',
    ): void {
      const { size, color, face, room = Infinity } = style;
      const shown = [lines].flat();
      const widest = Math.max(...shown.map((line) => measure(line, size, face)));
      const fitting = { ...style, size: size * Math.min(1, room / widest) };
      doc.setTextColor(...color);
      for (const [at, line] of shown.entries()) {
        if (line) write(line, x, y + at * size * lineHeight, fitting, align);
      }
    },
    contact({ label, url }: CvContactItem, x: number, y: number, style: Style): void {
      pen.text(label, x, y, style);
      const height = style.size * lineHeight;
      // The writer puts an address into the file as it is, in single bytes.
      const link = url?.replace(/[^\x21-\x7e]+/gu, (odd) => encodeURIComponent(odd));
      if (link)
        doc.link(x, y - 0.8 * height, pen.widthOf(label, style.size), height, { url: link });
    },
    box(x: number, y: number, width: number, height: number, look: Paint): void {
      const { radius } = look;
      if (radius) doc.roundedRect(x, y, width, height, radius, radius, paint(look));
      else doc.rect(x, y, width, height, paint(look));
    },
    ellipse: (x: number, y: number, radiusX: number, radiusY: number, look: Paint) =>
      void doc.ellipse(x, y, radiusX, radiusY, paint(look)),
    circle: (x: number, y: number, radius: number, look: Paint) =>
      void doc.circle(x, y, radius, paint(look)),
    line: (x: number, y: number, toX: number, toY: number, stroke: Stroke) =>
      void doc.line(x, y, toX, toY, paint({ stroke })),
    /** Whatever `draw` puts outside this rounded box is cut off. */
    clip(x: number, y: number, width: number, height: number, radius: number, draw: () => void) {
      doc.saveGraphicsState();
      // The writer's rounded corners are too flat to make a circle.
      if (2 * radius === width) doc.circle(x + radius, y + radius, radius, null);
      else doc.roundedRect(x, y, width, height, radius, radius, null);
      doc.clip().discardPath();
      draw();
      doc.restoreGraphicsState();
    },
    /** False when the writer refuses the picture, which is then left out. */
    image(data: Uint8Array, x: number, y: number, width: number, height: number): boolean {
      try {
        doc.addImage(data, 'JPEG', x, y, width, height, undefined, 'FAST');
        return true;
      } catch {
        return false;
      }
    },
  };
  return pen;
}
export type Pen = ReturnType<typeof createPen>;

interface ContactLine {
  x: number;
  y: number;
  width: number;
  style: Style;
  rowGap: number;
  bullet: { color: Rgb; at: number; room: number };
}

/** Contacts one after the other, in two rows at most. Gives the y at which the page goes on. */
export function flowContacts(pen: Pen, items: readonly CvContactItem[], line: ContactLine): number {
  const { style, bullet } = line;
  let [x, row] = [line.x, 0];
  for (const item of items) {
    const width = pen.widthOf(item.label, style.size);
    if (x > line.x && x + bullet.room + width > line.x + line.width) [x, row] = [line.x, row + 1];
    if (row === 2) break;
    const y = line.y + row * line.rowGap;
    if (x > line.x) {
      pen.text('•', x + bullet.at, y, { ...style, color: bullet.color });
      x += bullet.room;
    }
    pen.contact(item, x, y, style);
    x += width;
  }
  return line.y + row * line.rowGap + 4.5;
}

export function stampCvFooter({ doc, text }: Pen): void {
  const pages = doc.getNumberOfPages();
  for (let page = 1; page <= pages; page += 1) {
    doc.setPage(page);
    const footer = `Generato con ${productName} · Pagina ${page}/${pages}`;
    text(footer, 105, 291, regular(7.5, [148, 163, 184]), 'center');
  }
}

/** The items in rows of `size`; the last row may be shorter. */
export const inRows = <T>(items: readonly T[], size: number) =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, row) =>
    items.slice(row * size, (row + 1) * size),
  );
