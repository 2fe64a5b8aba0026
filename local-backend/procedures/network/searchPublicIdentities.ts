import { exact, integer, list, opportunityScope, optional, text } from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import {
  type OpportunityScope,
  type PublicCompanyIdentity,
  publicIdentitySearch,
  type PublicWorkerIdentity,
} from '#features/network/directory/publicSearch.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { type IdentityCard, searchCards } from '../../domain/identities.ts';

const words = text(0, 240);
const ids = list(text(), 200);
const asked = exact({
  ...actingMembers,
  opportunity_scope: opportunityScope,
  query: optional(words),
  category: optional(words),
  industry: optional(words),
  limit: optional(integer(1, 20)),
  worker_ids: optional(ids),
  company_ids: optional(ids),
});

/** What no profile holds yet is null. */
const workerRow = (
  card: IdentityCard,
  opportunity_scope: OpportunityScope,
): PublicWorkerIdentity => ({
  context_type: 'worker',
  context_id: card.id,
  id: card.id,
  opportunity_scope,
  alias: card.alias,
  full_name: card.name,
  job_title: card.headline,
  professional_mode: null,
  professional_label: card.label,
  bio: null,
  location: card.city,
  categories: [],
  profile_image: null,
  profile_image_asset_id: card.avatarAssetId,
  available: false,
  available_contract: false,
  weekly_demand_level: 'none',
});
const companyRow = (card: IdentityCard): PublicCompanyIdentity => ({
  context_type: 'company',
  context_id: card.id,
  id: card.id,
  alias: card.alias,
  name: card.name,
  description: card.headline,
  city: card.city,
  industry: null,
  employee_count: null,
  logo_url: null,
  logo_asset_id: card.avatarAssetId,
  avatar_asset_id: card.avatarAssetId,
  website: null,
  is_verified: false,
});

export default defineProcedure({
  name: 'search_public_identities',
  actor: 'context',
  accepts: asked,
  check: publicIdentitySearch,
  handler({ db, context, payload }) {
    const { opportunity_scope, query = '', category, industry, limit = 20 } = payload;
    const chosen = [category, industry].filter((choice) => choice && choice !== 'all');
    const words = [query, ...chosen]
      .join(' ')
      .split(/[\s@]+/)
      .filter(Boolean);
    const find = (type: ContextType, ids?: string[]) =>
      searchCards(db, context.id, { type, ids, words, limit: limit + 1 });
    const workers = find('worker', payload.worker_ids);
    const companies = find('company', payload.company_ids);
    const shown = {
      workers: workers.slice(0, limit).map((card) => workerRow(card, opportunity_scope)),
      companies: companies.slice(0, limit).map(companyRow),
    };
    return {
      ok: true as const,
      ...shown,
      opportunity_scope,
      counts: { workers: shown.workers.length, companies: shown.companies.length },
      has_more: { workers: workers.length > limit, companies: companies.length > limit },
    };
  },
});
