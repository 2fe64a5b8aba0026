/*
 * Turns a stored card layout of unknown shape into a regular one, and computes the next value for
 * each kind of edit. The edit helpers return new arrays and never alter those they are given, so
 * the caller has to keep the result.
 */
import { isRecord } from '#core/data/guards.ts';
import {
  cardKeysOf,
  type CompanyCardKey,
  type CompanyCardLayout,
  type CompanyCardVariant,
  resolveCompanyCardLayout,
} from '#features/company-profile/sections/layout.records.ts';

export const profileLayoutCards: Record<CompanyCardKey, [label: string, description: string]> = {
  reality: ['Ririzud Izad', 'Condizioni reali, CCNL e impegni'],
  culture: ['Cultura', 'Valori e modo di lavorare'],
  projects: ['Progetti', 'Cosa state costruendo'],
  needs: ['Ricerche', 'Figure e capacità ricercate'],
  contact: ['Contatti', 'Email, telefono e città'],
  social: ['Link e social', 'Presenza digitale ufficiale'],
};

export const profileLayoutVariants: { value: CompanyCardVariant; label: string }[] = [
  { value: 'compact', label: 'Compatta' },
  { value: 'standard', label: 'Standard' },
  { value: 'expanded', label: 'Ampia' },
];

export interface ProfileLayout extends Pick<CompanyCardLayout, 'order' | 'variants'> {
  hidden: readonly CompanyCardKey[];
  featured: readonly CompanyCardKey[];
}

/** A stored layout of any shape, in the form in which it is saved. */
export function normalizeProfileLayout(stored: unknown): ProfileLayout {
  const { order, hidden, variants } = resolveCompanyCardLayout(stored);
  // The set drops repeats before the cut to two; cutting first would let a repeated key use up
  // both places. A stored value that is no record hands on false instead of a list.
  const featured = new Set(cardKeysOf(isRecord(stored) && stored.featured));
  return { order, hidden: [...hidden], featured: [...featured].slice(0, 2), variants };
}

/**
 * A new key goes to the end, which withFeatured relies on: its last two are the latest two.
 */
export const toggled = (keys: readonly CompanyCardKey[], key: CompanyCardKey) =>
  keys.includes(key) ? keys.filter((one) => one !== key) : [...keys, key];

/** A third card takes the place of the one that has been featured longest. */
export const withFeatured = ({ featured }: ProfileLayout, key: CompanyCardKey) =>
  toggled(featured, key).slice(-2);

/**
 * Swaps the key with its neighbour. Past either end the neighbour is the key itself, so the order
 * comes back unchanged. The key must be in the order.
 */
export function moved(order: readonly CompanyCardKey[], key: CompanyCardKey, step: -1 | 1) {
  const neighbour = order[order.indexOf(key) + step] ?? key;
  return order.map((one) => (one === key ? neighbour : one === neighbour ? key : one));
}
