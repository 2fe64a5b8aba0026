// Composes the track of the stories' catalogue: `node scripts/make-music.ts`. Needs `lame`.
import { execFileSync } from 'node:child_process';

const output = 'src/features/ephemeral/presentation/vesk-music-promotion.mp3';
const rate = 32_000;
const seconds = 136;
/** Four beats at 120 a minute. */
const bar = 2;
const eighth = bar / 8;
const mix = new Float32Array(rate * seconds);

type Voice = (phase: number, time: number, length: number) => number;

const fade = (time: number, length: number, over: number) =>
  Math.min(1, time / over, (length - time) / over);
const keys: Voice = (phase, time, length) =>
  Math.sin(phase + 1.2 * Math.exp(-9 * time) * Math.sin(2 * phase)) *
  Math.exp(-5 * time) *
  fade(time, length, 0.004);
const pad: Voice = (phase, time, length) =>
  (Math.sin(phase) + Math.sin(phase * 1.004) + 0.3 * Math.sin(2 * phase)) * fade(time, length, 0.5);
const bass: Voice = (phase, time, length) =>
  (Math.sin(phase) + 0.4 * Math.sin(2 * phase)) * Math.exp(-2 * time) * fade(time, length, 0.01);
const drum: Voice = (phase, time) =>
  Math.sin(phase + 14 * (1 - Math.exp(-35 * time))) * Math.exp(-16 * time);

/** `note` counts semitones, with 69 for the A of 440 Hz. */
function play(voice: Voice, note: number, start: number, length: number, level: number): void {
  const speed = 2 * Math.PI * 440 * 2 ** ((note - 69) / 12);
  const first = Math.round(start * rate);
  for (let i = 0; i < length * rate && first + i < mix.length; i += 1) {
    mix[first + i]! += level * voice((speed * i) / rate, i / rate, length);
  }
}

const verse = [
  [62, 66, 69],
  [59, 62, 66],
  [55, 59, 62],
  [57, 61, 64],
];
const chorus = [verse[2]!, verse[0]!, verse[3]!, verse[1]!];
const arpeggio = [0, 2, 1, 2, 0, 1, 2, 1];

for (let index = 0; index < seconds / bar; index += 1) {
  const start = index * bar;
  const isChorus = Math.floor(index / 8) % 2 === 1;
  const hasBeat = index >= 2 && index < 66 && Math.floor(index / 4) !== 8;
  const chord = (isChorus ? chorus : verse)[index % 4]!;
  for (const note of chord) play(pad, note, start, bar + 0.4, 0.035);
  for (const [step, place] of arpeggio.entries()) {
    const at = start + step * eighth;
    play(keys, chord[place]! + 12, at, 0.9, step % 2 ? 0.09 : 0.14);
    if (hasBeat && step % 2 === 0) play(drum, 33, at, 0.4, 0.28);
    if (hasBeat && step % 3 === 0) play(bass, chord[0]! - 12, at, 2.5 * eighth, 0.14);
    if (isChorus && step % 3 === 0) play(keys, chord[(index + step / 3) % 3]! + 24, at, 1.4, 0.1);
  }
}

const samples = Int16Array.from(mix, (value, i) => {
  const left = seconds - i / rate;
  return Math.tanh(value) * Math.min(1, left / 3) * 30_000;
});
const raw = ['-r', '-s', String(rate / 1000), '-m', 'm'];
execFileSync('lame', ['--quiet', ...raw, '-b', '40', '-', output], {
  input: Buffer.from(samples.buffer),
});
