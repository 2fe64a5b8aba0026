import type { EconomicLevel } from '#features/admin/economics/levels.records.ts';
import type { Database } from '../../core/database.ts';
import { newId } from '../../core/tools.ts';

/**
 * Puts an approved table into the catalogue, so that one minimum holds for a level on any day: a
 * period ends before the next one begins, whichever was approved first. Levels that it does not name
 * stay. No row is deleted, since published jobs refer to them.
 */
export function publishLevels(db: Database, agreementId: string, levels: EconomicLevel[]): void {
  for (const level of levels) {
    const period = [agreementId, level.level_code, level.valid_from];
    const valid_to = endBeforeNext(db, level, period);
    db.run(
      `UPDATE ccnl_level SET record_version = record_version + 1, valid_to = date(?3, '-1 day')
       WHERE ${sameLevel} AND valid_from < ?3 AND ifnull(valid_to, ?3) >= ?3`,
      ...period,
    );
    db.run(
      `UPDATE ccnl_level SET record_version = record_version + 1, verification_status = 'superseded'
       WHERE ${sameLevel} AND valid_from > ?3 AND valid_from <= ifnull(?4, valid_from)
         AND NOT ${isVerified}`,
      ...period,
      valid_to,
    );
    const known = db.all<KnownLevel>(
      'SELECT * FROM ccnl_level WHERE collective_agreement_id = ? AND lower(level_code) = lower(?)',
      agreementId,
      level.level_code,
    );
    const columns = { ...unstated, ...level, valid_to, verification_status: 'verified_manual' };
    const same = known.find(({ valid_from }) => valid_from === level.valid_from);
    if (same) {
      db.update('ccnl_level', same.id, { ...columns, record_version: same.record_version + 1 });
    } else {
      const kept = { collective_agreement_id: agreementId, role_summary: known[0]?.role_summary };
      db.insert('ccnl_level', { id: newId(), ...kept, ...columns });
    }
  }
}

/** ?1 is the agreement, ?2 the level's code. */
const sameLevel = `collective_agreement_id = ?1 AND lower(level_code) = lower(?2)
  AND verification_status <> 'superseded'`;
const isVerified = `verification_status IN ('official', 'verified_manual')`;

function endBeforeNext(db: Database, { valid_to }: EconomicLevel, period: string[]) {
  const next = db.get<{ eve: string | null }>(
    `SELECT date(min(valid_from), '-1 day') AS eve FROM ccnl_level
     WHERE ${sameLevel} AND ${isVerified} AND valid_from > ?3`,
    ...period,
  );
  const ends = [valid_to, next?.eve].filter((day) => typeof day === 'string');
  return ends.toSorted()[0] ?? null;
}

interface KnownLevel {
  id: string;
  role_summary: string | null;
  valid_from: string;
  record_version: number;
}

/** An earlier figure that the table leaves out must not pass for verified. */
const unstated = {
  minimum_monthly_gross: null,
  minimum_annual_gross: null,
  minimum_hourly_gross: null,
  monthly_payments: null,
  weekly_hours: null,
};
