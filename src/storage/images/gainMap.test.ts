/*
 * Builds tiny JPEG files byte by byte to check what `stripHdrGainMap` removes and what it leaves
 * alone. `segment` wraps content with marker and length, `jpeg` joins segments into a picture, and
 * `photo` puts two pictures behind each other with an index that describes them. It also returns
 * the expected result.
 */
import { expect, it } from 'vitest';
import { stripHdrGainMap } from './gainMap.ts';

type Part = readonly number[];
const word = (value: number): Part => [(value >> 8) & 255, value & 255];
/**
 * Negative numbers come out in two's complement: -1 gives four bytes of 255.
 */
const long = (value: number): Part => [...word(value >>> 16), ...word(value)];
const text = (value: string): Part => Array.from(value, (letter) => letter.charCodeAt(0));
/**
 * The length counts its own two bytes, so empty content is written with length 2.
 */
const segment = (marker: number, content: Part): Part => [
  0xff,
  marker,
  ...word(content.length + 2),
  ...content,
];
const bytesOf = (...parts: Part[]) => new Uint8Array(parts.flat());

/**
 * One component makes six bytes of content and a length of 8, which is the 6 + 2 × 1 that the
 * parser asks for.
 */
const startScan = segment(0xda, [1, 1, 0, 0, 63, 0]);
/** A picture of one component; its scan holds a stuffed byte and a restart. */
const jpeg = (
  apps: readonly Part[],
  { sof = 0xc0, precision = 8, scans = startScan } = {},
): Part => [
  ...[0xff, 0xd8],
  ...apps.flat(),
  ...segment(sof, [precision, 0, 2, 0, 3, 1, 1, 0x11, 0]),
  ...scans,
  ...[0x12, 0xff, 0x00, 0x34, 0xff, 0xd0, 0x56],
  ...[0xff, 0xd9],
];

const description = segment(0xe1, [
  ...text('http://ns.adobe.com/xap/1.0/\0'),
  ...text('http://ns.apple.com/HDRGainMap/1.0/ urn:com:apple:photo:2020:aux:hdrgainmap'),
  ...text(' HDRGainMapVersion'),
]);
const iso = (...content: Part[]) =>
  segment(0xe2, [...text('urn:iso:std:iso:ts:21496:-1\0'), ...content.flat()]);
const versions = long(0);
/**
 * Five fractions in 40 bytes: minimum -1/1, maximum 2/1, gamma 1/1 and two offsets of 0/1.
 */
const channel = [-1, 1, 2, 1, 1, 1, 0, 1, 0, 1].flatMap(long);
/**
 * 4 bytes of versions, 1 of flags, 16 for two fractions and 40 for the channel make 61, the size
 * required for one channel.
 */
const fullMap = [...versions, 0, ...[0, 1, 3, 1].flatMap(long), ...channel];

interface Pair {
  /** Beside the index of pictures. */
  primary?: readonly Part[];
  gainMap?: readonly Part[];
  coding?: Parameters<typeof jpeg>[1];
  /** How far the index is wrong about where the map begins. */
  shift?: number;
}

/** The photo, and what is left of it when the map is taken away. */
function photo({ primary = [], gainMap = [description], coding, shift = 0 }: Pair = {}) {
  const map = jpeg(gainMap);
  // Offsets count from `MM`. The directory starts at 8 and takes 2 + 2 × 12 + 4 = 30 bytes, so the
  // table of pictures lies at 38.
  const index = (size: number, offset: number) =>
    segment(0xe2, [
      ...text('MPF\0MM'),
      ...word(42),
      ...long(8),
      ...word(2),
      ...[...word(0xb001), ...word(4), ...long(1), ...long(2)],
      ...[...word(0xb002), ...word(7), ...long(32), ...long(38)],
      ...long(0),
      ...[...long(0), ...long(size), ...long(0), ...long(0)],
      ...[...long(0), ...long(map.length), ...long(offset), ...long(0)],
    ]);
  const kept = segment(0xe0, text('JFIF'));
  // A first pass with zeros measures the picture. Numbers in the index have a fixed width, so the
  // real ones do not change its length.
  const size = jpeg([kept, index(0, 0), ...primary], coding).length;
  // The index counts from behind its signature.
  const start = 2 + kept.length + 4 + 4;
  // `kept` has 8 bytes, so `start` is 2 + 8 + 4 + 4 = 18, and the map begins `size - 18` bytes
  // after it.
  const first = jpeg([kept, index(size, size - start + shift), ...primary], coding);
  return { file: bytesOf(first, map), plain: bytesOf(jpeg([kept], coding)) };
}

it.each<[string, Pair]>([
  ['as phones write it', {}],
  ['in a progressive picture', { coding: { sof: 0xc2 } }],
  [
    'with the metadata of the standard',
    { primary: [iso(versions)], gainMap: [description, iso(fullMap)] },
  ],
])('takes the light map away: %s', (_name, pair) => {
  const { file, plain } = photo(pair);
  expect(stripHdrGainMap(file)).toEqual(plain);
});

const [first, second] = [photo(), photo({ shift: 1 })];
// The 4094 empty segments reach the limit of 4096 together with `kept` and the index, before any
// frame is read.
it.each<[string, Uint8Array<ArrayBuffer>]>([
  ['a single picture', first.plain],
  ['no picture', bytesOf(text('\x89PNG\r\n\x1a\n'))],
  ['a byte after the map', bytesOf([...first.file], [0])],
  ['a file that ends early', first.file.slice(0, -1)],
  ['an index that is wrong by one byte', second.file],
  ['a map that nothing describes', photo({ gainMap: [] }).file],
  [
    'another description of its light',
    photo({ primary: [segment(0xe5, text('BaseRenditionIsHDR'))] }).file,
  ],
  ['metadata of the map only', photo({ gainMap: [description, iso(fullMap)] }).file],
  [
    'unsound metadata',
    photo({ primary: [iso(versions)], gainMap: [description, iso(fullMap, [0])] }).file,
  ],
  ['twelve bits for each sample', photo({ coding: { precision: 12 } }).file],
  ['arithmetic coding', photo({ coding: { sof: 0xc9 } }).file],
  ['too many segments', photo({ primary: Array(4094).fill(segment(0xfe, [])) }).file],
])('gives back the very same bytes: %s', (_name, file) => {
  // `toBe` asks for the same array, not for an equal copy.
  expect(stripHdrGainMap(file)).toBe(file);
});
