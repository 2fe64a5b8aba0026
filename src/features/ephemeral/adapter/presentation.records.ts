/*
 * Holds the rules for how a story or a Reel is shown and checks a presentation against them before
 * it travels. Small rules are combined into records of members, `exact` makes rules for whole
 * objects of them, and the types are derived from those rules. The member records and ranges are
 * exported beside the finished rules, so that stored stories can be read member by member within
 * the same limits.
 */
import { codeError } from '#core/data/errors.ts';
import {
  also,
  between,
  characters,
  type Checked,
  distinct,
  exact,
  flag,
  list,
  nullable,
  oneOf,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { byteCount, characterCount } from '#core/data/guards.ts';

export type EphemeralKind = 'story' | 'reel';

/**
 * An emoji counts once although it takes two UTF-16 units: 2000 of them fit a limit of 2000.
 */
const words = (min: number, max: number) =>
  also(characters(min, max), (value) => !value.includes('\0'));
/**
 * The length alone would let eight characters through; the pattern wants six or eight hex digits,
 * so `#0EA5E9` and `#0ea5e9cc` pass and `#0EA5E` does not.
 */
const colour = text(7, 9, /^#(?:[0-9a-f]{6}|[0-9a-f]{8})$/i);
/** The least and the most that a number of an overlay can be. */
export const overlayRanges = {
  x: [0, 1],
  y: [0, 1],
  scale: [0.1, 10],
  rotation: [-360, 360],
  size: [12, 120],
} as const;
const part = between(0, 1);
const scale = between(...overlayRanges.scale);
const turn = between(...overlayRanges.rotation);

/**
 * Spread into both an overlay and its nested `style`, so a limit changed here changes for both.
 */
const lettering = {
  size: optional(between(...overlayRanges.size)),
  color: optional(colour),
  bold: optional(flag),
  italic: optional(flag),
  underline: optional(flag),
  strike: optional(flag),
  bg: optional(flag),
  align: optional(oneOf('left', 'center', 'right')),
  font: optional(oneOf('sans', 'serif', 'mono', 'rounded', 'modern', 'elegant', 'compact', 'type')),
  fx: optional(oneOf('none', 'glow', 'float', 'pop', 'softPulse')),
  bgStyle: optional(oneOf('none', 'dark', 'light', 'glass', 'blue', 'green', 'pink', 'gold')),
};

export const textStyle = {
  ...lettering,
  scale: optional(scale),
  weight: optional(oneOf(400, 700)),
};

export const overlayMembers = {
  ...lettering,
  id: words(1, 120),
  type: oneOf('text', 'sticker'),
  content: words(0, 2000),
  // A name of ours: an address would be loaded by everybody who watches.
  sticker_id: optional(also(words(0, 80), (id) => !/(?:https?|data|blob):/i.test(id))),
  x: between(...overlayRanges.x),
  y: between(...overlayRanges.y),
  scale,
  rotation: optional(turn),
  style: optional(exact(textStyle)),
};

/** Text or a sticker over the picture; its place is relative to the frame. */
export const storyOverlay = also(
  exact(overlayMembers),
  ({ type, content }) => type === 'text' || characterCount(content) <= 80,
);

export const mostStoryOverlays = 50;

/** Seconds into the one track that stories can play; null plays none. */
export const storyAudio = {
  track_id: nullable(oneOf('vesk_music_promotion')),
  start: between(0, 136),
  volume: part,
};

export const storyMembers = {
  overlays: optional(distinct(wholeList(storyOverlay, mostStoryOverlays), ({ id }) => id)),
  audio: optional(exact(storyAudio)),
  media_transform: optional(exact({ x: part, y: part, scale, rotation: turn })),
  filter_id: optional(
    oneOf(
      'none',
      'clean',
      'soft',
      'glow',
      'warm',
      'summer',
      'cold',
      'night',
      'contrast',
      'cinema',
      'bw',
      'noir',
      'vintage',
      'drama',
      'brand',
    ),
  ),
  aspect_ratio: optional(oneOf('9:16')),
};
export const storyPresentation = exact(storyMembers);

const tags = optional(list(words(0, 80), 20));
export const reelPresentation = exact({
  tags,
  skill_tags: tags,
  price_type: optional(nullable(oneOf('hourly', 'total'))),
  price_amount: optional(nullable(between(0, 1_000_000_000))),
  price_label: optional(nullable(words(0, 100))),
  show_rate: optional(flag),
  color_theme: optional(colour),
});

export type StoryPresentation = Checked<typeof storyPresentation>;
export type StoryOverlay = Checked<typeof storyOverlay>;

/**
 * `Required` makes the compiler ask for a default here as soon as `storyMembers` gains a member.
 */
export const storyDefaults: Required<StoryPresentation> = {
  overlays: [],
  audio: { track_id: null, start: 0, volume: 0.8 },
  media_transform: { x: 0.5, y: 0.5, scale: 1, rotation: 0 },
  filter_id: 'none',
  aspect_ratio: '9:16',
};

const presentations = { story: storyPresentation, reel: reelPresentation };

export const invalidPresentation = () =>
  codeError('INVALID_EPHEMERAL_PRESENTATION', { status: 400 });

/** How a story or Reel is shown, as it travels: a copy without members that have no value. */
export function validateEphemeralPresentation(
  presentation: unknown,
  kind: EphemeralKind = 'story',
): object {
  // The JSON is judged, as that is what arrives: an undefined `scale` disappears and is missed,
  // and `NaN` becomes null. Without `?? null`, an undefined presentation would give no JSON text
  // to parse.
  const json = JSON.stringify(presentation ?? null);
  const sent: unknown = JSON.parse(json);
  // Counts bytes, not characters: five overlays of 2000 emoji take over 40,000 bytes and are
  // refused, though each overlay fits its own rule.
  const isShort = byteCount(json) <= 32_768;
  if (isShort && presentations[kind](sent)) return sent;
  throw invalidPresentation();
}
