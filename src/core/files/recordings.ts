import { type Bytes, bytesOf, isAt, mostParts, nameAt, viewOf } from './bytes.ts';

/*
 * Nothing may move here: the parts of a recording name each other by their place. Whatever says more
 * than the recording itself is overwritten, in a copy.
 */

interface Box {
  name: string;
  start: number;
  /** Of its content. */
  from: number;
  end: number;
}

/** Inside of a box there are few: films of tiny ones would keep everybody waiting. */
function boxesIn(bytes: Bytes, { from, end }: Pick<Box, 'from' | 'end'>, most = 100): Box[] {
  const view = viewOf(bytes);
  const found: Box[] = [];
  for (let start = from; start + 8 <= end && found.length < most; ) {
    let size = view.getUint32(start);
    const isLong = size === 1 && start + 16 <= end;
    if (isLong) size = Number(view.getBigUint64(start + 8));
    const head = isLong ? 16 : 8;
    // The last one may leave its size open, or have been cut off.
    if (size < head || start + size > end) size = end - start;
    found.push({ name: nameAt(bytes, start + 4), start, from: start + head, end: start + size });
    start += size;
  }
  return found;
}

const boxAt = (bytes: Bytes, within: Box, ...path: string[]) =>
  path.reduce<Box | undefined>(
    (box, name) => box && boxesIn(bytes, box).find((inner) => inner.name === name),
    within,
  );

/** What a table holds after its version, read where it stands: there may be millions. */
function tableOf(bytes: Bytes, table: Box | undefined) {
  const view = viewOf(bytes);
  const start = (table?.from ?? 0) + 4;
  const length = table ? Math.max(0, Math.floor((table.end - start) / 4)) : 0;
  const at = (index: number) => (index < length ? view.getUint32(start + 4 * index) : 0);
  return { length, at };
}

/** Where the samples of a track lie, and how long each stretch of them is. */
function* stretchesOf(bytes: Bytes, track: Box): Generator<[number, number]> {
  const table = (name: string) => tableOf(bytes, boxAt(bytes, track, 'mdia', 'minf', 'stbl', name));
  const [sizes, runs, near, far] = [table('stsz'), table('stsc'), table('stco'), table('co64')];
  // Far places take two numbers each, of which the second is enough.
  const [places, width] = near.length > 1 ? [near, 1] : [far, 2];
  const sameSize = sizes.at(0);
  let run = 1;
  let sample = 2;
  const most = Math.min(Math.ceil(places.length / width), mostParts);
  for (let index = 1; index < most; index += 1) {
    if (runs.at(run + 3) === index) run += 3;
    const count = runs.at(run + 1);
    let size = sameSize * count;
    const end = sameSize ? 0 : Math.min(sample + count, sizes.length);
    for (; sample < end; sample += 1) size += sizes.at(sample);
    if (size > 0) yield [places.at(index * width), size];
  }
}

const filmParts = /^(?:ftyp|styp|moov|mdat|moof|mfra|sidx|ssix|wide|mvhd|iods|trak|mvex)$/;
const holders = /^(?:trak|mdia|minf|stbl|moof|traf)$/;
const notes = /^(?:udta|meta|uuid|free|skip)$/;
const clocks = /^(?:mvhd|tkhd|mdhd)$/;
/** From the film down to the tables of a track. */
const mostLevels = 5;

/** MP4 and QuickTime, also with sound alone. */
export function cleanFilm(given: Bytes): Bytes {
  // In a phone's pictures the same parts hold the picture itself.
  if (/^(?:avi[fs]|hei[cx]|mif1)$/.test(nameAt(given, 8))) return given;
  const bytes = given.slice();
  const blank = ({ start, from, end }: Box) => {
    bytes.set(bytesOf('free'), start + 4);
    bytes.fill(0, from, end);
  };
  /** Notes lie at every level; some parts say when they were made. */
  const cleanWithin = (holder: Box, levels = mostLevels) => {
    for (const part of boxesIn(bytes, holder)) {
      if (notes.test(part.name)) blank(part);
      else if (clocks.test(part.name)) {
        // Two times follow the version, which says how long each is.
        const end = part.from + (bytes[part.from] === 1 ? 20 : 12);
        bytes.fill(0, part.from + 4, Math.min(end, part.end));
      } else if (levels > 1 && holders.test(part.name)) cleanWithin(part, levels - 1);
    }
  };
  // Tables that name the same place over and over would keep everybody waiting.
  let blankable = bytes.length;
  const blankTrack = (track: Box) => {
    for (const [place, size] of stretchesOf(bytes, track)) {
      blankable -= size;
      if (blankable < 0) return;
      bytes.fill(0, place, place + size);
    }
  };

  for (const part of boxesIn(bytes, { from: 0, end: bytes.length }, mostParts)) {
    if (!filmParts.test(part.name)) blank(part);
    if (part.name === 'moof' || part.name === 'moov') cleanWithin(part);
    if (part.name !== 'moov') continue;
    for (const inner of boxesIn(bytes, part)) {
      if (!filmParts.test(inner.name)) blank(inner);
      if (inner.name !== 'trak') continue;
      // Drones and action cameras write into a track of its own where they are.
      const handler = boxAt(bytes, inner, 'mdia', 'hdlr');
      const kind = handler ? nameAt(bytes, handler.from + 8) : '';
      if (kind !== 'vide' && kind !== 'soun') blankTrack(inner);
    }
  }
  return bytes;
}

function placesOf(bytes: Bytes, mark: string): number[] {
  const places: number[] = [];
  const [first, second] = bytesOf(mark);
  for (let at = 0; at < bytes.length && places.length < mostParts; at += 1) {
    // Most of the time goes by here.
    if (bytes[at] !== first || bytes[at + 1] !== second) continue;
    if (isAt(bytes, at, mark)) places.push(at);
  }
  return places;
}

const webmTags = '\x12\x54\xc3\x67';
const webmInfo = '\x15\x49\xa9\x66';
const webmDate = '\x44\x61\x88';
/** What is said about the whole film stands at its beginning. */
const webmHead = 65_536;

/** The content of a part whose name takes four bytes. */
function contentAt(bytes: Bytes, at: number): { from: number; end: number } | null {
  // The length tells by its first bit how many bytes it takes itself.
  const width = Math.clz32(bytes[at + 4] ?? 0) - 23;
  if (width > 8) return null;
  const from = at + 4 + width;
  let size = bytes[at + 4]! & (0x7f >> (width - 1));
  for (let next = at + 5; next < from; next += 1) size = size * 256 + bytes[next]!;
  return { from, end: Math.min(from + size, bytes.length) };
}

/** The list of tags and the date become gaps, which every player skips. */
export function cleanWebm(given: Bytes): Bytes {
  const bytes = given.slice();
  for (const info of placesOf(given.subarray(0, webmHead), webmInfo)) {
    const { from, end } = contentAt(bytes, info) ?? { from: 0, end: 0 };
    for (const place of placesOf(given.subarray(from, end), webmDate)) {
      if (from + place + 11 > end) continue;
      bytes.fill(0, from + place, from + place + 11);
      bytes.set([0xec, 0x89], from + place);
    }
  }
  for (const at of placesOf(given, webmTags)) {
    const { from, end } = contentAt(bytes, at) ?? { from: 0, end: 0 };
    if (!isAt(bytes, from, '\x73\x73') || end - at < 9) continue;
    bytes.fill(0, at, end);
    bytes.set([0xec, 0x01], at);
    viewOf(bytes).setUint32(at + 5, end - at - 9);
  }
  return bytes;
}

/** MP3: the notes before the sound become its padding. */
export function cleanMp3(given: Bytes): Bytes {
  const bytes = given.slice();
  const size = [6, 7, 8, 9].reduce((sum, at) => sum * 128 + (bytes[at] ?? 0), 0);
  bytes[5] = 0;
  return bytes.fill(0, 10, 10 + size);
}

interface Chunks {
  /** Where the first one stands. */
  start: number;
  /** Of what stands before the content: a name and a size. */
  head: number;
  sizeAt(view: DataView, at: number): number;
  needed: RegExp;
  /** What readers call a chunk that they pass over. */
  gap: string;
}

const cleanChunks =
  ({ start, head, sizeAt, needed, gap }: Chunks) =>
  (given: Bytes): Bytes => {
    const bytes = given.slice();
    const view = viewOf(bytes);
    for (let at = start, count = 0; at + head <= bytes.length && count < mostParts; count += 1) {
      const size = sizeAt(view, at + 4);
      // The last one may leave its size open.
      const end = size < 0 ? bytes.length : at + head + size;
      if (!needed.test(nameAt(bytes, at))) {
        bytes.set(bytesOf(gap), at);
        bytes.fill(0, at + head, end);
      }
      at = end;
    }
    return bytes;
  };

const even = (size: number) => size + (size % 2);

export const cleanWave = cleanChunks({
  start: 12,
  head: 8,
  sizeAt: (view, at) => even(view.getUint32(at, true)),
  needed: /^(?:fmt |data|fact|JUNK)$/,
  gap: 'JUNK',
});

export const cleanAiff = cleanChunks({
  start: 12,
  head: 8,
  sizeAt: (view, at) => even(view.getUint32(at)),
  needed: /^(?:COMM|SSND|FVER|JUNK)$/,
  gap: 'JUNK',
});

export const cleanCaf = cleanChunks({
  start: 8,
  head: 12,
  sizeAt: (view, at) => Number(view.getBigInt64(at)),
  needed: /^(?:desc|data|pakt|kuki|chan|free)$/,
  gap: 'free',
});

/** Of the blocks before the sound, these say how to play it; a block of kind 1 is padding. */
const neededFlacBlocks = new Set([0, 1, 3]);

export function cleanFlac(given: Bytes): Bytes {
  const bytes = given.slice();
  const view = viewOf(bytes);
  for (let at = 4, isLast = false; !isLast && at + 4 <= bytes.length; ) {
    const kind = bytes[at]! & 0x7f;
    isLast = bytes[at]! > kind;
    const end = at + 4 + (view.getUint32(at) & 0xffffff);
    if (!neededFlacBlocks.has(kind)) {
      bytes[at] = isLast ? 0x81 : 1;
      bytes.fill(0, at + 4, end);
    }
    at = end;
  }
  return bytes;
}

/** Photos lie in a document as the camera wrote them. One that is signed must stay as it is. */
export function cleanPdf(given: Bytes): Bytes {
  if (placesOf(given, '/ByteRange').length > 0) return given;
  const bytes = given.slice();
  for (const at of placesOf(given, 'Exif\0\0')) {
    if (bytes[at - 4] !== 0xff || bytes[at - 3] !== 0xe1) continue;
    bytes.fill(0, at + 6, at - 2 + viewOf(bytes).getUint16(at - 2));
  }
  // Photos and the document itself may say it a second time, in plain text.
  const ends = placesOf(given, '</x:xmpmeta>');
  let [next, end] = [0, 0];
  for (const at of placesOf(given, '<x:xmpmeta')) {
    if (at < end) continue;
    while (ends[next]! < at) next += 1;
    end = ends[next] ?? at;
    bytes.fill(0x20, at, end);
  }
  return bytes;
}
