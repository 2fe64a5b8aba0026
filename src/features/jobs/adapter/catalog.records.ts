/*
 * Prepares the lookup of collective agreements. Aliases are first folded into the canonical filter
 * names, and only then do the checks look at the company, so `companyId` also satisfies the rule
 * that `company_only` needs a company.
 */
import { pick, pickAlias } from '#backend/commandParts.records.ts';
import { check, part, rpc } from '#backend/operation.records.ts';
import { text } from '#core/data/exact.ts';

/** By which collective agreements are looked up. */
export const jobCatalogFilters = [
  'search',
  'collective_agreement_id',
  'catalog_key',
  'cnel_code',
  'agreement_family',
  'include_levels',
  'current_only',
  'include_non_primary',
  'effective_date',
  'limit',
  'cursor',
  'company_only',
  'company_id',
] as const;

/** Other names under which a caller may give the filters. */
const jobCatalogAliases = {
  query: 'search',
  agreement_id: 'collective_agreement_id',
  as_of_date: 'effective_date',
  companyId: 'company_id',
};

/**
 * A filter may come under both names if the values agree: `query` and `search` both 'edili' send
 * one `search`, while 'edili' beside 'legno' is refused.
 */
const filters = part([...jobCatalogFilters, ...Object.keys(jobCatalogAliases)], (command) => {
  const renamed = { ...command };
  for (const [alias, name] of Object.entries(jobCatalogAliases)) {
    renamed[name] = pickAlias(command, [name, alias], 'CONFLICTING_CATALOG_FILTER');
  }
  // The copy still holds the aliases; picking the canonical names drops them.
  return pick(renamed, jobCatalogFilters);
});
/**
 * One character that is not a space is enough, so ' ' is refused.
 */
const companyId = text(1, undefined, /\S/);

/** Companies look up their own agreements with it as well. */
export const catalog = rpc('get_collective_agreement_catalog', 'INVALID_CATALOG_PAYLOAD', [], {
  first: [
    filters,
    check(
      ({ company_id }) => company_id === undefined || companyId(company_id),
      'INVALID_COMPANY_CONTEXT',
    ),
    check(
      ({ company_only, company_id }) => company_only !== true || company_id !== undefined,
      'COMPANY_SCOPE_REQUIRED',
    ),
  ],
});
