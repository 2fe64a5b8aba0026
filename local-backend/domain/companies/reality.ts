/*
 * Keeps one reality card for each company and decides whether a viewer gets it. The statement is
 * stored as JSON beside columns for its status, version and times, and both are merged into one
 * card on every read. Writing goes through that same merge, so what is validated is what will
 * later be read.
 */
import {
  type CompanyRealityCard,
  isValidRealityCard,
  type PublicRealityReceipt,
  type RealityStatement,
} from '#features/company-profile/reality/realityCard.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import type { CompanySight } from './sight.ts';

interface RealityRow {
  statement: string;
  publication_status: CompanyRealityCard['publication_status'];
  record_version: number;
  attested_at: string | null;
  published_at: string | null;
  paused_at: string | null;
  updated_at: string;
}

const findRow = (db: Database, companyId: string) =>
  db.get<RealityRow>('SELECT * FROM company_reality WHERE company_id = ?', companyId);

/**
 * The columns are spread last, so a status or version that happens to be inside the JSON cannot
 * override the stored one.
 */
function cardOf(row: RealityRow): CompanyRealityCard {
  const { publication_status, record_version, attested_at, published_at } = row;
  const statement: RealityStatement = JSON.parse(row.statement);
  return { ...statement, publication_status, record_version, attested_at, published_at };
}

/** As its company sees it; undefined until it was first saved. */
export function findOwnRealityCard(db: Database, company_id: string) {
  const row = findRow(db, company_id);
  return (
    row && { ...cardOf(row), company_id, paused_at: row.paused_at, updated_date: row.updated_at }
  );
}

/** One version further. A card that visitors' pages would refuse is never stored. */
export function writeRealityCard(
  { db, now }: Tools,
  company_id: string,
  publication_status: RealityRow['publication_status'],
  statement?: object,
): void {
  // Read before the delete below, since the version, the times and an omitted statement are
  // carried over from it.
  const before = findRow(db, company_id);
  const isPublishing = publication_status === 'published';
  // A first draft gets version 1 and no times. Publishing it gives version 2 with `attested_at`
  // and `published_at` set to now. Pausing gives version 3, keeps both times and sets `paused_at`,
  // which the next write in another status clears.
  const row: RealityRow = {
    statement: statement ? JSON.stringify(statement) : (before?.statement ?? '{}'),
    publication_status,
    record_version: (before?.record_version ?? 0) + 1,
    attested_at: isPublishing ? now : (before?.attested_at ?? null),
    published_at: isPublishing ? now : (before?.published_at ?? null),
    paused_at: publication_status === 'paused' ? now : null,
    updated_at: now,
  };
  // Checked before the delete, so a refused card leaves the earlier one in place.
  if (!isValidRealityCard(cardOf(row))) refuse(400, 'invalid_reality_card');
  db.run('DELETE FROM company_reality WHERE company_id = ?', company_id);
  db.insert('company_reality', { company_id, ...row });
}

/** Both the section's audience and the card's own must reach the viewer. */
export function realityReceiptFor(db: Database, sight: CompanySight): PublicRealityReceipt {
  // With the section closed the row is not even read, and the answer is the same as for a company
  // without a card.
  const row = sight.sections.reality_card ? findRow(db, sight.company.id) : undefined;
  const card = row && cardOf(row);
  const reaches =
    card?.visibility === 'public' ||
    (card?.visibility === 'connections' && sight.standing === 'connection');
  // A card that is unpublished looks just like one that is missing or out of reach, so the viewer
  // cannot tell which it is.
  return reaches && card.publication_status === 'published'
    ? { available: true, status: 'published', publication_status: 'published', card }
    : { available: false, status: 'unavailable', card: null };
}
