/*
 * Reads skill endorsements from the database and shapes them for whoever asks. Each list goes
 * through endorsementsWhere, which adds the author's card and matches the stored skill with those
 * that the worker declares now. listEndorsements first settles what the reader may see in the
 * given mode, then picks the condition for the query.
 */
import {
  type EndorsementMode,
  type EndorsementStatus,
  hasItsSource,
  type SkillEndorsement,
} from '#features/proofs/endorsements/endorsement.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Party } from '../contexts.ts';
import { identityCards } from '../identities.ts';
import { requireSight } from '../workers/sight.ts';
import { currentSkillKey, declaredSkills, isTied, notWalled } from './parties.ts';

interface Row {
  id: string;
  worker_id: string;
  author_id: string;
  skill_key: string;
  comment: string;
  status: EndorsementStatus;
  revision: number;
  is_public: number;
  is_tied: number;
  updated_at: string;
}

/** `skills` are the worker's; without them a row tells nothing of the worker as they are now. */
export function endorsementsWhere(
  db: Database,
  skills: ReadonlyMap<string, string> | null,
  where: string,
  ...values: string[]
): SkillEndorsement[] {
  const rows = db.all<Row>(
    `SELECT *, ${isTied} AS is_tied FROM proof_endorsement WHERE ${where}
     ORDER BY sent_at DESC, id LIMIT 1000`,
    ...values,
  );
  const authors = identityCards(
    db,
    rows.map(({ author_id }) => author_id),
  );
  return rows.map(({ id, revision, comment, status, updated_at, ...row }) => {
    const author = authors.get(row.author_id)!;
    // An endorsement given for "Front-end" moves to "Frontend" if that is what the worker declares
    // now. Without a match the old key stays, and the row goes out with no skill name and as not
    // current.
    const skill_key = skills ? currentSkillKey(skills, row.skill_key) : row.skill_key;
    return {
      ...{ id, revision, skill_key, comment, status, updated_at },
      worker_profile_id: row.worker_id,
      is_public: row.is_public === 1,
      skill_name: skills?.get(skill_key) ?? null,
      skill_current: skills?.has(skill_key) ?? false,
      is_verified_relationship: skills !== null && row.is_tied === 1,
      verified_work: false,
      independent_skill_verification: false,
      author: { context_type: author.type, context_id: author.id, name: author.name, avatar: null },
    };
  });
}

/** The skills that this context may endorse: it is connected with the worker and sees them. */
export function endorsableSkills(db: Database, author: Party, workerId: string) {
  const { standing, sections } = requireSight(db, author, workerId);
  if (standing !== 'connection' || !sections.technical_skills) refuse(403, 'connection_required');
  return declaredSkills(db, workerId);
}

export function listEndorsements(
  db: Database,
  reader: Party,
  mode: EndorsementMode,
  workerId: string,
  preview?: boolean,
): { skills?: Map<string, string>; endorsements: SkillEndorsement[] } {
  // Conditions passed here can count on `?1` being the reader, as `notWalled` needs, and `?2` the
  // worker.
  const read = (skills: Map<string, string>, where: string) =>
    endorsementsWhere(db, skills, `worker_id = ?2 AND ${where}`, reader.id, workerId);
  if (mode === 'list_authored') {
    // This list spans all the workers that the reader wrote about and ignores `workerId`, so there
    // is no single set of skills to match against.
    return { endorsements: endorsementsWhere(db, null, 'author_id = ?', reader.id) };
  }
  if (mode === 'list_target') {
    const skills = endorsableSkills(db, reader, workerId);
    return { skills, endorsements: read(skills, 'author_id = ?1') };
  }
  const skills = declaredSkills(db, workerId);
  if (mode === 'list_incoming') {
    if (reader.type !== 'worker' || reader.id !== workerId) refuse(403, 'context_not_allowed');
    return { skills, endorsements: read(skills, notWalled('author_id')) };
  }
  const { sections } = requireSight(db, reader, workerId, preview);
  // A hidden section gives an empty list and not a refusal, and leaves `skills` out.
  if (!sections.technical_skills || !sections.professional_references) return { endorsements: [] };
  const shown = read(skills, `is_public AND ${notWalled('author_id')}`);
  // Two skills that became one may have been confirmed by the same person.
  const byAuthor = Map.groupBy(shown.filter(hasItsSource), ({ author, skill_key }) =>
    JSON.stringify([author.context_id, skill_key]),
  );
  // The query sorts by `sent_at` descending and grouping keeps that order, so the first of each
  // group is the one sent last.
  return { endorsements: [...byAuthor.values()].map(([newest]) => newest!) };
}
