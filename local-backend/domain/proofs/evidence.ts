/*
 * Works out which evidence backs a worker's declared skills, and how far the worker's consent lets
 * it be shown or used for matching. Sources are built afresh from the profile and from verified
 * practical tests, while the links between skill and source are stored rows, moved on reading to
 * the skill's current key. A link counts only together with its source: backedSkills pairs the
 * two, narrows the consent by boundedBy and lets the caller judge what is left. Readers should
 * take links from linksOf, which settles doubles; code that changes rows goes through storedLinks,
 * which still shows them.
 */
import type { RadarEvidence, RadarWorker } from '#features/network/radar/radarWorker.records.ts';
import {
  type EvidenceConsent,
  type EvidenceSource,
  type EvidenceType,
  isActiveLink,
  linkedSourceKey,
  type LinkValues,
  scopeOfType,
  sourceKey,
  type SourceScope,
} from '#features/proofs/evidence/catalog.records.ts';
import {
  evidenceVisibilities,
  type EvidenceVisibility,
} from '#features/proofs/workflow/workflow.records.ts';
import { normalizeSectionVisibility } from '#features/profile/page/audiences.records.ts';
import { skillKey } from '#features/worker-profile/sections/evidence.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import { digestOf } from '../../core/signing.ts';
import type { Tools } from '../../core/tools.ts';
import { announceConsentChange } from '../radar/talents.ts';
import { radarConsentOf } from '../radarConsent.ts';
import { announceProfileChange, profileDetails } from '../workers/profiles.ts';
import { currentSkillKey, declaredSkills } from './parties.ts';
import { verifiedTestsOf } from './practicalTests.ts';

interface Source extends EvidenceSource {
  visibility_ceiling: EvidenceVisibility;
  matching_eligible: boolean;
  practical_revision?: number;
}

export interface Link extends LinkValues {
  id: string;
  skill_key: string;
  skill_name: string;
  evidence_type: EvidenceType;
  source_id: string;
  verification_status: 'linked' | 'verified' | 'revoked' | 'rejected';
}

type StoredLink = Omit<Link, 'use_for_matching'> & { use_for_matching: number };

/** The type of evidence, its list in the profile, and the section by whose audience it goes. */
const profileLists = [
  ['work_experience', 'work_experiences', 'work_experiences'],
  ['portfolio', 'portfolio_items', 'portfolio'],
  ['certification', 'certifications', 'certifications'],
  ['education', 'education', 'education'],
] as const;

function profileSources(db: Database, id: string): Source[] {
  const profile = profileDetails(db, id)!;
  const stored = db.get<{ visibility: string }>('SELECT visibility FROM worker WHERE id = ?', id)!;
  const audiences = normalizeSectionVisibility(JSON.parse(stored.visibility));
  const may = radarConsentOf(db, { type: 'worker', id }).preference.matching_permissions;
  const skills = [...declaredSkills(db, id).keys()];
  const sources = profileLists.flatMap(([type, listName, section]) =>
    profile[listName].flatMap((item, index) => {
      const title = item.title?.trim().slice(0, 600);
      // Untitled items are skipped here and not filtered out beforehand, so `index` stays the
      // place in the full list: in `legacy:education:1:…` the 1 means the second entry, even if
      // the first has no title.
      if (!title) return [];
      // Only for suggestions: a key found anywhere in title or description is proposed, also
      // inside a longer word. backedSkills never reads them.
      const words = skillKey(`${title} ${'description' in item ? item.description : ''}`);
      return {
        // Items from before they had ids are known by place and title, as on the profile's page.
        id: item.id?.trim() || `legacy:${type}:${index}:${skillKey(title).slice(0, 80)}`,
        type,
        title,
        suggested_skill_keys: skills.filter((key) => words.includes(key)),
        visibility_ceiling: audiences[section],
        matching_eligible: may[section] && audiences[section] !== 'private',
      };
    }),
  );
  // Where two items share a key, the later one replaces the earlier, so a link finds one source at
  // most.
  return [...new Map(sources.map((source) => [sourceKey(source), source])).values()];
}

function testSources(db: Database, workerId: string): Source[] {
  const skills = declaredSkills(db, workerId);
  return verifiedTestsOf(db, workerId).map((test) => ({
    id: test.id,
    type: 'practical_test',
    title: test.title,
    suggested_skill_keys: [currentSkillKey(skills, skillKey(test.skill_name))].filter(Boolean),
    visibility_ceiling: test.visibility,
    matching_eligible: test.use_for_matching === 1,
    practical_revision: test.revision,
  }));
}

function storedLinks(db: Database, workerId: string): Link[] {
  const skills = declaredSkills(db, workerId);
  // 0 for a link whose stored key is still declared, 1 for the others. The sort must come before
  // the keys are replaced below, since afterwards both look alike. If rows 3 "Front-end" and 7
  // "Frontend" share a source and only "Frontend" is declared, 7 comes first and linksOf keeps it.
  const isMoved = ({ skill_key }: StoredLink) => Number(!skills.has(skill_key));
  return db
    .all<StoredLink>('SELECT * FROM proof_evidence WHERE worker_id = ? ORDER BY rowid', workerId)
    .toSorted((one, other) => isMoved(one) - isMoved(other))
    .map((link) => {
      const skill_key = currentSkillKey(skills, link.skill_key);
      const skill_name = skills.get(skill_key) ?? link.skill_name;
      return { ...link, skill_key, skill_name, use_for_matching: link.use_for_matching === 1 };
    });
}

const endsOf = (link: Link) => JSON.stringify([link.skill_key, linkedSourceKey(link)]);

/**
 * One for each skill and source: "Front-end" and "Frontend" had one each until one of them was removed. That of
 * the skill that stays holds, or what is private or withdrawn there would become public.
 */
export const linksOf = (db: Database, workerId: string): Link[] =>
  [...Map.groupBy(storedLinks(db, workerId), endsOf).values()].map(([holding]) => holding!);

/** Otherwise an older consent would come to light once this link is withdrawn. */
export function forgetDoublesOf(db: Database, workerId: string, link: Link): void {
  for (const one of storedLinks(db, workerId)) {
    // Both sides are compared by current key, so `link` must carry its current key too, or its
    // doubles are not recognised.
    if (one.id !== link.id && endsOf(one) === endsOf(link)) {
      db.run('DELETE FROM proof_evidence WHERE id = ?', one.id);
    }
  }
}

export function catalogOf(db: Database, workerId: string, source_scope: SourceScope) {
  const catalog = {
    source_scope,
    skills: [...declaredSkills(db, workerId)].map(([key, name]) => ({ key, name })),
    sources: (source_scope === 'profile' ? profileSources : testSources)(db, workerId),
    links: linksOf(db, workerId).filter((link) => scopeOfType(link.evidence_type) === source_scope),
  };
  // The digest covers skills, sources and links, their order included, so a change to any of them
  // within this scope gives another revision.
  const catalog_revision = digestOf(JSON.stringify(catalog));
  return { ...catalog, catalog_revision };
}

/** What is left of a link's consent under that of its source. */
export function boundedBy(source: Source, link: EvidenceConsent): EvidenceConsent {
  // The first match in `evidenceVisibilities` wins, so that list has to run from the narrowest to
  // the widest. A public link to a private source comes out private.
  const both = [link.visibility, source.visibility_ceiling];
  return {
    visibility: evidenceVisibilities.find((one) => both.includes(one))!,
    use_for_matching: link.use_for_matching && source.matching_eligible,
  };
}

/** For good: giving a test's consent again must not reopen its links unasked. */
export function narrowLinksOfTest(db: Database, workerId: string, testId: string): void {
  // Reads the test's consent from the database, so the new one must be stored before this call,
  // and the test must still be verified to be found.
  const source = testSources(db, workerId).find(({ id }) => id === testId)!;
  // Goes over all stored rows and not linksOf, or a double left out there would keep its wider
  // consent.
  for (const link of storedLinks(db, workerId)) {
    if (link.source_id === testId) {
      db.update('proof_evidence', link.id, { ...boundedBy(source, link) });
    }
  }
}

/** Each declared skill with its links whose source still exists and whose consent passes `allows`. */
export function backedSkills(
  db: Database,
  workerId: string,
  allows: (consent: EvidenceConsent) => boolean,
) {
  // Inactive links are dropped after linksOf has chosen. The other way round, an older double
  // would step in for a withdrawn link.
  const links = linksOf(db, workerId).filter(isActiveLink);
  if (links.length === 0) return [];
  const all = [...profileSources(db, workerId), ...testSources(db, workerId)];
  const sources = new Map(all.map((source) => [sourceKey(source), source]));
  const backings = links.flatMap((link) => {
    const source = sources.get(linkedSourceKey(link));
    const isVerified = link.verification_status === 'verified';
    return source && allows(boundedBy(source, link)) ? { link, source, isVerified } : [];
  });
  return [...declaredSkills(db, workerId)].flatMap(([key, name]) => {
    const backing = backings.filter(({ link }) => link.skill_key === key);
    // Verified links go first, so the first one decides the skill's status, and a caller that cuts
    // the list loses supported ones before verified ones.
    backing.sort((one, other) => Number(other.isVerified) - Number(one.isVerified));
    const status = backing[0]?.isVerified ? ('verified' as const) : ('supported' as const);
    return backing.length > 0 ? { key, name, status, backing } : [];
  });
}

/** What a talent lets the Radar show beside the skills that they share with it. */
export function radarEvidenceOf(db: Database, talent: RadarWorker): RadarEvidence['skills'] {
  // The reply knows skills by name alone, so a name that the talent lists twice is left out, like
  // one not listed at all.
  const isShared = (name: string) =>
    talent.technical_skills.filter((skill) => skill.name === name).length === 1;
  return backedSkills(db, talent.id, (consent) => consent.use_for_matching)
    .filter(({ name }) => isShared(name))
    .slice(0, 50)
    .map(({ name, status, backing }) => ({
      name,
      status,
      sources: backing.slice(0, 5).map(({ source, isVerified }) => ({
        type: source.type,
        title: source.title.slice(0, 160),
        status: isVerified ? 'verified' : 'supported',
        verification_basis: isVerified ? 'human_test' : null,
      })),
    }));
}

/**
 * Evidence shows on the worker's own screens, on their profile and in the Radar, so a change is
 * told to all three. The functions above that change links do not call this themselves.
 */
export function announceEvidence(tools: Tools, workerId: string): void {
  tools.hint(notifications, workerId);
  announceProfileChange(tools, workerId);
  announceConsentChange(tools, { type: 'worker', id: workerId });
}
