import { plain } from '#core/data/plain.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { OpportunityScope } from '#features/network/directory/publicSearch.records.ts';
import { industryLabel } from '#features/company-profile/hero/companyIdentity.records.ts';
import type { Database } from '../core/database.ts';
import { searchable, stemOf } from '../core/wordForms.ts';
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

export const wordsOf = (
  { name, alias, headline, city, label }: IdentityCard,
  { sectors, texts }: Traits,
) => searchable([name, alias, city, regionOf(city)], [headline, label, ...sectors, ...texts]);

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

/** Writes by what these are found now, where it differs from what is written. */
function write(db: Database, parties: readonly Party[]): void {
  const cards = identityCards(
    db,
    parties.map(({ id }) => id),
  );
  for (const { id, type } of parties) {
    const card = cards.get(id)!;
    const is_open = Number(!db.get('SELECT 1 FROM worker WHERE id = ? AND NOT is_public', id));
    const rows = Object.entries(traitsOf(db, { id, type })).map(([opportunity_scope, traits]) => ({
      id,
      type,
      opportunity_scope,
      name: plain(card.name),
      words: wordsOf(card, traits),
      sectors: traits.sectors.join(' '),
      is_open,
    }));
    const columns = 'id, type, opportunity_scope, name, words, sectors, is_open';
    const written = db.all(
      `SELECT ${columns} FROM findable WHERE id = ? ORDER BY opportunity_scope`,
      id,
    );
    if (JSON.stringify(written) === JSON.stringify(rows)) continue;
    db.run('DELETE FROM findable WHERE id = ?', id);
    for (const row of rows) db.insert('findable', row);
  }
}

const noteChanges = (db: Database) =>
  write(db, db.all<Party>('SELECT DISTINCT id, type FROM findable WHERE words IS NULL'));

/** For the start: the words are made by code that may have changed, and a search should not wait for it. */
export const checkWords = (db: Database) =>
  write(db, db.all<Party>('SELECT DISTINCT id, type FROM findable'));

const knows = 'id IN (SELECT other_id FROM network_circle WHERE context_id = ?1)';
const begins = 'name >= ?4 AND name < concat(?4, char(1114111))';
const fits = `type = ?2 AND opportunity_scope = ?3 AND instr(sectors, ?6)
  AND NOT EXISTS (SELECT 1 FROM json_each(?5) WHERE NOT instr(words, value))
  AND (is_open OR id = ?1 OR ${knows})
  AND id NOT IN company_resting
  AND id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)`;

/**
 * Names that begin with the first word come first, then whom one is not connected with yet: without
 * words, whom to get to know. Where many fit, each of these groups is read in the order of the names,
 * and ends with the last result that is shown.
 */
const groups = [
  `${begins} AND NOT ${knows}`,
  `${begins} AND ${knows}`,
  `NOT (${begins}) AND NOT ${knows}`,
  `NOT (${begins}) AND ${knows}`,
].map(
  (group) =>
    `SELECT id FROM findable WHERE ${fits} AND ${group} ORDER BY name, id LIMIT ?7 OFFSET ?8`,
);
const fromFew = `SELECT id FROM findable
  WHERE id IN (SELECT value FROM json_each(?9)) AND ${fits}
  ORDER BY NOT (${begins}), ${knows}, name, id LIMIT ?7 OFFSET ?8`;
const few = 200;
const atOnce = 40;

/** Whoever may hold all of these words, if they are few. The index knows nothing shorter than three signs. */
function findFew(db: Database, words: readonly string[]): string[] | null {
  const phrases = words
    .filter((word) => /^\P{Cc}{3,}$/u.test(word))
    .map((word) => `"${word.replaceAll('"', '""')}"`);
  if (!phrases.length) return null;
  const found = db.all<Party>(
    `SELECT id FROM findable_words JOIN findable ON place = findable_words.rowid
     WHERE findable_words MATCH ? LIMIT ?`,
    phrases.join(' '),
    few,
  );
  return found.length < few ? [...new Set(found.map(({ id }) => id))] : null;
}

interface Wanted {
  type: ContextType;
  scope?: OpportunityScope;
  ids?: readonly string[] | undefined;
  sector?: string | undefined;
}

/**
 * Gives those whom a search for some plain words may find, in the order of its results. Not all of them
 * will do: what the searcher may see of each is still to be asked, and costs too much to ask it of all.
 */
export function openSearch(db: Database, searcherId: string, words: readonly string[] = []) {
  noteChanges(db);
  const stems = [...new Set(words.map(stemOf))].toSorted((a, b) => b.length - a.length);
  const holders = findFew(db, stems);

  return function* candidates({ type, scope = 'career', sector = 'all', ...wanted }: Wanted) {
    const ids = wanted.ids ?? holders;
    const inSector = sector === 'all' ? '' : sector;
    const asked = [searcherId, type, scope, words[0] ?? '', stems, inSector];
    for (const query of ids ? [fromFew] : groups) {
      for (let from = 0, count = atOnce; count === atOnce; from += atOnce) {
        const found = db
          .all<Party>(query, ...asked, atOnce, from, ...(ids ? [ids] : []))
          .map(({ id }) => id);
        const cards = identityCards(db, found);
        for (const id of found) yield cards.get(id)!;
        count = found.length;
      }
    }
  };
}
