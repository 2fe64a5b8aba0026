import { type Bytes, bytesOf, isAt, joined, mostParts, nameAt, viewOf } from './bytes.ts';

interface Part {
  /** Empty for what cannot be read, because the file is cut off or no picture at all. */
  name: string;
  start: number;
  end: number;
}

/** The picture from the parts that `choose` keeps, or gives another content for. */
function rebuilt(
  bytes: Bytes,
  parts: Iterable<Part>,
  choose: (part: Part) => boolean | Bytes,
): Bytes {
  const chosen: Bytes[] = [];
  let [from, to] = [0, 0];
  for (const part of parts) {
    const choice = part.name === '' || choose(part);
    if (choice === true && part.start === to) to = part.end;
    else if (choice) {
      chosen.push(bytes.subarray(from, to));
      if (choice !== true) chosen.push(choice);
      [from, to] = choice === true ? [part.start, part.end] : [part.end, part.end];
    }
  }
  return joined([...chosen, bytes.subarray(from, to)]);
}

const exifMark = 'Exif\0\0';
const orientationTag = 0x0112;

/**
 * All that a picture still needs of its Exif data: which side is up. Null where it lies upright
 * anyway, or where that cannot be read.
 */
function orientationOf(exif: Bytes): Bytes | null {
  const view = viewOf(exif);
  const isLittle = isAt(exif, 0, 'II');
  const number = (at: number) => (at + 2 <= exif.length ? view.getUint16(at, isLittle) : 0);
  const start = exif.length >= 8 ? view.getUint32(4, isLittle) : 0;
  for (let index = 0; index < number(start); index += 1) {
    const entry = start + 2 + 12 * index;
    if (number(entry) !== orientationTag) continue;
    const side = number(entry + 8);
    if (side < 2 || side > 8) return null;
    const value = `\0${String.fromCharCode(side)}\0\0`;
    return bytesOf(`MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01${value}\0\0\0\0`);
  }
  return null;
}

/** Where the next marker after the packed pixels stands. */
function endOfScan(bytes: Bytes, from: number): number {
  for (let at = bytes.indexOf(0xff, from); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const next = bytes[at + 1] ?? 0;
    if (next !== 0 && (next < 0xd0 || next > 0xd7)) return at;
  }
  return bytes.length;
}

/** Named by their markers, such as `e1`. */
function* partsOfJpeg(bytes: Bytes): Generator<Part> {
  yield { name: 'd8', start: 0, end: 2 };
  let start = 2;
  for (let count = 0; start < bytes.length && count < mostParts; count += 1) {
    const marker = bytes[start + 1] ?? 0;
    if (bytes[start] !== 0xff || marker === 0xff || marker === 0) {
      // Readers pass over what fills the room before a marker.
      const next = bytes.indexOf(0xff, start + 1);
      if (next < 0) break;
      start = next;
      continue;
    }
    const name = marker.toString(16);
    if (/^(?:1|d[0-7])$/.test(name)) {
      yield { name, start, end: start + 2 };
      start += 2;
      continue;
    }
    // Phones append whole films and further pictures after the end.
    if (name === 'd9') return yield { name, start, end: start + 2 };
    // The size counts itself. Readers take one that says less for an empty segment.
    const size = Math.max(2, ((bytes[start + 2] ?? 0) << 8) | (bytes[start + 3] ?? 0));
    const next = start + 2 + size;
    if (next > bytes.length) break;
    const end = name === 'da' ? endOfScan(bytes, next) : next;
    yield { name, start, end };
    start = end;
  }
  yield { name: '', start, end: bytes.length };
}

/** Colours depend on these; everything else that is no picture is the camera's. */
const neededSegments: Record<string, string> = { e0: 'JFIF', e2: 'ICC_PROFILE', ee: 'Adobe' };

export function cleanJpeg(bytes: Bytes): Bytes {
  let hasOrientation = false;
  return rebuilt(bytes, partsOfJpeg(bytes), ({ name, start, end }) => {
    if (!/^e.$|^fe$/.test(name)) return true;
    const mark = neededSegments[name];
    if (mark) return isAt(bytes, start + 4, mark);
    if (name !== 'e1' || hasOrientation || !isAt(bytes, start + 4, exifMark)) return false;
    const orientation = orientationOf(bytes.subarray(start + 10, end));
    hasOrientation = orientation !== null;
    return orientation ? joined([bytesOf(`\xff\xe1\0\x22${exifMark}`), orientation]) : false;
  });
}

/** PNG names a chunk after its length, WebP before it, and makes its end even. */
function* chunksOf(bytes: Bytes, head: number, isWebp: boolean): Generator<Part> {
  yield { name: 'head', start: 0, end: head };
  const view = viewOf(bytes);
  let start = head;
  let isWhole = false;
  for (let count = 0; start + 8 <= bytes.length && count < mostParts; count += 1) {
    const size = isWebp ? view.getUint32(start + 4, true) : view.getUint32(start) + 4;
    const name = nameAt(bytes, isWebp ? start : start + 4);
    const end = start + 8 + size;
    if (end > bytes.length) break;
    start = isWebp ? end + (size % 2) : end;
    yield { name, start: end - size - 8, end: Math.min(start, bytes.length) };
    if (name === 'IEND') return;
    isWhole ||= /^(?:VP8[ L]|ANMF)$/.test(name);
  }
  // After a picture, what is no chunk is nothing that a reader would look at.
  if (start < bytes.length && !isWhole) yield { name: '', start, end: bytes.length };
}

function checksumOf(bytes: Bytes): number {
  let sum = -1;
  for (const byte of bytes) {
    sum ^= byte;
    for (let bit = 0; bit < 8; bit += 1) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0);
  }
  return ~sum >>> 0;
}

/** Besides those with a capital letter, which every reader needs. */
const neededPngChunks =
  /^[A-Z]|^(?:head|tRNS|cHRM|gAMA|iCCP|sBIT|sRGB|cICP|pHYs|bKGD|acTL|fcTL|fdAT)$/;

export function cleanPng(bytes: Bytes): Bytes {
  return rebuilt(bytes, chunksOf(bytes, 8, false), ({ name, start, end }) => {
    if (name !== 'eXIf') return neededPngChunks.test(name);
    const orientation = orientationOf(bytes.subarray(start + 8, end - 4));
    if (!orientation) return false;
    const named = joined([bytesOf(name), orientation]);
    const chunk = joined([new Uint8Array(4), named, new Uint8Array(4)]);
    viewOf(chunk).setUint32(0, orientation.length);
    viewOf(chunk).setUint32(chunk.length - 4, checksumOf(named));
    return chunk;
  });
}

const neededWebpChunks = /^(?:head|VP8[ LX]|ALPH|ANIM|ANMF|ICCP)$/;

export function cleanWebp(bytes: Bytes): Bytes {
  let hasOrientation = false;
  const copy = rebuilt(bytes, chunksOf(bytes, 12, true), ({ name, start, end }) => {
    if (name !== 'EXIF') return neededWebpChunks.test(name);
    const from = start + (isAt(bytes, start + 8, exifMark) ? 14 : 8);
    const orientation = orientationOf(bytes.subarray(from, end));
    hasOrientation ||= orientation !== null;
    return orientation ? joined([bytesOf('EXIF\x1a\0\0\0'), orientation]) : false;
  });
  viewOf(copy).setUint32(4, copy.length - 8, true);
  // The first chunk of such a file says which others there are.
  if (isAt(copy, 12, 'VP8X')) copy[20] = (copy[20]! & 0xf3) | (hasOrientation ? 0x08 : 0);
  return copy;
}
