/*
 * Defines the overlays that the editor works with and converts them from and to story overlays.
 * Incoming ones are normalised so that defaults are filled in, and storyOverlays turns them back
 * into what is saved. The geometry that gestures share, limits, snapping and the bin, is kept here
 * too. Positions are fractions of the stage, with 0.5 as the middle.
 */
import type { StoryOverlay } from '#features/ephemeral/adapter/presentation.records.ts';
import { normalizeStoryTextOverlay } from '#features/ephemeral/presentation/storyText.records.ts';

export const clamp = (value: number, min: number, max: number) =>
  Math.min(max, Math.max(min, value));

/** A text with every member filled in; a new one without `input`. */
export function normalizeTextOverlay(input: Partial<StoryOverlay> = {}) {
  // The text's own size wins over the one in its style, and 32 serves when neither is given.
  const size = input.size ?? input.style?.size ?? 32;
  // The nested style is dropped, so the flat members are the only source while editing;
  // toPublishedText builds it anew.
  const { style: _style, ...text } = normalizeStoryTextOverlay({ ...input, size });
  // The editor centres every text, and has no tool that would change it.
  const align = 'center' as const;
  return { ...text, id: input.id ?? crypto.randomUUID(), type: 'text' as const, align };
}
export type TextOverlay = ReturnType<typeof normalizeTextOverlay>;

/**
 * An empty content counts as missing here, unlike the position and scale defaults, which replace
 * only undefined. With only a sticker_id, content copies it; with only content, the id copies
 * that; with neither, both become the star.
 */
export function normalizeStickerOverlay(input: Partial<StoryOverlay>) {
  const { id = crypto.randomUUID(), x = 0.5, y = 0.5, scale = 1, rotation = 0 } = input;
  const content = input.content || input.sticker_id || '⭐';
  const sticker_id = input.sticker_id || content;
  return { id, type: 'sticker' as const, sticker_id, content, x, y, scale, rotation };
}
export type StickerOverlay = ReturnType<typeof normalizeStickerOverlay>;

export type EditorOverlay = TextOverlay | StickerOverlay;
/**
 * Leaves out id and type, which a change may not alter, and the nested style, which is derived on
 * publishing.
 */
export type OverlayChange = Partial<Omit<StoryOverlay, 'id' | 'type' | 'style'>>;

/**
 * Anything that is not a text is treated as a sticker.
 */
export const toEditorOverlay = (overlay: StoryOverlay): EditorOverlay =>
  overlay.type === 'text' ? normalizeTextOverlay(overlay) : normalizeStickerOverlay(overlay);

export const isBlank = (overlay: EditorOverlay) => overlay.content.trim() === '';

/**
 * Writes the look twice, flat and inside style, where bold is expressed as weight 700 or 400. The
 * members are listed by hand, so a new text member is not published until it is added here.
 */
function toPublishedText(text: TextOverlay): StoryOverlay {
  const { id, type, content, x, y, scale, bold } = text;
  const { color, font, size, align, italic, underline, strike, bg, bgStyle, fx } = text;
  const look = { color, font, size, align, italic, underline, strike, bg, bgStyle, fx };
  const style = { ...look, weight: bold ? (700 as const) : (400 as const) };
  return { id, type, content, x, y, scale, bold, ...look, style };
}

const storyStickerOverlays = (overlays: readonly EditorOverlay[]): StoryOverlay[] =>
  overlays.filter((overlay) => overlay.type === 'sticker');

/**
 * Texts of nothing but white space are left out. The rest keep their order among themselves.
 */
const storyTextOverlays = (overlays: readonly EditorOverlay[]): StoryOverlay[] =>
  overlays
    .filter((overlay) => overlay.type === 'text')
    .filter((text) => !isBlank(text))
    .map(toPublishedText);

/** What drafts and published stories carry: the stickers, then the texts that say something. */
export const storyOverlays = (overlays: readonly EditorOverlay[]): StoryOverlay[] => [
  ...storyStickerOverlays(overlays),
  ...storyTextOverlays(overlays),
];

/** Keeps the centre on the stage; a text also snaps to the middle lines. */
export function placeOverlay({ type }: EditorOverlay, x: number, y: number) {
  // A text at 0.515 snaps to 0.5, and one at 0.97 is held at 0.92. A sticker does not snap and may
  // go as far as 0.95.
  const keep = (value: number) =>
    type === 'sticker'
      ? clamp(value, 0.05, 0.95)
      : clamp(Math.abs(value - 0.5) < 0.02 ? 0.5 : value, 0.08, 0.92);
  return { x: keep(x), y: keep(y) };
}

/**
 * Both values are in viewport pixels, and the edge itself is outside: with a height of 800, 681 is
 * over the bin and 680 is not.
 */
export const isOverBin = (pointerY: number, windowHeight: number) => pointerY > windowHeight - 120;

export const textSizes = { min: 18, max: 72 } as const;
