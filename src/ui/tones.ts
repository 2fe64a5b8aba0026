import type { Tone } from '#core/display/tone.ts';

export type { Tone };

/** Written out, because the style sheet only holds classes that stand somewhere as they are. */
export const tinted: Record<Tone, string> = {
  sky: 'bg-sky-tint text-sky-ink',
  green: 'bg-green-tint text-green-ink',
  amber: 'bg-amber-tint text-amber-ink',
  red: 'bg-red-tint text-red-ink',
  violet: 'bg-violet-tint text-violet-ink',
  orange: 'bg-orange-tint text-orange-ink',
  indigo: 'bg-indigo-tint text-indigo-ink',
  cyan: 'bg-cyan-tint text-cyan-ink',
  grey: 'bg-grey-tint text-grey-ink',
};

/** The ink of a tone as a background, for dots and bars. */
export const filled: Record<Tone, string> = {
  sky: 'bg-sky-ink',
  green: 'bg-green-ink',
  amber: 'bg-amber-ink',
  red: 'bg-red-ink',
  violet: 'bg-violet-ink',
  orange: 'bg-orange-ink',
  indigo: 'bg-indigo-ink',
  cyan: 'bg-cyan-ink',
  grey: 'bg-grey-ink',
};
