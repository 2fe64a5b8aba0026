/*
 * Maps a stored filter id to the CSS that draws it. A private table feeds `storyFilters`, the list
 * a picker can show, and a lookup on that same list supplies the style of the picture or video.
 * Ids are typed from the story record, while the lookups take any string, so an id that is absent
 * or unknown ends as no filter instead of an error.
 */
import type { StoryPresentation } from '../adapter/presentation.records.ts';

export type StoryFilterId = NonNullable<StoryPresentation['filter_id']>;

export interface StoryFilter {
  id: StoryFilterId;
  label: string;
  /** A value of CSS `filter`. The file itself is never changed. */
  recipe: string;
  /** Fills the filter's tile while its picture loads. */
  preview: string;
}

/**
 * CSS applies the functions of a recipe from left to right, each to the result of the one before,
 * so reordering them can change the look. The last column holds bare gradient stops, not a
 * complete CSS value.
 */
const looks: readonly [id: StoryFilterId, label: string, recipe: string, colours: string][] = [
  ['none', 'Originale', 'none', '#cbd5e1, #64748b, #1e293b'],
  ['clean', 'Clean', 'brightness(1.06) contrast(1.02) saturate(1.03)', '#f8fafc, #bae6fd, #94a3b8'],
  ['soft', 'Soft', 'brightness(1.08) contrast(0.92) saturate(0.92)', '#ffe4e6, #ede9fe, #cbd5e1'],
  ['glow', 'Glow', 'brightness(1.12) contrast(0.95) saturate(1.08)', '#fef9c3, #fbcfe8, #bae6fd'],
  ['warm', 'Caldo', 'saturate(1.15) contrast(1.05) sepia(0.18)', '#fde68a, #fb923c, #9a3412'],
  [
    'summer',
    'Estate',
    'brightness(1.08) saturate(1.32) contrast(1.04) sepia(0.08)',
    '#fde047, #fb7185, #22d3ee',
  ],
  [
    'cold',
    'Freddo',
    'saturate(1.05) contrast(1.08) hue-rotate(190deg)',
    '#cffafe, #38bdf8, #1d4ed8',
  ],
  [
    'night',
    'Notte',
    'brightness(0.82) contrast(1.18) saturate(0.95) hue-rotate(205deg)',
    '#4338ca, #1e1b4b, #020617',
  ],
  ['contrast', 'Contrasto', 'contrast(1.28) saturate(1.12)', '#ffffff, #0ea5e9, #020617'],
  [
    'cinema',
    'Cinema',
    'contrast(1.22) saturate(1.16) brightness(0.96)',
    '#f59e0b, #0f766e, #0f172a',
  ],
  ['bw', 'B/N', 'grayscale(1) contrast(1.14)', '#fafafa, #a3a3a3, #262626'],
  ['noir', 'Noir', 'grayscale(1) contrast(1.42) brightness(0.88)', '#737373, #262626, #000000'],
  [
    'vintage',
    'Vintage',
    'sepia(0.42) contrast(1.04) brightness(0.98) saturate(0.88)',
    '#fef3c7, #d6a56b, #713f12',
  ],
  ['drama', 'Dramma', 'contrast(1.35) brightness(0.9) saturate(1.18)', '#e11d48, #581c87, #020617'],
  [
    'brand',
    'Brand',
    'saturate(1.2) contrast(1.08) hue-rotate(345deg)',
    '#7dd3fc, #0893cd, #075985',
  ],
];

/**
 * Keeps the order of the table. For `bw` the preview becomes `linear-gradient(135deg, #fafafa,
 * #a3a3a3, #262626)`.
 */
export const storyFilters: readonly StoryFilter[] = looks.map(([id, label, recipe, colours]) => ({
  id,
  label,
  recipe,
  preview: `linear-gradient(135deg, ${colours})`,
}));

/**
 * Null, undefined and ids outside the table find no row and give `none`, which is a valid CSS
 * `filter` value.
 */
export const storyFilterRecipe = (id: string | null | undefined): string =>
  storyFilters.find((filter) => filter.id === id)?.recipe ?? 'none';

/** The filter and the zoom that the author chose, as the style of the picture or video. */
export const storyMediaStyle = (filterId: string | null | undefined, scale?: number | null) => ({
  filter: storyFilterRecipe(filterId),
  transform: `scale(${scale || 1}) translateZ(0)`,
});
