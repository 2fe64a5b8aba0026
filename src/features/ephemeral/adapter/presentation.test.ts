/*
 * Tests the limits of what a story or Reel may carry, how a stored story of another shape is read,
 * and which patches each kind accepts. The builders start from valid values and override single
 * members, so a refused case can differ from a valid one in just the member under test. Accepted
 * cases sit on the edges of the ranges where they can, and refused ones just beyond them.
 */
import { describe, expect, it } from 'vitest';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { normalizeEphemeralPatch } from './ephemeralPatch.records.ts';
import { storyDefaults, validateEphemeralPresentation } from './presentation.records.ts';
import { readStoryPresentation } from './storedPresentation.records.ts';

/**
 * Placed on the edge of the frame, with x at 0 and y at 1, so the valid cases also show that both
 * ends of the range are allowed.
 */
const text = { id: 'a', type: 'text', content: 'Ciao', x: 0, y: 1, scale: 1 };
/**
 * Each argument becomes one overlay of its own, so `overlays({}, {})` gives two with the id `a`.
 */
const overlays = (...changes: object[]) => ({
  overlays: changes.map((it) => ({ ...text, ...it })),
});
/**
 * The ids differ, which leaves the count as the one thing that can break a rule.
 */
const many = (count: number) =>
  overlays(...Array.from({ length: count }, (_, id) => ({ id: `${id}` })));
/**
 * Scale and rotation are the least allowed; `music` below has the latest start and the greatest
 * volume.
 */
const place = { x: 0.5, y: 0.5, scale: 0.1, rotation: -360 };
const music = { track_id: null, start: 136, volume: 1 };

describe('the presentation of a story', () => {
  it.each<[string, unknown]>([
    ['nothing', {}],
    ['fifty overlays', many(50)],
    [
      'colours with and without opacity',
      overlays({ color: '#0EA5E9', style: { color: '#0ea5e9cc' } }),
    ],
    ['long text of emoji', overlays({ content: '😀'.repeat(2000) })],
    ['music and a moved picture', { audio: music, media_transform: place, aspect_ratio: '9:16' }],
  ])('can have %s', (_what, presentation) => {
    // Equality with the input shows that valid values come back as they were, neither clamped nor
    // filled up with defaults.
    expect(validateEphemeralPresentation(presentation)).toEqual(presentation);
  });

  // Two of these change on their way through JSON: the undefined `scale` is gone and then missed,
  // and `NaN` arrives as null, which is no number within the range.
  it.each<[string, unknown]>([
    ['no record', null],
    ['an unknown member', { sound: music }],
    ['fifty-one overlays', many(51)],
    ['two overlays of one id', overlays({}, {})],
    ['an overlay without size', overlays({ scale: undefined })],
    ['an endless number', overlays({ rotation: Number.NaN })],
    ['half a colour', overlays({ color: '#0EA5E' })],
    ['a NUL character', overlays({ content: 'Ciao\0' })],
    ['a long sticker', overlays({ type: 'sticker', content: 'x'.repeat(81) })],
    ['a sticker from elsewhere', overlays({ sticker_id: 'star HTTPS://a.b' })],
    ['a thin style', overlays({ style: { weight: 300 } })],
    ['music beyond its end', { audio: { ...music, start: 136.5 } }],
    ['music without a track', { audio: { start: 0, volume: 1 } }],
    ['a tiny picture', { media_transform: { ...place, scale: 0.05 } }],
    ['another shape', { aspect_ratio: '1:1' }],
    [
      'too much of everything',
      overlays(...'abcde'.split('').map((id) => ({ id, content: '😀'.repeat(2000) }))),
    ],
  ])('cannot have %s', (_what, presentation) => {
    const error = { status: 400, code: 'INVALID_EPHEMERAL_PRESENTATION' };
    expect(() => validateEphemeralPresentation(presentation)).toThrow(
      expect.objectContaining(error),
    );
  });

  it('loses what has no value, and is nobody else’s record', () => {
    const given = overlays({ color: undefined });
    const sent = validateEphemeralPresentation(given);
    // Taking the overlay out of the input after the check shows that the result shares no list
    // with it.
    given.overlays.pop();
    // Strings are compared because `toEqual` treats an undefined member like an absent one, and
    // that difference is what is tested.
    expect(JSON.stringify(sent)).toBe(JSON.stringify(overlays({})));
  });
});

it('a story of another version keeps its words, its stickers and its music', () => {
  const stored = {
    theme: 'unknown',
    filter_id: 'warm',
    audio: { track_id: 'vesk_music_promotion', start: 12 },
    overlays: [
      {
        type: 'text',
        content: 'Aperti',
        y: 2,
        size: 200,
        fx: 'pulse',
        style: { weight: 700, z: 1 },
      },
      { type: 'sticker', emoji: '🥖', scale: '2' },
      { type: 'poll', content: 'Sì o no?' },
      null,
    ],
  };
  const middle = { x: 0.5, y: 0.5, scale: 1 };
  // Size 200 comes down to 120 and y from 2 to 1, the text '2' becomes the number 2, and the emoji
  // moves into `content`. The poll, the null and the unknown `theme` are dropped without taking
  // the rest along.
  expect(readStoryPresentation(stored)).toEqual({
    filter_id: 'warm',
    audio: { ...storyDefaults.audio, track_id: 'vesk_music_promotion', start: 12 },
    overlays: [
      expect.objectContaining({ ...middle, y: 1, content: 'Aperti', size: 120, fx: 'softPulse' }),
      expect.objectContaining({ ...middle, scale: 2, content: '🥖' }),
    ],
  });
  expect(readStoryPresentation('nothing')).toEqual({});
});

it('the presentation of a Reel has tags and a price', () => {
  const price = { price_type: 'hourly', price_amount: 25, price_label: null, show_rate: true };
  expect(validateEphemeralPresentation({ tags: ['cucina'], ...price }, 'reel')).toEqual({
    tags: ['cucina'],
    ...price,
  });
  // The last case is a valid member of a story, which shows that the kind decides which rules
  // apply.
  for (const wrong of [
    { price_type: 'monthly' },
    { price_amount: -1 },
    { tags: Array(21).fill('a') },
    { overlays: [] },
  ]) {
    expect(() => validateEphemeralPresentation(wrong, 'reel')).toThrow(
      'INVALID_EPHEMERAL_PRESENTATION',
    );
  }
});

// `public` is refused for a story and accepted for a Reel, so the kind matters for patches too.
it.each<[kind: 'story' | 'reel', patch: unknown, fits: boolean]>([
  ['story', { privacy: 'followers', lifetime: '48h', highlight_title: null }, true],
  ['story', { privacy: 'public' }, false],
  ['story', { lifetime: '72h' }, false],
  ['reel', { privacy: 'public', media_ids: [idOf(1), idOf(2)] }, true],
  ['reel', { lifetime: undefined }, false],
  ['reel', { media_ids: [idOf(1), idOf(1)] }, false],
  ['reel', { media_ids: [] }, false],
  ['reel', { title: '😀'.repeat(161) }, false],
])('a %s is written with %j: %s', (kind, patch, fits) => {
  const normalize = () => normalizeEphemeralPatch(patch, kind);
  if (fits) expect(normalize()).toEqual(patch);
  else expect(normalize).toThrow(expect.objectContaining({ code: 'INVALID_EPHEMERAL_REQUEST' }));
});
