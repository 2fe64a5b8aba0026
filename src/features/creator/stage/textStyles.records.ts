/*
 * Lists the fonts, backgrounds, effects, emphases, colours, layouts and templates that the text
 * toolbar offers. They are plain tables: ids and members are what goes into a text, labels and
 * signs are what the user sees. The order of the entries is the order on screen.
 */
import type { OverlayChange, TextOverlay } from './overlays.records.ts';

/**
 * Typed by the font ids of a text, so a font added there without a label here is a type error. The
 * backgrounds and effects below are bound in the same way.
 */
export const textFonts: Record<TextOverlay['font'], string> = {
  sans: 'Sans',
  serif: 'Serif',
  mono: 'Mono',
  rounded: 'Rounded',
  modern: 'Modern',
  elegant: 'Elegant',
  compact: 'Compact',
  type: 'Type',
};

export const textBackgroundStyles: Record<TextOverlay['bgStyle'], string> = {
  none: 'Nessuno',
  dark: 'Scuro',
  light: 'Chiaro',
  glass: 'Glass',
  blue: 'Blu',
  green: 'Verde',
  pink: 'Rosa',
  gold: 'Gold',
};

export const textEffects: Record<TextOverlay['fx'], string> = {
  none: 'Normale',
  glow: 'Glow',
  float: 'Float',
  pop: 'Pop',
  softPulse: 'Soft',
};

/**
 * The const assertion keeps each member a literal name, which lets the toolbar read and flip that
 * member of a text.
 */
export const textEmphases = [
  { member: 'bold', sign: 'B', label: 'Grassetto' },
  { member: 'italic', sign: 'I', label: 'Corsivo' },
  { member: 'underline', sign: 'U', label: 'Sottolineato' },
  { member: 'strike', sign: 'S', label: 'Barrato' },
] as const;

/**
 * Trimmed before the split, as the leading line break would otherwise yield an empty first colour.
 * The values also serve as React keys, so each may occur only once.
 */
export const textColours = `
  #ffffff #000000 #1F2937 #6B7280 #0EA5E9 #0893cd #2563EB #1E40AF #16A34A
  #4ADE80 #065F46 #CA8A04 #F59E0B #92400E #78350F #EC4899 #F472B6 #BE185D
  #A855F7 #6D28D9 #0F766E #155E75 #FF3B30 #FF9500 #FFCC00 #34C759 #5AC8FA`
  .trim()
  .split(/\s+/);

/**
 * Spreads its own values over a full set of defaults, so that a layout merged into a text also
 * clears what an earlier one set: after the quote, the title brings back sans and italic false.
 * Size has no default, so every layout must name its own.
 */
const layout = (id: string, label: string, own: OverlayChange) => ({
  id,
  label,
  style: {
    font: 'sans',
    color: '#ffffff',
    bgStyle: 'none',
    fx: 'none',
    align: 'center',
    bold: false,
    italic: false,
    underline: false,
    strike: false,
    ...own,
  } satisfies OverlayChange,
});
export type TextLayout = ReturnType<typeof layout>;

/**
 * Built once when the module loads; the toolbar finds the active layout by object identity, so
 * these objects must not be recreated.
 */
export const textLayouts = [
  layout('title', 'Titolo', { size: 42, bold: true }),
  layout('label', 'Etichetta', { size: 24, bgStyle: 'dark', bold: true }),
  layout('quote', 'Quote', { font: 'elegant', size: 34, bgStyle: 'glass', italic: true }),
  layout('announce', 'Annuncio', { font: 'modern', size: 36, bgStyle: 'blue', bold: true }),
  layout('minimal', 'Minimal', { size: 32 }),
];

export const textTemplates = [
  { id: 'hiring', label: 'Offerta', text: 'Stiamo cercando nuove persone' },
  { id: 'looking', label: 'Cerco', text: 'Cerco lavoro' },
  { id: 'available', label: 'Subito', text: 'Disponibile subito' },
  { id: 'remote', label: 'Remoto', text: 'Remoto / Ibrido' },
  { id: 'brand', label: 'Brand', text: 'Novità in arrivo' },
];
