import { type Bytes, isAt, joined, mostParts, viewOf } from './bytes.ts';

interface Page {
  start: number;
  /** Of its content. */
  from: number;
  end: number;
}

/** Those between the first page, which says how to play the sound, and the sound itself. */
function pagesOfNotes(bytes: Bytes): Page[] {
  const view = viewOf(bytes);
  const pages: Page[] = [];
  for (let start = 0; isAt(bytes, start, 'OggS') && start + 27 <= bytes.length; ) {
    const from = start + 27 + bytes[start + 26]!;
    const end = bytes.subarray(start + 27, from).reduce((sum, size) => sum + size, from);
    const isSound = view.getBigInt64(start + 6, true) > 0n;
    if (isSound || end > bytes.length || pages.length === mostParts) break;
    pages.push({ start, from, end });
    start = end;
  }
  return pages.slice(1);
}

const sums = Int32Array.from({ length: 256 }, (_, byte) => {
  let sum = byte << 24;
  for (let bit = 0; bit < 8; bit += 1) sum = (sum << 1) ^ (sum < 0 ? 0x04c11db7 : 0);
  return sum;
});

/** Players refuse a page whose sum is wrong. */
export function sumOf(page: Bytes): number {
  let sum = 0;
  for (const byte of page) sum = (sum << 8) ^ sums[(sum >>> 24) ^ byte]!;
  return sum >>> 0;
}

/** Before the notes stands for which kind of sound they are; those of FLAC have the head of a block. */
const marks = ['OpusTags', '\x03vorbis', '\x04\0', '\x84\0'];

/** Overwrites each note with signs that mean nothing, since their sizes must stay. */
function blankNotes(notes: Bytes): void {
  const mark = marks.find((one) => isAt(notes, 0, one));
  if (!mark) return;
  const view = viewOf(notes);
  const sizeAt = (at: number) => (at + 4 <= notes.length ? view.getUint32(at, true) : 0);
  const maker = Math.max(mark.length, 4);
  let at = maker + 4 + sizeAt(maker);
  const count = Math.min(sizeAt(at), mostParts);
  at += 4;
  for (let index = 0; index < count && at < notes.length; index += 1) {
    const end = at + 4 + sizeAt(at);
    notes.fill(0x3d, at + 4, end);
    at = end;
  }
}

export function cleanOgg(given: Bytes): Bytes {
  const bytes = given.slice();
  const pages = pagesOfNotes(bytes);
  const notes = joined(pages.map(({ from, end }) => bytes.subarray(from, end)));
  blankNotes(notes);
  let read = 0;
  for (const { start, from, end } of pages) {
    bytes.set(notes.subarray(read, (read += end - from)), from);
    viewOf(bytes).setUint32(start + 22, 0);
    viewOf(bytes).setUint32(start + 22, sumOf(bytes.subarray(start, end)), true);
  }
  return bytes;
}
