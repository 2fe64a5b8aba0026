import { anything, list, oneOf } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';

/** In their standard order. */
export const companyCardKeys = [
  'reality',
  'culture',
  'projects',
  'needs',
  'contact',
  'social',
] as const;
export type CompanyCardKey = (typeof companyCardKeys)[number];

export const companyCardVariants = ['compact', 'standard', 'expanded'] as const;
export type CompanyCardVariant = (typeof companyCardVariants)[number];

export interface CompanyCardLayout {
  order: readonly CompanyCardKey[];
  hidden: ReadonlySet<CompanyCardKey>;
  featured: ReadonlySet<CompanyCardKey>;
  variants: Readonly<Partial<Record<CompanyCardKey, CompanyCardVariant>>>;
}

const cardKey = oneOf(...companyCardKeys);
const cardVariant = oneOf(...companyCardVariants);

/** The card keys of a stored list, repeats included. */
export const cardKeysOf = (stored: unknown): CompanyCardKey[] =>
  list(anything)(stored) ? stored.filter((key) => cardKey(key)) : [];

/** A stored layout of any shape, read as far as it is valid. The Ririzud Izad cannot be hidden. */
export function resolveCompanyCardLayout(stored: unknown): CompanyCardLayout {
  const { order, hidden, featured, variants } = isRecord(stored) ? stored : {};
  const chosen = Object.entries(isRecord(variants) ? variants : {});
  return {
    order: [...new Set([...cardKeysOf(order), ...companyCardKeys])],
    hidden: new Set(cardKeysOf(hidden).filter((key) => key !== 'reality')),
    featured: new Set(cardKeysOf(featured).slice(0, 2)),
    variants: Object.fromEntries(chosen.filter(([key, one]) => cardKey(key) && cardVariant(one))),
  };
}
