/*
 * Turns a stored text overlay into what an element needs to show it. Overlays may hold their
 * settings at the top level or in a nested `style`, so `storyTextLook` first flattens them and
 * then derives class, data attributes and inline style. Placement is worked out apart from the
 * look, from fractions of the frame, and serves stickers too.
 */
import type { StoryOverlay } from '../adapter/presentation.records.ts';

export const storyTextFonts = {
  sans: '-apple-system, BlinkMacSystemFont, "SF Pro Display", system-ui, sans-serif',
  serif: 'Georgia, "Times New Roman", serif',
  mono: '"SF Mono", Menlo, Monaco, Consolas, monospace',
  rounded: '"Avenir Next Rounded", "Nunito", system-ui, sans-serif',
  modern: '"Avenir Next", "Inter", system-ui, sans-serif',
  elegant: 'Didot, "Bodoni 72", Georgia, serif',
  compact: '"Arial Narrow", "Roboto Condensed", sans-serif',
  type: '"Courier New", monospace',
} as const;

/** Each member from the overlay itself, else from its `style`, else the default. */
export function normalizeStoryTextOverlay<Overlay extends Partial<StoryOverlay>>(overlay: Overlay) {
  // An absent `style` becomes an empty object, so the fallbacks below can read from it without a
  // guard.
  const { style = {} } = overlay as Partial<StoryOverlay>;
  // The spread comes first so that the members below replace its undefined ones. `??` keeps a
  // deliberate `false` or 0, while `color` uses `||` so that an empty string also falls through.
  // `===` binds tighter than `??`: `bold` is the overlay's own value, else whether the weight is
  // exactly 700.
  return {
    ...overlay,
    content: overlay.content ?? '',
    x: overlay.x ?? 0.5,
    y: overlay.y ?? 0.5,
    scale: overlay.scale ?? 1,
    size: overlay.size ?? style.size ?? 30,
    color: overlay.color || style.color || '#ffffff',
    font: overlay.font ?? style.font ?? 'sans',
    bold: overlay.bold ?? style.weight === 700,
    italic: overlay.italic ?? style.italic ?? false,
    underline: overlay.underline ?? style.underline ?? false,
    strike: overlay.strike ?? style.strike ?? false,
    align: overlay.align ?? style.align ?? 'center',
    bg: overlay.bg ?? style.bg ?? false,
    bgStyle: overlay.bgStyle ?? style.bgStyle ?? 'none',
    fx: overlay.fx ?? style.fx ?? 'none',
  };
}

/**
 * Keeps sizes between 18 and 72: 12 gives 18 and 100 gives 72. NaN and the infinities give 30, the
 * same default as above.
 */
export const clampStoryTextSize = (size: number) =>
  Number.isFinite(size) ? Math.min(72, Math.max(18, size)) : 30;

/** The attributes of an element that shows the text, in the viewer as in the editor. */
export function storyTextLook(overlay: Partial<StoryOverlay>) {
  const text = normalizeStoryTextOverlay(overlay);
  // Both lines can be on at once, giving `underline line-through`; with neither, the empty join
  // becomes `none`.
  const lines = [text.underline && 'underline', text.strike && 'line-through'].filter(Boolean);
  return {
    className: 'ql-ephemeral-text ql-loop',
    'data-bg': text.bgStyle === 'none' && text.bg ? 'plain' : text.bgStyle,
    'data-fx': text.fx,
    style: {
      color: text.color,
      fontFamily: storyTextFonts[text.font] ?? storyTextFonts.sans,
      fontSize: clampStoryTextSize(text.size),
      fontWeight: text.bold ? 700 : 400,
      fontStyle: text.italic ? 'italic' : 'normal',
      textAlign: text.align,
      textDecorationLine: lines.join(' ') || 'none',
    },
  };
}

/** Puts the centre of an absolutely positioned overlay at its place in the frame. */
export function overlayPlacement(overlay: Partial<StoryOverlay>) {
  // `x` and `y` are fractions of the frame: 0.25 gives `25%`. The shift by half the element's own
  // size stands before the scale, so that scaling does not multiply it and the centre stays put. A
  // scale of 0 counts as 1.
  const { x = 0.5, y = 0.5, scale, type } = overlay;
  // Other overlays stay upright even when they carry a rotation.
  const rotation = type === 'sticker' ? (overlay.rotation ?? 0) : 0;
  return {
    left: `${x * 100}%`,
    top: `${y * 100}%`,
    transform: `translate(-50%, -50%) scale(${scale || 1}) rotate(${rotation}deg)`,
  };
}
