/*
 * Reads professional references from the database and turns them into the records that the
 * features use. One shared SELECT adds whether the two parties are tied, and the list functions
 * differ only in the condition they append. Rows then go through referenceRecords, which looks up
 * the identity cards of both sides in one call. The people a worker may ask come from the network
 * circle instead, joined with whatever reference already exists.
 */
import type {
  EligibleAuthor,
  ProfessionalReference,
  ReferenceStatus,
} from '#features/proofs/references/reference.records.ts';
import type { Database } from '../../core/database.ts';
import { type IdentityCard, identityCards } from '../identities.ts';
import { isTied, notWalled } from './parties.ts';

interface ReferenceRow {
  id: string;
  worker_id: string;
  author_id: string;
  status: ReferenceStatus;
  revision: number;
  is_public: number;
  /**
   * Computed by the SELECT for each read, not a stored column, so it follows the present relation
   * of the two.
   */
  is_tied: number;
  request_message: string | null;
  reference_text: string;
  highlighted_skills: string;
}

const rows = `SELECT *, ${isTied} AS is_tied FROM proof_reference`;
/**
 * The id settles the order of references requested at the same moment. Beyond 1000 the oldest are
 * left out.
 */
const newestFirst = 'ORDER BY requested_at DESC, id LIMIT 1000';

export const findReference = (db: Database, id: string) =>
  db.get<ReferenceRow>(`${rows} WHERE id = ?`, id);

export const referenceBetween = (db: Database, workerId: string, authorId: string) =>
  db.get<ReferenceRow>(`${rows} WHERE worker_id = ? AND author_id = ?`, workerId, authorId);

const identityOf = ({ type, id, name, avatarAssetId }: IdentityCard) => ({
  context_type: type,
  context_id: id,
  name,
  avatar: null,
  avatar_asset_id: avatarAssetId,
});

/**
 * Relies on a card for every worker and author found. The SELECT takes all columns, so a new
 * column of proof_reference reaches the records through the spread unless it is taken out here, as
 * the two ids and is_tied are.
 */
export function referenceRecords(db: Database, found: ReferenceRow[]): ProfessionalReference[] {
  const ids = found.flatMap((row) => [row.worker_id, row.author_id]);
  const cards = identityCards(db, ids);
  return found.map(({ worker_id, author_id, is_tied, ...row }) => ({
    ...row,
    is_public: row.is_public === 1,
    highlighted_skills: JSON.parse(row.highlighted_skills),
    independent_skill_verification: false,
    is_verified_relationship: is_tied === 1,
    verification_source: 'connection',
    author: identityOf(cards.get(author_id)!),
    target_context_type: 'worker',
    target_context_id: worker_id,
    target_name: cards.get(worker_id)!.name,
  }));
}

/**
 * The values bind by position to the numbers in the condition. All callers pass the reading party
 * first, as ?1, and any further id after it.
 */
const listOf = (db: Database, where: string, ...values: string[]) =>
  referenceRecords(db, db.all<ReferenceRow>(`${rows} WHERE ${where} ${newestFirst}`, ...values));

export const receivedReferences = (db: Database, ownerId: string) =>
  listOf(db, `worker_id = ?1 AND ${notWalled('author_id')}`, ownerId);

export const referencesToWrite = (db: Database, authorId: string) =>
  listOf(db, `author_id = ?1 AND ${notWalled('worker_id')}`, authorId);

/** Visitors get neither the worker's request nor the author's picture. */
export const shownReferences = (db: Database, viewerId: string, workerId: string) =>
  listOf(
    db,
    `worker_id = ?2 AND is_public AND is_tied AND ${notWalled('author_id')}`,
    viewerId,
    workerId,
  ).map((one) => ({
    ...one,
    request_message: null,
    author: { ...one.author, avatar_asset_id: null },
  }));

/**
 * The left join keeps connections who have no reference yet: they get revision 0 and status null,
 * while one whose reference is at revision 3 gets 3 and its status. The limit is applied before
 * the sort by name, so the sort only orders what the query let through.
 */
export function eligibleAuthors(db: Database, workerId: string): EligibleAuthor[] {
  const circle = db.all<{ id: string; revision: number | null; status: ReferenceStatus | null }>(
    `SELECT other_id AS id, revision, status FROM network_circle
       LEFT JOIN proof_reference ON worker_id = context_id AND author_id = other_id
     WHERE context_id = ? AND other_id NOT IN company_resting LIMIT 1000`,
    workerId,
  );
  const cards = identityCards(
    db,
    circle.map(({ id }) => id),
  );
  return circle
    .map(({ id, revision, status }) => ({
      ...identityOf(cards.get(id)!),
      reference_revision: revision ?? 0,
      reference_status: status,
      relationship_source: 'connection' as const,
    }))
    .sort((one, other) => one.name.localeCompare(other.name, 'it'));
}
