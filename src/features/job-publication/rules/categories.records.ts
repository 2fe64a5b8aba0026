/*
 * Builds the lookups for job sectors from the shared sector list and resolves a stored or typed
 * value to a sector id. The label and colour lookups both lean on `normalizeJobCategory`, so old
 * keys and near spellings end at the same sector. The lists and folded names are computed once,
 * when the module loads.
 */
import { jobCategories, type JobCategory } from './sectors.records.ts';
import { entryOf, foldText } from './values.records.ts';

export const jobCategoryIds = jobCategories.map(({ id }) => id);

export const jobCategoryOptions = jobCategories.map(({ id, label }) => ({ id, value: id, label }));

/** Keys that older records hold. */
const legacyCategoryAliases = {
  sviluppo: 'tecnologia_informatica',
  design: 'arte_media_creativita',
  logistica: 'trasporti_logistica',
};
const legacyCategoryLabels = { sviluppo: 'Sviluppo', design: 'Design', logistica: 'Logistica' };

/**
 * Current sectors are spread last, so their label wins if an id equals a legacy key.
 */
export const jobCategoryLabels: Readonly<Record<string, string>> = {
  ...legacyCategoryLabels,
  ...Object.fromEntries(jobCategories.map(({ id, label }) => [id, label])),
};

export const findJobCategory = (id: unknown): JobCategory | undefined =>
  jobCategories.find((category) => category.id === id);

const fold = (text: string) => foldText(text, '_');
const folded = jobCategories.map(({ id, label, fullLabel, aliases }) => ({
  id,
  names: [id, fold(label), fold(fullLabel)],
  aliases: aliases.map(fold),
}));

/** The sector that a stored or typed value means; "all" stays what it is. */
export function normalizeJobCategory(value: unknown, fallback = 'altro'): string {
  const text = typeof value === 'string' ? value.trim().toLowerCase() : '';
  if (text === 'all') return text;
  const key = fold(text);
  if (!key) return fallback;
  // Equality comes first: "Sanità" contains "it", an alias of the first sector.
  const sector =
    folded.find(({ names }) => names.includes(key)) ??
    folded.find(({ aliases }) => aliases.includes(key)) ??
    folded.find(({ aliases }) =>
      aliases.some((alias) => key.includes(alias) || alias.includes(key)),
    );
  // The legacy table outranks a sector found above: `logistica` gives `trasporti_logistica`
  // whichever alias it also resembles.
  return entryOf(legacyCategoryAliases, key) ?? sector?.id ?? fallback;
}

/**
 * The raw value is looked up first, so a job stored as `design` keeps its old label instead of
 * taking that of the sector it now maps to.
 */
export const jobCategoryLabel = (value: unknown, fallback = 'Altro'): string =>
  entryOf(jobCategoryLabels, value) ??
  findJobCategory(normalizeJobCategory(value))?.label ??
  fallback;

export const jobCategoryColor = (value: unknown, fallback = '#0ea5e9'): string =>
  findJobCategory(normalizeJobCategory(value))?.accentColor ?? fallback;
