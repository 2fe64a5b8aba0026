// @vitest-environment node
import { expect, it } from 'vitest';
import { type Bytes } from './bytes.ts';
import { positionIn, samples } from './samples.fixtures.ts';
import { withoutMetadata } from './withoutMetadata.ts';

const pictures = ['jpeg', 'png', 'webp'] as const;
const others = ['film', 'webm', 'mp3', 'wave', 'pdf'] as const;

it.each([
  ...pictures.flatMap((kind) => [1, 6].map((side) => [kind, samples[kind](side)] as const)),
  ...others.map((kind) => [kind, samples[kind]()] as const),
])('takes the position out of a %s, and nothing more the second time', (_kind, file) => {
  expect(positionIn(file)).not.toBeNull();
  const clean = withoutMetadata(file);
  expect(positionIn(clean)).toBeNull();
  expect(withoutMetadata(clean)).toEqual(clean);
});

const sideMark = (side: number) => `\x01\x12\0\x03\0\0\0\x01\0${String.fromCharCode(side)}`;
const isIn = (bytes: Bytes, text: string) => Buffer.from(bytes).includes(text, 0, 'latin1');

it.each(pictures)('keeps which side of a %s is up', (kind) => {
  expect(isIn(withoutMetadata(samples[kind](6)), sideMark(6))).toBe(true);
  expect(isIn(withoutMetadata(samples[kind](1)), 'II*')).toBe(false);
});

it('leaves alone what it cannot read, wherever a file was cut off', () => {
  for (const kind of pictures) {
    const whole = samples[kind](6);
    for (let size = 0; size < whole.length; size += 1) {
      expect(withoutMetadata(whole.subarray(0, size)).length).toBeLessThanOrEqual(size);
    }
  }
  const film = samples.film();
  for (let size = 0; size < 9000; size += 7) {
    expect(withoutMetadata(film.subarray(0, size))).toHaveLength(size);
  }
});
