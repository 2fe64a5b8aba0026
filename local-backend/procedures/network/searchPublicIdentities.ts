/*
 * Answers a search for workers and companies with the identities that the searcher may see. The
 * handler splits the query into plain words, gets candidate cards from `openSearch` and runs the
 * same loop, `find`, once for each kind. `workerEntry` and `companyEntry` return a row together
 * with the traits it may be found by, or null if the searcher may not see it. Because the traits
 * are made after that decision, matching never uses more than the searcher's sight allows.
 */
import { exact, integer, list, opportunityScope, optional, text } from '#core/data/exact.ts';
import { plain } from '#core/data/plain.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { normalizeWebUrl } from '#core/routing/writtenLinks.ts';
import {
  type OpportunityScope,
  type PublicCompanyIdentity,
  publicIdentitySearch,
  type PublicWorkerIdentity,
} from '#features/network/directory/publicSearch.records.ts';
import { industryLabel } from '#features/company-profile/hero/companyIdentity.records.ts';
import type { Database } from '../../core/database.ts';
import { holds } from '../../core/wordForms.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { detailsForOthers } from '../../domain/agenda/availability.ts';
import { companySightOf } from '../../domain/companies/sight.ts';
import { actingMembers, type Party } from '../../domain/contexts.ts';
import {
  companyTraits,
  openSearch,
  type Traits,
  wordsOf,
  workerTraits,
} from '../../domain/findable.ts';
import type { IdentityCard } from '../../domain/identities.ts';
import { sightOf } from '../../domain/workers/sight.ts';

/**
 * Empty text is accepted and means browsing without words.
 */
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
  traits: Traits;
}

/**
 * Counts code points, not UTF-16 units, so the cut cannot leave half of a surrogate pair. Null and
 * empty text both become null.
 */
const cut = (words: string | null, most: number) =>
  words ? Array.from(words).slice(0, most).join('') : null;

function workerEntry(
  db: Database,
  searcher: Party,
  card: IdentityCard,
  opportunity_scope: OpportunityScope,
): Entry<PublicWorkerIdentity> | null {
  const sight = sightOf(db, searcher, card.id);
  // Details are read only for a card that the searcher may see at all; either one missing means no
  // entry.
  const details = sight && detailsForOthers(db, card.id);
  if (!sight || !details) return null;
  const { sections, portrait } = sight;
  const isFlash = opportunity_scope === 'flash';
  // A flash search needs both: the searcher may see the flash section, and the worker is available
  // for such work.
  if (isFlash && !(sections.flash_profile && details.available_for_flash)) return null;
  // Outside the flash scope `location` stays undefined and the row falls back to the card's city.
  // An empty flash location does the same.
  const { categories = [], location } = isFlash ? details.flash_profile : {};
  return {
    traits: workerTraits(details, { flash: isFlash, skills: sections.technical_skills }),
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
      available: sections.availability && details.available,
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
  // A company out of the searcher's sight and one that is not operating both end here.
  if (!sight?.isOperating) return null;
  const { description, employee_count, industry, website, verification_badge_status } =
    sight.company;
  const traits = companyTraits(sight.company);
  // The headline stands in for an empty description, and the website is given only to those who
  // may see the social links.
  return {
    traits,
    row: {
      context_type: 'company',
      context_id: card.id,
      id: card.id,
      alias: card.alias,
      name: card.name,
      description: cut(description || card.headline, 700),
      city: card.city,
      industry: cut(industry && industryLabel(industry), 120),
      employee_count: cut(employee_count, 120),
      logo_url: null,
      logo_asset_id: card.avatarAssetId,
      avatar_asset_id: card.avatarAssetId,
      website: sight.sections.social_links ? normalizeWebUrl(website) : null,
      is_verified: verification_badge_status === 'active',
    },
  };
}

/**
 * An omitted sector, an empty one and `all` let everything pass. Otherwise the match is exact:
 * with the sectors `['edilizia']`, the choice `ristorazione` fails.
 */
const isIn = (sectors: readonly string[], chosen = 'all') =>
  chosen === 'all' || chosen === '' || sectors.includes(chosen);

export default defineProcedure({
  name: 'search_public_identities',
  actor: 'context',
  accepts: asked,
  check: publicIdentitySearch,
  handler({ db, context, payload }) {
    const { opportunity_scope, query = '', limit = 20 } = payload;
    // A leading `@` leaves an empty piece, which `filter` drops. With no words left, `every` below
    // is true for each candidate, so only sight and sector decide.
    const wanted = plain(query)
      .split(/[\s@]+/)
      .filter(Boolean);

    // These cards are only candidates: `find` still checks sight, sector and words for each.
    const candidates = openSearch(db, context.id, wanted);

    function find<Row>(
      which: { type: ContextType; ids?: string[]; sector?: string },
      entryOf: (card: IdentityCard) => Entry<Row> | null,
    ) {
      const rows: Row[] = [];
      for (const card of candidates({ ...which, scope: opportunity_scope })) {
        const entry = entryOf(card);
        if (!entry || !isIn(entry.traits.sectors, which.sector)) continue;
        // The words come from the entry's traits, so a hidden skill cannot give itself away by
        // matching.
        const words = wordsOf(card, entry.traits);
        if (!wanted.every((word) => holds(words, word))) continue;
        // The limit is tested only once a further match is certain. With a limit of 20, exactly 20
        // matches end the loop with `hasMore` false, and the 21st returns early with true. Tested
        // before the checks above, a card that does not match could promise more.
        if (rows.length === limit) return { rows, hasMore: true };
        rows.push(entry.row);
      }
      return { rows, hasMore: false };
    }

    // The limit holds for each kind by itself, so a reply can bear up to 20 workers and 20
    // companies. `category` narrows workers only, and `industry` companies only.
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
