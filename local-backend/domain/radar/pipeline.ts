/*
 * Reads the talents a company has saved and the notes on them. Saved items are joined in code with
 * the worker as reachable at that moment, so an item can stay in the table and yet be absent from
 * the result. Notes are read separately by item and are filtered for the account that asks.
 */
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import {
  maxShownNotes,
  type PipelineStage,
  type TalentPipelineNote,
} from '#features/network/pipeline/pipeline.records.ts';
import type { Database } from '../../core/database.ts';
import { reachableTalent } from './talents.ts';

interface ItemRow {
  id: string;
  company_context_id: string;
  worker_profile_id: string;
  opportunity_scope: RadarPath;
  source: 'radar';
  stage: PipelineStage;
  revision: number;
}

/**
 * When the last parameter is null, worker_id is compared with itself and all rows of the path
 * pass; with an id, only that worker's do.
 */
const items = `SELECT id, company_id AS company_context_id, worker_id AS worker_profile_id,
    opportunity_scope, 'radar' AS source, stage, revision,
    decision_reason_code, decision_internal_note, decision_at
  FROM radar_pipeline
  WHERE company_id = ? AND opportunity_scope = ? AND worker_id = ifnull(?, worker_id)`;

/** All of one path, or the one of a worker. Whoever no longer consents is not among them. */
export const savedTalents = (db: Database, companyId: string, path: RadarPath, workerId?: string) =>
  db.all<ItemRow>(items, companyId, path, workerId).flatMap((item) => {
    const worker = reachableTalent(db, companyId, item.worker_profile_id, path);
    return worker ? [{ ...item, worker }] : [];
  });

/**
 * IS gives 0 or 1 even for a null account_id, where = would give null. The rowid orders notes by
 * insertion, also when two have the same creation time.
 */
const notes = `SELECT id, note, visibility, note_type, account_id IS ?2 AS mine,
    created_at AS created_date
  FROM radar_pipeline_note WHERE item_id = ?1 AND (visibility = 'team' OR account_id = ?2)
  ORDER BY rowid DESC LIMIT ?3`;

/** The team's and this person's own, newest first. */
export function notesOn(db: Database, itemId: string | undefined, accountId: string) {
  // Asks for one row more than is shown: with a maximum of 3, a fourth row proves there are more
  // and is then cut off.
  const rows = db.all<Omit<TalentPipelineNote, 'mine'> & { mine: number }>(
    notes,
    itemId,
    accountId,
    maxShownNotes + 1,
  );
  return {
    notes: rows.slice(0, maxShownNotes).map((row) => ({ ...row, mine: row.mine === 1 })),
    notes_has_more: rows.length > maxShownNotes,
  };
}
