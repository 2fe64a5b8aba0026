// @vitest-environment node
import { expect, it } from 'vitest';
import { type Bytes, bytesOf } from './bytes.ts';
import { sumOf } from './ogg.ts';
import { datedFilms, isDated, oddFiles, positionIn, samples } from './samples.fixtures.ts';
import { withoutMetadata } from './withoutMetadata.ts';

/**
 * These take the side that is up, so they are kept apart from the kinds that are built without an
 * argument.
 */
const pictures = ['jpeg', 'png', 'webp'] as const;
const sounds = ['mp3', 'wave', 'aiff', 'caf', 'flac', 'ogg'] as const;
const others = ['film', 'webm', 'pdf', ...sounds] as const;

it.each([
  ...pictures.flatMap((kind) => [1, 6].map((side) => [kind, samples[kind](side)] as const)),
  ...others.map((kind) => [kind, samples[kind]()] as const),
  ...Object.entries(oddFiles),
])('takes the position out of a %s, and nothing more the second time', (_kind, file) => {
  // Without this a sample that lost its position would pass unnoticed.
  expect(positionIn(file)).not.toBeNull();
  const clean = withoutMetadata(file);
  expect(positionIn(clean)).toBeNull();
  expect(withoutMetadata(clean)).toEqual(clean);
});

it('takes out when a film was taken, and moves nothing', () => {
  for (const film of datedFilms) {
    const clean = withoutMetadata(film);
    // The film is looked at after the cleaning, so the first answer also shows that the bytes
    // passed in were not changed.
    expect([isDated(film), isDated(clean)]).toEqual([true, false]);
    // Tables in a film point to places in the file, so a date must be overwritten and not cut out.
    expect(clean).toHaveLength(film.length);
    expect(clean.slice(-4)).toEqual(film.slice(-4));
  }
});

/**
 * The ten bytes with which `exifOf` writes the side, in the same byte order; the two have to
 * change together.
 */
const sideMark = (side: number) => `\x01\x12\0\x03\0\0\0\x01\0${String.fromCharCode(side)}`;
const isIn = (bytes: Bytes, text: string) => Buffer.from(bytes).includes(text, 0, 'latin1');

it.each(pictures)('keeps which side of a %s is up', (kind) => {
  expect(isIn(withoutMetadata(samples[kind](6)), sideMark(6))).toBe(true);
  expect(isIn(withoutMetadata(samples[kind](1)), 'II*')).toBe(false);
});

it('keeps the sound, and pages whose sums are right', () => {
  for (const kind of sounds) {
    // Built twice, so that a cleaner working in place could not alter both sides of the
    // comparison.
    const [whole, clean] = [samples[kind](), withoutMetadata(samples[kind]())];
    expect(clean).toHaveLength(whole.length);
    // The mp3 sample ends with its position, which has to go; the others end with sound.
    if (kind !== 'mp3') expect(clean.slice(-4)).toEqual(whole.slice(-4));
  }
  // As a published table of such sums has it.
  expect(sumOf(bytesOf('123456789'))).toBe(0x89a1897f);
});

it('leaves alone what it cannot read, wherever a file was cut off', () => {
  for (const kind of pictures) {
    const whole = samples[kind](6);
    for (let size = 0; size < whole.length; size += 1) {
      // A picture may get shorter, as its notes are cut out, but it must not grow.
      expect(withoutMetadata(whole.subarray(0, size)).length).toBeLessThanOrEqual(size);
    }
  }
  for (const kind of sounds) {
    const whole = samples[kind]();
    for (let size = 0; size < whole.length; size += 1) {
      expect(withoutMetadata(whole.subarray(0, size))).toHaveLength(size);
    }
  }
  const film = samples.film();
  // Steps of 7 let the cuts fall at every remainder of 4. The last is at 8995, so the film must be
  // at least that long, or `subarray` would give fewer bytes than expected.
  for (let size = 0; size < 9000; size += 7) {
    expect(withoutMetadata(film.subarray(0, size))).toHaveLength(size);
  }
});
