/*
 * Defines the filters of a directory search, their starting values and the options offered for
 * them. The type is derived from the checking rule, so the two cannot drift apart.
 */
import { characters, exact, opportunityScope, type Checked } from '#core/data/exact.ts';

const words = characters(0, 120);
export const directoryFilters = exact({
  query: words,
  category: words,
  industry: words,
  opportunity_scope: opportunityScope,
});
export type DirectoryFilters = Checked<typeof directoryFilters>;

/**
 * Each preset other than the empty query is a key of its option table, so every select opens on a
 * real option.
 */
export const initialFilters: DirectoryFilters = {
  query: '',
  category: 'all',
  industry: 'all',
  opportunity_scope: 'career',
};

const sectors = {
  ristorazione: 'Ristorazione',
  edilizia: 'Edilizia',
  pulizie: 'Pulizie',
  logistica: 'Logistica',
  eventi: 'Eventi',
  hospitality: 'Hospitality',
  altro: 'Altro',
};
type Choices = Readonly<Record<string, string>>;
export const directoryCategories: Choices = { all: 'Tutte le categorie', ...sectors };
export const directoryIndustries: Choices = { all: 'Tutti i settori', ...sectors };
export const directoryScopes: Choices = { career: 'Carriera', flash: 'Flash' };

export type DirectoryTab = 'workers' | 'companies';
