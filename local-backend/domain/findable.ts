import type { ContextType } from '#core/identity/scope.ts';
import type { OpportunityScope } from '#features/network/directory/publicSearch.records.ts';
import { industryLabel } from '#features/worker-profile/hero/companyIdentity.records.ts';
import type { Database } from '../core/database.ts';
import { formsIn, plain, stemOf } from '../core/plain.ts';
import { type Company, findCompany } from './companies/profiles.ts';
import type { Party } from './contexts.ts';
import { type IdentityCard, identityCards } from './identities.ts';
import { regionOf } from './places.ts';
import { sectorsOfCompany, sectorsOfWorker } from './sectors.ts';
import { type ProfileDetails, profileDetails } from './workers/profiles.ts';

/** What somebody is found by, beside the card. */
export interface Traits {
  /** Among those that a search can choose. */
  sectors: readonly string[];
  texts: readonly (string | null | undefined)[];
}

/** Whoever looks for short jobs also finds what somebody does at short notice, and where. */
export function workerTraits(
  details: ProfileDetails,
  seen: { flash: boolean; skills: boolean },
): Traits {
  const { categories = [], location } = seen.flash ? details.flash_profile : {};
  const skills = seen.skills ? details.technical_skills.map(({ name }) => name) : [];
  const named = [...details.categories, ...categories];
  return { sectors: sectorsOfWorker(named), texts: [...named, details.bio, location, ...skills] };
}

export const companyTraits = ({ name, industry, description }: Company): Traits => ({
  sectors: sectorsOfCompany(name, industry),
  texts: [industry && industryLabel(industry), description],
});

export function wordsOf(
  { name, alias, headline, city, label }: IdentityCard,
  { sectors, texts }: Traits,
): string {
  const said = plain([headline, label, ...sectors, ...texts].join(' '));
  return `${plain([name, alias, city, city && regionOf(city)].join(' '))} ${said} ${formsIn(said)}`;
}

/** For each kind of work all that anybody may find them by: what one may not see is left out later. */
function traitsOf(db: Database, { type, id }: Party): Partial<Record<OpportunityScope, Traits>> {
  if (type === 'company') {
    const company = findCompany(db, id);
    return company ? { career: companyTraits(company), flash: companyTraits(company) } : {};
  }
  const details = profileDetails(db, id);
  if (!details) return {};
  const career = workerTraits(details, { flash: false, skills: true });
  if (!details.available_for_flash) return { career };
  return { career, flash: workerTraits(details, { flash: true, skills: true }) };
}

function noteChanges(db: Database): void {
  const changed = db.all<Party>('SELECT DISTINCT id, type FROM findable WHERE words IS NULL');
  const cards = identityCards(
    db,
    changed.map(({ id }) => id),
  );
  for (const { id, type } of changed) {
    const isPrivate = db.get('SELECT 1 FROM worker WHERE id = ? AND NOT is_public', id);
    const card = cards.get(id)!;
    db.run('DELETE FROM findable WHERE id = ?', id);
    for (const [opportunity_scope, traits] of Object.entries(traitsOf(db, { id, type }))) {
      db.insert('findable', {
        id,
        type,
        opportunity_scope,
        name: card.name,
        words: wordsOf(card, traits),
        sectors: traits.sectors.join(' '),
        is_open: !isPrivate,
      });
    }
  }
}

/**
 * Names that begin with the first word come first, then whom one is not connected with yet: without
 * words, whom to get to know.
 */
const candidates = `SELECT id FROM findable WHERE type = ?2 AND opportunity_scope = ?3
    AND instr(words, ?6) AND instr(words, ?7) AND instr(words, ?8) AND instr(sectors, ?9)
    AND (is_open OR id = ?1 OR id IN (SELECT other_id FROM network_circle WHERE context_id = ?1))
    AND (?4 IS NULL OR id IN (SELECT value FROM json_each(?4)))
    AND id NOT IN company_resting
    AND id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
  ORDER BY instr(words, ?5) <> 1,
    id IN (SELECT other_id FROM network_circle WHERE context_id = ?1), name, id
  LIMIT ?10 OFFSET ?11`;
const atOnce = 40;

interface Wanted {
  type: ContextType;
  scope?: OpportunityScope;
  ids?: readonly string[] | undefined;
  /** In plain spelling. */
  words?: readonly string[];
  sector?: string | undefined;
}

/**
 * Those whom a search may find, in the order of its results. Not all of them will do: what the searcher
 * may see of each is still to be asked, and costs too much to ask it of everybody.
 */
export function* findCandidates(db: Database, searcherId: string, wanted: Wanted) {
  noteChanges(db);
  const { type, scope = 'career', ids, words = [], sector = 'all' } = wanted;
  const [longest = '', second = '', third = ''] = words.toSorted((a, b) => b.length - a.length);
  const rare = [...[longest, second, third].map(stemOf), sector === 'all' ? '' : sector];
  for (let from = 0; ; from += atOnce) {
    const asked = [searcherId, type, scope, ids, words[0] ?? '', ...rare, atOnce, from];
    const found = db.all<Party>(candidates, ...asked).map(({ id }) => id);
    const cards = identityCards(db, found);
    for (const id of found) yield cards.get(id)!;
    if (found.length < atOnce) return;
  }
}
