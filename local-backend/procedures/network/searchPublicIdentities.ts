import { exact, integer, list, opportunityScope, optional, text } from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { directoryCategories } from '#features/network/directory/directory.records.ts';
import { isSafeHttpUrl } from '#features/network/directory/directoryRow.records.ts';
import {
  type OpportunityScope,
  type PublicCompanyIdentity,
  publicIdentitySearch,
  type PublicWorkerIdentity,
} from '#features/network/directory/publicSearch.records.ts';
import { industryLabel } from '#features/worker-profile/hero/companyIdentity.records.ts';
import type { Database } from '../../core/database.ts';
import { plain } from '../../core/plain.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { isAvailabilityPaused } from '../../domain/agenda/availability.ts';
import { companySightOf } from '../../domain/companies/sight.ts';
import { actingMembers, type Party } from '../../domain/contexts.ts';
import { type IdentityCard, searchCards } from '../../domain/identities.ts';
import { profileDetails } from '../../domain/workers/profiles.ts';
import { sightOf } from '../../domain/workers/sight.ts';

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

/** A result, and what it is found by beside its card. Only what the searcher may see counts. */
interface Entry<Row> {
  row: Row;
  sectors: readonly string[];
  texts: readonly (string | number | null | undefined)[];
}

const cut = (words: string | null, most: number) =>
  words ? Array.from(words).slice(0, most).join('') : null;

/** Profiles name their sectors freely, so "altro" is whoever names none of those to choose from. */
function isInSector(sectors: readonly string[], chosen: string): boolean {
  const said = plain(sectors.join(' '));
  if (chosen === 'all' || said.includes(chosen)) return true;
  const others = Object.keys(directoryCategories).filter((one) => one !== 'all');
  return chosen === 'altro' && !others.some((one) => said.includes(one));
}

function workerEntry(
  db: Database,
  searcher: Party,
  card: IdentityCard,
  opportunity_scope: OpportunityScope,
): Entry<PublicWorkerIdentity> | null {
  const sight = sightOf(db, searcher, card.id);
  const details = sight && profileDetails(db, card.id);
  if (!sight || !details) return null;
  const { sections, portrait } = sight;
  const isFlash = opportunity_scope === 'flash';
  if (isFlash && !(sections.flash_profile && details.available_for_flash)) return null;
  // Whoever looks for short jobs also finds what somebody does at short notice, and where.
  const { categories = [], location } = isFlash ? details.flash_profile : {};
  const skills = sections.technical_skills ? details.technical_skills.map(({ name }) => name) : [];
  return {
    sectors: [...details.categories, ...categories],
    texts: [details.bio, location, ...skills],
    row: {
      context_type: 'worker',
      context_id: card.id,
      id: card.id,
      opportunity_scope,
      alias: card.alias,
      full_name: card.name,
      job_title: cut(card.headline, 160),
      professional_mode: null,
      professional_label: card.label,
      bio: cut(details.bio, 500),
      location: cut(location || card.city, 160),
      categories: (isFlash ? categories : details.categories).slice(0, 12),
      profile_image: null,
      profile_image_asset_id: portrait ? card.avatarAssetId : null,
      available: sections.availability && details.available && !isAvailabilityPaused(db, card.id),
      available_contract: sections.availability && details.available_contract,
      weekly_demand_level: 'none',
    },
  };
}

function companyEntry(
  db: Database,
  searcher: Party,
  card: IdentityCard,
): Entry<PublicCompanyIdentity> | null {
  const sight = companySightOf(db, searcher, card.id);
  if (!sight?.isOperating) return null;
  const { description, industry, employee_count, website, verification_badge_status } =
    sight.company;
  const sector = industry ? industryLabel(industry) : '';
  return {
    sectors: [sector],
    texts: [description],
    row: {
      context_type: 'company',
      context_id: card.id,
      id: card.id,
      alias: card.alias,
      name: card.name,
      description: cut(description || card.headline, 700),
      city: card.city,
      industry: cut(sector, 120),
      employee_count: cut(employee_count, 120),
      logo_url: null,
      logo_asset_id: card.avatarAssetId,
      avatar_asset_id: card.avatarAssetId,
      website: sight.sections.social_links && isSafeHttpUrl(website) ? website : null,
      is_verified: verification_badge_status === 'active',
    },
  };
}

export default defineProcedure({
  name: 'search_public_identities',
  actor: 'context',
  accepts: asked,
  check: publicIdentitySearch,
  handler({ db, context, payload }) {
    const { opportunity_scope, query = '', limit = 20 } = payload;
    const wanted = plain(query)
      .split(/[\s@]+/)
      .filter(Boolean);

    function find<Row>(
      which: { type: ContextType; ids?: string[]; sector?: string },
      entryOf: (card: IdentityCard) => Entry<Row> | null,
    ) {
      const sector = which.sector || 'all';
      const rows: Row[] = [];
      for (const card of searchCards(db, context.id, { ...which, firstWord: wanted[0] })) {
        const entry = entryOf(card);
        if (!entry || !isInSector(entry.sectors, sector)) continue;
        const { name, alias, headline, city, label } = card;
        const said = plain(
          [name, alias, headline, city, label, ...entry.sectors, ...entry.texts].join(' '),
        );
        if (!wanted.every((word) => said.includes(word))) continue;
        if (rows.length === limit) return { rows, hasMore: true };
        rows.push(entry.row);
      }
      return { rows, hasMore: false };
    }

    const workers = find(
      { type: 'worker', ids: payload.worker_ids, sector: payload.category },
      (card) => workerEntry(db, context, card, opportunity_scope),
    );
    const companies = find(
      { type: 'company', ids: payload.company_ids, sector: payload.industry },
      (card) => companyEntry(db, context, card),
    );
    return {
      ok: true as const,
      workers: workers.rows,
      companies: companies.rows,
      opportunity_scope,
      counts: { workers: workers.rows.length, companies: companies.rows.length },
      has_more: { workers: workers.hasMore, companies: companies.hasMore },
    };
  },
});
