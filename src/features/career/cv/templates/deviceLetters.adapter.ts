import type { Rgb } from './cv.records.ts';

/* The PDF's own faces end with Latin, Greek and Cyrillic. Any other letters are drawn by the device,
 * which has them, joins them and knows which way they run, and go into the file as a picture. */

type Face = 'normal' | 'bold';
const pixelsPerPoint = 4;
const millimetres = 25.4 / 72 / pixelsPerPoint;

export const needsDevice = (text: string) =>
  /[^\P{L}\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Common}\p{Script=Inherited}]/u.test(
    text,
  );

function surfaceOf(size: number, face: Face, canvas = document.createElement('canvas')) {
  const surface = canvas.getContext('2d')!;
  surface.font = `${face} ${size * pixelsPerPoint}px Arimo, Arial, Helvetica, sans-serif`;
  return surface;
}

export const deviceWidth = (text: string, size: number, face: Face = 'normal') =>
  surfaceOf(size, face).measureText(text).width * millimetres;

/** Chinese has no blanks, so words end where the language says. */
export function deviceWrap(text: string, width: number, size: number): string[] {
  const surface = surfaceOf(size, 'normal');
  const words = new Intl.Segmenter('it', { granularity: 'word' });
  return text.split('\n').flatMap((paragraph) => {
    const lines = [''];
    for (const { segment } of words.segment(paragraph)) {
      const longer = lines.at(-1)! + segment;
      if (surface.measureText(longer.trimEnd()).width * millimetres <= width) {
        lines[lines.length - 1] = longer;
      } else lines.push(segment.trimStart());
    }
    return lines.filter((line, at) => line || at === 0);
  });
}

export function drawByDevice(text: string, size: number, face: Face, color: Rgb) {
  const canvas = document.createElement('canvas');
  const edge = size * pixelsPerPoint;
  const width = Math.ceil(surfaceOf(size, face, canvas).measureText(text).width) || 1;
  Object.assign(canvas, { width, height: 2 * edge });
  // A new size forgets the font.
  const surface = surfaceOf(size, face, canvas);
  surface.fillStyle = `rgb(${color.join()})`;
  surface.fillText(text, 0, 1.4 * edge);
  return {
    data: canvas.toDataURL('image/png'),
    width: width * millimetres,
    height: 2 * edge * millimetres,
    /** From its upper edge. */
    baseline: 1.4 * edge * millimetres,
  };
}
